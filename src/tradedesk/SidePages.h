#pragma once

#include <QWidget>

class QButtonGroup;
class QStackedWidget;
class QVBoxLayout;

namespace tradedesk {

/// Pages chosen by buttons at the left edge, which cost a low window no height.
class TSidePages : public QWidget {
    Q_OBJECT
public:
    explicit TSidePages(QWidget* parent = nullptr);

    /// A hint for captions too short to explain themselves. The first page is shown.
    void Add(const QString& caption, QWidget* page, const QString& hint = {});

private:
    QButtonGroup* buttons_;
    QVBoxLayout* column_;
    QStackedWidget* pages_;
};

}  // namespace tradedesk
