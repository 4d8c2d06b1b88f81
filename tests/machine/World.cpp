#include "World.h"

#include <algorithm>
#include <cstdio>

namespace {

constexpr qint64 Minute = 60'000, SlowestReport = 2000;

QString Side(bool isBuy) {
    return isBuy ? QStringLiteral("买入") : QStringLiteral("卖出");
}

QString Kind(bool isOpening) {
    return isOpening ? QStringLiteral("开仓") : QStringLiteral("平仓");
}

}  // namespace

bool TWorld::IsTraced = false;

TWorld::TWorld(const QDateTime& start, const TMarketHours& hours, const THabits& habits, unsigned seed)
    : hours_(hours), habits_(habits), random_(seed), now_(start) {
    StartProgram();
    Beat();
    Pass(10);  // it has its first lists
}

void TWorld::StartProgram() {
    machine_ = std::make_unique<TMachine>(*this, habits_.Kind, QStringList{Name(0), Name(1)}, hours_,
                                          folder_.path());
    machine_->SetPrice(price_);
    for (int code = 1; code < CodeCount; ++code)
        machine_->SetQuote(code, quotes_[size_t(code)]);
}

void TWorld::RestartProgram(const QDateTime& moment) {
    events_ = {};
    underWay_ = 0;
    machine_.reset();
    reader_.ForgetPositions();
    isConnected_ = true;
    for (auto& codes : owned_)
        for (auto& sides : codes)
            for (TOwned& owned : sides)
                owned = {.Free = owned.Total()};
    for (TOrder& order : orders_)
        if (order.Owner != EOwner::Rule) order.Owner = EOwner::Hand;
    clock_ += now_.msecsTo(moment);
    now_ = moment;
    Trace(QStringLiteral("the program starts anew"));
    StartProgram();
    Beat();
}

void TWorld::Trace(const QString& text) const {
    if (IsTraced)
        std::printf("  %s  %s\n", qPrintable(now_.toString(QStringLiteral("ddd hh:mm:ss"))),
                    qPrintable(text));
}

void TWorld::Tell(const QString& text, bool isUrgent) {
    Trace((isUrgent ? QStringLiteral("WARNING ") : QStringLiteral("log ")) + text.simplified());
    if (!isUrgent) return;
    news_.push_back({clock_, text});
    Check(reader_.Read(text), text);
}

bool TWorld::IsTrading() const {
    const int minute = int(now_.time().msecsSinceStartOfDay() / Minute);
    return (hours_.IsAtWeekends || now_.date().dayOfWeek() <= Qt::Friday) &&
           std::ranges::any_of(hours_.Sessions, [minute](const auto& session) {
               return session.first <= minute && minute < session.second;
           });
}

// ---- time

void TWorld::After(qint64 milliseconds, std::function<void()> what) {
    events_.push({clock_ + milliseconds, ++lastEvent_, std::move(what)});
}

void TWorld::Beat() {
    After(pace_, [this] {
        machine_->Tick();
        if (hasQuotes_) machine_->SetPrice(price_);
        for (int code = 1; code < CodeCount; ++code)
            machine_->SetQuote(code, quotes_[size_t(code)]);
        Beat();
    });
}

void TWorld::RunUntil(qint64 clock) {
    while (!events_.empty() && events_.top().At <= clock) {
        const TEvent event = events_.top();
        events_.pop();
        now_ = now_.addMSecs(event.At - clock_);
        clock_ = event.At;
        event.What();
    }
    now_ = now_.addMSecs(clock - clock_);
    clock_ = clock;
}

void TWorld::Pass(int seconds) {
    RunUntil(clock_ + 1000LL * seconds);
}

void TWorld::PassQuiet() {
    Pass(Quiet);
    while (underWay_ > 0)
        RunUntil(clock_ + 100);
}

void TWorld::PassUntil(const QDateTime& moment) {
    pace_ = Minute;
    RunUntil(clock_ + now_.msecsTo(moment) - 2 * Minute);
    pace_ = 1000;
    RunUntil(clock_ + now_.msecsTo(moment));
}

void TWorld::SetPrice(int price) {
    price_ = std::max(price, 10);
    Trace(QStringLiteral("price %1").arg(price_));
    if (hasQuotes_) machine_->SetPrice(price_);
}

