#pragma once

#include <QTimer>

class QAbstractButton;
class QWidget;

namespace dialogs {

/// A question wants to be read before it is answered: in its first moment on the screen no key or click
/// counts. The key that opened it may still be held, or be pressed again in a hurry. The time begins anew
/// when a message that covered the question is gone; and for keys also when the user comes back from another
/// window or types on as if there was no question, which the caption tells him.
class TReadingTime : public QObject {
    Q_OBJECT
public:
    /// Milliseconds. While the program is too busy to show anything, they don't pass.
    inline static int Usual = 500;

    TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons);

    bool IsOver() const { return ticksLeft_ == 0; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void Begin();

    QTimer tick_;
    int ticksLeft_ = 0;
    bool clicksCount_ = false;
};

}  // namespace dialogs
