#include "trading/Common.h"

#include <QCoreApplication>
#include <QThread>

#include "platform/Background.h"
#include "trading/OrderList.h"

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

/// Quantities go out as 16 bits; a larger one must not become another one.
bool IsQuantity(int quantity) {
    return quantity >= 0 && quantity <= 0xFFFF;
}

TTradeAnswer RefuseQuantity() {
    return Refuse(QStringLiteral("数量必须在0到65535之间，没有发出委托。"));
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
}

TTradeAnswer TCommon::Ask(EOperation operation, TLineValues values, const TSend& send) const {
    if (!IsOffered(operation, type_)) return Refuse({});
    values.emplace_back(u"user", user_);
    values.emplace_back(u"password", password_);
    const std::optional<QString> line = MakeLine(operation, type_, values);
    if (!line)
        return Refuse(QStringLiteral("内容含有不能发送的字符（竖线、换行或特殊字符），没有发出请求。"));
    TTradeAnswer answer = Judge(operation, type_, send ? send(trade_, *line) : Send(*line));
    if (IsUserInterfaceThread()) hub_.NameOrders(answer);
    return answer;
}

TTradeAnswer TCommon::Send(const QString& line) const {
    const TTradeRequest request = [server = trade_, line] { return SendRequest(server, line); };
    return IsUserInterfaceThread() ? hub_.Wait(request) : request();
}

TTradeAnswer TCommon::Query(EOperation operation, bool async, TLineValues values) const {
    if (!async) return Ask(operation, std::move(values));
    return Ask(
        operation, std::move(values),
        [this, operation](const platform::TServerAddress& server, const QString& line) {
            const QString request = line.trimmed();
            platform::RunInBackground(
                &hub_,
                [server, request](const platform::TCancelFlag&) { return SendRequest(server, request); },
                [hub = &hub_, type = type_, user = user_.trimmed(), request,
                 name = GetQueryName(operation)](const TTradeAnswer& answer) {
                    const QString text = answer.Text.trimmed();
                    if (answer.Ok && text.indexOf(u'|') > 0)
                        hub->Deliver(type, {user, name, request, text, TCounterHub::Now()});
                });
            return TTradeAnswer();
        });
}

TTradeAnswer TCommon::Login() {
    const TTradeAnswer answer = Ask(EOperation::Login);
    if (answer.Ok) hub_.SetLoggedIn(type_, push_, user_, true);
    return answer;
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

TTradeAnswer TCommon::QueryEntrusts(bool async) const {
    return Query(EOperation::QueryEntrusts, async);
}

TTradeAnswer TCommon::QueryQuote(const QString& a, const QString& b) const {
    return Ask(EOperation::QueryQuote, {{u"a", a}, {u"b", b}});
}

TTradeAnswer TCommon::QueryTodayDeals(bool async) const {
    return Query(EOperation::QueryTodayDeals, async);
}

TTradeAnswer TCommon::QueryDealSummary(bool async) const {
    return Query(EOperation::QueryDealSummary, async);
}

TTradeAnswer TCommon::QueryHoldings(bool async) const {
    return Query(EOperation::QueryHoldings, async);
}

TTradeAnswer TCommon::QueryFunds(bool async) const {
    return Query(EOperation::QueryFunds, async);
}

TTradeAnswer TCommon::QueryHistoryDeals(int beginDate, int endDate, int maxRows, const QString& code,
                                        bool async) const {
    return Query(EOperation::QueryHistoryDeals, async,
                 {{u"code", code},
                  {u"begin", Number(beginDate)},
                  {u"end", Number(endDate)},
                  {u"rows", Number(maxRows)}});
}

TTradeAnswer TCommon::QueryCurrentEntrusts(int n) const {
    return Ask(EOperation::QueryCurrentEntrusts, {{u"n", Number(n)}});
}

TTradeAnswer TCommon::GetBill(int beginDate, int endDate, const platform::TCancelFlag* cancel) const {
    return Ask(EOperation::GetBill, {{u"begin", Number(beginDate)}, {u"end", Number(endDate)}},
               [cancel](const platform::TServerAddress& server, const QString& line) {
                   return SendRequestLong(server, line, cancel);
               });
}

TTradeAnswer TCommon::ConfirmBill(int n) const {
    return Ask(EOperation::ConfirmBill, {{u"n", Number(n)}});
}

TTradeAnswer TCommon::AddAutoEntrust(const QString& code, int quantity, const QString& price,
                                     EBuySell buySell, EOpenClose openClose, const QString& t1,
                                     const QString& t2, const QDate& date) const {
    if (!IsQuantity(quantity)) return RefuseQuantity();
    return Ask(EOperation::AddAutoEntrust, {{u"code", code},
                                            {u"quantity", Number(quantity)},
                                            {u"price", price},
                                            {u"bs", Number(qint64(buySell))},
                                            {u"oc", Number(qint64(openClose))},
                                            {u"t1", t1},
                                            {u"t2", t2},
                                            {u"date", date.toString(QStringLiteral("yyyyMMdd"))}});
}

TTradeAnswer TCommon::FindAutoEntrusts(bool async) const {
    return Query(EOperation::FindAutoEntrusts, async);
}

TTradeAnswer TCommon::DeleteAutoEntrust(int n) const {
    return Ask(EOperation::DeleteAutoEntrust, {{u"n", Number(n)}});
}

TTradeAnswer TCommon::SetStopLossesEarnings(const QString& code, quint16 w, quint32 u1, quint32 u2,
                                            quint32 u3, quint32 u4) const {
    return Ask(EOperation::SetStopLossesEarnings, {{u"code", code},
                                                   {u"w", Number(w)},
                                                   {u"u1", Number(u1)},
                                                   {u"u2", Number(u2)},
                                                   {u"u3", Number(u3)},
                                                   {u"u4", Number(u4)}});
}

TTradeAnswer TCommon::DeleteStopLossesEarnings(const QString& code, quint16 w) const {
    return Ask(EOperation::DeleteStopLossesEarnings, {{u"code", code}, {u"w", Number(w)}});
}

TTradeAnswer TCommon::FindStopLossesEarnings(bool async) const {
    return Query(EOperation::FindStopLossesEarnings, async);
}

TTradeAnswer TCommon::Op111111(const QString& code, int quantity, const QString& price, EBuySell buySell,
                               EOpenClose openClose, quint16 w, const QString& t) const {
    if (!IsQuantity(quantity)) return RefuseQuantity();
    return Ask(EOperation::Op111111, {{u"code", code},
                                      {u"quantity", Number(quantity)},
                                      {u"price", price},
                                      {u"bs", Number(qint64(buySell))},
                                      {u"oc", Number(qint64(openClose))},
                                      {u"w", Number(w)},
                                      {u"t", t}});
}

std::shared_ptr<TCommon> CreateTradeAdapter(int counterType, TCounterHub& hub) {
    if (counterType < 0 || counterType >= CounterTypeCount) return nullptr;
    return std::make_shared<TCommon>(ECounterType(counterType), hub);
}

}  // namespace trading
