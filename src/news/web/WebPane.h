#pragma once

#include <QStackedLayout>

#include "news/web/WebView.h"

class QLabel;

namespace news {

/// A web page, or a line that says why there is none.
class TWebPane : public QWidget {
    Q_OBJECT
public:
    explicit TWebPane(QWidget* parent = nullptr);

    /// Starts the browser with the first page, once the pane can be seen.
    void Load(const QUrl& address);
    void SetBare(bool on);
    /// In place of a page, also of one that is still on its way.
    void ShowLine(const QString& text);
    /// For links that are no pages; see IWebView.
    void SetLinkRule(std::function<bool(const QUrl&)> isPage, std::function<void(const QUrl&)> pressed);
    /// The last page, when it couldn't be opened.
    void TryAgain();
    bool HasFailed() const { return failed_; }

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Begin();
    void Say(const QString& text);

    QStackedLayout* layers_;
    QLabel* line_;
    IWebView* view_ = nullptr;
    std::function<bool(const QUrl&)> isPage_;
    std::function<void(const QUrl&)> pressed_;
    QUrl address_;
    bool pending_ = false;
    bool failed_ = false;
    bool bare_ = false;
};

}  // namespace news
