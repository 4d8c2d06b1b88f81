#include "tradeprog/core/Settings.h"

#include <type_traits>

#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace tradeprog {
namespace {

const QString Config = QStringLiteral("Config"), Size = QStringLiteral("Size"), Info = QStringLiteral("Info");

struct TSwitch {
    QString Key;
    bool TClientSettings::*Value;
};
const QList<TSwitch>& Switches() {
    static const QList<TSwitch> all{
        {QStringLiteral("NeedPriceLog"), &TClientSettings::NeedPriceLog},
        {QStringLiteral("NeedTradeLog"), &TClientSettings::NeedTradeLog},
        {QStringLiteral("AutoGetMaxAmount"), &TClientSettings::AutoGetMaxAmount},
        {QStringLiteral("AutoGetPrice"), &TClientSettings::AutoGetPrice},
        {QStringLiteral("HintOnEntrust"), &TClientSettings::HintOnEntrust},
        {QStringLiteral("ShowUserName"), &TClientSettings::ShowUserName},
        {QStringLiteral("FilterVisible"), &TClientSettings::FilterVisible},
        {QStringLiteral("NeedUserConfirmBeforeSendEntrust"),
         &TClientSettings::NeedUserConfirmBeforeSendEntrust},
        {QStringLiteral("NewOrderInputFirstPrice"), &TClientSettings::NewOrderInputFirstPrice},
        {QStringLiteral("FutureStatusWidthAutoAdjust"), &TClientSettings::FutureStatusWidthAutoAdjust},
        {QStringLiteral("TransferCompressModeEnabled"), &TClientSettings::TransferCompressModeEnabled},
    };
    return all;
}

/// Keys that this program doesn't use, but writes for programs of other installations that share the file.
struct TKept {
    QString Section, Keys, Value;
};
const QList<TKept>& KeptKeys() {
    static const QString query = QStringLiteral("QueryParam");
    static const QList<TKept> all{
        {Config, QStringLiteral("ThreadEnabled"), QStringLiteral("1")},
        {Config, QStringLiteral("EntrustWarnTic"), QStringLiteral("5000")},
        {Config, QStringLiteral("QueryMaxAmountTic"), QStringLiteral("60000")},
        {query,
         QStringLiteral("QueryMode,EntrustQueryDirection,HoldQueryMode,HoldQueryDirection,MatchQueryMode,"
                        "MatchQueryDirection,HisMatchQueryMode,HisMatchQueryDirection"),
         QStringLiteral("0")},
        {query, QStringLiteral("EntrustRowCount,HoldQueryRowCount,MatchQueryRowCount,HisMatchQueryRowCount"),
         QStringLiteral("100")},
    };
    return all;
}

}  // namespace

QDate GetTradingDay(const QDateTime& now, int checkPoint) {
    const QDate day = now.addSecs(-qint64(checkPoint) * 36).date();
    return day.addDays(-std::max(0, day.dayOfWeek() - Qt::Friday));
}

QString ConfigIniPath() {
    return platform::AppPath(QStringLiteral("CONFIG.INI"));
}

TClientSettings LoadLocalParams() {
    const platform::TIniFile file(ConfigIniPath());
    TClientSettings settings;
    for (const TSwitch& one : Switches())
        settings.*one.Value = file.ReadInteger(Config, one.Key, settings.*one.Value) != 0;
    settings.QueryStatus = file.ReadString(Config, QStringLiteral("QueryStatus"), settings.QueryStatus);
    settings.LastSkinIndex =
        file.ReadInteger(Config, QStringLiteral("LastSkinIndex"), settings.LastSkinIndex);
    settings.WorkDayCheckPoint =
        file.ReadInteger(Config, QStringLiteral("WorkDayCheckPoint"), settings.WorkDayCheckPoint);
    settings.HiddenPages = file.ReadInteger(Config, QStringLiteral("HiddenPages")) != 0;
    settings.PasswordC1 = file.ReadString(Config, QStringLiteral("C1")).toUInt();
    settings.PasswordC2 = file.ReadString(Config, QStringLiteral("C2")).toUInt();
    settings.UserHttpStr = file.ReadString(Config, QStringLiteral("UserHttpStr"));
    settings.ServiceHttpStr = file.ReadString(Config, QStringLiteral("ServiceHttpStr"));
    settings.MainTel = file.ReadString(Config, QStringLiteral("MainTel"));
    settings.Techtel = file.ReadString(Config, QStringLiteral("Techtel"));
    settings.ServeTel = file.ReadString(Config, QStringLiteral("ServeTel"));
    settings.FormMaxFlog = file.ReadInteger(Size, QStringLiteral("FormMaxFlog")) != 0;
    settings.Width = file.ReadInteger(Size, QStringLiteral("Width"), settings.Width);
    settings.Height = file.ReadInteger(Size, QStringLiteral("Height"), settings.Height);
    settings.ExchangeName =
        file.ReadString(QStringLiteral("Name"), QStringLiteral("公司名称"), settings.ExchangeName);
    settings.Font = file.ReadString(QStringLiteral("Font"), QStringLiteral("Data"));

    const auto choice = [&file](QStringView section, QStringView key, QStringView digit,
                                QStringView caption) {
        return file.ReadString(section.toString(), key.toString(), digit.toString()) + u' ' +
               caption.toString();
    };
    settings.SideList = {choice(u"bs", u"买入", u"1", u"买入"), choice(u"bs", u"卖出", u"3", u"卖出")};
    settings.OpenCloseList = {choice(u"kp", u"开仓", u"1", u"订货"), choice(u"kp", u"平仓", u"3", u"转让"),
                              choice(u"kp", u"平今仓", u"2", u"转今订")};
    return settings;
}

