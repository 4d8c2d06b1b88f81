#include "tradeprog/later/WaitingFiles.h"

#include <QCryptographicHash>
#include <QDir>
#include <QRegularExpression>

#include <algorithm>

#include "foundation/Files.h"
#include "foundation/Times.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradeprog/core/Settings.h"
#include "tradeprog/core/TradeServer.h"
#include "trading/PreOrders.h"

namespace tradeprog::later {
namespace {

const QString PreOrders = QStringLiteral("%1.%2.PreOrder.Dat"),
              Conditions = QStringLiteral("log/%1.%2.conditionList.dat"), Servers = QStringLiteral("Servers");

QString TodaysFile(const QString& form, const QString& user) {
    return platform::AppPath(form.arg(foundation::SafeFileName(user), Today()));
}

/// The user's files of this kind, newest first. Ignores the letter case, as opening a file does.
QStringList FilesOf(const QString& form, const QString& user) {
    const QFileInfo todays(TodaysFile(form, user));
    // The whole name must match: user 12 must not get the list of user 123.
    QString pattern = QRegularExpression::escape(todays.fileName());
    pattern.replace(pattern.lastIndexOf(Today()), Today().size(), QStringLiteral("\\d{8}"));
    const QRegularExpression own(QRegularExpression::anchoredPattern(pattern),
                                 QRegularExpression::CaseInsensitiveOption);
    const QDir folder = todays.dir();
    QStringList files;
    for (const QString& name : folder.entryList(QDir::Files).filter(own))
        files.append(folder.filePath(name));
    std::ranges::sort(files, std::greater(), DayOf);
    return files;
}

}  // namespace

QString Today() {
    return QString::number(foundation::Sec1900ToYmd(foundation::BeijingNow()));
}

QString DayOf(const QString& path) {
    return path.section(u'.', -3, -3);
}

QString PreOrderFile(const QString& user) {
    const QString last = FilesOf(PreOrders, user).value(0);
    return !last.isEmpty() && trading::TPreOrderList::HasOpen(last) ? last : TodaysFile(PreOrders, user);
}

QString ConditionFile(const QString& user) {
    return FilesOf(Conditions, user).value(0, TodaysFile(Conditions, user));
}

QString NextConditionFile(const QString& user) {
    QString path = ConditionFile(user);
    const QString day = DayOf(path);
    if (day < Today()) path.replace(path.lastIndexOf(day), day.size(), Today());
    return path;
}

void DeleteOldConditionFiles(const QString& user) {
    for (const QString& old : FilesOf(Conditions, user).mid(1))
        QFile::remove(old);
}

QString LockName(const QString& user) {
    const QString folder = QFileInfo(platform::GetAppFolder()).canonicalFilePath();
    const QByteArray whose = (folder + u'\n' + user).toUtf8();
    return QStringLiteral("Tillbrook-") +
           QString::fromLatin1(QCryptographicHash::hash(whose, QCryptographicHash::Md5).toHex());
}

bool IsNamedAfter(const QString& path, const QString& user) {
    const QFileInfo file(path);
    const QString begin = foundation::SafeFileName(user) + u'.';
    // The name as it is on the disk, which the path may spell in another letter case.
    for (const QString& name : file.dir().entryList(QDir::Files))
        if (name.compare(file.fileName(), Qt::CaseInsensitive) == 0) return name.startsWith(begin);
    return true;
}

QString ServerNotedBefore(const QString& user, const QString& none) {
    QString key;  // marks capital letters, as INI keys ignore the letter case
    for (const QChar letter : foundation::SafeFileName(user))
        key += letter.isUpper() ? QStringLiteral("^") + letter : QString(letter);
    return platform::TIniFile(ConfigIniPath()).ReadString(QStringLiteral("Waiting"), key, none);
}

QString ServerOfPrepared(const QString& orderFile, int number) {
    return platform::TIniFile(orderFile + u'.' + Servers).ReadString(Servers, QString::number(number));
}

bool NoteServer(const QString& orderFile, int number, const QString& server) {
    platform::TIniFile notes(orderFile + u'.' + Servers);
    notes.WriteString(Servers, QString::number(number), server);
    return notes.Save();
}

QString ServerText(const QString& serverId) {
    const trading::TServerList servers = ServerList();
    for (const QString& name : servers.GetNames())
        if (TTradeServer::IdOf(servers.ReadServer(name)) == serverId)
            return QStringLiteral("%1（%2）").arg(name, serverId);
    return serverId;
}

}  // namespace tradeprog::later
