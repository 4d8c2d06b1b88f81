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

/// 修改密码: of the logon or of money transfers.
class TFormModifyPassword : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFormModifyPassword(TOrderDesk& desk, QWidget* parent);

protected:
    /// However the window is closed: not while the password is being changed, which its button says.
    void reject() override;

private:
    void ButtonModifyPasswordClick();
    void SetChanging(bool on);
    void TakeAnswer(const TServerAnswer& answer, const QString& password);
    /// Whether the logon password was changed although no answer came: a harmless question with it shows.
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
