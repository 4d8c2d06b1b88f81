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
    virtual void Load(const QUrl& address) = 0;
    /// Without scroll bars and margins, whatever the page says.
    virtual void SetBare(bool on) = 0;
    /// After each page: whether it could be loaded.
    std::function<void(bool)> Loaded;
};

class IWebViewFactory {
public:
    virtual ~IWebViewFactory() = default;
    /// Lives as long as its widget's parent.
    virtual IWebView* Create(QWidget* parent) = 0;
};

}  // namespace news

#define QuillonWebView_iid "quillon.webview"
Q_DECLARE_INTERFACE(news::IWebViewFactory, QuillonWebView_iid)
