#pragma once

#include <QTimer>

class QAbstractButton;
class QPushButton;
class QWidget;

namespace dialogs {

/// A question wants to be read before it is answered: in its first moment on the screen, and when a message
/// that covered it is gone, no key or click counts, as they may be pressed again in a hurry. For keys the
/// time begins anew when the user comes back from another window, and when he types on as if there was no
/// question, which the caption tells him: what ends there with Enter is an order.
///
/// Escape counts at once where it loses nothing: who has seen his slip says no before he has read the
/// question.
class TReadingTime : public QObject {
    Q_OBJECT
public:
    /// Milliseconds. While the program is too busy to show anything, they don't pass.
    inline static int Usual = 500;

    /// `no` is what Escape answers.
    TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons, const QPushButton& no);

    bool IsOver() const { return ticksLeft_ == 0; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    /// Whether there is a harmless answer beside the one that Enter gives.
    bool HasNo() const;
    void Begin(int times = 1);

    const QPushButton& no_;
    QTimer tick_;
    int ticksLeft_ = 0, ticksForClicks_ = 0;
};

}  // namespace dialogs
