#pragma once

#include "dialogs/FormVSkin.h"
#include "trading/TradeSession.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
class QPushButton;

namespace tradewin {

/// The login window for one trading account. Later accounts use the server of the first.
class TfrmClientLogin : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmClientLogin(trading::TTradeSession& session, QWidget* parent = nullptr);

private:
    void LoadServers();
    void LoadAccountFields();
    void SetServers();
    void Login();
    void SaveAccount(const QString& server, const QString& user);

    trading::TTradeSession& session_;
    QComboBox* cbbServerList;
    QLineEdit* edtLoginUser;
    QLineEdit* edtLoginPwd;
    QCheckBox* chkSaveLoginInfo;
    QCheckBox* chkAutoConfirmBill;  // kept for each server, never shown
    QPushButton* btnServerSet;
    QPushButton* btnLogin;
    QPushButton* btnCancel;
    QLabel* StatusBar1;
};

}  // namespace tradewin
