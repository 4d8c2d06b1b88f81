#include <algorithm>

#include "Days.h"

namespace {

const TMarketHours Hours{.Sessions = {{540, 690}, {810, 900}}};
constexpr int Lots = 10, Opening = 20, Closing = 40, Between = 30;  // values of the spread
constexpr int Base = 1000;                                          // price at which all codes are worth 0

/// One spread over the codes from 1 on, its legs on two accounts in turn.
class TSpreadDay {
public:
    explicit TSpreadDay(THabits habits, int legs = 2, unsigned seed = 1, bool isCalm = true)
        : World({QDate(2026, 1, 5), QTime(9, 30), Qt::UTC}, Hours, habits, seed) {
        if (isCalm) World.CalmDown();
        TSpread spread{{}, Opening, Closing};
        for (int leg = 0; leg < legs; ++leg)
            spread.Legs.push_back({TWorld::Name(leg % 2), leg + 1, Lots * Share(leg, legs)});
        Legs = legs;
        SetValue(0);
        World.ArmSpread(spread);
    }

    static int Share(int leg, int legs) { return legs == 3 && leg == 1 ? 2 : 1; }
    static bool IsBought(int leg) { return leg != 1; }
    void SetValue(int value) {
        Value = value;
        for (int leg = 0; leg < Legs; ++leg)
            World.SetQuote(leg + 1, {Base + (leg == 0 ? value : 0)});
    }
    /// Nobody would take what the machine buys or sells of the leg.
    void TakeOtherSide(int leg, bool machineBuys) {
        World.SetQuote(leg + 1, {World.LastPrice(leg + 1), machineBuys, !machineBuys});
    }
    TOrder* FindOrder(int leg, bool isOpening) {
        for (TOrder& order : World.Orders())
            if (order.Code == leg + 1 && order.IsOpening == isOpening) return &order;
        return nullptr;
    }
    /// Of what works.
    void DealAll() {
        for (TOrder& order : World.Orders())
            if (order.Works()) World.Deal(order, order.Rest());
        World.Pass(2);
    }
    /// Every leg deals in full as soon as its order is there.
    void Run(int seconds) {
        for (int i = 0; i < seconds; ++i) {
            World.Pass(1);
            for (TOrder& order : World.Orders())
                if (order.Works()) World.Deal(order, order.Rest());
        }
    }
    void Open() {
        SetValue(Opening);
        Run(5);
        SetValue(Between);
        World.Pass(2);
    }
    void CloseByHand(int leg, int quantity) {
        const size_t before = World.Orders().size();
        World.TradeByHand(leg % 2, !IsBought(leg), false, quantity, false, leg + 1);
        // Refused when closing orders of the machine are for the same lots.
        if (World.Orders().size() > before) World.Deal(World.Orders().back(), quantity);
        World.Pass(10);
    }

