#include "news/web/WebView.h"

#include <QChildEvent>
#include <QCoreApplication>
#include <QDesktopServices>
#include <QElapsedTimer>
#include <QFileDialog>
#include <QKeyEvent>
#include <QQuickWindow>
#include <QTimer>
#include <QWebEngineDownloadRequest>
#include <QWebEngineLoadingInfo>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineView>

#include <memory>
#include <utility>

#ifdef Q_OS_UNIX
#include <unistd.h>

#include <csignal>
#else
#include <windows.h>
#endif

namespace news {
namespace {

const QString BareName = QStringLiteral("bare");

bool IsWeb(const QUrl& url) {
    return url.scheme() == QStringLiteral("http") || url.scheme() == QStringLiteral("https");
}

/// Tells whether the user has just pressed a key or mouse button. Only then may the page do something outside
/// itself, and only once per press: scripts can click links, open windows and start downloads as well.
class TPresses : public QObject {
public:
    using QObject::QObject;

    bool Take() { return std::exchange(isOpen_, false) && !since_.hasExpired(FollowsWithin); }

protected:
    bool eventFilter(QObject*, QEvent* event) override {
        switch (event->type()) {
            case QEvent::KeyPress:
                isOpen_ = !static_cast<QKeyEvent*>(event)->isAutoRepeat();
                since_.start();
                break;
            case QEvent::MouseButtonPress:
                isOpen_ = true;
                since_.start();
                break;
            case QEvent::MouseButtonRelease:  // some actions only start now
                since_.start();
                break;
            default:
                break;
        }
        return false;
    }

private:
    static constexpr int FollowsWithin = 2000;

    bool isOpen_ = false;
    QElapsedTimer since_;
};

/// A page that can open an address in the user's own browser, if `MayLeave` allows it.
class IOutward {
public:
    virtual ~IOutward() = default;
    virtual bool MayLeave() = 0;

    void Leave(const QUrl& url) {
        if (IsWeb(url) && MayLeave()) QDesktopServices::openUrl(url);
    }
};

/// The profile for all pages. What the browser can't show, such as a document, is opened in the user's own
/// browser.
QWebEngineProfile& Profile() {
    static QWebEngineProfile* profile = [] {
        auto* made = new QWebEngineProfile(QCoreApplication::instance());
        QObject::connect(made, &QWebEngineProfile::downloadRequested, made,
                         [](QWebEngineDownloadRequest* document) {
                             if (auto* page = dynamic_cast<IOutward*>(document->page()))
                                 page->Leave(document->url());
                             document->cancel();
                         });
        return made;
    }();
    return *profile;
}

/// Stands for a new window that a page opens. It shows nothing and passes the address to the user's own
/// browser.
class TOutsidePage : public QWebEnginePage, public IOutward {
public:
    explicit TOutsidePage(QObject* parent) : QWebEnginePage(&Profile(), parent) {
        connect(this, &QWebEnginePage::urlChanged, this, [this](const QUrl& url) {
            Leave(url);
            deleteLater();
        });
    }
    bool MayLeave() override { return !std::exchange(hasLeft_, true); }

private:
    bool hasLeft_ = false;
};

/// A page without access to plug-ins, the clipboard, local files or full screen. Nothing is stored on disk.
class TPage : public QWebEnginePage, public IOutward {
public:
    TPage(IWebView& view, TPresses& presses, QWidget* parent)
        : QWebEnginePage(&Profile(), parent), view_(view), presses_(presses) {
        QWebEngineSettings* rights = settings();
        rights->setAttribute(QWebEngineSettings::PluginsEnabled, false);
        rights->setAttribute(QWebEngineSettings::JavascriptCanAccessClipboard, false);
        rights->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, false);
        rights->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
        rights->setAttribute(QWebEngineSettings::FullScreenSupportEnabled, false);
        rights->setAttribute(QWebEngineSettings::JavascriptCanOpenWindows, false);
        rights->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    }

    bool MayLeave() override { return presses_.Take(); }

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType, bool) override {
        if (url.scheme() == QStringLiteral("about")) return true;
        // Loading any other address would fail and remove the present page.
        if (!view_.IsPage) return IsWeb(url) || url.isLocalFile();
        if (view_.IsPage(url)) return true;
        if (view_.Pressed && presses_.Take()) view_.Pressed(url);
        return false;
    }
    /// Links that open a new window are opened in the user's own browser.
    QWebEnginePage* createWindow(WebWindowType) override {
        return presses_.Take() ? new TOutsidePage(this) : nullptr;
    }
    /// Qt's own dialog could also delete files and whole folders.
    QStringList chooseFiles(FileSelectionMode mode, const QStringList&, const QStringList&) override {
        QWidget* const window = QWebEngineView::forPage(this)->window();
        if (mode == FileSelectOpenMultiple)
            return QFileDialog::getOpenFileNames(window, {}, {}, {}, nullptr, QFileDialog::ReadOnly);
        const QString file = QFileDialog::getOpenFileName(window, {}, {}, {}, nullptr, QFileDialog::ReadOnly);
        return file.isEmpty() ? QStringList() : QStringList(file);
    }
    void javaScriptAlert(const QUrl&, const QString&) override {}
    bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
    bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }

