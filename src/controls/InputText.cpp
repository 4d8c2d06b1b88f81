#include "controls/InputText.h"

#include <QLineEdit>

namespace controls {

void SetInputText(QLineEdit& field, const QString& text) {
    field.setText(text);
    // `focusWidget` also finds the field while a message box has the focus.
    const QWidget* const typed = field.focusProxy() ? field.focusProxy() : &field;
    if (field.window()->focusWidget() == typed) field.selectAll();
}

void SetChosenPrice(QLineEdit& field, const QString& price) {
    SetInputText(field, price);
    field.setModified(true);
}

void SetPriceIfZero(QLineEdit& field, const QString& price, const QString& former) {
    if ((field.text() == u'0' || field.text() == former) && !field.isModified()) SetInputText(field, price);
}

}  // namespace controls