bool SaveLocalParams(const TClientSettings& settings, const TClientSettings& before, QString* error) {
    platform::TIniFile file(ConfigIniPath());
    const auto write = [&](const QString& section, const QString& key, auto TClientSettings::*value) {
        if (settings.*value == before.*value && file.ValueExists(section, key)) return;
        if constexpr (std::is_same_v<decltype(value), QString TClientSettings::*>)
            file.WriteString(section, key, settings.*value);
        else
            file.WriteInteger(section, key, settings.*value);
    };
    for (const TSwitch& one : Switches())
        write(Config, one.Key, one.Value);
    write(Config, QStringLiteral("QueryStatus"), &TClientSettings::QueryStatus);
    write(Config, QStringLiteral("LastSkinIndex"), &TClientSettings::LastSkinIndex);
    write(Config, QStringLiteral("WorkDayCheckPoint"), &TClientSettings::WorkDayCheckPoint);
    for (const TKept& kept : KeptKeys())
        for (const QString& key : kept.Keys.split(u','))
            file.WriteString(kept.Section, key, file.ReadString(kept.Section, key, kept.Value));
    write(Size, QStringLiteral("FormMaxFlog"), &TClientSettings::FormMaxFlog);
    write(Size, QStringLiteral("Width"), &TClientSettings::Width);
    write(Size, QStringLiteral("Height"), &TClientSettings::Height);
    write(QStringLiteral("Font"), QStringLiteral("Data"), &TClientSettings::Font);
    return file.Save(error);
}

trading::TServerList ServerList() {
    return trading::TServerList(ConfigIniPath(), QStringLiteral("Index"), false);
}

TRememberedLogon LoadLogon() {
    const platform::TIniFile file(ConfigIniPath());
    TRememberedLogon logon;
    logon.Server = ServerList().GetLast();
    logon.Save = file.ReadInteger(Info, QStringLiteral("Save")) != 0;
    if (logon.Save) logon.User = RememberedUser(logon.Server);
    return logon;
}

void SaveLogon(const TRememberedLogon& logon) {
    platform::TIniFile file(ConfigIniPath());
    file.WriteString(QStringLiteral("Last"), QStringLiteral("Index"), logon.Server);
    file.WriteInteger(Info, QStringLiteral("Save"), logon.Save);
    if (logon.Save) file.WriteString(logon.Server, QStringLiteral("UserName"), logon.User);
    QString error;
    if (!file.Save(&error)) foundation::ReportUnsaved(error);
}

QString RememberedUser(const QString& server) {
    return server.isEmpty() ? QString() : ServerList().ReadOption(server, QStringLiteral("UserName"));
}

QString ExpandCodeShortcut(QChar key) {
    const bool isDigit = key >= u'0' && key <= u'9';
    if (!isDigit && key != u'+' && key != u'-' && key != u'.') return QString(key);
    static const QStringList usual{
        QString(),           QStringLiteral("cu"), QStringLiteral("al"), QStringLiteral("ru"),
        QStringLiteral("a"), QStringLiteral("m"),  QStringLiteral("WT"), QStringLiteral("WS"),
        QStringLiteral("IF")};
    const QString own = platform::TIniFile(ConfigIniPath()).ReadString(QStringLiteral("Code"), QString(key));
    return !own.isEmpty() || !isDigit ? own : usual.value(key.digitValue());
}

double ReadPriceStep(const QString& code) {
    const platform::TIniFile file(platform::AppPath(QStringLiteral("Codes.INI")));
    return std::max(file.ReadString(Config, code).toDouble(), 0.0);
}

}  // namespace tradeprog
