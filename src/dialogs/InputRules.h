#pragma once

#include <QObject>

class QWidget;

namespace dialogs {

/// Numbers, dates, passwords and codes: typed without an input method, which would make other signs of them.
/// A field is known by what it is; one for codes has the input method hint `Qt::ImhLatinOnly`.
bool IsTypedPlainly(const QWidget& field);

/// What keyboard helpers, wheels and further mouse buttons may do to the fields of all windows. The
/// application object has one.
class TInputRules : public QObject {
public:
    TInputRules();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
};

}  // namespace dialogs
