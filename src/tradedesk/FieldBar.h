#pragma once

#include <QDate>
#include <QList>

#include <utility>

class QDateEdit;
class QLayout;
class QPushButton;
class QWidget;

/// The fields above a list, for its query.
namespace tradedesk {

/// The fields with their captions, and the buttons, in several lines if the window is narrow.
QLayout* MakeFieldBar(const QList<std::pair<QString, QWidget*>>& fields, const QList<QPushButton*>& buttons);
/// Checks the days of a query. If the first one is after the last, tells the user, moves the focus there and
/// returns false.
bool CheckDays(QDateEdit& first, const QDateEdit& last);
/// The date as a number: yyyymmdd.
int DateNumber(const QDate& date);

}  // namespace tradedesk
