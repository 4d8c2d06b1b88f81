#pragma once

#include <QDateTime>
#include <QStringList>

#include "trading/ServerList.h"

namespace tradeprog {

/// CONFIG.INI without its servers: the options of the main window.
struct TClientSettings {
    bool NeedPriceLog = true;
    bool NeedTradeLog = true;
    bool AutoGetMaxAmount = true;
    bool AutoGetPrice = false;
    bool HintOnEntrust = false;
    bool ShowUserName = true;
    bool FilterVisible = true;
    bool NeedUserConfirmBeforeSendEntrust = true;
    bool NewOrderInputFirstPrice = true;
    bool FutureStatusWidthAutoAdjust = true;
    bool TransferCompressModeEnabled = false;  // of bills
    bool HiddenPages = false;                  // those without a tab have one; set by the installation
    int LastSkinIndex = 0;
    int WorkDayCheckPoint = 1730;                        // see GetTradingDay
    QString QueryStatus = QStringLiteral("1256789ABC");  // letters of the order states that are asked for
    int Width = 660, Height = 310;
    bool FormMaxFlog = false;  // the window was maximised
    QString ExchangeName = QStringLiteral("Oxbow农副产品交易中心");
    QString Font;  // see controls/FontText.h
    /// Of the installation: what the trade server reads bank passwords with, web sites and telephone lines.
    quint32 PasswordC1 = 0, PasswordC2 = 0;  // see trading/PasswordField.h
    QString UserHttpStr, ServiceHttpStr, MainTel, Techtel, ServeTel;

    /// Choices of the order panel, each with the key that picks it in front.
    QStringList SideList, OpenCloseList;
};

/// The day that is traded at that moment (the clock is foundation::BeijingNow); weekends belong to the Friday
/// before. `checkPoint` is the hour at which a day begins, times 100.
QDate GetTradingDay(const QDateTime& now, int checkPoint);

QString ConfigIniPath();
TClientSettings LoadLocalParams();
/// Texts that only the installation sets stay as they are.
bool SaveLocalParams(const TClientSettings& settings, QString* error);

trading::TServerList ServerList();
/// The user name remembered for a server; nothing is remembered while the box was not ticked.
struct TRememberedLogon {
    bool Save = false;
    QString Server, User;
};
TRememberedLogon LoadLogon();
void SaveLogon(const TRememberedLogon& logon);
QString RememberedUser(const QString& server);

/// What a key typed into an empty code box stands for: "3" for "ru".
QString ExpandCodeShortcut(QChar key);
/// Step of the code's price (Codes.INI); 1 without one.
QString ReadPriceStep(const QString& code);

}  // namespace tradeprog
