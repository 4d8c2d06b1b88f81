#include "dialogs/BoxesAbove.h"

#include <QApplication>
#include <QTimer>
#include <QWindow>

#include <utility>

namespace dialogs {

namespace {

int opened = 0;  // windows that take the keyboard

/// X11 window managers may give the keyboard to a note that came up meanwhile, not to whoever asked, and to
/// nobody when that window closes right behind its question.
void GiveKeyboardTo(QWidget* asker) {
    QList<QPointer<QWidget>> askers;
    for (; asker; asker = asker->parentWidget())
        if (asker->isWindow()) askers += asker;
    constexpr int Choice = 100;
    QTimer::singleShot(Choice, qApp, [askers, before = opened] {
        const QWidget* const active = QApplication::activeWindow();
        const bool isTaken = active && !active->testAttribute(Qt::WA_ShowWithoutActivating);
        if (isTaken || opened != before) return;  // or another window is about to have it
        for (const QPointer<QWidget>& one : askers)
            if (one && one->isVisible()) return one->activateWindow();
    });
}

}  // namespace

TBoxesAbove::TBoxesAbove(QDialog& form) : QObject(&form), form_(form) {
    form.installEventFilter(this);
}

TBoxesAbove::THeld TBoxesAbove::Hold(QWidget* owner) {
    THeld held;
    for (; owner; owner = owner->parentWidget())
        if (auto* const boxes = owner->findChild<TBoxesAbove*>({}, Qt::FindDirectChildrenOnly)) {
            ++boxes->boxes_;
            held += boxes;
        }
    return held;
}

void TBoxesAbove::Release(const THeld& held) {
    for (TBoxesAbove* boxes : held) {
        if (!boxes || --boxes->boxes_ > 0 || !boxes->result_) continue;
        // Whoever opened the box has still to do something with its answer.
        QMetaObject::invokeMethod(
            boxes, [boxes] { boxes->Close(*std::exchange(boxes->result_, {})); }, Qt::QueuedConnection);
    }
}

void TBoxesAbove::Close(int result) {
    if (boxes_ > 0)
        result_ = result;
    else
        form_.QDialog::done(result);
}

void TBoxesAbove::FollowVisible(bool hadKeyboard) {
    if (form_.isVisible())
        opened += !form_.testAttribute(Qt::WA_ShowWithoutActivating);
    else if (hadKeyboard && form_.isModal())
        GiveKeyboardTo(form_.parentWidget());
}

bool TBoxesAbove::eventFilter(QObject*, QEvent* event) {
    const bool isBlocked = event->type() == QEvent::WindowBlocked;
    if ((isBlocked || event->type() == QEvent::WindowUnblocked) && form_.windowHandle() &&
        form_.windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        form_.windowHandle()->setFlag(Qt::WindowStaysOnTopHint, !isBlocked);
    return false;
}

}  // namespace dialogs
