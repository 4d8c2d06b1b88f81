#include <algorithm>

#include "Days.h"

namespace {

constexpr int Runs = 200, Steps = 60;  // runs for each kind of counter

struct TFamily {
    const char* Name;
    THabits Habits;
    bool IsElsewhere = false;  // others trade the accounts too, at other terminals
    bool Breaks = false;       // of the connection for reports
    bool HasShorts = false;
    bool DaysEnd = false;
    bool BeginsAnewAnyTime = false;  // in a market that never closes
};

const TMarketHours Day{.Sessions = {{540, 690}, {810, 900}}};
const TMarketHours Always{.Sessions = {{0, 1440}}, .IsAtWeekends = true};

class TRandomDay {
public:
    TRandomDay(const TFamily& family, int kind, unsigned seed)
        : family_(family),
          world_({QDate(2026, 1, 5), QTime(9, 30), Qt::UTC}, family.BeginsAnewAnyTime ? Always : Day,
                 MakeHabits(family, kind, seed), seed) {}

    QString Run() {
        world_.Pass(3);
        for (int step = 0; step < Steps; ++step) {
            Do(world_.Random(13));
            // Deals are seconds apart, and lost orders more: whose is whose is beyond doubt.
            world_.Pass((family_.Habits.LosesAnswers ? 20 : 7) + world_.Random(3));
        }
        world_.CalmDown();
        EndOrders();
        world_.Pass(60);
        if (const QString wrong = Compare(QStringLiteral("in the end")); !wrong.isEmpty()) return wrong;
        Crash(10, true);
        Crash(100000, false);
        if (!world_.Wrong().isEmpty()) return world_.Wrong()[0];
        return Compare(QStringLiteral("after all stops"));
    }

private:
    static THabits MakeHabits(const TFamily& family, int kind, unsigned seed) {
        THabits habits = family.Habits;
        habits.Kind = kind;
        habits.HasOwnNumbers = seed % 2 == 0;
        return habits;
    }

    void Do(int what) {
        const int account = world_.Random(2);
        const bool isBuy = !family_.HasShorts || world_.Random(3) > 0;
        const bool isHere = !family_.IsElsewhere || world_.Random(2) == 0;
        if (what < 2) {
            const int distance = (5 + world_.Random(40)) * (isBuy ? 1 : -1);
            world_.Arm(account, isBuy, 1 + world_.Random(5),
                       world_.Random(4) > 0 ? world_.Price() - distance : 0);
        } else if (what < 6) {
            const bool isOpening = what < 4;
            world_.TradeByHand(account, isBuy == isOpening, isOpening, 1 + world_.Random(4), isHere);
        } else if (what == 6) {
            world_.SetPrice(world_.Price() + world_.Random(31) - 15);
        } else if (what == 7 && family_.Breaks) {
            world_.BreakConnection(500 + world_.Random(5000));
        } else if (what == 8 && world_.Random(6) == 0) {
            if (family_.DaysEnd) EndDay();
            if (family_.BeginsAnewAnyTime) BeginAnew();
        } else {
            DealSomething();
        }
    }

    void DealSomething() {
        std::vector<TOrder*> working;
        for (TOrder& order : world_.Orders())
            if (order.Works()) working.push_back(&order);
        if (working.empty()) return;
        TOrder& order = *working[size_t(world_.Random(int(working.size())))];
        world_.Deal(order, 1 + world_.Random(order.Rest()));
    }

    void EndDay() {
        world_.PassUntil({world_.Now().date(), QTime(16, 0), Qt::UTC});
        world_.BeginNumbersAnew();
        const int days = world_.Now().date().dayOfWeek() == Qt::Friday ? 3 : 1;
        world_.PassUntil({world_.Now().date().addDays(days), QTime(9, 5), Qt::UTC});
        world_.Pass(10);
    }

    void BeginAnew() {
        world_.PassUntil(world_.Now().addSecs(600 + world_.Random(12 * 3600)));
        world_.BeginNumbersAnew();
        world_.PassUntil(world_.Now().addSecs(900));
    }

