#pragma once

#include <QObject>

class QWidget;

namespace dialogs {

/// Numbers, dates, passwords and codes: typed without an input method, which would make other signs of them.
/// A field is known by what it is; one for codes has the input method hint `Qt::ImhLatinOnly`.
bool IsTypedPlainly(const QWidget& field);

/// A press that no one should get, nor the focus by it: the middle button would insert what was last selected
/// anywhere, and what is typed on would land there. Lists tell of a double click whatever button it was.
bool IsStray(const QObject& receiver, const QEvent& event);

/// What keyboard helpers and wheels may do to the fields of all windows. The application object has one.
class TInputRules : public QObject {
public:
    TInputRules();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;
};

}  // namespace dialogs
