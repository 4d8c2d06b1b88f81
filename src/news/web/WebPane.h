#pragma once

#include <QStackedLayout>

#include "news/web/WebView.h"

class QLabel;

namespace news {

/// Shows a web page, or a line that says why there is none.
class TWebPane : public QWidget {
    Q_OBJECT
public:
    explicit TWebPane(QWidget* parent = nullptr);

    /// Loads a page as soon as the pane is visible. The first page starts the browser.
    void Load(const QUrl& address);
    void SetBare(bool on);
    /// Shows a text instead of a page, and stops one that is still loading.
    void ShowLine(const QString& text);
    /// Sets how links that aren't web pages are treated; see `IWebView`.
    void SetLinkRule(std::function<bool(const QUrl&)> isPage, std::function<void(const QUrl&)> pressed);
    /// Loads the last page again if it couldn't be opened.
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
