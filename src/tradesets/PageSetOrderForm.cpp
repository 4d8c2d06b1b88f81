#include "tradesets/PageSetOrderForm.h"

#include "tradedesk/ContractPicker.h"
#include "tradesets/PageSetView.h"

namespace tradesets {

namespace {
constexpr int LeastDecimals = 1;
}

// The title names the server, as several may have an account of this name.
TPageSetOrderForm::TPageSetOrderForm(TPageSetAccount& account)
    : TOrderForm(account.Desk(), QStringLiteral("普通交易 - ") + account.Set().Caption,
                 MakeAccountBox(account), LeastDecimals, account.Desk().GetWindow()),
      account_(account) {
    const trading::TTradeSession& session = account.Desk().GetSession();
    const auto fill = [this, &session] { contract_->SetCodes(session.TradeCodes()); };
    fill();
    for (const auto signal : {&trading::TTradeSession::AccountAdded, &trading::TTradeSession::CodesChanged})
        connect(&session, signal, this, fill);
    connect(&account, &TPageSetAccount::NextSent, this, &TPageSetOrderForm::ShowWaiting);
    connect(&account, &TPageSetAccount::Acted, this, &TPageSetOrderForm::TakeReport);
}

QString TPageSetOrderForm::GetWaitingText() const {
    return account_.IsHeldBack(sent_) ? QStringLiteral("在排队，前一个请求在10秒内有答复就自动发出")
                                      : TOrderForm::GetWaitingText();
}

tradedesk::TAskMaximum TPageSetOrderForm::GetMaximumQuestion(const trading::TPlacedOrder& order) {
    return [session = account_.Session(), ask = account_.Set().QueryMaxAmount, order](
               trading::EBuySell buySell, trading::EOpenClose openClose) {
        trading::TPlacedOrder kind = order;
        kind.BuySell = buySell;
        kind.OpenClose = openClose;
        return ask(session, kind);
    };
}

void TPageSetOrderForm::Send(const trading::TPlacedOrder& order, TDone done) {
    sent_ = account_.PlaceOrder(order, [done = std::move(done)](const TPageSetAccount::TResult& result) {
        done(result.Answer.Ok, result.Text);
    });
    ShowWaiting();
}

}  // namespace tradesets
