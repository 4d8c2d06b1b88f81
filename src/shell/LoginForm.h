#pragma once

#include "datacenter/MarketData.h"
#include "dialogs/FormVSkin.h"

class QCheckBox;
class QComboBox;
class QLineEdit;
class QPushButton;

namespace shell {

/// Asks for the user's login, then waits until quotes are there. Says in one sentence what went wrong.
class TfrmLogin : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmLogin(datacenter::TMarketData& market, QWidget* parent);

    /// As if the user had pressed the button.
    void Login();
    QString GetStateText() const;

Q_SIGNALS:
    /// The login was accepted and one quote server's quotes are loaded.
    void Ready();
    /// The user closed the window instead.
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