    void EndOrders() {
        for (TOrder& order : world_.Orders()) {
            if (!order.Works()) continue;
            if (order.Owner == EOwner::Closing || world_.Random(2) == 0)
                world_.Deal(order, order.Rest());
            else
                world_.Cancel(order);
            world_.Pass(7);
        }
    }

    /// All stops of one side are passed.
    void Crash(int price, bool isBought) {
        std::array<int, 2> free{};
        for (const int account : {0, 1})
            free[size_t(account)] = world_.Owned(account, isBought).Free;
        world_.SetPrice(price);
        world_.Pass(2);
        EndOrders();
        world_.Pass(10);
        for (const int account : {0, 1})
            if (const int left = world_.Owned(account, isBought).Total(); left != free[size_t(account)])
                world_.Note(QStringLiteral("account %1 holds %2 lots after its stops were passed, wanted: %3")
                                .arg(account)
                                .arg(left)
                                .arg(free[size_t(account)]));
    }

    QString Compare(const QString& when) const {
        for (const int account : {0, 1})
            for (const bool isBought : {true, false})
                if (const int shown = world_.Watched(account, isBought),
                    wanted = world_.Owned(account, isBought).Watched;
                    shown != wanted)
                    return QStringLiteral("%1 the machine watches %2 lots of account %3, wanted: %4")
                        .arg(when)
                        .arg(shown)
                        .arg(account)
                        .arg(wanted);
        return {};
    }

    const TFamily& family_;
    TWorld world_;
};

const std::vector<TFamily> Families{
    {.Name = "random-by-hand", .Habits = {}},
    {.Name = "random-elsewhere", .Habits = {}, .IsElsewhere = true},
    {.Name = "random-reports-lost", .Habits = {}, .IsElsewhere = true, .Breaks = true},
    {.Name = "random-reports-doubled", .Habits = {.RepeatsReports = true}},
    {.Name = "random-answers-lost", .Habits = {.LosesAnswers = true}},
    {.Name = "random-lists-damaged", .Habits = {.Lists = ELists::Damaged}, .IsElsewhere = true},
    {.Name = "random-lists-one-deal-late", .Habits = {.Lists = ELists::OneDealLate}},
    {.Name = "random-lists-sometimes-late", .Habits = {.Lists = ELists::SometimesDealLate}},
    {.Name = "random-lists-seconds-late", .Habits = {.Lists = ELists::SecondsLate}},
    {.Name = "random-days-end", .Habits = {}, .HasShorts = true, .DaysEnd = true},
    {.Name = "random-numbers-anew", .Habits = {}, .BeginsAnewAnyTime = true},
};

}  // namespace

QString RunSeeds(const std::function<QString(int kind, unsigned seed)>& run) {
    int wrong = 0;
    QString first;
    const bool isTraced = std::exchange(TWorld::IsTraced, false);
    for (const int kind : {0, 1, 2})
        for (unsigned seed = 1; seed <= Runs; ++seed) {
            const QString text = run(kind, seed);
            if (text.isEmpty()) continue;
            if (wrong++ > 0) continue;
            first = QStringLiteral("counter %1, run %2: %3").arg(kind).arg(seed).arg(text);
            TWorld::IsTraced = isTraced;
            if (isTraced) run(kind, seed);
            TWorld::IsTraced = false;
        }
    TWorld::IsTraced = isTraced;
    return wrong == 0 ? QString()
                      : QStringLiteral("%1 of %2 runs, first %3").arg(wrong).arg(3 * Runs).arg(first);
}

std::vector<TTrial> GetRandomDays() {
    std::vector<TTrial> trials;
    for (const TFamily& family : Families)
        trials.push_back({QString::fromLatin1(family.Name), [&family] {
                              return RunSeeds([&family](int kind, unsigned seed) {
                                  return TRandomDay(family, kind, seed).Run();
                              });
                          }});
    return trials;
}