    int Held(int leg) const { return World.Owned(leg % 2, IsBought(leg), leg + 1).Total(); }
    int HeldInAll() const {
        int held = 0;
        for (int leg = 0; leg < Legs; ++leg)
            held += Held(leg);
        return held;
    }
    /// What it holds beyond whole sets.
    int Beyond(int leg) const {
        int sets = Held(0);
        for (int other = 1; other < Legs; ++other)
            sets = std::min(sets, Held(other) / Share(other, Legs));
        return Held(leg) - sets * Share(leg, Legs);
    }
    int Count(bool isOpening) const { return World.CountSent(isOpening ? EOwner::Spread : EOwner::Closing); }
    int CountNews(const QString& text = {}) const {
        return int(
            std::ranges::count_if(World.News(), [&](const TNews& news) { return news.Text.contains(text); }));
    }
    /// That the user read last of so many lots of that leg.
    bool Knows(int leg, int quantity) const {
        const QString lots =
            QStringLiteral("%1 %2的%3手")
                .arg(CodeNames[leg + 1], IsBought(leg) ? QStringLiteral("买入") : QStringLiteral("卖出"))
                .arg(quantity);
        for (auto news = World.News().rbegin(); news != World.News().rend(); ++news)
            if (news->Text.contains(QStringLiteral("请平掉")) || IsCallOff(*news))
                return news->Text.contains(lots);
        return false;
    }
    /// What he was asked to do is no longer asked for.
    bool IsCalledOff() const {
        for (auto news = World.News().rbegin(); news != World.News().rend(); ++news)
            if (IsCallOff(*news) || news->Text.contains(QStringLiteral("请平掉")) ||
                news->Text.contains(QStringLiteral("请先撤消")))
                return IsCallOff(*news);
        return true;
    }
    /// Both sides are even, or the user knows the difference.
    QString Compare() const {
        bool isEven = true;
        for (int leg = 0; leg < Legs; ++leg) {
            const int beyond = Beyond(leg);
            isEven &= beyond == 0;
            if (beyond > 0 && !Knows(leg, beyond) && !Knows(leg, Held(leg)))
                return QStringLiteral("%1 has %2 lots too many, and nobody told")
                    .arg(CodeNames[leg + 1])
                    .arg(beyond);
        }
        // What doesn't close at its value is even too, and an order may wait that nothing comes of.
        const bool isDone =
            (HeldInAll() == 0 || Count(false) == 0) && std::ranges::none_of(World.Orders(), &TOrder::Works);
        return isEven && isDone && !IsCalledOff()
                   ? QStringLiteral("all is even, and the user must still do something")
                   : QString();
    }

