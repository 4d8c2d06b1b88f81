#pragma once

#include "datacenter/MarketData.h"
#include "dialogs/FormVSkin.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
class QPushButton;

namespace shell {

/// The login window. After the login it waits for the first quotes. If something goes wrong, it says what in
/// one sentence.
class TfrmLogin : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmLogin(datacenter::TMarketData& market, QWidget* parent);

    /// Does the same as the button 登录.
    void Login();
    QString GetStateText() const;

Q_SIGNALS:
    /// The login was accepted and one quote server's quotes are loaded.
    void Ready();
    /// The user has closed the window without logging in.
    void Cancelled();

protected:
    void closeEvent(QCloseEvent* event) override;

private:
    enum class EStep { Asking, LoggingIn, Connecting };

    void FillDemoLogin();
    void TakeAnswer(const datacenter::TLoginAnswer& answer);
    void SetStep(EStep step, const QString& text, bool isError = false);
    void GoBack();

    datacenter::TMarketData& market_;
    std::vector<datacenter::TLoginServer> servers_;
    EStep step_ = EStep::Asking;
    QWidget* fields_;
    QComboBox* server_;
    QLineEdit* user_;
    QLineEdit* password_;
    QCheckBox* remember_;
    QLabel* state_;
    QPushButton* login_;
    QPushButton* cancel_;
};

}  // namespace shell
