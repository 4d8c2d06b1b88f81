// Days of trading by hand and by machine at a counter that answers late, empty or twice and loses reports.
// Whatever happens: the machine closes no more than it opened, and what it shows as watched is closed.

#include <random>

#include "standin/counter/CounterSpeech.h"
#include "trading/auto/CounterCompare.h"
#include "trading/AutoWorld.h"
#include "trading/TradingDay.h"

using namespace trading;

namespace {

const QString Code = QStringLiteral("CU03");
constexpr int Runs = 60, Steps = 400;
constexpr int Orders = 11, Positions = 13;  // operations

class TRandomDays {
public:
    TRandomDays(int type, unsigned seed)
        : type_(type), sellsByHand_(seed % 2 == 0), listsYesterday_(seed / 2 % 2 == 0), random_(seed) {
        world_.Counter = ECounterType(type);
        standin::TCounterCode code;
        code.Code = Code;
        code.Ask = 1;  // the margin is no matter
        counter_.SetCodes({code});
        counter_.AddAccount(world_.Demo, world_.Demo);
        world_.Quote(CU, price_, price_ + 1, price_);
    }

    void Run() {
        for (int step = 0; step < Steps && !testing::Test::HasFailure(); ++step) {
            Act();
            AnswerOrders();
            Pass(Roll(3000));
            if (Roll(4) == 0) AskLists(Roll(3) == 0);
            Check();
        }
        // Everything quiet: what is shown as watched is there, and a crash closes all of it and no more.
        isFaulty_ = false;
        for (int i = 0; i < 6; ++i) {
            Pass(6000);
            AskLists(false);
        }
        const int watched = Watched();
        EXPECT_LE(watched, Bought());
        if (!sellsByHand_) {
            EXPECT_EQ(watched, Unclosed());
        }
        const size_t before = world_.Sent.size();
        Quote(1);
        int ordered = 0;
        for (size_t i = before; i < world_.Sent.size(); ++i)
            ordered += world_.Sent[i].Order.Quantity;
        EXPECT_EQ(ordered, watched);
        const int refused = refused_;
        AnswerOrders();
        EXPECT_EQ(refused_, refused);
        EXPECT_EQ(Watched(), 0);
        Check();
    }

private:
    int Roll(int sides) { return int(random_() % unsigned(sides)); }
    void Pass(int milliseconds) { world_.Wait(milliseconds); }

    void Act() {
        switch (Roll(12)) {
            case 0:
            case 1:
                Arm();
                break;
            case 2:
            case 3:
                ByHand(EBuySell::Buy, EOpenClose::Open);
                break;
            case 4:
                if (!sellsByHand_) return;
                ByHand(EBuySell::Sell, EOpenClose::Close);
                break;
            case 5:
                EndDay();
                break;
            case 6:
            case 7:
                Quote(price_ + Roll(21) - 10);
                break;
            default:
                DealSome();
        }
    }
    void Arm() {
        const TAutoStopRecord stop{true, false, double(price_ - 5 - Roll(40)), 0, 0, 0};
        const TEntryId entry = world_.Tables.Add({EAutoKind::Order,
                                                  {TAutoWorld::Leg(CU, EBuySell::Buy, 1 + Roll(5))},
                                                  Roll(4) ? stop : TAutoStopRecord()});
        world_.Sender.Open(entry, {U(price_)}, {});
    }
    void ByHand(EBuySell side, EOpenClose kind) {
        QString refusal;
        const standin::TCounterOrder* const order = counter_.Place(Order(side, kind, 1 + Roll(4)), refusal);
        if (!order) return;
        numbers_ += QString::number(order->No);  // this terminal's own: the machine knows
        Report(*order);
    }
    void EndDay() {
        const QDate next = TradingDay(world_.Time).addDays(1);
        if (listsYesterday_) {  // at midnight it is still clear whose day they are of
            world_.Time = QDateTime(world_.Time.date().addDays(1), QTime(0, 0), Qt::UTC);
            const bool wasFaulty = std::exchange(isFaulty_, false);
            yesterday_.clear();
            AskLists(false);
            isFaulty_ = wasFaulty;
            yesterday_ = Ask(Orders).section(u'|', 2);
        }
        world_.Time = QDateTime(next, QTime(9, Roll(60), Roll(60)), Qt::UTC);
        world_.Ticks += 12 * 3600 * 1000;
        counter_.EndDay();
        numbers_.clear();
        if (!compare_.Tick()) AskLists(false);
    }
    void Quote(int price) {
        price_ = std::max(price, 1);
        world_.Quote(CU, price_, price_ + 1, price_);
    }
    standin::TCounterOrder Order(EBuySell side, EOpenClose kind, int quantity) {
        standin::TCounterOrder order;
        order.User = world_.Demo;
        order.Code = Code;
        order.BuySell = int(side);
        order.OpenClose = int(kind);
        order.Price = price_;
        order.Quantity = quantity;
        order.Time = world_.Time;
        return order;
    }

