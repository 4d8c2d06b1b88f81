// terminal FOLDER
// The whole program without windows, in real time and with a counter behind the network: commands on stdin,
// what the user would be told on stdout. FOLDER: of the program.
#include <QCoreApplication>
#include <QSocketNotifier>
#include <QTextStream>

#include <iostream>

#include "datacenter/MarketData.h"
#include "platform/Paths.h"
#include "standin/MarketBook.h"
#include "support/LiveCenter.h"
#include "trading/auto/DataReceive.h"

using namespace trading;

namespace {

const datacenter::TQuoteCode QuoteCode{1, QStringLiteral("cu03")};
const QString TradeCode = QStringLiteral("CU03");

TAutoOrderRecord MakeLeg(const QString& account, bool isBuy, int quantity) {
    TAutoOrderRecord leg;
    leg.Account = account;
    leg.QuoteCode = QuoteCode;
    leg.TradeCode = TradeCode;
    leg.BuySell = isBuy ? EBuySell::Buy : EBuySell::Sell;
    leg.Amount = quantity;
    return leg;
}

TAutoStopRecord MakeStop(double price) {
    return {.IsStop = price > 0, .StopPrice = price};
}

class TTerminal : public QObject {
public:
    TTerminal() {
        for (const auto kind : {datacenter::EServerKind::Futures, datacenter::EServerKind::Spot})
            data_.Services().Tables.SetTable(kind, market_.CodeTableFile(kind));
        machine_ = std::make_unique<TDataReceive>(session_, services_);
        connect(machine_.get(), &TDataReceive::Warned, [](const QString& text) { Say("warning", text); });
        connect(machine_.get(), &TDataReceive::Acted, [](const QString& text) { Say("log", text); });
    }

    /// login SERVER NAME PASSWORD | price BID ASK LAST | order ACCOUNT QUANTITY STOP | trigger ACCOUNT
    /// QUANTITY PRICE STOP (buys when the price has fallen to it) | rule ACCOUNT PRICE | watched | later
    /// SECONDS
    void Do(const QStringList& words) {
        const QString& command = words[0];
        const auto number = [&words](int place) { return words.value(place).toInt(); };
        if (command == QStringLiteral("login")) {
            Say("login", session_.Login(words[1], words[2], words[3], [](const QString&) {}).Message);
        } else if (command == QStringLiteral("price")) {
            auto& record = *services_.Prices.GetRecordByIndex(services_.Tables.Find(QuoteCode)->GlobalIndex);
            int scale = 1;
            for (int decimals = services_.Codes.GetPriceDecimals(QuoteCode); decimals > 0; --decimals)
                scale *= 10;
            record.Bid[0] = {number(1) * scale, 10};
            record.Ask[0] = {number(2) * scale, 10};
            record.Last = number(3) * scale;
            record.State = 1;
            datacenter::TDailyHQ change;
            change.Code = QuoteCode;
            machine_->OnRealHQ(change);
        } else if (command == QStringLiteral("order")) {
            TAutoEntry entry{EAutoKind::Order, {MakeLeg(words[1], true, number(2))}, MakeStop(number(3))};
            entry.Price = {.IsBidAsk = true, .Price = FromUnits(machine_->GetPrices(QuoteCode).Last.Ask)};
            Arm(entry);
        } else if (command == QStringLiteral("trigger")) {
            TAutoEntry entry{EAutoKind::Trigger, {MakeLeg(words[1], true, number(2))}, MakeStop(number(4))};
            entry.Trigger.Track = ETrack::BuyLow;
            entry.Trigger.TriggerPrice = number(3);
            Arm(entry);
        } else if (command == QStringLiteral("rule")) {
            Say("rule",
                machine_->Rules().Add({words[1]}, {}, QuoteCode, TradeCode, ERuleKind::BuyBelow, words[2]));
        } else if (command == QStringLiteral("watched")) {
            int count = 0;
            for (const EAutoKind kind : {EAutoKind::Order, EAutoKind::Trigger})
                for (const auto& row : machine_->Tables().GetRows(kind, EAutoTable::Held, machine_->Now()))
                    count += row.Watched;
            Say("watched", QString::number(count));
        } else if (command == QStringLiteral("later")) {
            TCounterHub::SetAhead(1000LL * number(1));
        }
    }

private:
    static void Say(const char* what, const QString& text) {
        std::cout << what << ' ' << qUtf8Printable(text.simplified()) << std::endl;
    }
    void Arm(const TAutoEntry& entry) {
        const std::optional<TAutoRefusal> refusal = machine_->Arm(entry);
        if (refusal) Say("refused", refusal->Text);
    }

    datacenter::TMarketData data_;
    standin::TMarketBook market_;
    TLiveCenter center_;
    datacenter::TMarketServices services_{data_.Services().Tables, data_.Services().Markets,
                                          data_.Services().Codes, data_.Services().Prices, center_};
    TTradeSession session_;
    std::unique_ptr<TDataReceive> machine_;
};

}  // namespace

int main(int count, char** arguments) {
    QCoreApplication application(count, arguments);
    platform::SetAppFolder(QString::fromLocal8Bit(count > 1 ? arguments[1] : "."));
    TTerminal terminal;
    QTextStream input(stdin);
    QSocketNotifier notifier(0, QSocketNotifier::Read);
    QObject::connect(&notifier, &QSocketNotifier::activated, [&] {
        const QString line = input.readLine();  // one command at a time: the next waits for the answer
        if (line.isNull()) return QCoreApplication::quit();
        terminal.Do(line.split(u' '));
        std::cout << "done" << std::endl;
    });
    return QCoreApplication::exec();
}
