#include "controls/Clicks.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QWidget>

#include <algorithm>

namespace controls {

namespace {

constexpr qint64 TimeToSee = 270, TickTime = 50;
constexpr quint64 LongestUnseen = 1000, QuickestAim = 220;  // nobody aims faster after a choice

/// The pointer moves a little between the halves of a double click.
bool IsSamePlace(const QPointF& place, const QPoint& other) {
    constexpr int Reach = 20;  // pixels
    return (place.toPoint() - other).manhattanLength() <= Reach;
}

bool IsHint(const QWidget& window) {
    return window.inherits("QTipLabel");
}

/// Milliseconds after a press in which another one may belong to it.
quint64 SpanAfter(const QPoint& place) {
    if (!QApplication::activePopupWidget()) return quint64(QApplication::doubleClickInterval());
    const QWidget* const window = QApplication::topLevelAt(place);
    // Beside an open list, a press only closes the list.
    return window && window->windowType() == Qt::Popup ? QuickestAim : 0;
}

}  // namespace

TClicks& TClicks::Get() {
    static QPointer<TClicks> only;
    if (!only) only = new TClicks;
    return *only;
}

TClicks::TClicks() : QObject(qApp) {
    qApp->installEventFilter(this);
    compare_.setSingleShot(true);  // one comparison for all changes of a layout
    connect(&compare_, &QTimer::timeout, this, &TClicks::ComparePlaces);
    tick_.setInterval(TickTime);
    sinceTick_.start();
    connect(&tick_, &QTimer::timeout, this, &TClicks::LetTimePass);
}

void TClicks::Watch(QWidget& target) {
    std::erase_if(targets_, [](const TTarget& each) { return !each.Widget; });
    targets_.push_back({&target, {}});
    compare_.start(0);
}

void TClicks::NoteNew(const QWidget* target, const QRegion& places) {
    if (places.isEmpty()) return;
    LetTimePass();  // else the time since the last tick would count for this one, too
    new_.push_back({target, places, TimeToSee});
    tick_.start();
}

void TClicks::ComparePlaces() {
    compare_.stop();
    for (TTarget& target : targets_) {
        const QWidget* const widget = target.Widget;
        const QRect place =
            widget && widget->isVisible() ? QRect(widget->mapToGlobal(QPoint()), widget->size()) : QRect();
        if (place != target.Place) NoteNew(widget, QRegion(place) - target.Place);
        target.Place = place;
    }
}

void TClicks::LetTimePass() {
    // Time in which the program is too busy to paint or to read input doesn't count.
    const qint64 passed = std::min(sinceTick_.restart(), 2 * TickTime);
    for (TNew& one : new_)
        one.TimeLeft -= passed;
    std::erase_if(new_, [](const TNew& one) { return one.TimeLeft <= 0; });
    if (new_.empty()) tick_.stop();
}

bool TClicks::HasOpenedPopup(const QMouseEvent& event) const {
    const QWidget* const popup = QApplication::activePopupWidget();
    return popup && popup != window_ && event.button() == button_ &&
           IsSamePlace(event.globalPosition(), place_) &&
           popup->geometry().adjusted(0, 0, 1, 1).contains(place_);  // menus begin right beside the pointer
}

bool TClicks::IsRepeated(const QMouseEvent& press) const {
    const quint64 now = press.timestamp();
    const bool isOver = now - pressedAt_ >= span_ || (isUnseen_ && now - beganAt_ >= LongestUnseen);
    const bool isInList = QApplication::activePopupWidget() && !HasOpenedPopup(press);
    return !isOver && !isInList && IsSamePlace(press.globalPosition(), place_);
}

void TClicks::FollowPress(QWindow& target, const QMouseEvent& press) {
    if (press.buttons() != press.button()) return;  // a second button while the first is held
    isLost_ = false;
    const QWidget* const popup = QApplication::activePopupWidget();
    const QWidget* const window = popup ? popup : QWidget::find(target.winId());
    if (!window || IsHint(*window)) return;
    const bool isRepeated = IsRepeated(press);
    pressedAt_ = press.timestamp();
    place_ = press.globalPosition().toPoint();
    button_ = press.button();
    if (!isRepeated) {
        window_ = window;
        focus_ = nullptr;
        beganAt_ = pressedAt_;
        isUnseen_ = false;
        span_ = SpanAfter(place_);
    }
    const bool isElsewhere = window_ != window || (focus_ && focus_ != QApplication::focusWidget());
    if (isRepeated && !isElsewhere) focus_ = QApplication::focusWidget();

    if (compare_.isActive()) ComparePlaces();
    const QWidget* const pressed = window->childAt(window->mapFromGlobal(place_));
    isUnseen_ |= isElsewhere;
    for (const TNew& one : new_)
        isUnseen_ |= (!one.Target || one.Target == pressed) && one.Places.contains(place_);
    const bool isButton = qobject_cast<const QAbstractButton*>(pressed) &&
                          std::ranges::count(targets_, pressed, &TTarget::Widget) > 0;
    isLost_ = isElsewhere || (isButton && (isRepeated || isUnseen_));
}

bool TClicks::eventFilter(QObject* watched, QEvent* event) {
    auto* const widget = watched->isWidgetType() ? static_cast<QWidget*>(watched) : nullptr;
    switch (event->type()) {
        // Handled at the window, before its widgets get the event: else an ignored press would still give a
        // button the focus, and the next Enter would press it.
        case QEvent::MouseButtonPress:
            if (watched->isWindowType())
                FollowPress(static_cast<QWindow&>(*watched), static_cast<const QMouseEvent&>(*event));
            [[fallthrough]];
        case QEvent::MouseButtonDblClick:  // its press came first
        case QEvent::MouseButtonRelease:
            return watched->isWindowType() &&
                   (isLost_ || HasOpenedPopup(static_cast<const QMouseEvent&>(*event)));
        case QEvent::Enter:
            if (widget && IsHint(*widget)) widget->hide();
            return false;
        case QEvent::Hide:
            if (widget && widget->isWindow() && !IsHint(*widget))
                NoteNew(nullptr, widget->frameGeometry());  // uncovers what is below
            [[fallthrough]];
        case QEvent::Show:
        case QEvent::Move:
        case QEvent::Resize:
            if (!compare_.isActive()) compare_.start(0);
            return false;
        default:
            return false;
    }
}

}  // namespace controls
