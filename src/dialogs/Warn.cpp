#include "dialogs/Warn.h"

#include <QPointer>
#include <QWidget>

#include "foundation/Dialogs.h"

namespace dialogs {

void Warn(const QString& text, QWidget* place) {
    const QPointer<QWidget> field(place);
    foundation::GetDialogs().ShowMessage(text);
    if (field) field->setFocus();
}

}  // namespace dialogs
