#include "Days.h"

#include <cstdio>

namespace {

const TMarketHours AllDay{.Sessions = {{5, 1435}}, .IsAtWeekends = true};
const TMarketHours DayAndNight{.Sessions = {{0, 150}, {540, 690}, {810, 900}, {1260, 1440}},
                               .HasNight = true};
constexpr int Stop = 950, BelowStop = 940, RulePrice = 1050, Quantity = 3;

/// In a week that begins with Monday the 5th.
QDateTime At(int day, int hour, int minute, int second = 0) {
    return {QDate(2026, 1, day), QTime(hour, minute, second), Qt::UTC};
}

QString Expect(TWorld& world, const QString& what, int wanted, int came) {
    if (!world.Wrong().isEmpty()) return world.Wrong()[0];
    return wanted == came ? QString()
                          : QStringLiteral("%1: wanted %2, came %3").arg(what).arg(wanted).arg(came);
}

/// The price falls below the stop a minute later, and the machine's order for that deals.
QString ExpectSold(TWorld& world, int wanted) {
    world.Pass(60);
    world.SetPrice(BelowStop);
    world.Pass(5);
    int sold = 0;
    for (const TOrder& order : world.Orders())
        if (order.Owner == EOwner::Closing) sold += order.Quantity;
    return Expect(world, QStringLiteral("lots sold at the stop"), wanted, sold);
}

/// An order with a stop that deals only later. `isListed`: the program asks for lists meanwhile.
QString StopDealsLate(const QDateTime& sent, const QDateTime& dealt, const TMarketHours& hours,
                      THabits habits, bool isListed = false) {
    TWorld world(sent, hours, habits);
    world.CalmDown();
    world.Arm(0, true, Quantity, Stop);
    world.Pass(60);
    if (isListed) world.BreakConnection(1000);
    world.PassUntil(dealt);
    world.Deal(world.Orders()[0], Quantity);
    return ExpectSold(world, Quantity);
}

QString RuleBuysAgain(THabits habits) {
    TWorld world(At(5, 10, 0), DayAndNight, habits);
    world.CalmDown();
    world.AddRule(0, RulePrice);
    world.Pass(60);
    const int first = world.CountSent(EOwner::Rule);
    world.Deal(world.Orders()[0], world.Orders()[0].Quantity);
    world.Pass(60);
    return Expect(world, QStringLiteral("orders of the rule before and after its first one dealt"), 12,
                  10 * first + world.CountSent(EOwner::Rule));
}

/// The first order of a rule works on over that time.
QString RuleWaits(const QDateTime& sent, const QDateTime& until, const TMarketHours& hours, THabits habits) {
    TWorld world(sent, hours, habits);
    world.CalmDown();
    world.AddRule(0, RulePrice);
    world.Pass(60);
    world.PassUntil(until);
    return Expect(world, QStringLiteral("orders of the rule"), 1, world.CountSent(EOwner::Rule));
}

QString RuleWaitsOverRestart(THabits habits) {
    TWorld world(At(5, 17, 50), AllDay, habits);
    world.CalmDown();
    world.AddRule(0, RulePrice);
    world.Pass(60);
    world.RestartProgram(At(5, 18, 30));
    world.Pass(60);
    return Expect(world, QStringLiteral("orders of the rule"), 1, world.CountSent(EOwner::Rule));
}

QString RuleWaitsWhenClockIsSetBack(THabits habits) {
    TWorld world(At(5, 18, 1), AllDay, habits);
    world.CalmDown();
    world.AddRule(0, RulePrice);
    world.Pass(60);
    world.SetClock(At(5, 17, 58));
    world.Pass(60);
    return Expect(world, QStringLiteral("orders of the rule"), 1, world.CountSent(EOwner::Rule));
}

QString StopAfterWrongClock(THabits habits) {
    TWorld world(At(5, 10, 0), DayAndNight, habits);
    world.CalmDown();
    world.Arm(0, true, Quantity, Stop);
    world.Pass(60);
    world.SetClock(At(6, 10, 1));
    world.Pass(5);
    world.SetClock(At(5, 10, 1));
    world.Pass(20);
    world.Deal(world.Orders()[0], Quantity);
    return ExpectSold(world, Quantity);
}

/// The order with a stop never deals. Then its number is that of an order which somebody places elsewhere.
QString NumberComesAgain(const QDateTime& sent, const QDateTime& anew, THabits habits) {
    TWorld world(sent, AllDay, habits);
    world.CalmDown();
    world.Arm(0, true, Quantity, Stop);
    world.Pass(60);
    world.PassUntil(anew);
    world.BeginNumbersAnew();
    world.PassUntil(anew.addSecs(3 * 3600));
    world.TradeByHand(0, true, true, Quantity, false);
    world.Pass(2);
    world.Deal(world.Orders()[0], Quantity);
    return ExpectSold(world, 0);
}

/// The first order never arrives, which the user is told. Of the next one, which is like it but for its stop,
/// only the answer is lost: that stop counts.
QString LostOrderStaysLost(THabits habits) {
    constexpr int NextStop = 990;
    TWorld world(At(5, 10, 0), DayAndNight, habits);
    world.CalmDown();
    world.SetNextFate(EFate::NeverArrives);
    world.Arm(0, true, Quantity, Stop);
    world.Pass(120);
    world.SetNextFate(EFate::AnswerIsLost);
    world.Arm(0, true, Quantity, NextStop);
    world.Pass(60);
    world.Deal(world.Orders()[0], Quantity);
    world.Pass(60);
    world.SetPrice(NextStop - 5);
    world.Pass(5);
    return Expect(world, QStringLiteral("orders at the stop"), 1, world.CountSent(EOwner::Closing));
}

/// An hour after that, somebody buys as much elsewhere.
QString LostOrderTakesNoOther(THabits habits) {
    TWorld world(At(5, 9, 30), DayAndNight, habits);
    world.CalmDown();
    world.SetNextFate(EFate::NeverArrives);
    world.Arm(0, true, Quantity, Stop);
    world.PassUntil(At(5, 10, 30));
    world.TradeByHand(0, true, true, Quantity, false);
    world.Pass(2);
    world.Deal(world.Orders()[0], Quantity);
    world.Pass(10);
    world.BreakConnection(1000);
    return ExpectSold(world, 0);
}

}  // namespace

