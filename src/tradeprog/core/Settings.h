#pragma once

#include <QDateTime>
#include <QStringList>

#include "trading/ServerList.h"

namespace tradeprog {

/// The options of the main window, from CONFIG.INI. The servers in that file are read by `ServerList`.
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
    bool TransferCompressModeEnabled = false;  // allows the server to compress bills
    bool HiddenPages = false;  // shows the tabs of pages that usually have none; set by the installation
    int LastSkinIndex = 0;
    int WorkDayCheckPoint = 1730;                        // see GetTradingDay
    QString QueryStatus = QStringLiteral("1256789ABC");  // letters of the order states to be listed
    int Width = 660, Height = 310;                       // of the window while it isn't maximised
    bool FormMaxFlog = false;                            // the window was maximised
    QString ExchangeName = QStringLiteral("Oxbow农副产品交易中心");
    QString Font;  // see controls/FontText.h
    /// Set by the installation: the keys for bank passwords, the web sites and the phone numbers.
    quint32 PasswordC1 = 0, PasswordC2 = 0;  // see trading/PasswordField.h
    QString UserHttpStr, ServiceHttpStr, MainTel, Techtel, ServeTel;

    /// Choices of the order panel. Each text begins with the key that selects it.
    QStringList SideList, OpenCloseList;
};

/// The trading day at a time of the exchange's clock (`foundation::BeijingNow`). Weekends belong to the
/// Friday before. `checkPoint` is the hour at which a day begins, times 100: 1730 is 17.3 hours, or 17:18.
QDate GetTradingDay(const QDateTime& now, int checkPoint);

QString ConfigIniPath();
TClientSettings LoadLocalParams();
/// Saves the options that differ from `before`, as they were loaded or last saved. The others stay as they
/// are in the file: another program in this folder may have changed them since.
bool SaveLocalParams(const TClientSettings& settings, const TClientSettings& before, QString* error);

trading::TServerList ServerList();
/// Server and user of the last logon. The user's name is only saved if he has ticked the box for that.
struct TRememberedLogon {
    bool Save = false;
    QString Server, User;
};
TRememberedLogon LoadLogon();
void SaveLogon(const TRememberedLogon& logon);
QString RememberedUser(const QString& server);

/// The code for a key that is typed into an empty code field: "ru" for "3".
QString ExpandCodeShortcut(QChar key);
/// The price step of a code, from Codes.INI; 0 if the file doesn't have the code.
double ReadPriceStep(const QString& code);

}  // namespace tradeprog
