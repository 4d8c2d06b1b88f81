#include "dialogs/BoxesAbove.h"

#include <QEvent>
#include <QWindow>

#include <utility>

namespace dialogs {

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

bool TBoxesAbove::eventFilter(QObject*, QEvent* event) {
    const bool isBlocked = event->type() == QEvent::WindowBlocked;
    if ((isBlocked || event->type() == QEvent::WindowUnblocked) && form_.windowHandle() &&
        form_.windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        form_.windowHandle()->setFlag(Qt::WindowStaysOnTopHint, !isBlocked);
    return false;
}

}  // namespace dialogs
