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
    void ShowLine(const QString& text);

protected:
    void showEvent(QShowEvent* event) override;

private:
    void Begin();

    QStackedLayout* layers_;
    QLabel* line_;
    IWebView* view_ = nullptr;
    QUrl address_;
    bool pending_ = false;
    bool bare_ = false;
};

}  // namespace news