void TWorld::SetQuote(int code, const TQuote& quote) {
    quotes_[size_t(code)] = quote;
    Trace(QStringLiteral("%1 stands at %2%3%4")
              .arg(CodeNames[code])
              .arg(quote.Last)
              .arg(quote.HasBid ? QString() : QStringLiteral(", nobody buys"),
                   quote.HasAsk ? QString() : QStringLiteral(", nobody sells")));
    machine_->SetQuote(code, quote);
}

void TWorld::CalmDown() {
    isCalm_ = true;
}

void TWorld::BreakConnection(int milliseconds) {
    if (!isConnected_) return;
    isConnected_ = false;
    Trace(QStringLiteral("no reports for %1 ms").arg(milliseconds));
    After(milliseconds, [this] {
        isConnected_ = true;
        machine_->ConnectionIsBack();
    });
}

// ---- the counter

TOrder* TWorld::Place(int account, EOwner owner, bool isBuy, bool isOpening, int quantity, int code,
                      int price) {
    if (!isOpening) {
        int left = Owned(account, !isBuy, code).Total();
        for (const TOrder& order : orders_)
            if (order.Account == account && order.Code == code && order.Works() && !order.IsOpening &&
                order.IsBuy == isBuy)
                left -= order.Rest();
        if (left < quantity) return nullptr;
    }
    int& no = nextNo_[habits_.HasOwnNumbers ? account : 0];
    orders_.push_back({no++, account, owner, isBuy, isOpening, quantity, price, now_.time()});
    orders_.back().Code = code;
    static const char* const Owners[] = {"by hand",   "without a stop", "with a stop",
                                         "by a rule", "by the machine", "of a spread"};
    Trace(QStringLiteral("counter: %1 %2 %3 %4 %5 at %6, number %7, %8")
              .arg(Name(account), CodeNames[code], Side(isBuy), Kind(isOpening))
              .arg(quantity)
              .arg(price)
              .arg(orders_.back().No)
              .arg(QString::fromLatin1(Owners[int(owner)])));
    if (owner == EOwner::Hand && !isOpening) reader_.HasOrdered(PositionOf(account, !isBuy, code));
    Report(orders_.back(), 0);
    return &orders_.back();
}

void TWorld::Deal(TOrder& order, int quantity) {
    const int account = order.Account;
    positions_[account].emplace_back(clock_, ListPositions(account));
    dealtAt_ = clock_;
    order.Dealt += quantity;
    order.State = order.Rest() == 0 ? 'c' : 'p';
    TOwned& owned = OwnedBy(account, order.IsOpening == order.IsBuy, order.Code);
    if (order.IsOpening) {
        const bool isWatched = order.Owner == EOwner::Stop || order.Owner == EOwner::Spread;
        const bool isByHand = order.Owner == EOwner::Hand;
        (isWatched ? owned.Watched : isByHand ? owned.Free : owned.Plain) += quantity;
    } else if (order.Owner == EOwner::Closing) {
        const int own = std::min(quantity, owned.Closing);
        owned.Closing -= own;
        owned.Free -= quantity - own;
        if (own < quantity)
            Note(QStringLiteral("the machine closed %1 lots that were not its own").arg(quantity - own));
    } else {
        // Others close first what nobody watches.
        int rest = quantity;
        const int left = owned.Left;
        for (int* const part : {&owned.Free, &owned.Left, &owned.Plain, &owned.Watched}) {
            const int taken = std::min(rest, *part);
            *part -= taken;
            rest -= taken;
        }
        reader_.HasClosed(PositionOf(account, !order.IsBuy, order.Code), left - owned.Left);
    }
    if (!order.IsOpening)
        After(SlowestReport, [this, &owned, position = PositionOf(account, !order.IsBuy, order.Code)] {
            reader_.HasSeenDeals(position, owned.Closing);
        });
    NoteBound(order);
    Trace(QStringLiteral("counter: %1 of number %2 dealt; %3 holds %4 watched, %5 others")
              .arg(quantity)
              .arg(order.No)
              .arg(Name(account))
              .arg(owned.Watched + owned.Closing)
              .arg(owned.Unwatched()));
    Report(order, quantity);
}

void TWorld::GiveUp(int account, bool isBought, int quantity, int code) {
    TOwned& owned = OwnedBy(account, isBought, code);
    quantity = std::min(quantity, owned.Closing);
    owned.Closing -= quantity;
    owned.Left += quantity;
}

