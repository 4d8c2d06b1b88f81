#pragma once

#include <QDate>
#include <QList>

#include <utility>

class QDateEdit;
class QHBoxLayout;
class QPushButton;
class QWidget;

/// The line of fields above a list that is asked for.
namespace tradedesk {

QHBoxLayout* MakeFieldBar(const QList<std::pair<QString, QWidget*>>& fields,
                          const QList<QPushButton*>& buttons);
/// So many days before the exchange's today, also after midnight, until the user chooses another.
QDateEdit* MakeDateEdit(int daysBack);
/// The number yyyymmdd.
int DateNumber(const QDate& date);

}  // namespace tradedesk
