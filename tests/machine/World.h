#pragma once

#include <QTemporaryDir>

#include <deque>
#include <map>
#include <queue>
#include <random>

#include "Machine.h"

enum class ELists {
    Sound,
    OneDealLate,        // the positions, always: some counters list so until the next deal
    SometimesDealLate,  //   or now and then
    SecondsLate,        //   or as they were up to six seconds ago
    Damaged,            // now and then empty, doubled, cut off or failing, never twice on end
};

/// What the counter and the way to it are like.
struct THabits {
    int Kind = 0;           // of the three counters
    bool HasColons = true;  // in the times of its lists
    ELists Lists = ELists::Sound;
    bool LosesAnswers = false;
    bool RepeatsReports = false;
    bool HasOwnNumbers = false;  // for each account
};

/// What becomes of an order on its way.
enum class EFate { NeverLeaves, NeverArrives, AnswerIsLost, Arrives };

enum class EOwner { Hand, Plain, Stop, Rule, Closing, Spread };

/// An order as the counter has it.
struct TOrder {
    int No, Account;
    EOwner Owner;
    bool IsBuy, IsOpening;
    int Quantity, Price;
    QTime Time;
    int Dealt = 0, Cancelled = 0;
    char State = 'a';
    int Code = 0;

    bool Works() const { return State == 'a' || State == 'p'; }
    int Rest() const { return Quantity - Dealt; }
};

/// Whose the lots of a position are.
struct TOwned {
    int Free = 0;     // bought by hand or elsewhere, or nothing closes them any more
    int Watched = 0;  // a stop will close them
    int Closing = 0;  // in closing orders of the machine
    int Total() const { return Free + Watched + Closing; }
};

/// Urgent news, as the user has read them.
struct TNews {
    qint64 At;  // on the clock of waiting
    QString Text;
};

/// A counter with two accounts, a market and people, in a time of their own. It knows whose each lot is, and
/// notes where the machine does what it must not.
class TWorld : public IWorld {
public:
    TWorld(const QDateTime& start, const TMarketHours& hours, const THabits& habits, unsigned seed = 1);

    // The world goes on.
    void Pass(int seconds);
    /// Three minutes at least, in which nobody does anything.
    void PassUntil(const QDateTime& moment);
    void SetClock(const QDateTime& moment) { now_ = moment; }
    void SetPrice(int price);
    int Price() const { return price_; }
    /// Of the codes from 1 on, which spreads trade.
    void SetQuote(int code, const TQuote& quote);
    int LastPrice(int code) const { return quotes_[size_t(code)].Last; }
    /// From now on nothing goes wrong on the way.
    void CalmDown();
    void BreakConnection(int milliseconds);
    /// It was closed until then.
    void RestartProgram(const QDateTime& moment);

    // What people do.
    void Arm(int account, bool isBuy, int quantity, int stop);
    void ArmSpread(const TSpread& spread);
    void SetNextFate(EFate fate) { fates_ = {fate}; }
    /// Of the next orders, one after the other.
    void SetFates(const std::deque<EFate>& fates) { fates_ = fates; }
    void AddRule(int account, int price) { machine_->AddRule(Name(account), price); }
    /// In this program, or elsewhere.
    void TradeByHand(int account, bool isBuy, bool isOpening, int quantity, bool isHere, int code = 0);

    // What the counter does.
    std::deque<TOrder>& Orders() { return orders_; }
    const std::deque<TOrder>& Orders() const { return orders_; }
    void Deal(TOrder& order, int quantity);
    void Cancel(TOrder& order);
    /// The day is over: working orders end, the list is empty, and numbers begin anew. Nobody is told.
    void BeginNumbersAnew();
    /// The counter doesn't know the account's login any more, and the program knows that.
    void SetLoggedIn(int account, bool isLoggedIn);
    /// From now on cancels do nothing, whatever the answer.
    void IgnoreCancels() { ignoresCancels_ = true; }
    /// The account's positions aren't listed for a time.
    void HidePositions(int account, bool isHidden) { isHidden_[size_t(account)] = isHidden; }
    /// Between the request and the answer.
    void SetSlowness(int milliseconds) { slowness_ = milliseconds; }

