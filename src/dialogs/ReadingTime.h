#pragma once

#include <QAbstractButton>
#include <QPointer>

class QWidget;

namespace dialogs {

/// A question wants to be read before it is answered: for its first moment on the screen the window's buttons
/// are grey, and no key counts. The key that opened it may still be held, or be pressed again in a hurry.
class TReadingTime : public QObject {
    Q_OBJECT
public:
    /// Milliseconds.
    inline static int Usual = 500;

    /// The default button has the focus afterwards.
    TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons, int time = Usual);

    bool IsOver() const { return isOver_; }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void End();

    QList<QPointer<QAbstractButton>> buttons_;
    const int time_;
    bool isShown_ = false;
    bool isOver_ = false;
};

}  // namespace dialogs