    /// The machine's orders reach the counter; now and then the answer is lost.
    void AnswerOrders() {
        while (answered_ < world_.Sent.size()) {
            const auto [order, done] = world_.Sent[answered_++];
            if (isFaulty_ && Roll(12) == 0) {
                done({false, QStringLiteral("网络连接失败"), EFate::NotSent});
                continue;
            }
            QString refusal;
            const standin::TCounterOrder* const placed =
                counter_.Place(Order(order.BuySell, order.OpenClose, order.Quantity), refusal);
            if (!placed) {
                ++refused_;
                done({false, refusal});
                continue;
            }
            const int no = placed->No;
            if (isFaulty_ && Roll(8) == 0) {  // lists tell of its deals before the answer does
                positionsBefore_ = Ask(Positions);
                counter_.Deal(no, 1 + Roll(order.Quantity), price_);
                Pass(1500);
                AskLists(false);
            }
            if (isFaulty_ && Roll(12) == 0)
                done({false, QStringLiteral("数据读取失败"), EFate::Unknown});
            else
                done({true, QStringLiteral("成功"), EFate::Answered, {QString::number(no)}});
            if (Roll(3) == 0) Deal(no, order.Quantity);
        }
    }
    void DealSome() {
        for (const standin::TCounterOrder& order : counter_.Orders(world_.Demo))
            if (order.IsOpen() && Roll(2) == 0) Deal(order.No, 1 + Roll(order.Rest()));
    }
    void Deal(int no, int quantity) {
        const int before = counter_.FindOrder(no)->Dealt;
        positionsBefore_ = Ask(Positions);
        if (const standin::TCounterOrder* const order = counter_.Deal(no, quantity, price_))
            Report(*order, order->Dealt - before);
    }
    void Report(const standin::TCounterOrder& order, int dealt = 0) {
        if (isFaulty_ && Roll(10) == 0) return;
        world_.Ticks += 10;
        const QString line = standin::CounterReport(type_, order, dealt, price_);
        const int times = isFaulty_ && Roll(10) == 0 ? 2 : 1;
        for (int i = times; i > 0; --i)
            for (const TOrderReport& report : ParseOrderReports(world_.Counter, line))
                compare_.TakeReport(report, world_.Ticks);
    }

    QString Ask(int operation) {
        int changed = 0;
        standin::TCounterRequest request;
        request.Operation = operation;
        request.User = world_.Demo;
        return AnswerCounterRequest(type_, request, counter_, changed);
    }
    /// Late ones are answered with what the counter knew before.
    void AskLists(bool isLate) {
        TCounterLists lists;
        lists.PositionsAskedAt = world_.Ticks;
        lists.Positions = {true, Ask(Positions)};
        lists.OrdersAskedAt = world_.Ticks += Roll(20);
        lists.Orders = {true, Ask(Orders)};
        if (!yesterday_.isEmpty() && Roll(2) == 0) lists.Orders.Text += u'|' + yesterday_;
        if (isFaulty_ && !positionsBefore_.isEmpty() && Roll(4) == 0)
            lists.Positions.Text = positionsBefore_;  // one deal behind
        if (isFaulty_)
            for (QString* const text : {&lists.Positions.Text, &lists.Orders.Text}) {
                const int fault = Roll(12);
                if (fault == 0) *text = text->section(u'|', 0, 1);       // no rows
                if (fault == 1) *text += u'|' + text->section(u'|', 2);  // all twice
                if (fault == 2) *text = text->section(u'|', 0, 0);       // cut
            }
        if (isLate) DealSome();
        world_.Ticks += Roll(50);
        compare_.TakeLists(world_.Demo, lists);
    }

