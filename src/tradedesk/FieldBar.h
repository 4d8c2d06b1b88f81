#pragma once

#include <QDate>
#include <QList>

#include <utility>

class QLayout;
class QPushButton;
class QWidget;

/// The fields above a list that is asked for.
namespace tradedesk {

/// In one line, or in several where the window is too narrow.
QLayout* MakeFieldBar(const QList<std::pair<QString, QWidget*>>& fields, const QList<QPushButton*>& buttons);
/// The number yyyymmdd.
int DateNumber(const QDate& date);

}  // namespace tradedesk
