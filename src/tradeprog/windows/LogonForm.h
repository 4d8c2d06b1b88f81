#pragma once

#include "dialogs/FormVSkin.h"
#include "tradeprog/order/OrderDesk.h"

class QCheckBox;
class QComboBox;
class QLabel;
class QLineEdit;
class QPushButton;

namespace tradeprog {

/// The logon window. When it is accepted, `GetLogon` returns the user, and `server` is configured for the
/// chosen server.
class TLogonForm : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TLogonForm(TTradeServer& server);

    const TLogon& GetLogon() const { return logon_; }

protected:
    void showEvent(QShowEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

private:
    void FillServers(const QString& chosen);
    void FillUser();
    void ShowPicture();
    QWidget* NewLink(const QString& caption, const QString& address);
    void NewVerificationCode();
    /// Returns false if the user has to correct something.
    bool CheckInputs();
    void SendLogon();
    void ShowSending(bool on);
    void TakeAnswer(const TServerAnswer& answer);
    void ChangeServers();

    TTradeServer& server_;
    TLogon logon_;
    int code_ = 0;
    int tries_ = 1;
    QComboBox* ServerList;
    QLineEdit *EditUserName, *EditUserPassword, *EditRand;
    QLabel* Label4;
    QCheckBox* CheckBoxSaveUserName;
    QPushButton *ButtonLogon, *ButtonServerOption, *ButtonCancel;
};

}  // namespace tradeprog
