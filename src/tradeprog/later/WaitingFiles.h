#pragma once

#include <QDate>
#include <QString>

namespace tradeprog {
class TOrderDesk;
}

/// The files of orders that wait: one for each user and day.
namespace tradeprog::later {

/// From one afternoon's close to the next.
QDate CurrentTradingDay();

QString PreOrderFile(const QString& user);
QString ConditionFile(const QString& user);
/// Whether the file on the disk was made for this very user: others may differ in letter case only.
bool IsNamedAfter(const QString& path, const QString& user);
/// Of other days; they are never shown again.
void DeleteOldConditionFiles(const QString& user);

/// Whether what waits was prepared at another server than this one, which is noted from now on. Practice
/// orders must not go out at the real server.
bool BelongsToAnotherServer(const TOrderDesk& desk);

/// A price outside the code's limits may be meant: the user decides. False when they go back to the price.
bool AskAboutLimits(TOrderDesk& desk, const QString& code, const QString& price);

}  // namespace tradeprog::later
