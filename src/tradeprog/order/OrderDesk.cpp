#include "tradeprog/order/OrderDesk.h"

#include <QApplication>
#include <QTimer>

#include <algorithm>

#include "foundation/Dialogs.h"
#include "tradeprog/core/Operations.h"

namespace tradeprog {
namespace {

constexpr int PushHeadLength = 6;  // kind and length
constexpr int ReportDelay = 2000;  // a report may be on its way while the list that contains it arrives
constexpr int SettleTime = 500;
constexpr int CodesRetryTime = 5000;

}  // namespace

TOrderDesk::TOrderDesk(TTradeServer& server, TLogon logon, TClientSettings settings)
    : server_(server), logon_(std::move(logon)), settings_(std::move(settings)) {}

void TOrderDesk::TakePushLine(const QString& line) {
    const QString body = line.mid(PushHeadLength);
    const QChar kind = line.isEmpty() ? QChar() : line[0];
    if (kind == u'0') {
        quotedSince_.insert(body.section(u',', 0, 0).trimmed());
        TakeQuote(body);
    } else if (kind == u'1') {
        if (ordersInFlight_ > 0)
            heldReports_.append(body);
        else
            TakeReport(body);
    } else if (kind == u'3') {
        const qsizetype at = line.indexOf(QStringLiteral(" 0 "));
        Q_EMIT StatusChanged(line.mid(at < 0 ? 2 : at + 3).trimmed());
    } else if (kind == u'5') {
        const QStringList fields = body.split(u'|');
        const QString group = fields.value(4) == u'0' ? QStringLiteral("组") : QStringLiteral("客户");
        if (fields[0] == logon_.User)
            Q_EMIT Reported(QStringLiteral("%1(%2)的%3 = %4, 符合%5过滤条件(%3 %6= %7)")
                                .arg(fields.value(1), fields[0], fields.value(5), fields.value(8), group,
                                     fields.value(6), fields.value(7)));
    } else {
        TakeNotice(line);
    }
}

void TOrderDesk::TakeQuote(const QString& body) {
    const TClientQuote quote(body);
    if (quotes_.Take(quote)) Q_EMIT QuoteArrived(quote.Text(TClientQuote::Code));
}

void TOrderDesk::TakeReport(const QString& body) {
    const std::optional<TLocalEntrust> report = ParseOrderReport(body);
    if (!report) return;
    ordersReported_ = true;
    const TClientOrders::EReport result = orders_.ApplyReport(*report);
    Q_EMIT Reported(body.section(u'&', 0, 0));
    if (result == TClientOrders::EReport::Changed) Q_EMIT OrdersChanged();
    // An order from elsewhere, or one whose list may have held this deal already.
    const bool fresh = ordersLoaded_.isValid() && ordersLoaded_.elapsed() < ReportDelay;
    if (result == TClientOrders::EReport::NotListed || result == TClientOrders::EReport::Unsure ||
        (fresh && result == TClientOrders::EReport::Changed))
        QueryOrdersSoon();
}

void TOrderDesk::TakeNotice(const QString& line) {
    const QString user = line.section(u'|', 1, 1);
    if (line.contains(QStringLiteral("登录成功")) && user == logon_.User) {
        Q_EMIT LoggedOut();
    } else if (line.contains(QStringLiteral("通知"))) {
        Q_EMIT Noticed(line.section(u'|', 2, 2));
    }
}

void TOrderDesk::CheckAgain() {
    QueryOrdersSoon();
}

void TOrderDesk::QueryOrdersSoon() {
    if (std::exchange(queryPlanned_, true)) return;
    QTimer::singleShot(SettleTime, this, [this] {
        queryPlanned_ = false;
        QueryOrders();
    });
}

void TOrderDesk::Query(int operation, const QStringList& values, TTradeServer::TDeliver deliver) {
    const QStringList fields = QStringList{QString::number(operation), logon_.User, logon_.Password} + values;
    Ask({operation, fields.join(u'|'), std::move(deliver)});
}

void TOrderDesk::Ask(const TWaiting& request) {
    const int operation = request.Operation;
    const bool asked = server_.Request(
        this, request.Line, [this, operation, deliver = request.Deliver](const TServerAnswer& answer) {
            const auto next =
                std::find_if(waiting_.begin(), waiting_.end(),
                             [operation](const TWaiting& one) { return one.Operation == operation; });
            if (next != waiting_.end()) {
                const TWaiting request = *next;
                waiting_.erase(next);
                Ask(request);
            }
            deliver(answer);  // may show a message, for which nobody else waits
        });
    const bool waits = std::any_of(waiting_.begin(), waiting_.end(),
                                   [&request](const TWaiting& one) { return one.Line == request.Line; });
    if (!asked && !waits) waiting_.append(request);
}

void TOrderDesk::LoadCodes() {
    Query(OpCodes, {QString()}, [this](const TServerAnswer& answer) {
        codes_ = TCodeTable(answer.Text);
        if (codes_.Codes().empty()) {  // nothing can be ordered without them
            Q_EMIT Answered(answer.Text);
            QTimer::singleShot(CodesRetryTime, this, &TOrderDesk::LoadCodes);
        }
        Q_EMIT CodesLoaded();
    });
}

void TOrderDesk::QueryQuote(const QString& code) {
    if (code.isEmpty()) return;
    quotedSince_.remove(code);
    Query(OpQuote, {code}, [this, code](const TServerAnswer& answer) {
        if (answer.Fate != trading::EFate::Answered || answer.Says(u"失败"))
            Q_EMIT Answered(answer.Text);
        else if (!quotedSince_.contains(code))  // else a newer price has come by itself
            TakeQuote(answer.Text);
    });
}

void TOrderDesk::QueryOrders() {
    ordersReported_ = false;
    Query(OpOrders, {{}, settings_.QueryStatus, {}, {}, QStringLiteral("1000")},
          [this](const TServerAnswer& answer) {
              if (answer.Fate != trading::EFate::Answered || answer.Says(u"错误")) {
                  Q_EMIT Answered(answer.Text);
                  return;
              }
              orders_.Load(ReadClientTable(answer.Text));
              ordersLoaded_.start();
              Q_EMIT OrdersChanged();
              if (ordersReported_) QueryOrdersSoon();
          });
}

void TOrderDesk::QueryMaxAmount(const TOrderDraft& order, std::function<void(const QString&)> deliver) {
    const TClientCode* code = codes_.Find(order.Code);
    if (code == nullptr || order.Side == ESide::None || order.OpenClose == EOpenClose::None) return;
    const TClientQuote* quote = quotes_.Find(code->Code);
    const QString limit = order.Side == ESide::Buy ? code->LimitUpText : code->LimitDownText;
    Query(
        OpMaxAmount,
        {code->Code, QString::number(OpenCloseDigit(order.OpenClose)), QString::number(SideDigit(order.Side)),
         quote ? quote->Price(TClientQuote::Last) : limit, QStringLiteral("0")},
        [this, deliver, number = ++maxAmountsAsked_](const TServerAnswer& answer) {
            if (number != maxAmountsAsked_) return;  // the order has changed since
            const bool failed = answer.Fate != trading::EFate::Answered || answer.Says(u"错");
            if (failed) Q_EMIT Answered(answer.Text);
            deliver(failed ? QStringLiteral("0") : answer.Text.trimmed());
        });
}

std::optional<TOrderProblem> TOrderDesk::Submit(TOrderDraft order, TDone done) {
    if (ordersInFlight_ > 0) return {};
    if (auto problem = CheckOrder(order, codes_)) return problem;
    // From here on no other order can begin, not even from within the question.
    ++ordersInFlight_;
    Q_EMIT SendingChanged();
    if (settings_.NeedUserConfirmBeforeSendEntrust &&
        !foundation::GetDialogs().AskYesNo(OrderConfirmText(order))) {
        ReleaseReports();
        if (done) done(false);
        return {};
    }
    server_.Request(this, OrderLine(order, logon_.User, logon_.Password),
                    [this, order, done](const TServerAnswer& answer) { FinishOrder(order, answer, done); });
    return {};
}

void TOrderDesk::FinishOrder(const TOrderDraft& order, const TServerAnswer& answer, const TDone& done) {
    const bool accepted = answer.Fate == trading::EFate::Answered && answer.Says(u"成功");
    if (accepted) {
        orders_.AddPlaced(order, AcceptedOrderNo(answer.Text), QTime::currentTime());
        QApplication::beep();
        Q_EMIT OrdersChanged();
    }
    ReleaseReports();
    Q_EMIT Answered(answer.Text);
    if (done) done(accepted);
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    if (answer.Fate == trading::EFate::Unknown) {
        QueryOrdersSoon();
        dialogs.ShowMessage(QStringLiteral("委托已经发出，但没有收到服务器的完整答复，不能确定它是否成功。\n"
                                           "请先在“委托查询”中核对，不要马上重复下单。\n\n%1")
                                .arg(answer.Text));
    } else if (!accepted || settings_.HintOnEntrust) {
        dialogs.ShowMessage(answer.Text);
    }
    QueryQuote(order.Code);
}

void TOrderDesk::ReleaseReports() {
    --ordersInFlight_;
    Q_EMIT SendingChanged();
    for (const QString& body : std::exchange(heldReports_, {}))
        TakeReport(body);
}

void TOrderDesk::Cancel(const QString& orderNo, TTradeServer::TDeliver done) {
    Query(OpCancel, {orderNo, {}}, [this, orderNo, done](const TServerAnswer& answer) {
        const bool accepted = answer.Fate == trading::EFate::Answered && answer.Says(u"成功");
        Q_EMIT Reported(answer.Text);
        Q_EMIT Answered(answer.Text);
        if (accepted) {
            orders_.SetCancelled(orderNo);
            Q_EMIT OrdersChanged();
        } else if (answer.Fate != trading::EFate::Answered) {
            QueryOrdersSoon();
            foundation::GetDialogs().ShowMessage(
                QStringLiteral("撤单没有得到服务器的答复，请核对委托 %1 是否已撤。\n\n%2")
                    .arg(orderNo, answer.Text));
        }
        if (done) done(answer);
    });
}

QString TOrderDesk::CounterPrice(const QString& code, ESide side) const {
    const TClientCode* known = codes_.Find(code);
    const TClientQuote* quote = quotes_.Find(known ? known->Code : code);
    if (quote == nullptr || side == ESide::None) return {};
    return quote->Price(side == ESide::Buy ? TClientQuote::Ask1 : TClientQuote::Bid1);
}

}  // namespace tradeprog
