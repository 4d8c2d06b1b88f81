#include "standin/counter/CounterDesk.h"

#include "platform/Gbk.h"

namespace standin {

namespace {

const QByteArray Help =
    "deal NO QTY PRICE | reject NO | cancelled NO | push TYPE HEX | scramble on|off | "
    "autofill on|off|before-answer | answer OP TEXT | "
    "fault OP silent|close|empty|cr|short N|slow MS|delay MS|length N|none | refuse on|off | dump | reset";

std::optional<TFault> ReadFault(const QByteArray& name, int amount) {
    using EKind = TFault::EKind;
    const std::pair<const char*, TFault> faults[] = {
        {"none", {}},
        {"silent", {EKind::Silent}},
        {"close", {EKind::Close}},
        {"short", {EKind::Cut, amount}},
        {"slow", {EKind::OneByOne, amount}},
        {"delay", {EKind::Delay, amount}},
        {"length", {EKind::WrongLength, amount}},
    };
    for (const auto& [known, fault] : faults)
        if (name == known) return fault;
    return std::nullopt;
}

}  // namespace

TCounterDesk::TCounterDesk(const TMarketBook& market)
    : control_(LineRules([this](const QByteArray& line) { return Obey(line) + "\r\n"; })) {
    for (size_t type = 0; type < counters_.size(); ++type)
        counters_[type] = std::make_unique<TTradeCounter>(int(type), market);
}

TCounterDesk::~TCounterDesk() = default;

bool TCounterDesk::Listen(const QList<quint16>& ports) {
    for (size_t type = 0; type < counters_.size(); ++type)
        if (!counters_[type]->Listen(ports[2 * type], ports[2 * type + 1])) return false;
    return control_.Listen(ports.last());
}

void TCounterDesk::FollowMarket(const TMarketBook& market, TSec1900 utc) {
    for (const auto& counter : counters_)
        counter->FollowMarket(market, utc, autoFill_);
}

QByteArray TCounterDesk::Obey(const QByteArray& line) {
    const QByteArrayList words = line.simplified().split(' ');
    const QByteArray& command = words[0];
    const auto word = [&](int place) { return words.value(place); };
    const bool on = word(1) == "on";
    if (command == "help") return Help;
    if (command == "autofill") autoFill_ = on;

    QByteArray answer = "ok";
    bool isDone = false;  // by the counter that has the order
    for (const auto& counter : counters_) {
        const int orderNo = word(1).toInt();
        if (command == "deal" || command == "part") {
            isDone |= counter->Deal(orderNo, word(2).toInt(), word(3).toDouble());
        } else if (command == "reject") {
            isDone |= counter->Reject(orderNo);
        } else if (command == "cancelled") {
            isDone |= counter->Cancel(orderNo);
        } else if (command == "push") {
            if (counter == counters_[size_t(std::clamp(orderNo, 0, 2))])
                counter->PushServer().Send(QByteArray::fromHex(word(2)));
            isDone = true;
        } else if (command == "scramble") {
            counter->SetScramble(on);
            isDone = true;
        } else if (command == "autofill") {
            counter->SetDealFirst(word(1) == "before-answer");
            isDone = true;
        } else if (command == "answer") {
            counter->SetAnswer(orderNo, platform::FromGbk(words.mid(2).join(' ')));
            isDone = true;
        } else if (command == "fault" && (word(2) == "empty" || word(2) == "cr")) {
            counter->SetAnswer(orderNo, word(2) == "cr" ? QStringLiteral("\r") : QString());
            isDone = true;
        } else if (command == "fault") {
            const std::optional<TFault> fault = ReadFault(word(2), word(3).toInt());
            if (fault) counter->TradeServer().SetFault(*fault, word(1) + '|');
            isDone = fault.has_value();
        } else if (command == "refuse") {
            counter->TradeServer().Refuse(on);
            isDone = true;
        } else if (command == "dump") {
            if (!isDone) answer.clear();
            for (const QByteArray& request : counter->TradeServer().GetRequests())
                answer += QByteArray::number(counter->GetTradePort()) + ' ' + request.toHex() + "; ";
            isDone = true;
        } else if (command == "reset") {
            counter->TradeServer().ClearFaults();
            counter->TradeServer().ForgetRequests();
            counter->SetDealFirst(false);
            counter->SetScramble(false);
            isDone = true;
        }
    }
    return isDone ? answer : "no";
}

}  // namespace standin
