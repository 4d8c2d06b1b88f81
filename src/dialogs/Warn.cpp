#include "dialogs/Warn.h"

#include <QPointer>
#include <QWidget>

#include "dialogs/ReachedFields.h"
#include "foundation/Dialogs.h"

namespace dialogs {

void Warn(const QString& text, QWidget* place) {
    const QPointer<QWidget> field(place);
    foundation::GetDialogs().ShowMessage(text);
    if (field) LeadTo(*field);
}

}  // namespace dialogs
