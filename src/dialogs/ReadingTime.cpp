#include "dialogs/ReadingTime.h"

#include <QEvent>
#include <QPushButton>
#include <QTimer>
#include <QWidget>

namespace dialogs {

TReadingTime::TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons, int time)
    : QObject(&window), time_(time) {
    for (QAbstractButton* button : buttons) {
        button->setEnabled(false);
        buttons_ += button;
    }
    window.installEventFilter(this);
}

bool TReadingTime::eventFilter(QObject* /*watched*/, QEvent* event) {
    if (isOver_) return false;
    switch (event->type()) {
        case QEvent::Show:
            if (!std::exchange(isShown_, true)) QTimer::singleShot(time_, this, &TReadingTime::End);
            return false;
        case QEvent::KeyPress:
        case QEvent::KeyRelease:
            return true;
        case QEvent::Close:  // the window system's way
            if (!event->spontaneous()) return false;
            event->ignore();
            return true;
        default:
            return false;
    }
}

void TReadingTime::End() {
    isOver_ = true;
    for (const auto& button : buttons_)
        if (button) button->setEnabled(true);
    for (const auto& button : buttons_)
        if (const auto* push = qobject_cast<QPushButton*>(button); push && push->isDefault())
            return button->setFocus();
}

}  // namespace dialogs
