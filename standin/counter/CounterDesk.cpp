#include "standin/counter/CounterDesk.h"

#include "platform/Gbk.h"
#include "standin/SlowLine.h"

namespace standin {

namespace {

const QByteArray Help =
    "[at PORT] deal NO QTY PRICE | reject NO | cancelled NO | push TYPE HEX | scramble on|off | "
    "autofill on|off|before-answer | answer OP TEXT | "
    "fault OP silent|close|empty|cr|short N|slow MS|delay MS|length N|none | refuse on|off | "
    "newday HOUR|never | times colons|plain|usual | positions late|right | line LEAST,MOST,STALL|off | dump "
    "| reset";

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

/// Changes one habit. Returns false if the name or the value is unknown.
bool ChangeHabit(TCounterHabits& habits, const QByteArray& name, const QByteArray& value) {
    if (name == "newday") {
        bool isNumber = false;
        const int hour = value.toInt(&isNumber);
        habits.NewDayHour = isNumber ? std::optional(hour) : std::nullopt;
        return isNumber ? hour >= 0 && hour < 24 : value == "never";
    }
    if (name == "times") {
        habits.OrderTimes = value == "colons"  ? std::optional(ETimeForm::Colons)
                            : value == "plain" ? std::optional(ETimeForm::Plain)
                                               : std::nullopt;
        return habits.OrderTimes || value == "usual";
    }
    habits.ListsPositionsLate = value == "late";
    return name == "positions" && (value == "late" || value == "right");
}

}  // namespace

TCounterDesk::TCounterDesk(const TMarketBook& market)
    : control_(LineRules([this](const QByteArray& line) { return Obey(line) + "\r\n"; })) {
    for (size_t type = 0; type < counters_.size(); ++type)
        counters_[type] = std::make_unique<TTradeCounter>(int(type), market), Control(*counters_[type]);
}

TCounterDesk::~TCounterDesk() = default;

bool TCounterDesk::Listen(const QList<quint16>& ports) {
    for (size_t type = 0; type < MakerCounter; ++type)
        if (!counters_[type]->Listen(ports[2 * type], ports[2 * type + 1])) return false;
    return control_.Listen(ports[6]) && counters_[MakerCounter]->Listen(ports[7]) &&
           counters_[ForwardCounter]->Listen(ports[8]);
}

void TCounterDesk::FollowMarket(const TMarketBook& market, TSec1900 utc) {
    for (const auto& counter : counters_)
        counter->FollowMarket(market, utc, autoFill_);
}

QByteArray TCounterDesk::Obey(const QByteArray& line) {
    QByteArrayList words = line.simplified().split(' ');
    int onlyPort = 0;
    if (words.size() > 2 && words[0] == "at") {
        onlyPort = words[1].toInt();
        words.remove(0, 2);
    }
    const QByteArray& command = words[0];
    const auto word = [&](int place) { return words.value(place); };
    const bool on = word(1) == "on";
    const int number = word(1).toInt();
    if (command == "help") return Help;
    if (command == "line") return SetSlowLine(word(1)) ? "ok" : "no";
    if (command == "autofill") autoFill_ = on;
    if (command == "push") {
        counters_[size_t(std::clamp(number, 0, 2))]->PushServer().Send(QByteArray::fromHex(word(2)));
        return "ok";
    }
    if (command == "scramble" || command == "reset")
        for (const auto& counter : counters_)
            counter->SetScramble(on);

    QByteArray dump;
    bool isDone = command == "scramble";
    for (ICounterControls* const server : controlled_) {
        if (onlyPort != 0 && server->TradeServer().GetPort() != onlyPort) continue;
        if (command == "deal" || command == "part") {
            isDone |= server->Deal(number, word(2).toInt(), word(3).toDouble());
        } else if (command == "reject") {
            isDone |= server->Reject(number);
        } else if (command == "cancelled") {
            isDone |= server->Cancel(number);
        } else if (command == "autofill") {
            server->SetDealFirst(word(1) == "before-answer");
            isDone = true;
        } else if (command == "answer") {
            server->SetAnswer(number, platform::FromGbk(words.mid(2).join(' ')));
            isDone = true;
        } else if (command == "fault" && (word(2) == "empty" || word(2) == "cr")) {
            server->SetAnswer(number, word(2) == "cr" ? QStringLiteral("\r") : QString());
            isDone = true;
        } else if (command == "fault") {
            const std::optional<TFault> fault = ReadFault(word(2), word(3).toInt());
            if (fault) server->TradeServer().SetFault(*fault, word(1) + '|');
            isDone = fault.has_value();
        } else if (command == "refuse") {
            server->TradeServer().Refuse(on);
            isDone = true;
        } else if (command == "dump") {
            for (const QByteArray& request : server->TradeServer().GetRequests())
                dump += QByteArray::number(server->TradeServer().GetPort()) + ' ' + request.toHex() + "; ";
            isDone = true;
        } else if (command == "reset") {
            server->TradeServer().ClearFaults();
            server->TradeServer().ForgetRequests();
            server->SetDealFirst(false);
            server->SetHabits({});
            isDone = true;
        } else if (TCounterHabits habits = server->GetHabits(); ChangeHabit(habits, command, word(1))) {
            server->SetHabits(habits);
            isDone = true;
        }
    }
    if (!isDone) return "no";
    return command == "dump" ? dump : "ok";
}

}  // namespace standin
