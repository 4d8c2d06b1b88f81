#pragma once

#include <QTimer>

class QAbstractButton;
class QPushButton;
class QWidget;

namespace dialogs {

/// Keeps a question from being answered before the user can have read it. Keys and clicks are ignored for
/// half a second after the question appears, and after a message that covered it closes: they were probably
/// meant for the window below.
///
/// For keys, the time starts again when the user returns from another window. If he keeps typing as if there
/// were no question, it lasts until two seconds after the last key, since the Enter that ends his typing
/// would answer the question; the title then says that the input had no effect.
///
/// Escape works at once if it gives the harmless answer.
class TReadingTime : public QObject {
    Q_OBJECT
public:
    /// The reading time in milliseconds. Time in which the program is too busy to paint doesn't count.
    inline static int Usual = 500;

    /// `no` is the button that Escape stands for.
    TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons, const QPushButton& no);

    bool IsOver() const { return ticksLeft_ == 0; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// Whether "no" is offered, and isn't the answer that Enter gives.
    bool HasNo() const;
    void Begin(int times = 1);

    const QPushButton& no_;
    QTimer tick_;
    int ticksLeft_ = 0, ticksForClicks_ = 0;
};

}  // namespace dialogs
