#include "tradeprog/windows/CodeBox.h"

#include <QComboBox>
#include <QLineEdit>
#include <QSignalBlocker>

namespace tradeprog {

void FillCodes(QComboBox& box, const QStringList& codes) {
    const QSignalBlocker quiet(box);
    QLineEdit& edit = *box.lineEdit();
    const QString typed = edit.text();
    const int cursor = edit.cursorPosition(), begin = edit.selectionStart(), length = edit.selectionLength();
    box.clear();
    box.addItems(codes);
    box.setCurrentIndex(box.findText(typed, Qt::MatchFixedString));
    box.setEditText(typed);
    edit.setCursorPosition(cursor);
    if (length > 0) edit.setSelection(begin, length);
}

}  // namespace tradeprog
