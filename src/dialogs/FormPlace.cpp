#include "dialogs/FormPlace.h"

#include <QApplication>
#include <QLayout>
#include <QScreen>
#include <QScrollArea>
#include <QScrollBar>
#include <QTimer>
#include <QWindow>

#include <algorithm>
#include <utility>

namespace dialogs {

namespace {

/// Sets the position of a window again when it appears. While an X11 window manager puts a frame around the
/// window, Qt may store a wrong position, and would then open pop-up lists and messages in the wrong place.
class TOpeningPlace : public QObject {
public:
    explicit TOpeningPlace(QWidget& form) : QObject(&form), form_(form), place_(form.pos()) {
        form.windowHandle()->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        auto& window = static_cast<QWindow&>(*watched);
        const bool isOnScreen = event->type() == QEvent::Expose && window.isExposed();
        if (!isOnScreen && event->type() != QEvent::Hide) return false;
        window.removeEventFilter(this);
        deleteLater();
        if (isOnScreen && !form_.isMaximized()) window.setPosition(place_);
        return false;
    }

private:
    QWidget& form_;
    const QPoint place_;
};

void Scroll(QWidget& contents) {
    QLayout* const place = contents.parentWidget()->layout();
    if (!place) return;  // it scrolls already, since an earlier opening
    QWidget* const focused = contents.window()->focusWidget();
    auto* const area = new QScrollArea;
    area->setFrameShape(QFrame::NoFrame);
    area->setFocusPolicy(Qt::NoFocus);
    area->setWidgetResizable(true);
    area->setMinimumWidth(contents.minimumSizeHint().width() + area->verticalScrollBar()->sizeHint().width());
    delete place->replaceWidget(&contents, area);
    area->setWidget(&contents);
    QObject::connect(qApp, &QApplication::focusChanged, area, [area](QWidget*, QWidget* field) {
        const bool fits = field && field->height() < area->viewport()->height();
        if (fits && area->widget()->isAncestorOf(field)) area->ensureWidgetVisible(field);
    });
    for (QWidget* late : {&contents, static_cast<QWidget*>(area)})
        late->show();
    if (focused) focused->setFocus();  // the change of the parent has removed the focus
}

}  // namespace

TFormPlace::TFormPlace(QWidget& form) : form_(form) {
    const auto follow = [this](const QScreen* screen) {
        QObject::connect(screen, &QScreen::availableGeometryChanged, &form_, [this] { KeepInView(); });
    };
    for (const QScreen* screen : QGuiApplication::screens())
        follow(screen);
    QObject::connect(qApp, &QGuiApplication::screenAdded, &form_, follow);
    QObject::connect(
        qApp, &QGuiApplication::screenRemoved, &form_, [this] { KeepInView(); }, Qt::QueuedConnection);
}

void TFormPlace::KeepInView() {
    isLate_ = !form_.isVisible() || form_.isMaximized();
    if (isLate_) return;
    QRect place = form_.frameGeometry();
    QRegion outside = place;
    for (const QScreen* screen : QGuiApplication::screens())
        outside -= screen->availableGeometry();
    if (outside.isEmpty()) return;
    const QRect room = form_.screen()->availableGeometry();
    form_.resize(form_.size().boundedTo(room.size()));  // the screen that has gone may have been larger
    place.setSize(form_.frameSize());
    place.moveRight(std::min(place.right(), room.right()));
    place.moveBottom(std::min(place.bottom(), room.bottom()));
    form_.move(std::max(place.left(), room.left()), std::max(place.top(), room.top()));
}

void TFormPlace::Fit(QWidget& contents) {
    // Qt moves the window over its owner only after this, so it may still be on another screen.
    const bool isPlaced = form_.testAttribute(Qt::WA_Moved) || !form_.parentWidget();
    const QScreen& screen = *(isPlaced ? &form_ : form_.parentWidget()->window())->screen();
    const QSize room = std::exchange(wasOpen_, true) ? screen.availableVirtualSize() : screen.availableSize();
    if (form_.isMaximized() || form_.size().boundedTo(room) == form_.size()) return;
    if (std::max(form_.minimumHeight(), form_.minimumSizeHint().height()) > room.height()) {
        form_.setMinimumHeight(std::min(form_.minimumHeight(), room.height()));
        Scroll(contents);
    }
    form_.resize(form_.size().boundedTo(room));
}

void TFormPlace::Return() {
    constexpr int ReturnTime = 100;
    if (isLate_) QTimer::singleShot(ReturnTime, &form_, [this] { KeepInView(); });
}

void TFormPlace::Hold() {
    if (isLate_ || form_.isMaximized()) KeepInView();
    form_.setAttribute(Qt::WA_Moved);
    new TOpeningPlace(form_);
}

void MoveAside(QWidget& window) {
    constexpr int FromTop = 90;
    const QRect screen = window.screen()->availableGeometry();
    window.move(screen.left(), screen.top() + FromTop);
}

}  // namespace dialogs
