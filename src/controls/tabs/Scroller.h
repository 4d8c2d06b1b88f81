#pragma once

#include <QWidget>

namespace controls {

/// The pair of buttons that scrolls a tab set.
class TScroller : public QWidget {
    Q_OBJECT
public:
    explicit TScroller(QWidget* parent = nullptr);

    int GetMax() const { return max_; }
    /// Positions run from 0 to `max`.
    void SetMax(int max);
    int GetPosition() const { return position_; }
    void SetPosition(int position);
    /// Shows pictures instead of the lime arrows.
    void SetImageStyle(bool on);

Q_SIGNALS:
    /// The position has changed.
    void Click();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override { mousePressEvent(event); }
    void mouseMoveEvent(QMouseEvent* event) override;
    void mouseReleaseEvent(QMouseEvent* event) override;

private:
    bool CanMove(bool right) const { return right ? position_ < max_ : position_ > 0; }

    int max_ = 0;
    int position_ = 0;
    bool imageStyle_ = false;
    bool right_ = false;  // whether the right button was pressed last
    bool pressed_ = false;
    bool down_ = false;  // whether the mouse is still over the pressed button
};

}  // namespace controls