    int Watched() {
        int watched = 0;
        for (const TAutoOrderRecord& row :
             world_.Tables.GetRows(EAutoKind::Order, EAutoTable::Held, world_.Time))
            watched += row.Watched;
        return watched;
    }
    /// What was bought with a stop, less what the machine's closing orders were for. Each order of today must
    /// be known as the counter has it.
    int Unclosed() {
        int unclosed = 0;
        const TOrderTracker& orders = world_.Tables.Orders();
        for (int i = 0; i < orders.Count(); ++i) {
            const TOrderId id{i};
            const TMachineOrder& order = orders.Get(id);
            if (order.Known != TBookId::None && TradingDay(order.SentAt) == TradingDay(world_.Time)) {
                EXPECT_EQ(order.Filled, counter_.FindOrder(order.Order.OrderNo.toInt())->Dealt);
            }
            if (order.State == EMachineState::NotSent || !world_.Tables.IsWatched(world_.Tables.EntryOf(id)))
                continue;
            unclosed += world_.Tables.OpeningOf(id) == TOrderId::None ? order.Filled : -order.Order.Quantity;
        }
        return unclosed;
    }
    int Bought() {
        int bought = 0;
        for (const standin::TCounterPosition& position : counter_.Positions(world_.Demo))
            if (position.BuySell == int(EBuySell::Buy)) bought += position.Quantity;
        return bought;
    }
    void Check() {
        std::map<TOrderId, int> closed;
        const TOrderTracker& orders = world_.Tables.Orders();
        for (int i = 0; i < orders.Count(); ++i)
            if (const TOrderId opening = world_.Tables.OpeningOf(TOrderId(i)); opening != TOrderId::None)
                closed[opening] += orders.Get(TOrderId(i)).Filled;
        for (const auto& [opening, quantity] : closed)
            ASSERT_LE(quantity, orders.Get(opening).Order.Quantity);
        for (const TAutoOrderRecord& row :
             world_.Tables.GetRows(EAutoKind::Order, EAutoTable::Held, world_.Time)) {
            ASSERT_TRUE(row.Watched == 0 || world_.Tables.Find(row.Link)->Stop.IsStop);
            ASSERT_LE(row.Watched, row.Filled);
        }
    }

    const int type_;
    const bool sellsByHand_, listsYesterday_;
    std::mt19937 random_;
    TAutoWorld world_;
    TOrderTracker rules_{world_.Book, [](TOrderId) {}};
    standin::TCounterBook counter_;
    QSet<QString> numbers_;
    TCounterCompare compare_{world_, world_.Book, world_.Tables, rules_,
                             [this](const QString& orderNo, qint64) { return numbers_.contains(orderNo); }};
    bool isFaulty_ = true;
    QString positionsBefore_, yesterday_;
    int price_ = 1000;
    size_t answered_ = 0;
    int refused_ = 0;
};

class AutoRandomTest : public testing::TestWithParam<int> {};
INSTANTIATE_TEST_SUITE_P(Types, AutoRandomTest, testing::Values(0, 1, 2));

}  // namespace

TEST_P(AutoRandomTest, WhatIsWatchedIsClosedAndNothingElse) {
    for (unsigned seed = 1; seed <= Runs && !HasFailure(); ++seed) {
        SCOPED_TRACE(seed);
        TRandomDays(GetParam(), seed * CounterTypeCount + unsigned(GetParam())).Run();
    }
}
