#include "controls/PressOnce.h"

#include <QAbstractButton>
#include <QApplication>
#include <QKeyEvent>
#include <QMouseEvent>
#include <QPushButton>

#include "controls/RestingMouse.h"

namespace controls {

namespace {

class TPressFilter : public QObject {
public:
    using QObject::QObject;

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        switch (event->type()) {
            case QEvent::KeyPress: {
                const int key = static_cast<const QKeyEvent*>(event)->key();
                if (key != Qt::Key_Return && key != Qt::Key_Enter) return false;
                event->accept();  // or the dialog would press its default button as well
                static_cast<QAbstractButton*>(watched)->click();
                return true;
            }
            case QEvent::MouseButtonDblClick:
            case QEvent::MouseButtonPress: {
                // By time: of three quick clicks only the second one counts as a double click.
                const quint64 at = static_cast<const QMouseEvent*>(event)->timestamp();
                const bool isSecond = event->type() == QEvent::MouseButtonDblClick ||
                                      (pressedAt_ != 0 && at - pressedAt_ < Interval());
                pressedAt_ = at;
                return isSecond;
            }
            default:
                return false;
        }
    }

private:
    static quint64 Interval() { return quint64(QApplication::doubleClickInterval()); }

    quint64 pressedAt_ = 0;
};

}  // namespace

void PressOnce(QAbstractButton& button) {
    if (auto* const push = qobject_cast<QPushButton*>(&button)) push->setAutoDefault(false);
    button.installEventFilter(new TPressFilter(&button));
    TRestingMouse::Get().Watch(button);
}

}  // namespace controls
