#pragma once

#include "dialogs/FormVSkin.h"

class QLineEdit;
class QTextEdit;

namespace tradeprog {
class TOrderDesk;
}

namespace tradeprog::papers {

/// 结算单: shows or saves the settlement bill for some days.
class TFormBill : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TFormBill(TOrderDesk& desk, QWidget* parent);

protected:
    /// Called whichever way the window is closed; refuses during a download.
    void reject() override;

private:
    /// `take` gets the bill. If there is none, the user is told why, and `take` isn't called.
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
