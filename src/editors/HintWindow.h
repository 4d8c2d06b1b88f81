#pragma once

#include <QFrame>
#include <QStringList>
#include <QTimer>

namespace editors {

/// The hint beside the mouse: the first line as a title, the others below it, and an arrow that points back
/// to what is explained. It opens towards the middle of the screen.
class THosShowHint : public QWidget {
public:
    static constexpr int ShowTime = 10000;  // milliseconds

    explicit THosShowHint(QWidget* parent = nullptr);

    /// Nothing for an empty text.
    void ActivateHint(const QPoint& mouse, const QString& text);

protected:
    void paintEvent(QPaintEvent* event) override;

private:
    int LineHeight() const;
    void PaintArrow(QPainter& painter, const QRect& square) const;

    QTimer end_;  // runs anew with each hint
    QStringList lines_;
    bool opensRight_ = true;
    bool opensDown_ = true;
};

}  // namespace editors
