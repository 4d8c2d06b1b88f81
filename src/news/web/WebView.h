#pragma once

#include <QUrl>
#include <QWidget>

#include <functional>

namespace news {

/// A browser for pages of the exchange, in a library of its own ("webview" beside the program): it is large,
/// and only the first page that is opened waits for it.
class IWebView {
public:
    virtual ~IWebView() = default;
    virtual QWidget* Widget() = 0;
    /// A page that is still on its way gives up, without a word. One that takes too long fails, and ends with
    /// its process: an endless script would hold up the pages after it.
    virtual void Load(const QUrl& address) = 0;
    virtual void Stop() = 0;
    /// Without scroll bars and margins, whatever the page says.
    virtual void SetBare(bool on) = 0;

    /// After each page: its address, and whether it could be loaded.
    std::function<void(const QUrl& address, bool ok)> Loaded;
    /// False for links that are no pages; without it all are.
    std::function<bool(const QUrl& address)> IsPage;
    /// Such a link, which the user has pressed: what a page's script does by itself is not told.
    std::function<void(const QUrl& address)> Pressed;
};

class IWebViewFactory {
public:
    virtual ~IWebViewFactory() = default;
    /// Lives as long as its widget's parent.
    virtual IWebView* Create(QWidget* parent) = 0;
};

}  // namespace news

#define QuillonWebView_iid "quillon.webview/3"
Q_DECLARE_INTERFACE(news::IWebViewFactory, QuillonWebView_iid)
