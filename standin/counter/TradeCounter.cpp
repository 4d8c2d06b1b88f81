#include "standin/counter/TradeCounter.h"

#include <QThread>

#include <algorithm>

#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "standin/counter/CounterCodes.h"
#include "standin/counter/CounterSpeech.h"
#include "standin/counter/CounterWords.h"

namespace standin {

namespace {

constexpr int BillOperation = 20, OrderOperation = 1;
constexpr int TicksPerLifeSign = 10;

}  // namespace

TTradeCounter::TTradeCounter(int type, const TMarketBook& market)
    : type_(type),
      office_{TCounterBook(10000 * (type + 1) + 1), {}, {}, {}},
      push_(TServerRules{}),
      trade_([this] {
          TServerRules rules = LineRules([this](const QByteArray& line) { return Answer(line); });
          rules.ChangeLength = ChangeAnswerLength;
          return rules;
      }()) {
    book_.SetCodes(CodesOf(market));
    for (const char* user : {"demo", "0012", "u2"})
        book_.AddAccount(QString::fromLatin1(user), QStringLiteral("demo"));
}

TTradeCounter::~TTradeCounter() = default;

bool TTradeCounter::Listen(quint16 tradePort, quint16 pushPort) {
    return trade_.Listen(tradePort) && (!HasPushes() || push_.Listen(pushPort));
}

QString TTradeCounter::AnswerText(const QStringList& fields, int& changed) {
    if (type_ == MakerCounter) return AnswerMakerRequest(fields, office_, changed);
    if (type_ == ForwardCounter) return AnswerForwardRequest(fields, office_, changed);
    return AnswerCounterRequest(type_, ReadCounterRequest(type_, fields), book_, changed);
}

QByteArray TTradeCounter::Answer(const QByteArray& line) {
    const QStringList fields = platform::FromGbk(line).trimmed().split(u'|');
    const int operation = fields[0].toInt();
    const std::lock_guard lock(mutex_);
    int changed = 0;
    const auto own = answers_.find(operation);
    const QByteArray answer =
        platform::ToGbk(own == answers_.end() ? AnswerText(fields, changed) : answers_.extract(own).mapped());
    if (const TCounterOrder* const order = book_.FindOrder(changed)) {
        Report(*order);
        if (dealFirst_ && operation == OrderOperation) {
            Deal(order->No, order->Quantity, order->IsMarket ? book_.BestPrice(*order) : order->Price);
            QThread::msleep(50);  // lets the report arrive before the answer
        }
    }
    return operation == BillOperation ? LongAnswer(answer) : answer + "\r\n";
}

void TTradeCounter::Report(const TCounterOrder& order, int dealQuantity, double dealPrice) {
    const ETimeForm times = book_.Habits().OrderTimes.value_or(ETimeForm::Plain);
    if (HasPushes()) PushText(CounterReport(type_, order, dealQuantity, dealPrice, times));
}

void TTradeCounter::PushText(const QString& text) {
    QByteArray bytes = platform::ToGbk(text);
    const std::lock_guard lock(mutex_);
    if (scramble_)
        for (char& byte : bytes)
            byte = char(-byte);
    push_.Send(bytes + "\r\n");
}

void TTradeCounter::FollowMarket(const TMarketBook& market, TSec1900 utc, bool deal) {
    const std::lock_guard lock(mutex_);
    book_.PassTime(CounterNow());
    TakePrices(book_, market, utc);
    if (HasPushes() && lifeSigns_++ % TicksPerLifeSign == 0) PushText(CounterQuote(book_.Codes().front()));
    office_.Stops.Follow(book_);
    if (!deal) return;
    for (const TCounterDeal& next : book_.NextDeals())
        Deal(next.OrderNo, next.Quantity, next.Price);
}

void TTradeCounter::EndDay() {
    const std::lock_guard lock(mutex_);
    book_.EndDay();
}

bool TTradeCounter::Deal(int orderNo, int quantity, double price) {
    const std::lock_guard lock(mutex_);
    const int before = FindOrder(orderNo).value_or(TCounterOrder()).Dealt;
    const TCounterOrder* const order = book_.Deal(orderNo, quantity, price);
    if (order) Report(*order, order->Dealt - before, price);
    return order != nullptr;
}

bool TTradeCounter::Reject(int orderNo) {
    const std::lock_guard lock(mutex_);
    const TCounterOrder* const order = book_.Reject(orderNo);
    if (order) Report(*order);
    return order != nullptr;
}

bool TTradeCounter::Cancel(int orderNo) {
    const std::lock_guard lock(mutex_);
    const TCounterOrder* const order = book_.Cancel(orderNo);
    if (order) Report(*order);
    return order != nullptr;
}

void TTradeCounter::SetDealFirst(bool on) {
    const std::lock_guard lock(mutex_);
    dealFirst_ = on;
}

void TTradeCounter::SetScramble(bool on) {
    const std::lock_guard lock(mutex_);
    scramble_ = on;
}

void TTradeCounter::SetAnswer(int operation, const QString& text) {
    const std::lock_guard lock(mutex_);
    answers_[operation] = text;
}

TCounterHabits TTradeCounter::GetHabits() const {
    const std::lock_guard lock(mutex_);
    return book_.Habits();
}

void TTradeCounter::SetHabits(const TCounterHabits& habits) {
    const std::lock_guard lock(mutex_);
    book_.Habits() = habits;
}

int TTradeCounter::GetOrderCount() const {
    const std::lock_guard lock(mutex_);
    int count = 0;
    while (book_.FindOrder(10000 * (type_ + 1) + 1 + count))
        ++count;
    return count;
}

std::optional<TCounterOrder> TTradeCounter::FindOrder(int orderNo) const {
    const std::lock_guard lock(mutex_);
    const TCounterOrder* const order = book_.FindOrder(orderNo);
    return order ? std::optional(*order) : std::nullopt;
}

}  // namespace standin