    TWorld World;
    int Legs = 0, Value = 0;

private:
    static bool IsCallOff(const TNews& news) { return news.Text.contains(QStringLiteral("不用再处理")); }
};

QString Wanted(const char* what, int wanted, int came) {
    return wanted == came ? QString()
                          : QStringLiteral("%1: wanted %2, came %3")
                                .arg(QString::fromLatin1(what))
                                .arg(wanted)
                                .arg(came);
}

/// The first thing that is wrong.
QString First(std::initializer_list<QString> texts) {
    for (const QString& text : texts)
        if (!text.isEmpty()) return text;
    return {};
}

/// At the closing value all of it is sold and bought back.
QString ExpectClosed(TSpreadDay& day) {
    day.SetValue(Closing);
    day.Run(15);
    return First({Wanted("lots after the closing value", 0, day.HeldInAll()), day.Compare(),
                  day.World.Wrong().value(0)});
}

QString OpensAndCloses(THabits habits, int legs) {
    TSpreadDay day(habits, legs);
    day.Open();
    if (const QString wrong = First({Wanted("opening orders", legs, day.Count(true)),
                                     Wanted("lots", Lots * (legs == 3 ? 4 : 2), day.HeldInAll())});
        !wrong.isEmpty())
        return wrong;
    return First({ExpectClosed(day), Wanted("closing orders", legs, day.Count(false)),
                  Wanted("warnings", 0, day.CountNews())});
}

QString LoginIsLost(THabits habits, bool isOpening) {
    TSpreadDay day(habits);
    if (!isOpening) day.Open();
    day.World.SetLoggedIn(1, false);
    day.SetValue(isOpening ? Opening : Closing);
    day.Run(30);
    const QString wrong =
        First({Wanted("orders while a login is lost", 0, day.Count(isOpening)),
               Wanted("warnings that it waits", isOpening ? 0 : 1, day.CountNews(CodeNames[2]))});
    if (!wrong.isEmpty()) return wrong;
    day.World.SetLoggedIn(1, true);
    day.Run(10);
    return Wanted("orders after the new login", 2, day.Count(isOpening));
}

QString NobodyOnTheOtherSide(THabits habits, bool isOpening) {
    TSpreadDay day(habits);
    if (!isOpening) day.Open();
    // First the other side goes, then the value is reached: only the first leg's price moves.
    day.TakeOtherSide(1, !isOpening);
    day.World.SetQuote(1, {Base + (isOpening ? Opening : Closing)});
    day.Run(30);
    const QString wrong = First({Wanted("orders that nobody takes", 0, day.Count(isOpening)),
                                 Wanted("warnings that it waits", isOpening ? 0 : 1, day.CountNews())});
    if (!wrong.isEmpty()) return wrong;
    day.SetValue(isOpening ? Opening : Closing);
    day.Run(10);
    return Wanted("orders when somebody is there", 2, day.Count(isOpening));
}

/// Three lots of one side and ten of the other have dealt when it closes.
QString RestIsCancelled(THabits habits, bool canCancel) {
    TSpreadDay day(habits);
    if (!canCancel) day.World.IgnoreCancels();
    day.SetValue(Opening);
    day.World.Pass(3);
    day.World.Deal(*day.FindOrder(0, true), 3);
    day.World.Deal(*day.FindOrder(1, true), Lots);
    day.World.Pass(2);
    day.SetValue(Closing);
    day.World.Pass(3);
    if (const QString wrong = Wanted("closing orders after three seconds", 2, day.Count(false));
        !wrong.isEmpty())
        return wrong;
    day.SetValue(0);
    TOrder& opening = *day.FindOrder(0, true);
    if (canCancel && opening.Works()) return QStringLiteral("the rest of the opening order still works");
    for (const int leg : {0, 1})
        day.World.Deal(*day.FindOrder(leg, false), day.FindOrder(leg, false)->Rest());
    day.World.Pass(15);
    if (!canCancel && day.CountNews(QStringLiteral("还有7手没有成交")) == 0)
        return QStringLiteral("nobody told that 7 lots may still deal");
    day.Run(15);
    return First({Wanted("lots in the end", 0, day.HeldInAll()), day.Compare()});
}

/// One leg never dealt, and the counter emptied its list in the evening.
QString LoneLegOverNight(THabits habits) {
    TSpreadDay day(habits);
    day.SetValue(Opening);
    day.World.Pass(3);
    day.World.Deal(*day.FindOrder(0, true), Lots);
    day.World.Pass(20);
    if (const QString wrong = day.Compare(); !wrong.isEmpty()) return wrong;
    day.World.PassUntil({QDate(2026, 1, 5), QTime(16, 0), Qt::UTC});
    day.World.BeginNumbersAnew();
    day.World.BreakConnection(1000);  // the program asks for the empty lists
    day.World.PassUntil({QDate(2026, 1, 6), QTime(9, 5), Qt::UTC});
    day.World.Pass(60);
    const int watched = day.World.WatchedLeg(0, 1);
    day.SetValue(Closing);
    day.Run(20);
    return First({Wanted("lots that the page shows as watched, less those that are closed at the value", 0,
                         watched - (Lots - day.Held(0))),
                  day.Compare()});
}

QString SecondLegHasItsOwnPrice(THabits habits) {
    constexpr int Later = Base + 7;
    TSpreadDay day(habits);
    day.World.SetSlowness(4000);
    day.SetValue(Opening);
    day.World.Pass(5);
    day.World.SetQuote(2, {Later});
    day.World.Pass(10);
    const TOrder* const second = day.FindOrder(1, true);
    return Wanted("price of the second leg", Later, second ? second->Price : 0);
}

QString LegNeverLeft(THabits habits, bool comesBack) {
    TSpreadDay day(habits);
    std::deque<EFate> fates(comesBack ? 3 : 100, EFate::NeverLeaves);
    fates.push_front(EFate::Arrives);
    day.World.SetFates(fates);
    day.SetValue(Opening);
    day.World.Pass(2);
    day.SetValue(0);  // it goes at any value
    day.Run(comesBack ? 25 : 60);
    return First({Wanted("lots of the second leg", comesBack ? Lots : 0, day.Held(1)), day.Compare(),
                  comesBack ? ExpectClosed(day) : QString()});
}

QString AnswerIsLost(THabits habits, int legs) {
    TSpreadDay day(habits, legs);
    day.World.SetFates({EFate::Arrives, EFate::AnswerIsLost});
    day.SetValue(Opening);
    day.Run(30);
    return First({Wanted("opening orders", legs, day.Count(true)),
                  Wanted("warnings that a leg is alone", 0, day.CountNews(QStringLiteral("没有对冲"))),
                  day.Compare(), ExpectClosed(day)});
}

QString PartIsClosedByHand(THabits habits) {
    constexpr int Part = 4;
    TSpreadDay day(habits);
    day.Open();
    day.CloseByHand(0, Part);
    if (const QString wrong = day.Compare(); !wrong.isEmpty()) return wrong;
    day.CloseByHand(1, Part);
    return First({day.Compare(), ExpectClosed(day)});
}

/// The counter was restarted, and lists one account late.
QString PositionsAreListedLate(THabits habits) {
    TSpreadDay day(habits);
    day.SetValue(Opening);
    day.World.Pass(3);
    for (const int part : {4, Lots - 4})  // a list may be one deal late, but not two
        for (const int leg : {0, 1}) {
            day.World.Deal(*day.FindOrder(leg, true), part);
            day.World.Pass(10);
        }
    day.World.HidePositions(1, true);
    day.World.BreakConnection(1000);
    day.World.Pass(30);
    day.SetValue(Closing);
    day.Run(20);
    const QString wrong = First({Wanted("closing orders while a leg is missing", 0, day.Count(false)),
                                 Wanted("warnings", 1, std::min(day.CountNews(), 1))});
    if (!wrong.isEmpty()) return wrong;
    day.World.HidePositions(1, false);
    day.Run(40);
    return First({Wanted("lots in the end", 0, day.HeldInAll()), day.Compare()});
}

/// The second closing leg goes at any value, and nobody says that it waits for one.
QString ClosingLegNeverLeft(THabits habits) {
    TSpreadDay day(habits);
    day.Open();
    day.World.SetFates({EFate::Arrives, EFate::NeverLeaves, EFate::NeverLeaves});
    day.SetValue(Closing);
    day.World.Pass(2);
    day.SetValue(0);
    day.Run(20);
    return First({Wanted("lots in the end", 0, day.HeldInAll()),
                  Wanted("false promises", 0, day.CountNews(QStringLiteral("条件仍然满足"))), day.Compare()});
}

// ---- random days

struct TFamily {
    const char* Name;
    int Legs;
    THabits Habits;
    bool LosesLogins = false, Breaks = false;
};

class TRandomSpread {
public:
    TRandomSpread(const TFamily& family, int kind, unsigned seed)
        : family_(family), day_(MakeHabits(family, kind), family.Legs, seed, false) {}

