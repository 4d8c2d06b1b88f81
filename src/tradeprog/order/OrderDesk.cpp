#include "tradeprog/order/OrderDesk.h"

#include <QApplication>
#include <QTimer>

#include <algorithm>

#include "foundation/Dialogs.h"
#include "foundation/Times.h"

namespace tradeprog {
namespace {

constexpr int PushHeadLength = 6;  // a digit for the kind, five for the length
constexpr int ListLife = 600;      // in seconds; in an older list, a number may belong to another order
// The list of orders is reloaded before it gets that old: the server doesn't tell when its day begins.
constexpr int ListRenewal = ListLife / 2 * 1000;
constexpr int RetryTime = 5000, CodesRetryTime = 1000;
constexpr int RefusedRetryTime = 30000;  // a server may lock an account that it refuses too often
constexpr int AskedQuoteLife = 5000;     // in ms: a requested quote is live that long if none are pushed
constexpr int LongestBacklog = 30000;    // in ms: after a stall, pushed quotes may be outdated that long
constexpr int LongestWait = 5000;  // in ms: a confirmed order isn't sent later, as its price is outdated

const QString PasswordRefused =
    QStringLiteral("错误：服务器不再接受现在的密码，它可能在别处改过。请退出后重新登录，在这以前不再查询。");

}  // namespace

TOrderDesk::TOrderDesk(TTradeServer& server, TLogon logon, TClientSettings settings)
    : server_(server), logon_(std::move(logon)), requests_(server, logon_), settings_(std::move(settings)) {
    queryLater_.setSingleShot(true);
    connect(&queryLater_, &QTimer::timeout, this, [this] {
        // If nothing has changed for a while, ended orders that the server doesn't list any more are dropped,
        // as its day may have begun anew. Not later, if it refuses this request: the user may be cancelling.
        LoadOrders(queryLater_.interval() != ListRenewal);
    });
    codesLater_.setSingleShot(true);
    codesLater_.setInterval(CodesRetryTime);
    connect(&codesLater_, &QTimer::timeout, this, &TOrderDesk::LoadCodes);
    fade_.setSingleShot(true);
    fade_.setInterval(AskedQuoteLife);
    connect(&fade_, &QTimer::timeout, this, [this] {
        if (hasQuotes_) return;
        BeginQuotes();
        DropOldQuotes();
    });
    connect(&look_, &QTimer::timeout, this, &TOrderDesk::NoteHoldUp);
    look_.start(1000);
    connect(&requests_, &TRequestQueue::CurrentChanged, this, &TOrderDesk::CurrentChanged);
}

void TOrderDesk::SetPassword(const QString& password) {
    logon_.Password = password;
    refusedPassword_.clear();
    Q_EMIT PasswordAccepted();
    QueryOrdersSoon();
}

void TOrderDesk::TakePushLine(const QString& line) {
    if (pushes_.Look()) doubt_.setRemainingTime(LongestBacklog);
    const QString body = line.mid(PushHeadLength);
    const QChar kind = line.isEmpty() ? QChar() : line[0];
    if (kind == u'0') {  // a quote
        NoteHoldUp();
        if (isBacklog_) return TakeQuote(body, false);
        const QString code = body.section(u',', 0, 0).trimmed();
        ++pushed_[code.toUpper()];
        const bool isBack = !std::exchange(hasQuotes_, true);
        TakeQuote(body);
        if (isBack) {
            Q_EMIT QuotesChecked();
            Q_EMIT WentOn();  // prices that were requested before may be old by now
        }
        // A code that isn't in the table is a contract that is new today.
        if (!codes_.Codes().empty() && codes_.Find(code) == nullptr && !unlisted_.contains(code)) {
            unlisted_.insert(code);
            codesLater_.start();  // delayed, as there may be more new ones
        }
    } else if (kind == u'1') {  // a report about an order
        const std::optional<TLocalEntrust> report = ParseOrderReport(body);
        if (sending_ && report && !orders_.Has(report->OrderNo))
            heldReports_.append(body);  // may belong to the order being sent, whose number isn't known yet
        else
            TakeReport(body);
    } else if (kind == u'3') {  // the state of the exchange
        const qsizetype at = line.indexOf(QStringLiteral(" 0 "));
        Q_EMIT StatusChanged(line.mid(at < 0 ? 2 : at + 3).trimmed());
    } else if (kind == u'5') {  // one of the user's figures has passed a limit that the exchange watches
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

void TOrderDesk::NoteHoldUp() {
    if (!stalls_.Look()) return;
    fade_.stop();
    BeginQuotes();
    quotes_.MarkOld();
    isBacklog_ = true;
    Q_EMIT Stalled();
}

void TOrderDesk::TakeQuote(const QString& body, bool isLive) {
    const TClientQuote quote(body);
    if (quotes_.Take(quote, isLive)) Q_EMIT QuoteArrived(quote.Text(TClientQuote::Code));
}

void TOrderDesk::TakeReport(const QString& body) {
    const std::optional<TLocalEntrust> report = ParseOrderReport(body);
    if (!report) return;
    const bool hasChanged = IsListNew() && orders_.ApplyReport(*report);
    Q_EMIT Reported(body.section(u'&', 0, 0));
    if (hasChanged) Q_EMIT OrdersChanged();
    // The list may have included this deal already, or the number may belong to another order now.
    QueryOrdersSoon();
}

void TOrderDesk::TakeNotice(const QString& line) {
    const QString user = line.section(u'|', 1, 1);
    if (line.contains(QStringLiteral("登录成功")) && user == logon_.User) {
        loggedOut_ = true;
        outgoing_.removeIf([](const TOutgoing& one) { return one.Begin != nullptr; });
        Q_EMIT LoggedOut();
    } else if (line.contains(QStringLiteral("通知"))) {
        Q_EMIT Noticed(line.section(u'|', 2, 2));
    }
}

void TOrderDesk::BeginQuotes() {
    quotes_.BeginAnew();
    hasQuotes_ = isBacklog_ = false;
}

void TOrderDesk::DropOldQuotes() {
    quotes_.MarkOld();
    Q_EMIT QuotesChecked();
}

void TOrderDesk::GoOn(bool wasLost) {
    pushes_.Look();
    doubt_ = {};  // a new connection has no backlog
    if (wasLost)
        Renew();
    else
        QueryOrdersSoon();
    Q_EMIT WentOn();
}

void TOrderDesk::BeginDay() {
    orders_.ForgetReports();
    keepsEnded_ = false;
    Renew();
    Q_EMIT DayBegun();
}

void TOrderDesk::Renew() {
    unlisted_.clear();
    LoadCodes();
    QueryOrdersSoon();
    Q_EMIT Renewed();
}

void TOrderDesk::QueryOrdersSoon(int milliseconds) {
    if (!queryLater_.isActive() || queryLater_.remainingTime() > milliseconds)
        queryLater_.start(milliseconds);
}

void TOrderDesk::Query(QObject* receiver, int operation, const QStringList& values, TDeliver deliver) {
    // A transfer has another password, too, whose refusal looks the same.
    if (operation == OpTransfer) return requests_.Ask(receiver, operation, true, values, std::move(deliver));
    if (refusedPassword_ == logon_.Password) {
        QMetaObject::invokeMethod(
            receiver, [deliver = std::move(deliver)] { deliver({PasswordRefused}); }, Qt::QueuedConnection);
        return;
    }
    requests_.Ask(
        receiver, operation, true, values,
        [this, password = logon_.Password, deliver = std::move(deliver)](const TServerAnswer& answer) {
            const bool isRefused = IsInUse(password) && answer.IsAnswered() &&
                                   trading::IsLoginRefused(answer.Text) &&
                                   trading::IsPasswordRefused(answer.Text);
            if (isRefused && std::exchange(refusedPassword_, password) != password)
                foundation::GetDialogs().Tell(PasswordRefused, foundation::EMessageKind::Urgent);
            deliver(answer);
        });
}

void TOrderDesk::Ask(QObject* receiver, int operation, const QStringList& fields, TDeliver deliver) {
    requests_.Ask(receiver, operation, false, fields, std::move(deliver));
}

bool TOrderDesk::Download(QObject* receiver, const QString& caption, int operation, const QStringList& fields,
                          TDeliver deliver) {
    const QString line = (QStringList{QString::number(operation)} + fields).join(u'|');
    const bool started = server_.Download(
        this, line, [this, caption](int percent) { Q_EMIT Downloading(caption, std::min(percent, 99)); },
        [this, caption, receiver = QPointer(receiver), deliver](const TServerAnswer& answer) {
            Q_EMIT Downloading(caption, 100);
            if (receiver) deliver(answer);
        });
    if (started) Q_EMIT Downloading(caption, -1);
    return started;
}

void TOrderDesk::OfferCodes(const std::optional<QStringList>& codes, bool clear) {
    offered_ = codes;
    Q_EMIT OfferedCodesChanged(clear);
}

void TOrderDesk::LoadCodes() {
    Query(this, OpCodes, {QString()}, [this](const TServerAnswer& answer) {
        const TCodeTable codes(answer.Text);
        if (codes.Codes().empty()) {  // the old codes, if any, are kept
            Q_EMIT Answered(answer.Text);
            codesLater_.start();
            return;
        }
        if (codes_.Codes().empty()) Q_EMIT Answered({});  // clears the message about their delay
        codes_ = codes;
        Q_EMIT CodesLoaded();
        Q_EMIT OfferedCodesChanged();
    });
}

void TOrderDesk::QueryQuote(const QString& typed) {
    if (typed.isEmpty()) return;
    const TClientCode* const known = codes_.Find(typed);
    const QString code = known ? known->Code : typed;
    const auto take = [this, code, before = stalls_.Count(),
                       pushed = pushed_.value(code.toUpper())](const TServerAnswer& answer) {
        if (stalls_.Count() != before) return QueryQuote(code);  // the answer may be from before the hold-up
        TClientQuote quote(answer.IsAnswered() ? answer.Text : QString());
        if (quote.Text(TClientQuote::Code).compare(code, Qt::CaseInsensitive) != 0) {
            quote = {};
            Q_EMIT Answered(answer.Text);
        }
        // Otherwise a newer quote was pushed while the server answered.
        const bool isNewest = pushed_.value(code.toUpper()) == pushed && quotes_.Take(quote);
        if (isNewest && !hasQuotes_ && !fade_.isActive()) fade_.start();
        Q_EMIT QuoteAnswered(code, quote);
        if (isNewest) Q_EMIT QuoteArrived(quote.Text(TClientQuote::Code));
    };
    Query(this, OpQuote, {code}, take);
}

void TOrderDesk::QueryOrders() {
    keepsEnded_ = false;
    LoadOrders();
}

bool TOrderDesk::IsListNew() const {
    return std::abs(qint64(foundation::BeijingNow()) - qint64(ordersListedAt_)) < ListLife;
}

void TOrderDesk::LoadOrders(bool keepsEnded) {
    Query(this, OpOrders, {{}, settings_.QueryStatus, {}, {}, QStringLiteral("1000")},
          [this, keepsEnded, asked = orders_.GetChange()](const TServerAnswer& answer) {
              TClientTable table = answer.IsAnswered() && !trading::NamesFault(answer.Text)
                                       ? ReadClientTable(answer.Text)
                                       : TClientTable();
              if (!table.IsTable()) {
                  MarkOld(OpOrders);
                  Q_EMIT Answered(answer.Text);
                  QueryOrdersSoon(answer.IsAnswered() ? RefusedRetryTime : RetryTime);
                  return;
              }
              // After a sleep of the computer, the orders in an old list may be yesterday's.
              const bool isNew = orders_.Load(std::move(table), asked,
                                              std::exchange(keepsEnded_, true) && keepsEnded && IsListNew());
              ordersListedAt_ = foundation::BeijingNow();
              Q_EMIT OrdersChanged();
              QueryOrdersSoon(isNew ? ListRenewal : SettleTime);
          });
}

void TOrderDesk::QueryMaxAmount(QObject* receiver, const TOrderDraft& order,
                                std::function<void(const QString&)> deliver) {
    const TClientCode* code = codes_.Find(order.Code);
    if (code == nullptr || order.Side == EBuySell::None || order.OpenClose == EOpenClose::None) return;
    const TClientQuote* quote = quotes_.Find(code->Code);
    const bool isTraded = quote && quote->Number(TClientQuote::Last) > 0;
    const TPriceLimits limits = GetLimits(*code);
    Query(receiver, OpMaxAmount,
          {code->Code, QString::number(int(order.OpenClose)), QString::number(int(order.Side)),
           isTraded                      ? quote->Price(TClientQuote::Last)
           : order.Side == EBuySell::Buy ? limits.UpText
                                         : limits.DownText,
           QStringLiteral("0")},
          [this, deliver](const TServerAnswer& answer) {
              const bool failed = !answer.IsAnswered() || answer.Says(u"错");
              if (failed) Q_EMIT Answered(answer.Text);
              deliver(failed ? QStringLiteral("0") : answer.Text.trimmed());
          });
}

bool TOrderDesk::AskAndRecheck(const QString& question, const std::function<QString()>& getChange,
                               foundation::EAnswers answers) const {
    return foundation::AskAndRecheck(
        question,
        [&] { return loggedOut_ ? QStringLiteral("该客户号在别的地址登录，这里不再执行。") : getChange(); },
        answers, this);
}

std::optional<TOrderProblem> TOrderDesk::Check(TOrderDraft& order) const {
    if (codes_.Codes().empty()) return TOrderProblem{QStringLiteral("还没有收到服务器的合约表，请稍候再试")};
    return CheckOrder(order, codes_, quotes_);
}

std::optional<TOrderProblem> TOrderDesk::Submit(TOrderDraft order, TDone done) {
    if (submitting_)
        return TOrderProblem{QStringLiteral("上一笔委托正在发出，还没有得到答复。如果是同一笔，不要重复下单"),
                             TOrderProblem::EKind::TooEarly};
    if (auto problem = Check(order)) return problem;
    // From here on the user can't place another order, not even while the question is open.
    submitting_ = true;
    Q_EMIT SubmittingChanged();
    const auto getChange = [this, order, getNewDay = foundation::MakeDayCheck()]() mutable {
        QString change = getNewDay();
        if (const auto problem = Check(order); problem && change.isEmpty())
            change = problem->Text;  // the price limits may have changed
        return change.isEmpty() ? change : QStringLiteral("委托没有发出：") + change;
    };
    if (settings_.NeedUserConfirmBeforeSendEntrust && !AskAndRecheck(OrderConfirmText(order), getChange)) {
        submitting_ = false;
        Q_EMIT SubmittingChanged();
        if (done) done({});
        return TOrderProblem{{}, TOrderProblem::EKind::Declined};
    }
    outgoing_.prepend({order, {}, std::move(done), QDeadlineTimer(LongestWait)});
    SendNextOrder();
    return {};
}

void TOrderDesk::Enqueue(TOrderDraft order, std::function<bool()> begin, TDone done) {
    if (loggedOut_) return;
    outgoing_.append(
        {std::move(order), std::move(begin), std::move(done), QDeadlineTimer(QDeadlineTimer::Forever)});
    SendNextOrder();
}

void TOrderDesk::SendNextOrder() {
    while (!sending_ && !outgoing_.isEmpty()) {
        const TOutgoing next = outgoing_.takeFirst();
        sending_ = next.Order;
        if (next.Begin) NoteHoldUp();  // notices a hold-up while the previous order was sent
        if (next.Begin && !next.Begin()) {
            sending_.reset();
            continue;
        }
        const bool sent =
            !next.Limit.hasExpired() &&
            server_.Request(this, OrderLine(next.Order, logon_.User, logon_.Password),
                            [this, next](const TServerAnswer& answer) { FinishOrder(next, answer); });
        if (!sent)
            FinishOrder(
                next, {QStringLiteral("前一笔委托还没有得到答复，这一笔没有发出"), trading::EFate::NotSent});
    }
}

void TOrderDesk::FinishOrder(const TOutgoing& outgoing, const TServerAnswer& answer) {
    const bool isAccepted = answer.IsSuccess();
    TOrderResult result{
        isAccepted, trading::FateOfOrder({isAccepted, answer.Text, answer.Fate}), answer.Text, {}};
    if (result.Accepted) {
        result.OrderNo = AcceptedOrderNo(answer.Text);
        refusedPassword_.clear();
        Q_EMIT PasswordAccepted();
        orders_.AddPlaced(outgoing.Order, result.OrderNo, foundation::BeijingTime().time());
        QApplication::beep();
        Q_EMIT OrdersChanged();
    }
    if (result.Fate == trading::EFate::Unknown || (result.Accepted && result.OrderNo.isEmpty())) {
        requests_.HurryUp(OpOrders);  // the request for the list may hang as well
        QueryOrdersSoon();
    }
    // `NoServerText` says that the server wasn't reached, so the user might order again.
    const bool isUnknown = result.Fate == trading::EFate::Unknown;
    if (isUnknown) result.Text.remove(NoServerText());
    sending_.reset();
    for (const QString& body : std::exchange(heldReports_, {}))
        TakeReport(body);
    const bool isUsers = !outgoing.Begin;
    if (!isUsers && outgoing.Done) outgoing.Done(result);  // first: a refused password stops the next order
    SendNextOrder();
    // Names the order, as the panel may show the next one by now. The refusal of a waiting order could still
    // be taken for the user's own.
    if (isUsers || result.Accepted)
        Q_EMIT Answered(isUnknown ? QString() : answer.Text + u'\n' + Describe(outgoing.Order));
    if (!isUsers) return;
    submitting_ = false;
    Q_EMIT SubmittingChanged();
    if (outgoing.Done) outgoing.Done(result);
    QueryQuote(outgoing.Order.Code);
    TellUser(outgoing.Order, result);
}

void TOrderDesk::TellUser(const TOrderDraft& order, const TOrderResult& result) const {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    using foundation::EMessageKind;
    if (result.Fate == trading::EFate::Unknown)
        dialogs.Tell(QStringLiteral("委托已经发出，但没有收到服务器的完整答复，不能确定它是否成功。\n%1\n"
                                    "请先在“委托查询”中核对，不要马上重复下单。\n\n%2")
                         .arg(Describe(order), result.Text),
                     EMessageKind::Urgent);
    else if (result.Fate == trading::EFate::NotSent)
        dialogs.Tell(QStringLiteral("委托没有发出。\n%1\n\n%2").arg(Describe(order), result.Text),
                     EMessageKind::Urgent);
    else if (!result.Accepted || settings_.HintOnEntrust)
        // Names the order, as the panel may show the next one by now.
        dialogs.Tell(QStringLiteral("%1\n\n%2").arg(Describe(order), result.Text),
                     result.Accepted ? EMessageKind::Passing : EMessageKind::Urgent);
}

QString TOrderDesk::GetUnanswered() const {
    QStringList parts;
    if (sending_) parts.append(QStringLiteral("委托 %1").arg(Describe(*sending_)));
    if (!cancels_.isEmpty())
        parts.append(QStringLiteral("委托号 %1 的撤单").arg(QStringList(cancels_.keys()).join(u'、')));
    if (server_.IsBusy(OpTransfer)) parts.append(QStringLiteral("转帐申请"));
    if (server_.IsBusy(OpPassword)) parts.append(QStringLiteral("密码修改"));
    return parts.isEmpty() ? QString()
                           : QStringLiteral("还没有得到答复：%1。").arg(parts.join(QStringLiteral("；")));
}

void TOrderDesk::Cancel(const QString& orderNo, TDeliver done) {
    const bool isFirst = !cancels_.contains(orderNo);
    cancels_[orderNo].append(std::move(done));
    if (!isFirst) return;
    const QStringList line{QString::number(OpCancel), logon_.User, logon_.Password, orderNo, {}};
    server_.Request(this, line.join(u'|'), [this, orderNo](const TServerAnswer& answer) {
        const QList<TDeliver> askers = cancels_.take(orderNo);
        const bool isTaken = answer.IsSuccess();
        const QString order = orders_.Describe(orderNo);
        const QString text = isTaken ? answer.Text : QStringLiteral("委托 %1：%2").arg(order, answer.Text);
        Q_EMIT Reported(text);
        Q_EMIT Answered(text);
        if (isTaken) {
            orders_.SetCancelled(orderNo);
            Q_EMIT OrdersChanged();
            Q_EMIT Cancelled(orderNo);
        } else if (!answer.IsAnswered()) {
            QueryOrdersSoon();
        }
        bool told = false;
        for (const TDeliver& asker : askers)
            if (asker) asker(answer), told = true;
        const bool isReported = orders_.Has(orderNo) && !orders_.IsOpen(orderNo);
        if (told || isTaken || isReported) return;
        foundation::GetDialogs().Tell(
            (answer.IsAnswered() ? QStringLiteral("撤单没有成功：委托 %1\n\n%2")
                                 : QStringLiteral("撤单没有得到服务器的答复，请核对委托 %1 是否已撤。\n\n%2"))
                .arg(order, answer.Text),
            foundation::EMessageKind::Urgent);
    });
}

QString TOrderDesk::CounterPrice(const QString& code, EBuySell side) const {
    const TClientCode* known = codes_.Find(code);
    const TClientQuote* quote = quotes_.Find(known ? known->Code : code);
    if (quote == nullptr || !quote->IsLive() || side == EBuySell::None) return {};
    return quote->Price(side == EBuySell::Buy ? TClientQuote::Ask1 : TClientQuote::Bid1);
}

}  // namespace tradeprog
