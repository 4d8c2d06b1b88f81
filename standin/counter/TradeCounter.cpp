#include "standin/counter/TradeCounter.h"

#include <QtEndian>
#include <QThread>

#include <algorithm>

#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "standin/counter/CounterCodes.h"
#include "standin/counter/CounterSpeech.h"

namespace standin {

namespace {

constexpr int BillOperation = 20, OrderOperation = 1;
constexpr int TicksPerLifeSign = 10;

void ChangeLength(QByteArray& answer, int difference) {
    if (answer.size() >= 4)
        qToBigEndian(qFromBigEndian<qint32>(answer.constData()) + difference, answer.data());
}

}  // namespace

TTradeCounter::TTradeCounter(int type, const TMarketBook& market)
    : type_(type), book_(10000 * (type + 1) + 1), push_(TServerRules{}), trade_([this] {
          TServerRules rules = LineRules([this](const QByteArray& line) { return Answer(line); });
          rules.ChangeLength = ChangeLength;
          return rules;
      }()) {
    book_.SetCodes(CodesOf(market));
    for (const char* user : {"demo", "0012", "u2"})
        book_.AddAccount(QString::fromLatin1(user), QStringLiteral("demo"));
}

TTradeCounter::~TTradeCounter() = default;

bool TTradeCounter::Listen(quint16 tradePort, quint16 pushPort) {
    return trade_.Listen(tradePort) && push_.Listen(pushPort);
}

QByteArray TTradeCounter::Answer(const QByteArray& line) {
    const TCounterRequest request = ReadCounterRequest(type_, platform::FromGbk(line));
    const std::lock_guard lock(mutex_);
    if (const auto own = answers_.find(request.Operation); own != answers_.end())
        return platform::ToGbk(answers_.extract(own).mapped()) + "\r\n";

    int changed = 0;
    const QByteArray answer = platform::ToGbk(AnswerCounterRequest(type_, request, book_, changed));
    if (const TCounterOrder* const order = book_.FindOrder(changed)) {
        Report(*order);
        if (dealFirst_ && request.Operation == OrderOperation) {
            Deal(order->No, order->Quantity, order->Price);
            QThread::msleep(50);  // so that the report has arrived when the answer comes
        }
    }
    if (request.Operation != BillOperation) return answer + "\r\n";
    QByteArray length(4, '\0');
    qToBigEndian(qint32(answer.size()), length.data());
    return length + answer;
}

void TTradeCounter::Report(const TCounterOrder& order, int dealQuantity, double dealPrice) {
    PushText(CounterReport(type_, order, dealQuantity, dealPrice));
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
    TakePrices(book_, market, utc);
    if (lifeSigns_++ % TicksPerLifeSign == 0) PushText(CounterQuote(book_.Codes().front()));
    if (!deal) return;
    for (const TCounterDeal& next : book_.NextDeals())
        Deal(next.OrderNo, next.Quantity, next.Price);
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
