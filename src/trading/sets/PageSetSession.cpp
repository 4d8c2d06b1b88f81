#include "trading/sets/PageSetSession.h"

#include <QRegularExpression>

#include <condition_variable>
#include <mutex>

#include "platform/Background.h"
#include "trading/PasswordField.h"

namespace trading {

namespace {

constexpr int PieceWait = 120 * 1000;
constexpr qint64 MaxBillSize = 100 * 1024 * 1024;

/// The request line; nullopt if a field contains characters that can't be sent.
std::optional<QString> MakeLine(const QStringList& fields) {
    for (const QString& field : fields)
        if (!IsFieldText(field)) return std::nullopt;
    return fields.join(u'|');
}

TTradeAnswer RefuseText() {
    return {false, QStringLiteral("内容含有不能发送的字符（竖线、换行或特殊字符），没有发出请求。"),
            EFate::NotSent};
}

}  // namespace

/// Makes the requests of all copies take turns.
class TPageSetSession::TTurns {
public:
    class TTurn {
    public:
        TTurn(TTurns& turns, EKind kind) : turns_(turns) {
            std::unique_lock lock(turns_.mutex_);
            const bool isAction = kind != EKind::Question;
            if (isAction) {
                ++turns_.actions_;
                if (turns_.question_) *turns_.question_ = true;
            }
            turns_.free_.wait(lock, [&] { return !turns_.isTaken_ && (isAction || turns_.actions_ == 0); });
            if (isAction)
                --turns_.actions_;
            else
                turns_.question_ = &isBrokenOff_;
            turns_.isTaken_ = true;
        }
        ~TTurn() {
            const std::lock_guard lock(turns_.mutex_);
            turns_.isTaken_ = false;
            turns_.question_ = nullptr;
            turns_.free_.notify_all();
        }
        Q_DISABLE_COPY_MOVE(TTurn)

        /// Set when an action is waiting for the end of this query.
        const platform::TCancelFlag& IsBrokenOff() const { return isBrokenOff_; }

    private:
        TTurns& turns_;
        platform::TCancelFlag isBrokenOff_ = false;
    };

private:
    std::mutex mutex_;
    std::condition_variable free_;
    bool isTaken_ = false;
    int actions_ = 0;                            // that are waiting
    platform::TCancelFlag* question_ = nullptr;  // interrupts the query under way
};

TPageSetSession::TPageSetSession(platform::TServerAddress server, quint32 c1, quint32 c2)
    : server_(std::move(server)), c1_(c1), c2_(c2), turns_(std::make_shared<TTurns>()) {}

void TPageSetSession::SetUser(const QString& user, const QString& password) {
    user_ = user;
    password_ = password;
    refusal_ = std::make_shared<TLoginRefusal>();
}

TTradeAnswer TPageSetSession::CancelEntrust(const QString& orderNo) const {
    return Act({QStringLiteral("2"), user_, password_, orderNo});
}

TTradeAnswer TPageSetSession::ChangePassword(const QString& oldPassword, EPasswordKind kind,
                                             const QString& newPassword) const {
    return Act({QStringLiteral("5"), QString::number(int(kind)), user_, oldPassword, newPassword},
               EKind::WithPassword);
}

TTradeAnswer TPageSetSession::QueryTransfers(const QString& bank, const QString& beginDate,
                                             const QString& endDate) const {
    return Ask({QStringLiteral("24"), user_, beginDate, endDate, bank, {}});
}

TTradeAnswer TPageSetSession::BankTransfer(const TMoneyTransfer& transfer) const {
    return Act({QStringLiteral("25"),
                user_,
                password_,
                transfer.FundPassword,
                QString::number(transfer.Fen),
                QString::number(transfer.Direction),
                transfer.Bank,
                ScramblePasswordField(transfer.BankPassword, c1_, c2_),
                transfer.Memo,
                {}},
               EKind::WithPassword);
}

TTradeAnswer TPageSetSession::Send(const QStringList& fields, EKind kind) const {
    const std::optional<QString> line = MakeLine(fields);
    if (!line) return RefuseText();
    for (;;) {
        const TTurns::TTurn turn(*turns_, kind);
        const platform::TCancelFlag* const isGivenUp = platform::GetCancelFlag();
        if (kind == EKind::Question && isGivenUp && *isGivenUp) return {};  // nobody waits for the answer
        if (const QString refusal = refusal_->Get(); kind == EKind::Question && !refusal.isEmpty())
            return {false, refusal};
        const TTradeAnswer answer = SendRequest(server_, *line, &turn.IsBrokenOff());
        if (turn.IsBrokenOff() && answer.Fate != EFate::Answered) continue;
        if (kind != EKind::WithPassword && answer.Fate == EFate::Answered && IsLoginRefused(answer.Text)) {
            refusal_->Set(answer.Text);
            if (refused_) refused_(password_, answer.Text);
        }
        return answer;
    }
}

TTradeAnswer TPageSetSession::Ask(const QStringList& fields) const {
    TTradeAnswer answer = Send(fields, EKind::Question);
    answer.Ok = answer.Ok && !NamesFault(answer.Text);
    return answer;
}

TTradeAnswer TPageSetSession::Act(const QStringList& fields) const {
    return Act(fields, EKind::Action);
}

TTradeAnswer TPageSetSession::Act(const QStringList& fields, EKind kind) const {
    TTradeAnswer answer = Send(fields, kind);
    answer.Ok = answer.Ok && SaysSuccess(answer.Text);
    // After an empty answer, the fate of the request is as unknown as without one.
    if (answer.Fate == EFate::Answered && answer.Text.trimmed().isEmpty()) answer.Fate = EFate::Unknown;
    return answer;
}

TTradeAnswer TPageSetSession::AskBill(const QStringList& fields, const platform::TCancelFlag* cancel) const {
    if (const QString refusal = refusal_->Get(); !refusal.isEmpty()) return {false, refusal};
    const std::optional<QString> line = MakeLine(fields);
    return line ? SendRequestLong(server_, *line, cancel, {MaxBillSize, PieceWait}) : RefuseText();
}

TTradeAnswer ReadLoginAnswer(TTradeAnswer answer) {
    // An account may also be named as one that can't trade the contract, or lacks the money.
    static const QRegularExpression aboutLogin(
        QStringLiteral("密码|口令|登[录陆]|^(?!.*(合约|品种|资金不足)).*([帐账][户号]|[用客]户|交易商)"));
    const bool isAnswered = answer.Fate == EFate::Answered && !answer.Text.trimmed().isEmpty();
    if (isAnswered && !answer.Text.contains(aboutLogin)) answer.Ok = true;
    return answer;
}

QString ReadOrderNo(const QString& answer) {
    const qsizetype start = answer.indexOf(u'为') + 1;
    if (start == 0) return {};
    QString number = answer.mid(start).section(u'|', 0, 0).trimmed();
    if (number.startsWith(u':') || number.startsWith(u'：')) number.remove(0, 1);
    return number.trimmed();
}

}  // namespace trading
