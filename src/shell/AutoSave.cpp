#include "shell/AutoSave.h"

#include <QApplication>
#include <QEvent>

namespace shell {

namespace {
constexpr int RestTime = 1000;
constexpr int LongestWait = 10000;
}  // namespace

TAutoSave::TAutoSave(std::function<void()> save, QObject* parent) : QObject(parent), save_(std::move(save)) {
    timer_.setSingleShot(true);
    connect(&timer_, &QTimer::timeout, this, &TAutoSave::Save);
    qApp->installEventFilter(this);
}

bool TAutoSave::eventFilter(QObject* watched, QEvent* event) {
    const QEvent::Type type = event->type();
    if ((type != QEvent::MouseButtonRelease && type != QEvent::KeyRelease && type != QEvent::Wheel) ||
        !watched->isWidgetType())
        return false;
    if (!timer_.isActive()) due_.start();
    if (!due_.hasExpired(LongestWait)) timer_.start(RestTime);
    return false;
}

void TAutoSave::Save() {
    // Waits for the end of a drag, and for a modal dialog to close, as it may be changing the settings.
    if (QApplication::mouseButtons() != Qt::NoButton || QApplication::activeModalWidget() != nullptr)
        timer_.start(RestTime);
    else
        save_();
}

}  // namespace shell
