#pragma once

#include <QStringList>

#include <mutex>

#include "platform/LineClient.h"

/// One request line to a trade server and its answer, as text.
namespace trading {

/// What is known about a request that has ended. After `Unknown`, the server may have done what was asked,
/// and whoever sends an order or cancel must tell the user so.
enum class EFate {
    Answered,  // the answer is complete
    NotSent,   // the server never got it
    Unknown,   // sent, at least in part, and no complete answer came back
};

struct TTradeAnswer {
    bool Ok = false;  // whether the request has worked, by the operation's own test of the text
    QString Text = {};
    EFate Fate = EFate::Answered;
    QStringList OrderNos = {};  // order numbers in the answer: of the accepted order, or of all listed ones
    bool IsAcceptance = false;  // the answer accepts an order
    bool IsEmpty = false;       // a long answer without content; see `SendRequestLong`
    QString Account = {};       // that sent the request

    /// The answer to a request that the program itself could not finish, for example for lack of memory.
    static TTradeAnswer Failed(bool wasBegun) {
        return {false, QStringLiteral("程序资源不足，请求没有完成"),
                wasBegun ? EFate::Unknown : EFate::NotSent};
    }
};

/// Sends the line with CR LF, and waits up to 5 seconds for the connection and 10 for the answer line.
/// Blocks. A failure is described in the answer's text.
TTradeAnswer SendRequest(const platform::TServerAddress& server, const QString& line,
                         const platform::TCancelFlag* cancel = nullptr);

struct TLongAnswer {
    qint64 MaxSize = 1024 * 1024;
    int PieceWait = 20 * 60 * 1000;  // longest silence within the answer, in milliseconds
    /// Called on the requesting thread as the answer comes in, first with 0.
    std::function<void(qint64 received, qint64 total)> OnProgress = {};
};

/// Like `SendRequest`, for an answer that begins with its length in 4 bytes. It may take minutes, so this
/// belongs on a background thread.
TTradeAnswer SendRequestLong(const platform::TServerAddress& server, const QString& line,
                             const platform::TCancelFlag* cancel = nullptr, const TLongAnswer& form = {});

/// Whether the answer says 成功, and not 不成功, 未成功 or a failure before it, as in
/// 撤单失败：成功后才能再撤.
bool SaysSuccess(const QString& answer);
/// Whether the answer says 失败, 不成功 or 未成功.
bool SaysFailure(const QString& answer);
/// Whether the server refuses a request because it doesn't know the login or password (any more). A wrong
/// bank, transfer or old password doesn't count.
bool IsLoginRefused(const QString& answer);
/// Whether a refusal is about the password. Such a password must not be sent again, as counters lock an
/// account after several wrong ones.
bool IsPasswordRefused(const QString& answer);
/// The refusal of a login. All requests with that login share it, and only orders, cancels and payments are
/// sent after it: counters lock accounts that ask again and again with a wrong password.
class TLoginRefusal {
public:
    /// The server's answer; empty while the login is accepted.
    QString Get() const {
        const std::lock_guard lock(lock_);
        return answer_;
    }
    void Set(const QString& answer) {
        const std::lock_guard lock(lock_);
        answer_ = answer;
    }

private:
    mutable std::mutex lock_;
    QString answer_;
};
/// Whether an order was refused because the market is closed. This may happen right after the opening, as the
/// server's clock may be some seconds slow.
bool IsRefusedForTime(const QString& answer);
/// The fate of an order. One that was refused for a missing login or outside trading hours counts as not
/// sent: the server has placed nothing, so it may be sent again.
EFate FateOfOrder(const TTradeAnswer& answer);
/// Whether the answer to a query is empty or names an error. A text that only says that there is nothing to
/// list is a good answer.
bool NamesFault(const QString& answer);

/// Replaces bars, semicolons and line ends, so that free text fits into one field.
QString EscapeProtocolText(const QString& text);

/// Whether a text can be sent in a field unchanged: it has no bars or line ends, and only characters of GBK.
bool IsFieldText(const QString& text);

/// Scrambles a pushed line, or decodes a scrambled one.
QByteArray ScrambleWireText(QByteArray bytes);

}  // namespace trading
