#include "tradeprog/later/WaitingFiles.h"

#include <QDir>
#include <QRegularExpression>

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/Times.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradeprog/order/OrderDesk.h"
#include "trading/TradingDay.h"

namespace tradeprog::later {
namespace {

QString FileOf(const QDate& day, const QString& form, const QString& user) {
    return platform::AppPath(
        form.arg(foundation::SafeFileName(user), day.toString(QStringLiteral("yyyyMMdd"))));
}

}  // namespace

QDate CurrentTradingDay() {
    return trading::TradingDay(foundation::FromSec1900(foundation::BeijingNow()));
}

QString PreOrderFile(const QString& user) {
    const QDate today = foundation::FromSec1900(foundation::BeijingNow()).date();
    return FileOf(today, QStringLiteral("%1.%2.PreOrder.Dat"), user);
}

QString ConditionFile(const QString& user) {
    // The night session's conditions go on behind midnight.
    return FileOf(CurrentTradingDay(), QStringLiteral("log/%1.%2.conditionList.dat"), user);
}

bool IsNamedAfter(const QString& path, const QString& user) {
    const QFileInfo file(path);
    const QString begin = foundation::SafeFileName(user) + u'.';
    // As the folder holds it, whatever the path says.
    for (const QString& name : file.dir().entryList(QDir::Files))
        if (name.compare(file.fileName(), Qt::CaseInsensitive) == 0) return name.startsWith(begin);
    return true;
}

void DeleteOldConditionFiles(const QString& user) {
    const QFileInfo today(ConditionFile(user));
    // The whole name: user 12 must not lose the list of user 123.
    const QRegularExpression own(
        QRegularExpression::anchoredPattern(QRegularExpression::escape(foundation::SafeFileName(user)) +
                                            QStringLiteral("\\.\\d{8}\\.conditionList\\.dat")));
    QDir folder = today.dir();
    for (const QString& name : folder.entryList(QDir::Files))
        if (name != today.fileName() && own.match(name).hasMatch()) folder.remove(name);
}

bool BelongsToAnotherServer(const TOrderDesk& desk) {
    const QString section = QStringLiteral("Waiting");
    QString user;  // keys are found without regard to letter case
    for (const QChar letter : foundation::SafeFileName(desk.Logon().User))
        user += letter.isUpper() ? QStringLiteral("^") + letter : QString(letter);
    platform::TIniFile file(ConfigIniPath());
    const QString before = file.ReadString(section, user), now = desk.GetServerId();
    if (before == now) return false;
    file.WriteString(section, user, now);
    QString error;
    if (!file.Save(&error)) foundation::ReportUnsaved(error);
    return !before.isEmpty();
}

bool AskAboutLimits(TOrderDesk& desk, const QString& code, const QString& price) {
    const QString problem = PriceLimitProblem(desk.GetLimits(*desk.Codes().Find(code)), price.toDouble());
    if (!foundation::GetDialogs().AskYesNo(problem + QStringLiteral("\n你要强制下单吗？"))) return false;
    Q_EMIT desk.Answered(problem);
    return true;
}

}  // namespace tradeprog::later