void TWorld::Cancel(TOrder& order) {
    reader_.HasCancelled({Name(order.Account), QString::number(order.No)});
    End(order);
}

void TWorld::End(TOrder& order) {
    order.Cancelled = order.Rest();
    order.State = order.Dealt > 0 ? 'b' : 'd';
    Trace(QStringLiteral("counter: number %1 of %2 ends with a rest of %3")
              .arg(order.No)
              .arg(Name(order.Account))
              .arg(order.Cancelled));
    if (order.Owner == EOwner::Closing) GiveUp(order.Account, !order.IsBuy, order.Cancelled, order.Code);
    NoteBound(order);
    Report(order, 0);
}

void TWorld::BeginNumbersAnew() {
    Trace(QStringLiteral("counter: working orders end, numbers begin anew"));
    const bool wasConnected = std::exchange(isConnected_, false);
    for (TOrder& order : orders_)
        if (order.Works()) End(order);
    isConnected_ = wasConnected;
    if (!IsTrading()) endedWithDay_ += CountPlanned();
    orders_.clear();
    nextNo_ = {101, 101};
    positions_ = {};
}

void TWorld::Report(const TOrder& order, int dealt) {
    QString line;
    if (habits_.Kind == 0) {
        const auto& [no, account, owner, isBuy, isOpening, quantity, price, time, sum, cancelled, state,
                     code] = order;
        QStringList cells{QStringLiteral("100000") + QChar::fromLatin1(state), QString::number(no),
                          Name(account), CodeNames[code]};
        for (const int cell : {isOpening ? 1 : 2, isBuy ? 1 : 2, price, quantity, sum, cancelled})
            cells += QString::number(cell);
        cells += {time.toString(QStringLiteral("hhmmss")), {}, {}, QString::number(price), {}};
        line = cells.join(u'|');
    } else {
        const QString what = dealt > 0            ? QStringLiteral("成交回报")
                             : order.State == 'a' ? QStringLiteral("下单成功")
                                                  : QStringLiteral("撤单成功");
        const QString deal =
            dealt > 0 ? QStringLiteral("CJJG:%1,CJSL:%2,").arg(order.Price).arg(dealt) : QString();
        line = QStringLiteral("1WTH:%1,[%2],%3,%4,%5,%6KHH:%7,|")
                   .arg(QString::number(order.No), what, CodeNames[order.Code], Side(order.IsBuy),
                        Kind(order.IsOpening), deal, Name(order.Account));
    }
    if (!isConnected_) return;
    lastReport_ = std::max(lastReport_, clock_ + Delay());
    const int times = habits_.RepeatsReports && !isCalm_ && Random(15) == 0 ? 2 : 1;
    for (int i = 0; i < times; ++i)
        After(lastReport_ - clock_, [this, line] { machine_->TakeReport(line); });
}

QString TWorld::ListPositions(int account) const {
    QString list = QStringLiteral("查询成功|序号;客户号;合约;买卖;数量;可用数量;均价;浮动盈亏");
    for (int code = 0; code < CodeCount; ++code)
        for (const bool isBought : {true, false})
            if (const int total = Owned(account, isBought, code).Total();
                total > 0 && !isHidden_[size_t(account)])
                list += QStringLiteral("|%1;%2;%3;%4;%5;%5;1000;0")
                            .arg(2 * code + (isBought ? 1 : 2))
                            .arg(Name(account), CodeNames[code], Side(isBought))
                            .arg(total);
    return list;
}

QString TWorld::ListOrders(int account) const {
    static const std::map<char, QString> States{{'a', QStringLiteral("已报")},
                                                {'b', QStringLiteral("部撤")},
                                                {'c', QStringLiteral("已成")},
                                                {'d', QStringLiteral("已撤")},
                                                {'p', QStringLiteral("部成")}};
    QString list = QStringLiteral(
        "查询成功|状态;委托号;帐户;合约;开平;买卖;价格;数量;成交数量;撤单数量;时间;主场单号;备注;成交价");
    const bool hasNumbers = habits_.Kind == 0;
    for (const TOrder& order : orders_) {
        if (order.Account != account) continue;
        const QString state = hasNumbers ? QString(QChar::fromLatin1(order.State)) : States.at(order.State);
        QStringList cells{state, QString::number(order.No), Name(account), CodeNames[order.Code]};
        if (hasNumbers)
            cells += {QString::number(order.IsOpening ? 1 : 2), QString::number(order.IsBuy ? 1 : 2)};
        else
            cells += {Kind(order.IsOpening), Side(order.IsBuy)};
        for (const int cell : {order.Price, order.Quantity, order.Dealt, order.Cancelled})
            cells += QString::number(cell);
        cells +=
            {order.Time.toString(habits_.HasColons ? QStringLiteral("hh:mm:ss") : QStringLiteral("hhmmss")),
             QStringLiteral("-"), QStringLiteral("-"), QString::number(order.Price)};
        list += u'|' + cells.join(u';');
    }
    return list;
}

