#pragma once

#include <QString>

namespace tradeprog {
class TOrderDesk;
}

/// The files of orders that wait, named after their user and the day on which they were begun.
namespace tradeprog::later {

/// As names of files and rows have it: yyyymmdd.
QString Today();

/// The newest one while an order in it waits, or was on its way when the program ended; else today's.
QString PreOrderFile(const QString& user);
/// The newest one; today's when there is none. Conditions live on over midnight.
QString ConditionFile(const QString& user);
/// Where the newest one's rows are written today.
QString NextConditionFile(const QString& user);
/// All but the newest.
void DeleteOldConditionFiles(const QString& user);
/// The day in the name of a file of conditions.
QString DayOf(const QString& path);
/// Whether the file on the disk was made for this very user: others may differ in letter case only.
bool IsNamedAfter(const QString& path, const QString& user);
/// Of the lock that the one program has which watches, writes and sends what this user has waiting here.
QString LockName(const QString& user);

/// Why the pages take nothing while another program has the lock.
inline const QString OnlyShownText =
    QStringLiteral("另一个 Tillbrook 正在管理本用户的自动单和预埋单，这里只能查看。它退出后由这里接着管理。");
/// A program that runs well ends when its user logs on elsewhere.
inline const QString OtherHangsText = QStringLiteral(
    "另一个 Tillbrook 没有随这次登录退出，可能已经停止响应。\n"
    "自动单仍由它监视，可能不会触发。请结束它，这里就会接着监视。");

/// Where earlier versions noted the server of all that a user has waiting; `none` without a note.
QString ServerNotedBefore(const QString& user, const QString& none);

/// At which server a prepared order was made, by its number; empty without a note. Notes lie beside the
/// orders' file, whose form has no room for them.
QString ServerOfPrepared(const QString& orderFile, int number);
/// False when it can't be written.
bool NoteServer(const QString& orderFile, int number, const QString& server);

/// As the user's list of servers names it, and its address.
QString ServerText(const QString& serverId);

/// A price outside the code's limits may be meant: the user decides. False when they go back to the price.
bool AskAboutLimits(TOrderDesk& desk, const QString& code, const QString& price);

}  // namespace tradeprog::later
