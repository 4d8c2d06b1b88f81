#include "news/web/WebView.h"

#include <QChildEvent>
#include <QCoreApplication>
#include <QDesktopServices>
#include <QElapsedTimer>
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

/// A press of the user allows one act outside the page that follows it at once. A page's script may click its
/// own links, open windows and start downloads, and must not pass for the user.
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
            case QEvent::MouseButtonRelease:  // what follows the press often waits for it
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

/// A page that may leave for the user's own browser, once.
class IOutward {
public:
    virtual ~IOutward() = default;
    virtual bool MayLeave() = 0;

    void Leave(const QUrl& url) {
        if (IsWeb(url) && MayLeave()) QDesktopServices::openUrl(url);
    }
};

/// One for all pages. What it can't show, such as documents, the user's own browser gets.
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

/// Learns where a new window would lead and shows nothing itself.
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

/// Pages from outside get no more of this machine than a window to show themselves in. Nothing is kept on
/// disk.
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
        // What the browser can't show would fail in place of the page.
        if (!view_.IsPage) return IsWeb(url) || url.isLocalFile();
        if (view_.IsPage(url)) return true;
        if (view_.Pressed && presses_.Take()) view_.Pressed(url);
        return false;
    }
    /// Links that want a window of their own open in the user's browser.
    QWebEnginePage* createWindow(WebWindowType) override {
        return presses_.Take() ? new TOutsidePage(this) : nullptr;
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
    /// The widget that takes mouse and keys comes with the first page.
    void childEvent(QChildEvent* event) override {
        QWebEngineView::childEvent(event);
        if (event->added()) event->child()->installEventFilter(&presses_);
    }

private:
    static constexpr int Patience = 20000;   // for one page
    static constexpr int StuckAfter = 2000;  // without a sign of the page before

    /// An endless script of the page before would hold up this one.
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
            wanted_ = info.url();  // a link inside the page
            patience_.start();
        }
        const bool ok = info.status() == QWebEngineLoadingInfo::LoadSucceededStatus;
        if (!ok && info.status() != QWebEngineLoadingInfo::LoadFailedStatus) return;
        patience_.stop();
        if (ok) page()->setBackgroundColor(Qt::white);  // pages that name no colour mean this one
        if (Loaded) Loaded(info.url(), ok);
    }

    void GiveUp() {
        // With only this page in the process, the fault is the page's own.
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
        if (!std::exchange(isEnding_, false)) return;  // it broke down by itself, and would again
        if (wanted_.isEmpty()) return;
        ++loads_;
        patience_.start();
        load(wanted_);
    }

    TPresses presses_;
    QTimer patience_;
    QUrl wanted_;
    int loads_ = 0;  // in the page's present process
    bool isEnding_ = false;
};

class TFactory : public QObject, public IWebViewFactory {
    Q_OBJECT
    Q_PLUGIN_METADATA(IID QuillonWebView_iid)
    Q_INTERFACES(news::IWebViewFactory)
public:
    TFactory() {
        // Pages of text need no more. Drawn through OpenGL they would make the whole window around them begin
        // anew, and every price in it would go through OpenGL from then on.
        QQuickWindow::setGraphicsApi(QSGRendererInterface::Software);
    }

    IWebView* Create(QWidget* parent) override {
#ifdef Q_OS_UNIX
        // The browser's sandbox refuses to work for root.
        if (geteuid() == 0) qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
#endif
        return new TWebView(parent);
    }
};

}  // namespace
}  // namespace news

#include "WebView.moc"
