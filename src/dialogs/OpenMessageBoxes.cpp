#include "dialogs/OpenMessageBoxes.h"

#include <QEvent>
#include <QWindow>

#include <utility>

namespace dialogs {

TOpenMessageBoxes::TOpenMessageBoxes(QDialog& form) : QObject(&form), form_(form) {
    form.installEventFilter(this);
}

TOpenMessageBoxes::THeld TOpenMessageBoxes::Hold(QWidget* owner) {
    THeld held;
    for (; owner; owner = owner->parentWidget())
        if (auto* const boxes = owner->findChild<TOpenMessageBoxes*>({}, Qt::FindDirectChildrenOnly)) {
            ++boxes->boxes_;
            held += boxes;
        }
    return held;
}

void TOpenMessageBoxes::Release(const THeld& held) {
    for (TOpenMessageBoxes* boxes : held) {
        if (!boxes || --boxes->boxes_ > 0 || !boxes->result_) continue;
        // Queued, as the function that has opened the box still has to use its answer.
        QMetaObject::invokeMethod(
            boxes, [boxes] { boxes->Close(*std::exchange(boxes->result_, {})); }, Qt::QueuedConnection);
    }
}

void TOpenMessageBoxes::Close(int result) {
    if (boxes_ > 0)
        result_ = result;
    else
        form_.QDialog::done(result);
}

bool TOpenMessageBoxes::eventFilter(QObject*, QEvent* event) {
    const bool isBlocked = event->type() == QEvent::WindowBlocked;
    if ((isBlocked || event->type() == QEvent::WindowUnblocked) && form_.windowHandle() &&
        form_.windowFlags().testFlag(Qt::WindowStaysOnTopHint))
        form_.windowHandle()->setFlag(Qt::WindowStaysOnTopHint, !isBlocked);
    return false;
}

}  // namespace dialogs
