#pragma once

#include <QObject>

#include "dialogs/ListSearch.h"

class QWidget;

namespace dialogs {

/// Numbers, dates, passwords and codes: typed without an input method, which would make other signs of them,
/// and with the keypad, whose keys are digits there also without NumLock. A field is known by what it is; one
/// for codes, or a list of them, has the input method hint `Qt::ImhLatinOnly`.
bool IsTypedPlainly(const QWidget& field);

/// A press that no one should get, nor the focus by it: the middle button would insert what was last selected
/// anywhere, and what is typed on would land there. Lists tell of a double click whatever button it was.
bool IsStray(const QObject& receiver, const QEvent& event);

/// What keyboards, their helpers and wheels do to the fields and lists of all windows. The application object
/// has one.
class TInputRules : public QObject {
public:
    TInputRules();

protected:
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    TListSearch search_;
};

}  // namespace dialogs
