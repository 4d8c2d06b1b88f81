#pragma once

#include <QTabBar>

namespace quotetable {

/// Tabs at the side of a list, their captions written from top to bottom.
class TVerticalTabs : public QTabBar {
    Q_OBJECT

public:
    /// RoundedWest for tabs at the left of the list, RoundedEast at the right.
    explicit TVerticalTabs(Shape shape, QWidget* parent = nullptr);

protected:
    QSize tabSizeHint(int index) const override;
    void paintEvent(QPaintEvent* event) override;
};

}  // namespace quotetable
