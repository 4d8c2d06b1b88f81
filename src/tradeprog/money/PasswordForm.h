#pragma once

#include "dialogs/FormVSkin.h"

class QButtonGroup;
class QLineEdit;
class QPushButton;

namespace tradeprog {
class TOrderDesk;
struct TServerAnswer;
}  // namespace tradeprog

namespace tradeprog::money {

/// 修改密码: changes the password for logons or for money transfers.
class TFormModifyPassword : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFormModifyPassword(TOrderDesk& desk, QWidget* parent);

protected:
    /// Called whichever way the window is closed. Does nothing while the password is being changed, as the
    /// button shows.
    void reject() override;

private:
    void ButtonModifyPasswordClick();
    void SetChanging(bool on);
    void TakeAnswer(const TServerAnswer& answer, const QString& password);
    /// Finds out whether the logon password was changed although no answer came, by requesting the funds with
    /// it.
    void TryPassword(const QString& password);
    void Finish(const QString& text, bool isChanged);

    TOrderDesk& desk_;
    bool isChanging_ = false;
    QLineEdit* EditOldPassword;
    QLineEdit* EditNewPassword;
    QLineEdit* EditNewPasswordAgain;
    QButtonGroup* RadioGroup1;
    QPushButton* ButtonModifyPassword;
};

}  // namespace tradeprog::money
