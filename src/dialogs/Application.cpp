#include "dialogs/Application.h"

#include <QAbstractSpinBox>
#include <QComboBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>

#include <cstdlib>

#include "dialogs/Keyboard.h"
#include "dialogs/ReachedFields.h"
#include "foundation/Dialogs.h"
#include "foundation/Log.h"
#include "foundation/Texts.h"

namespace dialogs {

namespace {

constexpr char Platform[] = "QT_QPA_PLATFORM", X11First[] = "xcb;wayland";

/// Chooses the platform before Qt's constructor reads it. Takes and returns `argc`, so that it can be called
/// in the constructor's argument list.
int& PreferX11(int& argc) {
#ifdef Q_OS_LINUX
    if (qEnvironmentVariableIsEmpty(Platform)) qputenv(Platform, X11First);
#endif
    return argc;
}

bool IsInput(const QWidget* widget) {
    return qobject_cast<const QLineEdit*>(widget) || qobject_cast<const QComboBox*>(widget) ||
           qobject_cast<const QAbstractSpinBox*>(widget);
}

/// The field to the right of its caption; nullptr if there is none.
QWidget* FieldOf(const QLabel& caption) {
    QWidget* next = nullptr;
    const QRect place = caption.geometry();
    for (QWidget* beside : caption.parentWidget()->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        if (const QRect area = beside->geometry();
            beside->isVisible() && area.left() > place.right() && area.top() <= place.center().y() &&
            area.bottom() >= place.center().y() && (!next || area.left() < next->x()))
            next = beside;
    return IsInput(next) ? next : nullptr;
}

/// Moves the focus when the caption of a field or a greyed field is clicked. Else the field with the focus
/// would take what the user types for the one that he has clicked.
void LeaveField(const QWidget& clicked) {
    const bool isLabel = clicked.metaObject() == &QLabel::staticMetaObject && clicked.parentWidget();
    QWidget* const named = isLabel ? FieldOf(static_cast<const QLabel&>(clicked)) : nullptr;
    const QWidget* const focus = clicked.window()->focusWidget();
    if (named && (named == focus || named->isAncestorOf(focus))) return;
    if (named && named->isEnabled())
        FocusAndSelect(*named);
    else if (named || (IsInput(&clicked) && !clicked.isEnabled()))
        clicked.window()->setFocus(Qt::MouseFocusReason);
}

}  // namespace

TApplication::TApplication(int& argc, char** argv) : QApplication(PreferX11(argc), argv) {
    if (qgetenv(Platform) == X11First)
        qunsetenv(Platform);  // programs started from here choose for themselves
}

void TUnhandledErrors::Report(const QString& message) {
    foundation::WriteLog(message);
    if (std::exchange(happened_, true)) return;
    try {
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("程序异常,程序将立即退出.建议您关闭一些暂时不用的程序后重新开启本程序.[%1]")
                .arg(message));
    } catch (...) {
        foundation::WriteLog(QStringLiteral("程序异常,内存不足,程序将立即退出."));
        std::_Exit(EXIT_FAILURE);
    }
}

bool THeldKeys::IsRepeat(const QEvent& event) {
    constexpr quint64 NoFinger = 50;        // milliseconds from a release to the next press
    constexpr quint64 ShortestDelay = 200;  // after which a keyboard repeats a key
    const QEvent::Type type = event.type();
    if (type == QEvent::Shortcut) return isRepeat_;
    if (type != QEvent::KeyPress && type != QEvent::KeyRelease && type != QEvent::ShortcutOverride)
        return false;
    const auto& key = static_cast<const QKeyEvent&>(event);
    if (type == QEvent::KeyRelease) {
        if (key.key() == key_) releasedAt_ = key.timestamp();
        return false;
    }
    const bool wasHeld = releasedAt_ >= downSince_ + ShortestDelay;
    const bool goesOn = key.key() == key_ && wasHeld && key.timestamp() - releasedAt_ < NoFinger;
    isRepeat_ = key.isAutoRepeat() || goesOn;
    if (!isRepeat_) downSince_ = key.timestamp();
    key_ = key.key();
    return isRepeat_ && type == QEvent::KeyPress;  // a ShortcutOverride only asks who wants the key
}

bool MayRepeat(QObject& receiver, const QEvent& event) {
    const auto moves = [](int key) { return key >= Qt::Key_Home && key <= Qt::Key_PageDown; };
    if (event.type() == QEvent::Shortcut)
        return moves(static_cast<const QShortcutEvent&>(event).key()[0].key());
    const auto& press = static_cast<const QKeyEvent&>(event);
    const int key = press.key();
    if (moves(key) || key == Qt::Key_Tab || key == Qt::Key_Backtab) return true;
    const bool isPlain = !(press.modifiers() & (Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier));
    if (isPlain && key > Qt::Key_Space && key < Qt::Key_Escape) return true;  // a sign
    // Space, Enter, Delete and the like are text only where a field claims them before any hot key.
    QKeyEvent claim(QEvent::ShortcutOverride, key, press.modifiers(), press.text(), true);
    claim.ignore();
    QCoreApplication::sendEvent(&receiver, &claim);
    return claim.isAccepted();
}

bool TApplication::notify(QObject* receiver, QEvent* event) {
    struct TRepeat : QKeyEvent {
        explicit TRepeat(const QKeyEvent& press) : QKeyEvent(press) { m_autoRepeat = true; }
    };
    return Errors.Run([&] {
        if (IsStray(*receiver, *event)) return true;
        numberClicks_.Follow(receiver, *event);
        FollowUse(*receiver, *event);
        if (IsReached(*receiver, *event)) {
            QFocusEvent byTab(QEvent::FocusIn, Qt::TabFocusReason);
            return QApplication::notify(receiver, &byTab);
        }
        if (!heldKeys_.IsRepeat(*event)) return QApplication::notify(receiver, event);
        if (!MayRepeat(*receiver, *event)) {
            event->accept();
            return true;
        }
        if (event->type() != QEvent::KeyPress) return QApplication::notify(receiver, event);
        TRepeat repeat(static_cast<const QKeyEvent&>(*event));
        const bool result = QApplication::notify(receiver, &repeat);
        event->setAccepted(repeat.isAccepted());
        return result;
    });
}

bool TNumberClicks::IsEditing(const QLineEdit& field) const {
    if (clicked_ == &field) return field.hasFocus();
    const bool hasTyped = typed_ && (typed_ == &field || typed_ == field.focusProxy());
    return hasTyped && field.selectedText() != field.text();
}

void TNumberClicks::Follow(QObject* receiver, const QEvent& event) {
    if (!receiver->isWidgetType()) return;  // the native window gets the same event before
    switch (event.type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            field_ = qobject_cast<QLineEdit*>(receiver);
            LeaveField(static_cast<const QWidget&>(*receiver));
            if (field_ && !field_->isEnabled()) field_ = nullptr;
            place_ = static_cast<const QMouseEvent&>(event).position();
            isDouble_ = event.type() == QEvent::MouseButtonDblClick;
            if (field_ && !isDouble_ && IsEditing(*field_) &&
                foundation::ReadNumber(field_->text()).value_or(0) != 0)
                field_ = nullptr;
            clicked_ = typed_ = nullptr;
            break;
        case QEvent::MouseButtonRelease: {
            clicked_ = receiver;
            const bool isNumber = field_ && receiver == field_ && foundation::ReadNumber(field_->text());
            constexpr qreal ClickDistance = 5;  // pixels that the mouse may move during a click
            const QPointF moved = static_cast<const QMouseEvent&>(event).position() - place_;
            if (isNumber &&
                (isDouble_ || !field_->hasSelectedText() || moved.manhattanLength() <= ClickDistance))
                field_->selectAll();
            field_ = nullptr;
            break;
        }
        case QEvent::KeyPress:
            clicked_ = nullptr;
            typed_ = receiver;
            break;
        case QEvent::FocusOut:
        case QEvent::Wheel:
            clicked_ = typed_ = nullptr;
            break;
        default:
            break;
    }
}

}  // namespace dialogs
