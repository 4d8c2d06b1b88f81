#pragma once

#include <QStringList>

#include <functional>

class QWidget;

namespace quotetable {

/// Name, decimals and description of a spread.
struct TSpreadInfo {
    QString Name;
    QString Decimals;  // empty: as many as the member with the most
    QString Memo;
};

/// Opens a window in which the user edits `info`. Returns false if he cancels. `problemOf` returns why a name
/// can't be used, or an empty text.
bool EditSpreadInfo(TSpreadInfo& info, const QStringList& sectors,
                    const std::function<QString(const QString&)>& problemOf, QWidget* parent);

}  // namespace quotetable
