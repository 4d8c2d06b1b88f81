#include "trading/Common.h"

#include <QCoreApplication>
#include <QThread>

#include "platform/Background.h"
#include "trading/AnswerTable.h"
#include "trading/OrderList.h"
#include "trading/OrderReport.h"

namespace trading {

namespace {

TTradeAnswer Refuse(const QString& text) {
    return {false, text, EFate::NotSent};
}

TTradeAnswer Judge(EOperation operation, ECounterType type, TTradeAnswer answer) {
    answer.Ok = answer.Ok && IsGoodAnswer(operation, answer.Text);
    if (!answer.Ok) return answer;
    if (operation == EOperation::PlaceOrder)
        answer.OrderNos = {ExtractOrderNo(type, answer.Text)};
    else if (operation == EOperation::QueryEntrusts)
        for (const QStringList& cells : ParseAnswerTable(answer.Text).Rows)
            answer.OrderNos += cells.value(TOrderList::OrderNo);
    answer.OrderNos.removeAll(QString());
    answer.IsAcceptance = operation == EOperation::PlaceOrder;
    return answer;
}

bool IsUserInterfaceThread() {
    const QCoreApplication* const application = QCoreApplication::instance();
    return application && application->thread() == QThread::currentThread();
}

bool IsQuantity(int quantity) {
    return quantity >= 0 && quantity <= TCommon::LargestQuantity;
}

TTradeAnswer RefuseQuantity() {
    return Refuse(QStringLiteral("数量必须在0到%1之间，没有发出委托。").arg(TCommon::LargestQuantity));
}

/// Whether the request only asks, so that it may be cancelled. One that changes something at the counter
/// always runs to its end, as nobody would know whether it was done.
bool IsQuestion(EOperation operation) {
    switch (operation) {
        case EOperation::Logout:
        case EOperation::ChangePassword:
        case EOperation::PlaceOrder:
        case EOperation::CancelOrder:
            return false;
        default:
            return true;
    }
}

QString Number(qint64 value) {
    return QString::number(value);
}

}  // namespace

void TCommon::SetServer(const QString& host, quint16 tradePort, quint16 pushPort) {
    trade_.Host = push_.Host = host;
    trade_.Port = tradePort;
    push_.Port = pushPort;
}

void TCommon::SetUser(const QString& user, const QString& password) {
    user_ = user;
    password_ = password;
    refusal_ = std::make_shared<TLoginRefusal>();
}

TTradeAnswer TCommon::Ask(EOperation operation, TLineValues values, const TSend& send) const {
    if (operation != EOperation::Login && IsQuestion(operation))
        if (const QString refusal = refusal_->Get(); !refusal.isEmpty()) return {false, refusal};
    values.emplace_back(u"user", user_);
    values.emplace_back(u"password", password_);
    const std::optional<QString> line = MakeLine(operation, type_, values);
    if (!line)
        return Refuse(QStringLiteral("内容含有不能发送的字符（竖线、换行或特殊字符），没有发出请求。"));
    const qint64 askedAt = TCounterHub::Now();
    TTradeAnswer answer =
        Judge(operation, type_, send ? send(trade_, *line) : Send(*line, IsQuestion(operation)));
    answer.Account = user_;
    const bool isAboutLogin = operation == EOperation::Login || operation == EOperation::Logout ||
                              operation == EOperation::ChangePassword;
    if (!isAboutLogin && answer.Fate == EFate::Answered && IsLoginRefused(answer.Text)) {
        answer.Ok = false;
        refusal_->Set(answer.Text);
        platform::PostToUserInterface(
            [hub = listener_, user = user_, password = password_, text = answer.Text, askedAt] {
                if (hub) Q_EMIT hub->LoginRefused(user, password, text, askedAt);
            });
    }
    if (IsUserInterfaceThread()) hub_.NoteOrderNumbers(answer);
    return answer;
}

TTradeAnswer TCommon::Send(const QString& line, bool mayBeGivenUp) const {
    const TTradeRequest request = [server = trade_, line, mayBeGivenUp] {
        return SendRequest(server, line, mayBeGivenUp ? platform::GetCancelFlag() : nullptr);
    };
    return IsUserInterfaceThread() ? hub_.Wait(request) : request();
}

TTradeAnswer TCommon::Login() const {
    return Ask(EOperation::Login);
}

void TCommon::HearReports() {
    hub_.SetLoggedIn(type_, push_, user_, true);
}

TTradeAnswer TCommon::Logout() {
    const TTradeAnswer answer = Ask(EOperation::Logout);
    if (answer.Ok) hub_.SetLoggedIn(type_, push_, user_, false);
    return answer;
}

TTradeAnswer TCommon::ChangePassword(const QString& newPassword) {
    return Ask(EOperation::ChangePassword, {{u"new", newPassword}});
}

TTradeAnswer TCommon::PlaceOrder(const QString& code, int quantity, const QString& price, EBuySell buySell,
                                 EOpenClose openClose) const {
    if (!IsQuantity(quantity)) return RefuseQuantity();
    return Ask(EOperation::PlaceOrder, {{u"code", code},
                                        {u"quantity", Number(quantity)},
                                        {u"price", price},
                                        {u"bs", Number(qint64(buySell))},
                                        {u"oc", Number(qint64(openClose))}});
}

TTradeAnswer TCommon::CancelOrder(const QString& flag, EBuySell buySell, EOpenClose openClose,
                                  const QString& orderNo) const {
    return Ask(EOperation::CancelOrder, {{u"flag", flag},
                                         {u"bs", Number(qint64(buySell))},
                                         {u"oc", Number(qint64(openClose))},
                                         {u"order", orderNo.trimmed()}});
}

TTradeAnswer TCommon::QueryMaxAmount(const QString& code, const QString& price, EBuySell buySell,
                                     EOpenClose openClose) const {
    return Ask(EOperation::QueryMaxAmount, {{u"code", code},
                                            {u"price", price},
                                            {u"bs", Number(qint64(buySell))},
                                            {u"oc", Number(qint64(openClose))}});
}

TTradeAnswer TCommon::GetCodeList() const {
    return Ask(EOperation::GetCodeList);
}

TTradeAnswer TCommon::GetCodeKinds() const {
    return Ask(EOperation::GetCodeKinds);
}

TTradeAnswer TCommon::QueryEntrusts() const {
    return Ask(EOperation::QueryEntrusts);
}

TTradeAnswer TCommon::QueryTodayDeals() const {
    return Ask(EOperation::QueryTodayDeals);
}

TTradeAnswer TCommon::QueryHoldings() const {
    return Ask(EOperation::QueryHoldings);
}

TTradeAnswer TCommon::QueryFunds() const {
    return Ask(EOperation::QueryFunds);
}

TTradeAnswer TCommon::QueryHistoryDeals(int beginDate, int endDate, int maxRows, const QString& code) const {
    return Ask(EOperation::QueryHistoryDeals, {{u"code", code},
                                               {u"begin", Number(beginDate)},
                                               {u"end", Number(endDate)},
                                               {u"rows", Number(maxRows)}});
}

TTradeAnswer TCommon::GetBill(int beginDate, int endDate, const platform::TCancelFlag* cancel) const {
    return Ask(EOperation::GetBill, {{u"begin", Number(beginDate)}, {u"end", Number(endDate)}},
               [cancel](const platform::TServerAddress& server, const QString& line) {
                   return SendRequestLong(server, line, cancel);
               });
}

std::shared_ptr<TCommon> CreateTradeAdapter(int counterType, TCounterHub& hub) {
    if (counterType < 0 || counterType >= CounterTypeCount) return nullptr;
    return std::make_shared<TCommon>(ECounterType(counterType), hub);
}

}  // namespace trading