TTrial AtAll(const char* name, std::function<QString(THabits)> run) {
    return {QString::fromLatin1(name), [run = std::move(run)] {
                QString kinds, wrong;
                for (const int kind : {0, 1, 2}) {
                    if (TWorld::IsTraced) std::printf("counter %d\n", kind);
                    const QString text = run({.Kind = kind});
                    if (text.isEmpty()) continue;
                    kinds += QStringLiteral(" %1").arg(kind);
                    wrong = text;
                }
                return wrong.isEmpty() ? QString() : QStringLiteral("counter%1: %2").arg(kinds, wrong);
            }};
}

std::vector<TTrial> GetDays() {
    return {
        AtAll("rule-buys-again", RuleBuysAgain),
        AtAll("rule-waits-over-18",
              [](THabits h) { return RuleWaits(At(5, 17, 50), At(5, 18, 30), AllDay, h); }),
        AtAll("rule-waits-in-evening",
              [](THabits h) { return RuleWaits(At(5, 14, 50), At(5, 21, 5), DayAndNight, h); }),
        AtAll("rule-waits-over-midnight",
              [](THabits h) { return RuleWaits(At(5, 22, 0), At(6, 0, 30), DayAndNight, h); }),
        AtAll("rule-waits-over-restart", RuleWaitsOverRestart),
        AtAll("rule-waits-clock-set-back", RuleWaitsWhenClockIsSetBack),
        AtAll("stop-deals-after-18",
              [](THabits h) { return StopDealsLate(At(5, 17, 50), At(5, 18, 5), AllDay, h); }),
        AtAll("stop-deals-after-midnight",
              [](THabits h) { return StopDealsLate(At(5, 23, 50), At(6, 0, 30), AllDay, h); }),
        AtAll("stop-of-sunday",
              [](THabits h) { return StopDealsLate(At(11, 14, 0), At(12, 0, 10), AllDay, h); }),
        AtAll("stop-plain-times",
              [](THabits h) {
                  h.HasColons = false;
                  return StopDealsLate(At(5, 21, 5), At(5, 21, 10), DayAndNight, h, true);
              }),
        AtAll("stop-after-wrong-clock", StopAfterWrongClock),
        AtAll("lost-order-stays-lost", LostOrderStaysLost),
        AtAll("lost-order-takes-no-other", LostOrderTakesNoOther),
        AtAll("number-again-midnight",
              [](THabits h) { return NumberComesAgain(At(5, 23, 0), At(6, 0, 0), h); }),
        AtAll("number-again-06", [](THabits h) { return NumberComesAgain(At(6, 5, 0), At(6, 6, 0), h); }),
    };
}
