#pragma once

#include <QFrame>
#include <QStringList>
#include <QTimer>

namespace editors {

/// The hint beside the mouse: the first line as a title, the others below it, and an arrow that points to the
/// explained word. It opens towards the middle of the screen.
class THosShowHint : public QWidget {
public:
    static constexpr int ShowTime = 10000;  // milliseconds

    explicit THosShowHint(QWidget* parent = nullptr);

    /// Shows the text. Does nothing if it is empty.
    void ActivateHint(const QPoint& mouse, const QString& text);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    int LineHeight() const;
    void PaintArrow(QPainter& painter, const QRect& square) const;

    QTimer end_;  // hides the hint; restarted for each new one
    QStringList lines_;
    bool opensRight_ = true;
    bool opensDown_ = true;
};

}  // namespace editors