    QString Run() {
        constexpr int Steps = 25, Quiet = 50;
        for (int step = 0; step < Steps; ++step) {
            Do(Random(12));
            day_.World.Pass(Quiet);
            if (const QString wrong = day_.Compare(); !wrong.isEmpty()) return wrong;
        }
        // The user does as he was told, and the rest closes at its value.
        day_.World.CalmDown();
        for (const int account : {0, 1})
            day_.World.SetLoggedIn(account, true);
        day_.SetValue(Between);
        Obey();
        day_.SetValue(Closing);
        day_.Run(60);
        Obey();
        return First(
            {Wanted("lots in the end", 0, day_.HeldInAll()), day_.Compare(), day_.World.Wrong().value(0)});
    }

private:
    static THabits MakeHabits(const TFamily& family, int kind) {
        THabits habits = family.Habits;
        habits.Kind = kind;
        return habits;
    }
    int Random(int count) { return day_.World.Random(count); }

    void Do(int what) {
        const int leg = Random(day_.Legs);
        if (what < 4) {
            const int values[] = {0, Opening, Opening, Between, Between, Closing};
            day_.SetValue(values[Random(6)]);
        } else if (what < 8) {
            DealSomething();
        } else if (what == 8) {
            if (const int held = day_.Held(leg); held > 0) day_.CloseByHand(leg, 1 + Random(held));
        } else if (what == 9) {
            day_.TakeOtherSide(leg, Random(2) == 0);
        } else if (what == 10 && family_.LosesLogins) {
            day_.World.SetLoggedIn(Random(2), Random(3) > 0);
        } else if (what == 10 && family_.Breaks) {
            day_.World.BreakConnection(500 + Random(5000));
        } else if (what == 11) {
            Obey();
        }
    }
    void DealSomething() {
        for (TOrder& order : day_.World.Orders())
            if (order.Works() && Random(2) == 0) day_.World.Deal(order, 1 + Random(order.Rest()));
    }
    /// Once it closes, all.
    int TooMuch(int leg) const { return day_.Count(false) > 0 ? day_.Held(leg) : day_.Beyond(leg); }
    /// Cancels what works of an uneven spread, and closes what is too much.
    void Obey() {
        for (int leg = 0; leg < day_.Legs; ++leg) {
            if (TooMuch(leg) == 0) continue;
            for (TOrder& order : day_.World.Orders())
                if (order.Works()) day_.World.Cancel(order);
            day_.World.Pass(5);
            if (const int lots = TooMuch(leg); lots > 0) day_.CloseByHand(leg, lots);
        }
        day_.World.Pass(20);
    }

