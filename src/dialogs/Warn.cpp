#include "dialogs/Warn.h"

#include <QPointer>
#include <QWidget>

#include "dialogs/ReachedFields.h"

namespace dialogs {

void Warn(const QString& text, QWidget* place) {
    const QPointer<QWidget> field(place);
    foundation::GetDialogs().ShowMessage(text);
    if (field) FocusAndSelect(*field);
}

bool AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                   foundation::EAnswers answers, QWidget& first) {
    const QPointer<QWidget> field(&first);
    const bool isYes = foundation::AskAndRecheck(question, getChange, answers, field);
    if (field) FocusAndSelect(*field);
    return isYes;
}

}  // namespace dialogs
