#pragma once

#include <QWidget>

class QButtonGroup;
class QStackedWidget;
class QVBoxLayout;

namespace tradedesk {

/// Pages with buttons at the left edge, where they cost a low window no height.
class TSidePages : public QWidget {
    Q_OBJECT
public:
    explicit TSidePages(QWidget* parent = nullptr);

    /// Adds a page; the first one is shown. `hint` explains a short caption in a tool tip.
    void Add(const QString& caption, QWidget* page, const QString& hint = {});

private:
    QButtonGroup* buttons_;
    QVBoxLayout* column_;
    QStackedWidget* pages_;
};

}  // namespace tradedesk