    int Random(int count) { return int(random_() % unsigned(count)); }
    const TOwned& Owned(int account, bool isBought, int code = 0) const {
        return owned_[size_t(account)][size_t(code)][isBought];
    }
    /// What the page shows of spreads as watched.
    int WatchedLeg(int account, int code) const { return machine_->WatchedLeg(Name(account), code); }
    const std::vector<TNews>& News() const { return news_; }
    int Watched(int account, bool isBought) const { return machine_->Watched(Name(account), isBought); }
    int CountSent(EOwner owner) const { return sent_.contains(owner) ? sent_.at(owner) : 0; }
    void Note(const QString& wrong) { wrong_ += wrong; }
    const QStringList& Wrong() const { return wrong_; }
    void Trace(const QString& text) const;
    static bool IsTraced;
    static QString Name(int account) { return account == 0 ? QStringLiteral("demo") : QStringLiteral("u1"); }

    QDateTime Now() const override { return now_; }
    qint64 Clock() const override { return clock_; }
    bool IsTrading() const override;
    void After(qint64 milliseconds, std::function<void()> what) override;
    void Send(const TRequest& request, std::function<void(const TReply&)> done) override;
    void AskLists(const QString& account, std::function<void(const TLists&)> done) override;
    void Tell(const QString& text, bool isUrgent) override;
    bool IsLoggedIn(const QString& account) const override { return isLoggedIn_[account != Name(0)]; }
    void Cancel(const QString& account, const QString& orderNo,
                std::function<void(const TReply&)> done) override;

private:
    struct TEvent {
        qint64 At;
        long Place;
        std::function<void()> What;
        bool operator<(const TEvent& other) const {
            return std::pair(At, Place) > std::pair(other.At, other.Place);
        }
    };

    void StartProgram();
    void Beat();
    void RunUntil(qint64 clock);
    int Delay() { return slowness_ + 5 + Random(isCalm_ ? 20 : 300); }
    TOwned& OwnedBy(int account, bool isBought, int code) {
        return owned_[size_t(account)][size_t(code)][isBought];
    }
    /// nullptr: refused.
    TOrder* Place(int account, EOwner owner, bool isBuy, bool isOpening, int quantity, int code, int price);
    void Arrive(const TRequest& request, EOwner owner, const std::function<void(const TReply&)>& done);
    void GiveUp(int account, bool isBought, int quantity, int code);
    void Report(const TOrder& order, int dealt);
    QString ListPositions(int account) const;
    QString ListOrders(int account) const;
    QString Damage(const QString& list, bool& wasDamaged);
    QString LatePositions(int account);

    const TMarketHours hours_;
    THabits habits_;
    std::mt19937 random_;
    QTemporaryDir folder_;
    QDateTime now_;
    qint64 clock_ = 1'000'000, pace_ = 1000;
    std::priority_queue<TEvent> events_;
    long lastEvent_ = 0;
    int price_ = 1000;
    std::array<TQuote, CodeCount> quotes_;
    bool isCalm_ = false, isConnected_ = true;
    qint64 lastReport_ = 0;
    std::deque<TOrder> orders_;
    std::array<int, 2> nextNo_{101, 101};
    std::array<std::array<std::array<TOwned, 2>, CodeCount>, 2> owned_;  // by account, code and side
    std::array<std::vector<std::pair<qint64, QString>>, 2>
        positions_;                                    // lists, and until when they were right
    std::array<std::array<bool, 2>, 2> wasDamaged_{};  // positions and orders of each account
    EOwner arming_ = EOwner::Rule;                     // whose opening order is being sent
    std::deque<EFate> fates_;
    std::array<bool, 2> isLoggedIn_{true, true}, isHidden_{};
    bool ignoresCancels_ = false;
    int slowness_ = 0;
    std::vector<TNews> news_;
    std::map<EOwner, int> sent_;
    QStringList wrong_;
    std::unique_ptr<TMachine> machine_;
};
