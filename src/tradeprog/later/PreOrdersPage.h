#pragma once

#include "tradeprog/windows/OrderPanel.h"
#include "tradeprog/windows/QueryPages.h"
#include "trading/PreOrderSender.h"

class QPushButton;
class QRadioButton;

namespace tradeprog::later {

/// The page with orders that the user prepares, and sends later, all at once or some of them.
class TPreOrdersPage : public TQueryPage {
    Q_OBJECT
public:
    explicit TPreOrdersPage(TOrderDesk& desk);

    /// To be called when this program has the lock. Until then, another program sends the orders. Returns the
    /// orders that were being sent when that program ended.
    QStringList Begin();

    void Query() override;
    bool TakesOrders() const override { return true; }
    const TPanelUse* GetPanelUse() const override { return &use_; }
    QString GetNotice() const override;

    /// A warning for a user who ends the program; empty if there is none.
    QString GetEndWarning();

private:
    /// Goes on with today's file if no order in the present one is open.
    void OpenFile();
    std::optional<TOrderProblem> Take(TOrderDraft order);
    /// Both return false if none of the orders is waiting.
    bool Send(const QList<QStringList>& rows);
    bool Delete(const QList<QStringList>& rows);
    void ShowRows();

    QString path_;
    std::shared_ptr<trading::TPreOrderList> orders_;
    std::unique_ptr<trading::TPreOrderSender> sender_;
    TReportList* list_;
    TPanelUse use_;
    QRadioButton* onlyOpen_;
    QList<QPushButton*> send_, delete_;
    bool keeps_ = false;
};

}  // namespace tradeprog::later
