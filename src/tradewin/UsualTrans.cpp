#include "tradewin/UsualTrans.h"

#include "tradedesk/AccountBox.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/OrderQuestions.h"
#include "tradedesk/SendOrder.h"

namespace tradewin {

TfrmUsualTrans::TfrmUsualTrans(tradedesk::ITradeDesk& desk, QWidget* parent)
    : TOrderForm(desk, QStringLiteral("普通交易"), new tradedesk::TAccountBox(desk.GetSession()), 0, parent) {
    contract_->SetGroups(desk_.GetSession());
}

int TfrmUsualTrans::GetAccount(const trading::TPlacedOrder& order) const {
    return int(desk_.GetSession().AccountNames().indexOf(order.Account));
}

tradedesk::TAskMaximum TfrmUsualTrans::GetMaximumQuestion(const trading::TPlacedOrder& order) {
    return tradedesk::MaximumQuestion(*desk_.GetSession().Accounts()[size_t(GetAccount(order))].Common,
                                      order.Code, order.Price);
}

std::function<QString()> TfrmUsualTrans::Follow(const trading::TPlacedOrder& order) {
    return tradedesk::MakeClosingCheck(desk_, order);
}

void TfrmUsualTrans::Send(const trading::TPlacedOrder& order, TDone done) {
    tradedesk::SendOrder(
        desk_, GetAccount(order), order,
        [done = std::move(done)](const tradedesk::TSentOrder& sent) { done(sent.Answer.Ok, sent.Text); });
}

}  // namespace tradewin
