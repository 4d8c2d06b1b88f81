#include "news/web/WebView.h"

#include <QCoreApplication>
#include <QDesktopServices>
#include <QQuickWindow>
#include <QWebEngineDownloadRequest>
#include <QWebEngineLoadingInfo>
#include <QWebEnginePage>
#include <QWebEngineProfile>
#include <QWebEngineScript>
#include <QWebEngineScriptCollection>
#include <QWebEngineSettings>
#include <QWebEngineView>

#ifdef Q_OS_UNIX
#include <unistd.h>
#endif

namespace news {
namespace {

const QString BareName = QStringLiteral("bare");

bool IsWeb(const QUrl& url) {
    return url.scheme() == QStringLiteral("http") || url.scheme() == QStringLiteral("https");
}

/// One for all pages. What it can't show, such as documents, the user's own browser gets.
QWebEngineProfile& Profile() {
    static QWebEngineProfile* profile = [] {
        auto* made = new QWebEngineProfile(QCoreApplication::instance());
        QObject::connect(made, &QWebEngineProfile::downloadRequested, made,
                         [](QWebEngineDownloadRequest* document) {
                             if (IsWeb(document->url())) QDesktopServices::openUrl(document->url());
                             document->cancel();
                         });
        return made;
    }();
    return *profile;
}

/// Pages from outside get no more of this machine than a window to show themselves in. Nothing is kept on
/// disk.
class TPage : public QWebEnginePage {
public:
    TPage(IWebView& view, QWidget* parent) : QWebEnginePage(&Profile(), parent), view_(view) {
        QWebEngineSettings* rights = settings();
        rights->setAttribute(QWebEngineSettings::PluginsEnabled, false);
        rights->setAttribute(QWebEngineSettings::JavascriptCanAccessClipboard, false);
        rights->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, false);
        rights->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
        rights->setAttribute(QWebEngineSettings::FullScreenSupportEnabled, false);
        rights->setAttribute(QWebEngineSettings::ErrorPageEnabled, false);
    }

protected:
    bool acceptNavigationRequest(const QUrl& url, NavigationType type, bool) override {
        return type != NavigationTypeLinkClicked || !view_.MayFollow || view_.MayFollow(url);
    }
    /// Links that want a window of their own open in the user's browser.
    QWebEnginePage* createWindow(WebWindowType) override {
        auto* outside = new QWebEnginePage(&Profile(), this);
        connect(outside, &QWebEnginePage::urlChanged, outside, [outside](const QUrl& url) {
            if (IsWeb(url)) QDesktopServices::openUrl(url);
            outside->deleteLater();
        });
        return outside;
    }
    void javaScriptAlert(const QUrl&, const QString&) override {}
    bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
    bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }

private:
    IWebView& view_;
};

class TWebView : public QWebEngineView, public IWebView {
public:
    explicit TWebView(QWidget* parent) : QWebEngineView(parent) {
        auto* page = new TPage(*this, this);
        page->setBackgroundColor(Qt::black);
        setPage(page);
        setContextMenuPolicy(Qt::NoContextMenu);
        connect(page, &QWebEnginePage::loadingChanged, this, [this](const QWebEngineLoadingInfo& info) {
            const bool ok = info.status() == QWebEngineLoadingInfo::LoadSucceededStatus;
            if (Loaded && (ok || info.status() == QWebEngineLoadingInfo::LoadFailedStatus))
                Loaded(info.url(), ok);
        });
    }

    QWidget* Widget() override { return this; }
    void Load(const QUrl& address) override {
        stop();
        load(address);
    }
    void Stop() override { stop(); }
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
