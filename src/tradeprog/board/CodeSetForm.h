#pragma once

#include "dialogs/OkCancelForm.h"
#include "tradeprog/board/BoardFiles.h"
#include "tradeprog/order/CodeTable.h"

class QListWidget;
class QListWidgetItem;

namespace tradeprog::board {

/// Explains that the price board's own codes are independent of those of the order panel.
QString OwnCodesHint();

/// Lets the user choose the own codes of the price board, and their order.
class TFrmPriceCodeSet : public dialogs::TOkCancelForm {
    Q_OBJECT
public:
    /// Own codes that the exchange no longer has are left out.
    TFrmPriceCodeSet(const std::vector<TClientCode>& codes, const TOwnCodes& own, QWidget* parent);

    TOwnCodes GetOwnCodes() const;

private:
    void Choose(const QListWidgetItem& item);
    void Move(int step);

    const std::vector<TClientCode> codes_;
    QListWidget* ListBox1;
    QListWidget* ListBox2;
};

}  // namespace tradeprog::board
