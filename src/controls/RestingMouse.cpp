#include "controls/RestingMouse.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QStyleHints>
#include <QWidget>

#include <algorithm>

namespace controls {

namespace {
constexpr qint64 TimeToSee = 500, TickTime = 50;
}  // namespace

TRestingMouse& TRestingMouse::Get() {
    static QPointer<TRestingMouse> only;
    if (!only) only = new TRestingMouse;
    return *only;
}

TRestingMouse::TRestingMouse() : QObject(qApp) {
    qApp->installEventFilter(this);
    compare_.setSingleShot(true);  // a layout costs one comparison
    connect(&compare_, &QTimer::timeout, this, &TRestingMouse::CompareAll);
    tick_.setInterval(TickTime);
    connect(&tick_, &QTimer::timeout, this, [this] {
        // While the program is too busy to show anything, or to take what was pressed, no time passes.
        timeLeft_ -= std::min(sinceTick_.restart(), 2 * TickTime);
        if (timeLeft_ <= 0) tick_.stop();
    });
}

void TRestingMouse::Watch(QWidget& target) {
    std::erase_if(targets_, [](const TTarget& each) { return !each.Widget; });
    targets_.push_back({&target, {}});
    compare_.start(0);
}

void TRestingMouse::NoteNew(const QPoint& mouse) {
    mouse_ = mouse;
    timeLeft_ = TimeToSee;
    sinceTick_.start();
    tick_.start();
}

bool TRestingMouse::IsOnNew(const QMouseEvent& press) {
    if (compare_.isActive()) CompareAll();
    // A hand that clicks trembles.
    return tick_.isActive() && (press.globalPosition().toPoint() - mouse_).manhattanLength() <=
                                   QGuiApplication::styleHints()->mouseDoubleClickDistance();
}

void TRestingMouse::CompareAll() {
    compare_.stop();
    const auto isOn = [](const QRect& place) { return !place.isEmpty() && place.contains(QCursor::pos()); };
    for (TTarget& target : targets_) {
        const QWidget* const widget = target.Widget;
        const QRect place =
            widget && widget->isVisible() ? QRect(widget->mapToGlobal(QPoint()), widget->size()) : QRect();
        if (place != target.Place && isOn(place) && !isOn(target.Place) &&
            QApplication::widgetAt(QCursor::pos()) == widget)
            NoteNew(QCursor::pos());
        target.Place = place;
    }
}

bool TRestingMouse::TakesPress(QObject& receiver, const QMouseEvent& press) {
    if (!IsOnNew(press)) return false;
    // The window system's window hears of it first. Later the button would have the focus, and the next Enter
    // would press it.
    const QObject* const pressed =
        receiver.isWindowType() ? QApplication::widgetAt(press.globalPosition().toPoint()) : &receiver;
    if (!qobject_cast<const QAbstractButton*>(pressed) ||
        std::ranges::none_of(targets_, [&](const TTarget& each) { return each.Widget == pressed; }))
        return false;
    // Who goes on clicking still means what was there.
    timeLeft_ = std::max(timeLeft_, qint64(QApplication::doubleClickInterval()));
    return true;
}

bool TRestingMouse::eventFilter(QObject* watched, QEvent* event) {
    switch (event->type()) {
        case QEvent::MouseButtonPress:
        case QEvent::MouseButtonDblClick:
            return TakesPress(*watched, static_cast<const QMouseEvent&>(*event));
        case QEvent::Hide:
            if (watched->isWidgetType())
                if (const auto& widget = static_cast<const QWidget&>(*watched);
                    widget.isWindow() && widget.frameGeometry().contains(QCursor::pos()))
                    NoteNew(QCursor::pos());  // what it has covered
            [[fallthrough]];
        case QEvent::Show:
        case QEvent::Move:
        case QEvent::Resize:
            if (!compare_.isActive()) compare_.start(0);
            [[fallthrough]];
        default:
            return false;
    }
}

}  // namespace controls
