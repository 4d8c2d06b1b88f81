#pragma once

#include <QUrl>
#include <QWidget>

#include <functional>

namespace news {

/// A browser for web pages. As it is large, it is a plug-in ("webview" beside the program), which is loaded
/// for the first page.
class IWebView {
public:
    virtual ~IWebView() = default;
    virtual QWidget* Widget() = 0;
    /// Loads a page. One that is still loading is cancelled without a call of `Loaded`. A page that takes too
    /// long fails, and its process is ended, so that an endless script can't block later pages.
    virtual void Load(const QUrl& address) = 0;
    virtual void Stop() = 0;
    /// Hides scroll bars and margins, whatever the page says.
    virtual void SetBare(bool on) = 0;

    /// Called after each page, with its address and whether it could be loaded.
    std::function<void(const QUrl& address, bool ok)> Loaded;
    /// Whether a link is a web page. If not set, all links are.
    std::function<bool(const QUrl& address)> IsPage;
    /// Called when the user clicks a link that isn't a web page, but not when a script follows it by itself.
    std::function<void(const QUrl& address)> Pressed;
};

class IWebViewFactory {
public:
    virtual ~IWebViewFactory() = default;
    /// Creates a browser, which is deleted with `parent`.
    virtual IWebView* Create(QWidget* parent) = 0;
};

}  // namespace news

#define QuillonWebView_iid "quillon.webview/3"
Q_DECLARE_INTERFACE(news::IWebViewFactory, QuillonWebView_iid)
