#include "dialogs/ReadingTime.h"

#include <QAbstractButton>
#include <QKeyEvent>

#include "dialogs/ReachedFields.h"

namespace dialogs {

namespace {
constexpr int Ticks = 10;

/// Meant for the window below: who types it hasn't seen the question.
bool IsSign(const QKeyEvent& press) {
    const QString text = press.text();
    return !text.isEmpty() && text[0].isPrint() && !text[0].isSpace();
}

}  // namespace

TReadingTime::TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons) : QObject(&window) {
    window.installEventFilter(this);
    for (QAbstractButton* button : buttons)
        button->installEventFilter(this);
    tick_.setSingleShot(true);  // after a stall, the next one is a whole tick away
    connect(&tick_, &QTimer::timeout, this, [this] {
        if (--ticksLeft_ > 0) return tick_.start();
        clicksCount_ = true;
    });
}

void TReadingTime::Begin() {
    ticksLeft_ = Ticks + 1;  // in the last one arrives what was pressed before
    tick_.start(Usual / Ticks);
}

bool TReadingTime::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::Show:
        case QEvent::WindowUnblocked:
        case QEvent::WindowActivate:
            if (watched != parent()) return false;
            if (event->type() != QEvent::WindowActivate) clicksCount_ = false;
            Begin();
            return false;
        case QEvent::KeyPress:
            if (IsSign(static_cast<QKeyEvent&>(*event))) {
                Begin();
                auto& window = static_cast<QWidget&>(*parent());
                MissKey(window);
                // Whole orders may be typed before he looks up.
                window.setWindowTitle(QStringLiteral("刚才输入的内容没有起作用"));
            }
            return !IsOver();
        case QEvent::KeyRelease:
            return !IsOver();
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            return !clicksCount_;
        case QEvent::Close:  // the window system's way
            if (IsOver() || !event->spontaneous()) return false;
            event->ignore();
            return true;
        default:
            return false;
    }
}

}  // namespace dialogs