QString TWorld::Damage(const QString& list, bool& wasDamaged) {
    if (habits_.Lists != ELists::Damaged || isCalm_ || std::exchange(wasDamaged, false)) return list;
    const int what = Random(20);
    wasDamaged = what < 4;
    switch (what) {
        case 0:
            return list.section(u'|', 0, 1);
        case 1:
            return list + u'|' + list.section(u'|', 2);
        case 2:
            return list.section(u'|', 0, 0);
        case 3:
            return {};
        default:
            return list;
    }
}

QString TWorld::LatePositions(int account) {
    const auto& lists = positions_[account];
    const bool isLate = habits_.Lists == ELists::OneDealLate ||
                        (habits_.Lists == ELists::SometimesDealLate && !isCalm_ && Random(6) == 0);
    if (isLate && !lists.empty()) return lists.back().second;
    if (habits_.Lists == ELists::SecondsLate && !isCalm_) {
        const qint64 moment = clock_ - Random(6000);
        const auto list =
            std::ranges::find_if(lists, [moment](const auto& entry) { return entry.first > moment; });
        if (list != lists.end()) return list->second;
    }
    return ListPositions(account);
}

void TWorld::AskLists(const QString& name, std::function<void(const TLists&)> done) {
    const int account = name == Name(0) ? 0 : 1;
    const auto lists = std::make_shared<TLists>();
    lists->PositionsAskedAt = clock_;
    After(Delay(), [=, this] {
        lists->Positions = Damage(LatePositions(account), wasDamaged_[size_t(account)][0]);
        After(Delay(), [=, this] {
            lists->OrdersAskedAt = clock_;
            After(Delay(), [=, this] {
                lists->Orders = Damage(ListOrders(account), wasDamaged_[size_t(account)][1]);
                Trace(QStringLiteral("lists of %1: %2 ## %3")
                          .arg(name, lists->Positions.section(u'|', 2), lists->Orders.section(u'|', 2)));
                After(Delay(), [=] { done(*lists); });
            });
        });
    });
}

// ---- what the user knows

int TWorld::CountBound(int account, bool isBought, int code) const {
    int ordered = 0;
    for (const TOrder& order : orders_)
        if (order.Owner == EOwner::Hand && order.Account == account && order.Code == code &&
            order.IsBuy != isBought && !order.IsOpening && order.Works())
            ordered += order.Rest();
    const TOwned& owned = Owned(account, isBought, code);
    return std::clamp(ordered - owned.Unwatched(), 0, owned.Watched);
}

void TWorld::NoteBound(const TOrder& order) {
    if (order.Owner == EOwner::Hand && !order.IsOpening)
        reader_.HasBound(PositionOf(order.Account, !order.IsBuy, order.Code),
                         CountBound(order.Account, !order.IsBuy, order.Code));
}

const TOrder* TWorld::Find(const TReader::TNamed& named) const {
    const auto order = std::ranges::find_if(orders_, [&named](const TOrder& other) {
        return Name(other.Account) == named.Account && QString::number(other.No) == named.No;
    });
    return order == orders_.end() ? nullptr : &*order;
}

