#pragma once

#include <QString>

/// The files with waiting orders. Their names contain the user and the day on which they were begun.
namespace tradeprog::later {

/// The present day as yyyymmdd, as in the names of the files and in their rows.
QString Today();

/// The newest file if an order in it still waits, or was being sent when the program ended; otherwise
/// today's.
QString PreOrderFile(const QString& user);
/// The newest file, as conditional orders stay valid after midnight; today's if there is none.
QString ConditionFile(const QString& user);
/// The path under which the rows of the newest file are saved today.
QString NextConditionFile(const QString& user);
/// Deletes all files but the newest.
void DeleteOldConditionFiles(const QString& user);
/// The day in the name of such a file.
QString DayOf(const QString& path);
/// Whether the file was made for exactly this user, and not for one whose name differs only in letter case.
bool IsNamedAfter(const QString& path, const QString& user);
/// Name of the lock for this user and program folder. Only the program that holds it watches, saves and sends
/// the waiting orders.
QString LockName(const QString& user);

/// Shown on the pages while another program has the lock: they take no orders then.
inline const QString OnlyShownText =
    QStringLiteral("另一个 Tillbrook 正在管理本用户的自动单和预埋单，这里只能查看。它退出后由这里接着管理。");
/// Shown if the other program has not ended after this logon, as it should: it may hang.
inline const QString OtherHangsText = QStringLiteral(
    "另一个 Tillbrook 没有随这次登录退出，可能已经停止响应。\n"
    "自动单仍由它监视，可能不会触发。请结束它，这里就会接着监视。");

/// The server at which all waiting orders of the user were made, as earlier versions saved it; `none` if they
/// didn't.
QString ServerNotedBefore(const QString& user, const QString& none);

/// The server at which the prepared order with this number was made; empty if that isn't known. It is saved
/// in a second file, as the format of `orderFile` has no field for it.
QString ServerOfPrepared(const QString& orderFile, int number);
/// Saves that server. Returns false if the file can't be written.
bool NoteServer(const QString& orderFile, int number, const QString& server);

/// The server's name in the user's list, and its address.
QString ServerText(const QString& serverId);

}  // namespace tradeprog::later
