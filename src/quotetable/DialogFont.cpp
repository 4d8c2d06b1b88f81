#include "quotetable/DialogFont.h"

#include <QWidget>

#include "controls/skin/Theme.h"

namespace quotetable {

void ApplyPriceDialogFont(QWidget& dialog) {
    const QString family = controls::UiFont().family();
    QList<QWidget*> widgets = dialog.findChildren<QWidget*>();
    widgets.prepend(&dialog);
    for (QWidget* widget : widgets) {
        QFont font = widget->font();
        font.setFamily(family);
        widget->setFont(font);
    }
}

}  // namespace quotetable
