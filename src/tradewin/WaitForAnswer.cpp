#include "tradewin/WaitForAnswer.h"

#include <QApplication>
#include <QEvent>
#include <QEventLoop>

#include "platform/Background.h"
#include "platform/EndSignals.h"

namespace tradewin {

namespace {

class TInputStop : public QObject {
public:
    TInputStop() : modal_(QApplication::activeModalWidget()) {
        QApplication::setOverrideCursor(Qt::WaitCursor);
        qApp->installEventFilter(this);
    }
    ~TInputStop() override { QApplication::restoreOverrideCursor(); }

protected:
    bool eventFilter(QObject* receiver, QEvent* event) override {
        // A message box that opens meanwhile gets its input: until it is closed, the wait can't end.
        if (QApplication::activeModalWidget() != modal_) return false;
        switch (event->type()) {
            case QEvent::MouseButtonRelease:
                return receiver->isWidgetType();  // the QWindow has to see that the button is released
            case QEvent::Close:
                event->ignore();
                return true;
            case QEvent::KeyPress:
            case QEvent::KeyRelease:
            case QEvent::ShortcutOverride:
            case QEvent::Shortcut:
            case QEvent::InputMethod:
            case QEvent::MouseButtonPress:
            case QEvent::MouseButtonDblClick:
            case QEvent::Wheel:
            case QEvent::ContextMenu:
                return true;
            default:
                return false;
        }
    }

private:
    const QWidget* modal_;
};

}  // namespace

trading::TTradeAnswer WaitForAnswer(const trading::TTradeRequest& request) {
    const platform::TEndDelay noEnd;
    const TInputStop stop;
    // The result if the program ends before the answer comes.
    trading::TTradeAnswer answer{false, QStringLiteral("程序正在退出"), trading::EFate::Unknown};
    QEventLoop loop;
    platform::RunInBackground(
        &loop, [request](const platform::TCancelFlag&) { return request(); },
        [&](const trading::TTradeAnswer& given) {
            answer = given;
            loop.quit();
        });
    loop.exec();
    QCoreApplication::processEvents();  // drops input that is still queued
    return answer;
}

}  // namespace tradewin
