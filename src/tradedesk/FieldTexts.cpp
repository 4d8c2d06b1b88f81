#include "tradedesk/FieldTexts.h"

#include <QComboBox>
#include <QLineEdit>

namespace tradedesk {

QStringList FieldTexts(const QWidget& window) {
    QStringList texts;
    for (const auto* line : window.findChildren<QLineEdit*>())
        texts += line->text();
    for (const auto* box : window.findChildren<QComboBox*>())
        texts += box->currentText();
    return texts;
}

}  // namespace tradedesk