void TWorld::Check(const TReader::TClaim& claim, const QString& text) {
    using enum TReader::EClaim;
    const auto& [name, contract, isBought] = claim.Position;
    const int account = name == Name(0) ? 0 : 1;
    const int code = std::min(int(std::ranges::find(CodeNames, contract) - CodeNames), CodeCount - 1);
    const TOwned& owned = Owned(account, isBought, code);
    bool isTrue = true;
    if (claim.What == Accepted) {
        const TOrder* const order = Find({name, claim.Number});
        isTrue = order && (order->Works() || order->Dealt > 0);
    } else if (claim.What == Left) {
        isTrue = owned.Left > 0;
    } else if (claim.What == Bound) {
        // A deal of this moment may have changed it.
        isTrue = CountBound(account, isBought, code) > 0 || clock_ < dealtAt_ + SlowestReport;
    } else if (claim.What == Working) {
        isTrue = owned.Watched + owned.Closing > 0 || clock_ < dealtAt_ + SlowestReport;
    } else if (claim.What == Watched) {
        isTrue = owned.Watched == claim.Number.toInt() || clock_ < dealtAt_ + SlowestReport;
    } else if (claim.What == Closed) {
        isTrue = owned.Watched + owned.Closing + owned.Left == 0 || clock_ < dealtAt_ + SlowestReport;
    }
    if (claim.What == Undealt || claim.What == Cancellable)
        isTrue = std::ranges::any_of(orders_, [&](const TOrder& order) {
            return order.Owner == arming_ && order.Works() &&
                   (claim.What == Undealt ? order.Rest() == claim.Number.toInt() : IsTrading());
        });
    if (!isTrue) Note(QStringLiteral("not true: ") + text);
}

QString TWorld::FindUntold() const {
    // For a time a damaged list decides which orders there are.
    const bool isBoundKnown = habits_.Lists != ELists::Damaged;
    if (isBoundKnown && !reader_.Repeated().isEmpty())
        return QStringLiteral("told again: ") + reader_.Repeated()[0];
    for (const int account : {0, 1})
        for (const bool isBought : {true, false}) {
            const TOwned& owned = Owned(account, isBought);
            const TReader::TView view = reader_.View(PositionOf(account, isBought, 0));
            const int bound = CountBound(account, isBought, 0);
            // He may have sold what was left rather than what was watched.
            const int left = std::max(owned.Watched + owned.Left - Watched(account, isBought), 0);
            const auto compare = [&](const char* what, int are, int told) {
                return are == told ? QString()
                                   : QStringLiteral("%1: %2 lots %3, and the user knows of %4")
                                         .arg(Name(account))
                                         .arg(are)
                                         .arg(QString::fromLatin1(what))
                                         .arg(told);
            };
            // As long as some don't deal he needs no more news of them.
            const bool isLateKnown = owned.Closing > 0 ? view.Late > 0 : view.Late == 0 || owned.Watched > 0;
            for (const QString& wrong :
                 {compare("are closed by nobody", left, view.Left),
                  isLateKnown ? QString() : compare("are being closed", owned.Closing, view.Late),
                  // How many they still are depends on what else he buys.
                  isBoundKnown && bound > view.Bound
                      ? compare("are bound by orders of his own", bound, view.Bound)
                      : QString()})
                if (!wrong.isEmpty()) return wrong;
        }
    return {};
}

int TWorld::CountPlanned() const {
    return int(std::ranges::count_if(orders_, [this](const TOrder& order) {
        return order.Owner == arming_ && (arming_ != EOwner::Rule || order.Works());
    }));
}

QString TWorld::FindUntoldPlans() const {
    if (!reader_.Repeated().isEmpty()) return QStringLiteral("told again: ") + reader_.Repeated()[0];
    const TReader::TPlans& told = reader_.Plans();
    std::vector<int> undealt;
    for (const TOrder& order : orders_)
        if (order.Owner == arming_ && order.Works()) undealt.push_back(order.Rest());
    for (const int rest : undealt)
        if (std::ranges::count(told.Undealt, rest) < std::ranges::count(undealt, rest))
            return QStringLiteral("%1 lots don't deal, and nobody told").arg(rest);
    const int over = told.Armed - machine_->Waiting() - CountPlanned() - endedWithDay_;
    return over == told.Over
               ? QString()
               : QStringLiteral("%1 triggers or rules won't order any more, and the user knows of %2")
                     .arg(over)
                     .arg(told.Over);
}

// ---- orders of the machine

void TWorld::Arm(int account, bool isBuy, int quantity, int stop) {
    arming_ = stop > 0 ? EOwner::Stop : EOwner::Plain;
    machine_->Open(Name(account), isBuy, quantity, stop);
    arming_ = EOwner::Rule;
}

void TWorld::AddRule(int account, int price) {
    reader_.HasArmed();
    machine_->AddRule(Name(account), price);
}

void TWorld::ArmTrigger(int account, const TTrigger& trigger) {
    arming_ = EOwner::Stop;
    reader_.HasArmed();
    machine_->ArmTrigger(Name(account), trigger);
    if (trigger.Expiry.isValid()) After(now_.msecsTo(trigger.Expiry), [this] { reader_.HasExpired(); });
}

