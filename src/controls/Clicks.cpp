#include "controls/Clicks.h"

#include <QAbstractButton>
#include <QApplication>
#include <QMouseEvent>
#include <QWidget>

#include <algorithm>

namespace controls {

namespace {

constexpr qint64 TimeToSee = 270, TickTime = 50;
constexpr quint64 LongestUnseen = 1000;
constexpr quint64 QuickestAim = 220;  // nobody aims at something new faster after a choice

/// The pointer moves a little between the halves of a double click.
bool IsSamePlace(const QPointF& place, const QPoint& other) {
    constexpr int Reach = 20;  // pixels
    return (place.toPoint() - other).manhattanLength() <= Reach;
}

bool IsHint(const QWidget& window) {
    return window.inherits("QTipLabel");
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
    connect(&tick_, &QTimer::timeout, this, &TClicks::LetTimePass);
}

void TClicks::Watch(QWidget& target) {
    std::erase_if(targets_, [](const TTarget& each) { return !each.Widget; });
    targets_.push_back({&target, {}});
    compare_.start(0);
}

void TClicks::NoteNew(const QWidget* target, const QRegion& places) {
    if (places.isEmpty()) return;
    if (tick_.isActive()) LetTimePass();  // else the time since the last tick would count for this one, too
    new_.push_back({target, places, TimeToSee});
    if (tick_.isActive()) return;
    sinceTick_.start();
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
    return popup && event.button() == button_ && IsSamePlace(event.globalPosition(), place_) &&
           popup->geometry().adjusted(0, 0, 1, 1).contains(place_);  // menus begin right beside the pointer
}

void TClicks::FollowPress(QWindow& window, const QMouseEvent& press) {
    if (press.buttons() != press.button()) return;  // a second button while the first is held
    isLost_ = false;
    const QWidget* const popup = QApplication::activePopupWidget();
    const QWidget* const root = popup ? popup : QWidget::find(window.winId());
    if (!root || IsHint(*root)) return;
    const QPoint place = press.globalPosition().toPoint();
    const quint64 now = press.timestamp();
    if (compare_.isActive()) ComparePlaces();
    const QWidget* const pressed = root->childAt(root->mapFromGlobal(place));
    const bool isNew = std::ranges::any_of(new_, [&](const TNew& one) {
        return (!one.Target || one.Target == pressed) && one.Places.contains(place);
    });
    const bool isQuick =
        now - pressedAt_ < quint64(QApplication::doubleClickInterval()) && IsSamePlace(place, place_);
    const bool isLate = isUnseen_ && now - beganAt_ >= LongestUnseen;
    const bool isSecond = isQuick && (popup                     ? HasOpenedPopup(press)
                                      : button_ == Qt::NoButton ? now - pressedAt_ < QuickestAim
                                                                : !isLate);
    if (!isSecond) {
        window_ = root;
        beganAt_ = now;
        isUnseen_ = false;
        focus_ = nullptr;
    }
    const QWidget* const under = popup ? QApplication::topLevelAt(place) : nullptr;
    const bool isBeside = popup && !isSecond && !(under && under->windowType() == Qt::Popup);
    pressedAt_ = isBeside ? 0 : now;  // the press only closes the list
    place_ = place;
    const bool isChoice = isSecond ? button_ == Qt::NoButton : popup != nullptr;
    button_ = isChoice ? Qt::NoButton : press.button();

    const bool isElsewhere = window_ != root || (focus_ && focus_ != QApplication::focusWidget());
    if (isSecond && !isElsewhere) focus_ = QApplication::focusWidget();
    isUnseen_ = isUnseen_ || isElsewhere || isNew;
    const bool isButton =
        qobject_cast<const QAbstractButton*>(pressed) &&
        std::ranges::any_of(targets_, [pressed](const TTarget& each) { return each.Widget == pressed; });
    isLost_ = isElsewhere || (isButton && (isSecond || isUnseen_));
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
