#include "dialogs/Warn.h"

#include <QApplication>
#include <QKeyEvent>
#include <QPointer>
#include <QWidget>

#include "dialogs/ReachedFields.h"

namespace dialogs {

namespace {

/// Ignores Enter in a field until the next other key press or click in its window.
class TIgnoredEnter : public QObject {
public:
    explicit TIgnoredEnter(QWidget& field) : QObject(&field), field_(field) {
        qApp->installEventFilter(this);
    }

protected:
    bool eventFilter(QObject* watched, QEvent* event) override {
        const QEvent::Type type = event->type();
        const bool isKey = type == QEvent::KeyPress;
        if (!isKey && type != QEvent::MouseButtonPress && type != QEvent::Wheel) return false;
        if (!watched->isWidgetType() || static_cast<QWidget*>(watched)->window() != field_.window())
            return false;
        const int key = isKey ? static_cast<QKeyEvent*>(event)->key() : 0;
        if (watched == &field_ && (key == Qt::Key_Return || key == Qt::Key_Enter)) return true;
        qApp->removeEventFilter(this);
        deleteLater();
        return false;
    }

private:
    const QWidget& field_;
};

}  // namespace

void Warn(const QString& text, QWidget* place) {
    const QPointer<QWidget> field(place);
    foundation::GetDialogs().ShowMessage(text);
    if (field) FocusAndSelect(*field);
}

void BeginNext(QWidget& first) {
    FocusAndSelect(first);
    new TIgnoredEnter(first);
}

bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                   foundation::EAnswers answers, QWidget& first) {
    const QPointer<QWidget> field(&first);
    const bool isYes = foundation::AskAndRecheck(question, getChange, answers, field);
    if (field) isYes ? BeginNext(*field) : FocusAndSelect(*field);
    return isYes;
}

}  // namespace dialogs