void TWorld::RestartRule() {
    Trace(QStringLiteral("the user switches his rule off and on"));
    if (!machine_->RestartRule()) Note(QStringLiteral("the user is to switch on a rule that has ended"));
    reader_.HasRestarted();
}

void TWorld::ArmSpread(const TSpread& spread) {
    machine_->ArmSpread(spread);
}

void TWorld::Send(const TRequest& request, std::function<void(const TReply&)> done) {
    const EOwner owner = !request.IsOpening ? EOwner::Closing : request.Code > 0 ? EOwner::Spread : arming_;
    ++sent_[owner];
    const bool isRepeated = std::ranges::any_of(
        orders_, [](const TOrder& order) { return order.Owner == EOwner::Rule && order.Works(); });
    if (owner == EOwner::Rule && isRepeated)
        Note(QStringLiteral("the rule buys again while its first order still works"));
    ++underWay_;
    const auto finish = [this, done](const TReply& reply) {
        --underWay_;
        done(reply);
    };
    After(Delay(), [=, this] { Arrive(request, owner, finish); });
}

void TWorld::Arrive(const TRequest& request, EOwner owner, const std::function<void(const TReply&)>& done) {
    EFate fate = EFate::Arrives;
    if (!fates_.empty()) {
        fate = fates_.front();
        fates_.pop_front();
    }
    if (habits_.LosesAnswers && !isCalm_) fate = EFate(std::min(Random(20), int(EFate::Arrives)));
    const int account = request.Account == Name(0) ? 0 : 1;
    if (fate == EFate::NeverLeaves || !isLoggedIn_[size_t(account)]) return done({EReply::NotSent});
    if (owner == EOwner::Closing) {
        TOwned& owned = OwnedBy(account, !request.IsBuy, request.Code);
        const int own = std::min(request.Quantity, owned.Watched);
        owned.Watched -= own;
        owned.Closing += own;
    }
    TOrder* const order = fate == EFate::NeverArrives || fate == EFate::IsRefused
                              ? nullptr
                              : Place(account, owner, request.IsBuy, request.IsOpening, request.Quantity,
                                      request.Code, request.Price);
    if (!order && owner == EOwner::Closing) GiveUp(account, !request.IsBuy, request.Quantity, request.Code);
    const QString no = order ? QString::number(order->No) : QString();
    const bool isAnswered = fate == EFate::Arrives || fate == EFate::IsRefused;
    const EReply reply = !isAnswered ? EReply::Unknown : order ? EReply::Taken : EReply::Refused;
    if (order && Random(3) == 0 && !isCalm_) Deal(*order, 1 + Random(order->Quantity));
    After(Delay(), [=] { done({reply, reply == EReply::Taken ? no : QString()}); });
}

void TWorld::Cancel(const QString& account, const QString& orderNo, std::function<void(const TReply&)> done) {
    After(Delay(), [=, this] {
        const auto order = std::ranges::find_if(orders_, [&](const TOrder& other) {
            return Name(other.Account) == account && QString::number(other.No) == orderNo && other.Works();
        });
        const bool isTaken = order != orders_.end() && isLoggedIn_[size_t(order->Account)];
        if (isTaken && !ignoresCancels_) Cancel(*order);
        After(Delay(), [=] { done({isTaken ? EReply::Taken : EReply::Refused}); });
    });
}

void TWorld::SetLoggedIn(int account, bool isLoggedIn) {
    isLoggedIn_[size_t(account)] = isLoggedIn;
    Trace(Name(account) +
          (isLoggedIn ? QStringLiteral(" is logged in again") : QStringLiteral("'s login is lost")));
}

// ---- people

void TWorld::TradeByHand(int account, bool isBuy, bool isOpening, int quantity, bool isHere, int code) {
    const int price = code > 0 ? LastPrice(code) : price_;
    if (!isHere) {
        Place(account, EOwner::Hand, isBuy, isOpening, quantity, code, price);
        return;
    }
    machine_->BeginRequest();
    After(Delay(), [=, this] {
        const TOrder* const order = Place(account, EOwner::Hand, isBuy, isOpening, quantity, code, price);
        const QString no = order ? QString::number(order->No) : QString();
        After(Delay(), [=, this] { machine_->EndRequest(Name(account), no); });
    });
}
