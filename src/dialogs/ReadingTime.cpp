#include "dialogs/ReadingTime.h"

#include <QKeyEvent>
#include <QPushButton>

#include <algorithm>

#include "dialogs/ReachedFields.h"

namespace dialogs {

namespace {
constexpr int Ticks = 10;
/// Times the usual, as the user may fill in another field before he presses Enter.
constexpr int AfterTyping = 4;

bool IsSign(const QKeyEvent& press) {
    const QString text = press.text();
    if (press.modifiers() & Qt::KeypadModifier && press.key() != Qt::Key_Enter)
        return true;  // a digit, though NumLock is off
    return !text.isEmpty() && text[0].isPrint() && !text[0].isSpace();
}

bool IsTab(const QKeyEvent& press) {
    return press.key() == Qt::Key_Tab || press.key() == Qt::Key_Backtab;
}

}  // namespace

TReadingTime::TReadingTime(QWidget& window, const QList<QAbstractButton*>& buttons, const QPushButton& no)
    : QObject(&window), no_(no) {
    window.installEventFilter(this);
    for (QAbstractButton* button : buttons)
        button->installEventFilter(this);
    tick_.setSingleShot(true);  // a stalled program doesn't catch up on missed ticks
    connect(&tick_, &QTimer::timeout, this, [this] {
        ticksForClicks_ = std::max(ticksForClicks_ - 1, 0);
        if (--ticksLeft_ > 0) tick_.start();
    });
}

bool TReadingTime::HasNo() const {
    return !no_.isHidden() && !no_.isDefault();
}

void TReadingTime::Begin(int times) {
    ticksLeft_ = std::max(ticksLeft_, times * Ticks + 1);  // one more for input that is already on its way
    tick_.start(Usual / Ticks);
}

bool TReadingTime::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::Show:
        case QEvent::WindowUnblocked:
        case QEvent::WindowActivate:
            if (watched != parent()) return false;
            Begin();
            if (event->type() != QEvent::WindowActivate || ticksForClicks_ > 0) ticksForClicks_ = Ticks + 1;
            return false;
        case QEvent::KeyPress: {
            const auto& press = static_cast<const QKeyEvent&>(*event);
            if (press.key() == Qt::Key_Escape && HasNo()) return false;
            // Someone who types text hasn't seen the question: it was meant for the window below.
            if (IsSign(press) || (IsTab(press) && !IsOver())) {
                Begin(HasNo() ? AfterTyping : 1);
                auto& window = static_cast<QWidget&>(*parent());
                NoteSwallowedKey(window);
                // The user may type whole orders before he looks at the screen.
                window.setWindowTitle(QStringLiteral("刚才输入的内容没有起作用"));
            }
            return !IsOver();
        }
        case QEvent::KeyRelease:
            return !IsOver();
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            return ticksForClicks_ > 0;
        case QEvent::Close:  // by the window manager
            if (ticksForClicks_ == 0 || !event->spontaneous()) return false;
            event->ignore();
            return true;
        default:
            return false;
    }
}

}  // namespace dialogs
