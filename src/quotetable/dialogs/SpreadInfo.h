#pragma once

#include <QStringList>

#include <functional>

class QWidget;

namespace quotetable {

/// What a spread is called, beside its members and formulas.
struct TSpreadInfo {
    QString Name;
    QString Decimals;  // empty: the largest of the members
    QString Memo;
};

/// False when the user cancelled. `problemOf` tells why a name can't be used; empty when it can.
bool EditSpreadInfo(TSpreadInfo& info, const QStringList& sectors,
                    const std::function<QString(const QString&)>& problemOf, QWidget* parent);

}  // namespace quotetable