private:
    IWebView& view_;
    TPresses& presses_;
};

class TWebView : public QWebEngineView, public IWebView {
public:
    explicit TWebView(QWidget* parent) : QWebEngineView(parent) {
        auto* page = new TPage(*this, presses_, this);
        page->setBackgroundColor(Qt::black);
        setPage(page);
        setContextMenuPolicy(Qt::NoContextMenu);
        for (QObject* child : children())
            child->installEventFilter(&presses_);
        patience_.setSingleShot(true);
        patience_.setInterval(Patience);
        connect(&patience_, &QTimer::timeout, this, &TWebView::GiveUp);
        connect(page, &QWebEnginePage::loadingChanged, this, &TWebView::Follow);
        connect(page, &QWebEnginePage::renderProcessTerminated, this, &TWebView::Recover,
                Qt::QueuedConnection);
    }

    QWidget* Widget() override { return this; }
    void Load(const QUrl& address) override {
        wanted_ = address;
        patience_.start();
        if (isEnding_) return;
        stop();
        if (loads_++ > 0) AskProcess();
        load(address);
    }
    void Stop() override {
        patience_.stop();
        wanted_.clear();
        stop();
    }
    void SetBare(bool on) override {
        QWebEngineScriptCollection& scripts = page()->scripts();
        for (const QWebEngineScript& old : scripts.find(BareName))
            scripts.remove(old);
        if (!on) return;
        QWebEngineScript script;
        script.setName(BareName);
        script.setInjectionPoint(QWebEngineScript::DocumentReady);
        script.setWorldId(QWebEngineScript::ApplicationWorld);
        script.setSourceCode(QStringLiteral(
            "document.body.style.cssText += ';border:0;margin:0;padding:0;overflow:hidden !important';"
            "document.documentElement.style.overflow = 'hidden';"));
        scripts.insert(script);
    }

protected:
    /// The child widget that gets the mouse and key events is created with the first page.
    void childEvent(QChildEvent* event) override {
        QWebEngineView::childEvent(event);
        if (event->added()) event->child()->installEventFilter(&presses_);
    }

private:
    static constexpr int Patience = 20000;   // ms, to load a page
    static constexpr int StuckAfter = 2000;  // ms, without an answer from the process of the last page

    /// Ends the process if it doesn't answer: an endless script of the last page would block the new one.
    void AskProcess() {
        const auto answers = std::make_shared<bool>(false);
        page()->runJavaScript(QStringLiteral("0"), QWebEngineScript::ApplicationWorld,
                              [answers](const QVariant&) { *answers = true; });
        QTimer::singleShot(StuckAfter, this, [this, answers, asked = wanted_] {
            if (!*answers && !isEnding_ && patience_.isActive() && asked == wanted_) EndProcess();
        });
    }

    void Follow(const QWebEngineLoadingInfo& info) {
        if (isEnding_) return;
        if (info.status() == QWebEngineLoadingInfo::LoadStartedStatus && !patience_.isActive()) {
            wanted_ = info.url();  // the user has clicked a link in the page
            patience_.start();
        }
        const bool ok = info.status() == QWebEngineLoadingInfo::LoadSucceededStatus;
        if (!ok && info.status() != QWebEngineLoadingInfo::LoadFailedStatus) return;
        patience_.stop();
        if (ok) page()->setBackgroundColor(Qt::white);  // the background of pages that don't set one
        if (Loaded) Loaded(info.url(), ok);
    }

    void GiveUp() {
        // If this is the only page in its process, the page itself is to blame. Otherwise it is loaded again
        // in a new process.
        if (loads_ <= 1) {
            const QUrl failed = std::exchange(wanted_, {});
            EndProcess();
            if (Loaded) Loaded(failed, false);
            return;
        }
        EndProcess();
    }

    void EndProcess() {
        const qint64 process = page()->renderProcessPid();
        isEnding_ = true;
        if (process <= 0) return Recover();
#ifdef Q_OS_UNIX
        kill(pid_t(process), SIGKILL);
#else
        const HANDLE handle = OpenProcess(PROCESS_TERMINATE, FALSE, DWORD(process));
        TerminateProcess(handle, 1);
        CloseHandle(handle);
#endif
    }

    void Recover() {
        loads_ = 0;
        if (!std::exchange(isEnding_, false)) return;  // it crashed by itself, and would do so again
        if (wanted_.isEmpty()) return;
        ++loads_;
        patience_.start();
        load(wanted_);
    }

    TPresses presses_;
    QTimer patience_;
    QUrl wanted_;
    int loads_ = 0;  // number of pages loaded in the present process
    bool isEnding_ = false;
};

class TFactory : public QObject, public IWebViewFactory {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QuillonWebView_iid)
    Q_INTERFACES(news::IWebViewFactory)
public:
    TFactory() {
        // Software rendering is enough for pages of text. With OpenGL, Qt would create the whole window
        // around the page again, and draw everything in it with OpenGL from then on.
        QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    }

    IWebView* Create(QWidget* parent) override {
#ifdef Q_OS_UNIX
        // The browser's sandbox doesn't work for root.
        if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
#endif
        return new TWebView(parent);
    }
};

}  // namespace
}  // namespace news

#include "WebView.moc"
