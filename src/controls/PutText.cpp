#include "controls/PutText.h"

#include <QLineEdit>

namespace controls {

void PutText(QLineEdit& field, const QString& text) {
    field.setText(text);
    // `focusWidget` also finds the field while a message box has the focus.
    const QWidget* const typed = field.focusProxy() ? field.focusProxy() : &field;
    if (field.window()->focusWidget() == typed) field.selectAll();
}

void OfferPrice(QLineEdit& field, const QString& price) {
    if (field.text() == u'0' && !field.isModified()) PutText(field, price);
}

}  // namespace controls
