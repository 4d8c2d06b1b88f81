#include "news/web/WebView.h"

#include <QCoreApplication>
#include <QDesktopServices>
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

/// Pages from outside get no more of this machine than a window to show themselves in. Nothing is kept on
/// disk.
class TPage : public QWebEnginePage {
public:
    explicit TPage(QWidget* parent) : QWebEnginePage(&Profile(), parent) {
        QWebEngineSettings* rights = settings();
        rights->setAttribute(QWebEngineSettings::PluginsEnabled, false);
        rights->setAttribute(QWebEngineSettings::JavascriptCanAccessClipboard, false);
        rights->setAttribute(QWebEngineSettings::LocalContentCanAccessRemoteUrls, false);
        rights->setAttribute(QWebEngineSettings::LocalContentCanAccessFileUrls, false);
        rights->setAttribute(QWebEngineSettings::FullScreenSupportEnabled, false);
    }

protected:
    /// Links that want a window of their own open in the user's browser.
    QWebEnginePage* createWindow(WebWindowType) override {
        auto* outside = new QWebEnginePage(&Profile(), this);
        connect(outside, &QWebEnginePage::urlChanged, outside, [outside](const QUrl& url) {
            if (url.scheme() == QStringLiteral("http") || url.scheme() == QStringLiteral("https"))
                QDesktopServices::openUrl(url);
            outside->deleteLater();
        });
        return outside;
    }
    void javaScriptAlert(const QUrl&, const QString&) override {}
    bool javaScriptConfirm(const QUrl&, const QString&) override { return false; }
    bool javaScriptPrompt(const QUrl&, const QString&, const QString&, QString*) override { return false; }

private:
    static QWebEngineProfile& Profile() {
        static auto* profile = new QWebEngineProfile(QCoreApplication::instance());
        return *profile;
    }
};

class TWebView : public QWebEngineView, public IWebView {
public:
    explicit TWebView(QWidget* parent) : QWebEngineView(parent) {
        auto* page = new TPage(this);
        page->setBackgroundColor(Qt::black);
        setPage(page);
        setContextMenuPolicy(Qt::NoContextMenu);
        connect(this, &QWebEngineView::loadFinished, this, [this](bool ok) {
            if (Loaded) Loaded(ok);
        });
    }

    QWidget* Widget() override { return this; }
    void Load(const QUrl& address) override { load(address); }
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