    const TFamily& family_;
    TSpreadDay day_;
};

const std::vector<TFamily> Families{
    {.Name = "spread-random-two", .Legs = 2, .Habits = {}},
    {.Name = "spread-random-three", .Legs = 3, .Habits = {}},
    {.Name = "spread-random-logins-lost", .Legs = 2, .Habits = {}, .LosesLogins = true},
    {.Name = "spread-random-reports-lost", .Legs = 2, .Habits = {}, .Breaks = true},
    {.Name = "spread-random-answers-lost", .Legs = 2, .Habits = {.LosesAnswers = true}},
    {.Name = "spread-random-answers-lost-three", .Legs = 3, .Habits = {.LosesAnswers = true}},
    {.Name = "spread-random-lists-damaged", .Legs = 2, .Habits = {.Lists = ELists::Damaged}, .Breaks = true},
};

}  // namespace

std::vector<TTrial> GetSpreadDays() {
    std::vector<TTrial> trials{
        AtAll("spread-of-two", [](THabits h) { return OpensAndCloses(h, 2); }),
        AtAll("spread-of-three", [](THabits h) { return OpensAndCloses(h, 3); }),
        AtAll("spread-open-login-lost", [](THabits h) { return LoginIsLost(h, true); }),
        AtAll("spread-close-login-lost", [](THabits h) { return LoginIsLost(h, false); }),
        AtAll("spread-open-at-limit", [](THabits h) { return NobodyOnTheOtherSide(h, true); }),
        AtAll("spread-close-at-limit", [](THabits h) { return NobodyOnTheOtherSide(h, false); }),
        AtAll("spread-rest-is-cancelled", [](THabits h) { return RestIsCancelled(h, true); }),
        AtAll("spread-rest-deals-later", [](THabits h) { return RestIsCancelled(h, false); }),
        AtAll("spread-lone-leg-over-night", LoneLegOverNight),
        AtAll("spread-second-price", SecondLegHasItsOwnPrice),
        AtAll("spread-second-left-later", [](THabits h) { return LegNeverLeft(h, true); }),
        AtAll("spread-second-never-left", [](THabits h) { return LegNeverLeft(h, false); }),
        AtAll("spread-answer-lost-two", [](THabits h) { return AnswerIsLost(h, 2); }),
        AtAll("spread-answer-lost-three", [](THabits h) { return AnswerIsLost(h, 3); }),
        AtAll("spread-part-closed-by-hand", PartIsClosedByHand),
        AtAll("spread-positions-late", PositionsAreListedLate),
        AtAll("spread-closing-never-left", ClosingLegNeverLeft),
    };
    for (const TFamily& family : Families)
        trials.push_back({QString::fromLatin1(family.Name), [&family] {
                              return RunSeeds([&family](int kind, unsigned seed) {
                                  return TRandomSpread(family, kind, seed).Run();
                              });
                          }});
    return trials;
}
