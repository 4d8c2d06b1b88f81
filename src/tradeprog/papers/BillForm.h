#pragma once

#include "dialogs/FormVSkin.h"

class QLineEdit;
class QTextEdit;

namespace tradeprog {
class TOrderDesk;
}

namespace tradeprog::papers {

/// 结算单: the settlement bill of some days, shown or saved.
class TFormBill : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFormBill(TOrderDesk& desk, QWidget* parent);

protected:
    /// However the window is closed.
    void reject() override;

private:
    /// `take` gets the bill; it isn't called after a refusal, of which the user was told.
    void QueryBill(const std::function<void(const QByteArray&)>& take);
    void ButtonSaveBillClick();

    TOrderDesk& desk_;
    bool isQuerying_ = false;
    QWidget* Panel5;
    QLineEdit* ledtBegin;
    QLineEdit* ledtEnd;
    QTextEdit* RichEdit1;
};

}  // namespace tradeprog::papers
