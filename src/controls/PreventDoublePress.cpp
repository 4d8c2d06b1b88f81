#include "controls/PreventDoublePress.h"

#include <QAbstractButton>
#include <QKeyEvent>
#include <QPushButton>

#include "controls/Clicks.h"

namespace controls {

namespace {

class TEnterFilter : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        if (event->type() != QEvent::KeyPress) return false;
        const int key = static_cast<const QKeyEvent*>(event)->key();
        if (key != Qt::Key_Return && key != Qt::Key_Enter) return false;
        event->accept();  // else the dialog would press its default button as well
        static_cast<QAbstractButton*>(watched)->click();
        return true;
    }
};

}  // namespace

void PressByEnter(QAbstractButton& button) {
    if (auto* const push = qobject_cast<QPushButton*>(&button)) push->setAutoDefault(false);
    button.installEventFilter(new TEnterFilter(&button));
}

void PreventDoublePress(QAbstractButton& button) {
    PressByEnter(button);
    TClicks::Get().Watch(button);
}

void EnableButton(QAbstractButton& button, bool isOn, QWidget& next) {
    if (!isOn && button.window()->focusWidget() == &button) next.setFocus();
    button.setEnabled(isOn);
}

}  // namespace controls
