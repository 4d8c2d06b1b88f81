#pragma once

#include <QStringList>

#include "platform/LineClient.h"

/// One request line to a trade server and its answer, as text.
namespace trading {

/// What is known about a request when it has ended. Whoever changes something at the server (orders, cancels)
/// must tell the user about `Unknown`: the server may have done it.
enum class EFate {
    Answered,  // the answer is complete
    NotSent,   // the server never got it
    Unknown,   // sent, at least in part, and no complete answer came back
};

struct TTradeAnswer {
    bool Ok = false;  // by the operation's own test of the text
    QString Text = {};
    EFate Fate = EFate::Answered;
    QStringList OrderNos = {};  // what the answer names: an accepted order, or a list of them
    bool IsAcceptance = false;  // of an order
    bool IsEmpty = false;       // a long answer of no length: there is nothing to tell
    QString Account = {};       // that asked

    /// Of a request that the program itself could not bring to its end.
    static TTradeAnswer Failed(bool wasBegun) {
        return {false, QStringLiteral("程序资源不足，请求没有完成"),
                wasBegun ? EFate::Unknown : EFate::NotSent};
    }
};

/// Sends the line with CR LF and waits up to 5 seconds for the connection and 10 for the answer line. Blocks;
/// a failure is a text like any other answer.
TTradeAnswer SendRequest(const platform::TServerAddress& server, const QString& line,
                         const platform::TCancelFlag* cancel = nullptr);

struct TLongAnswer {
    qint64 MaxSize = 1024 * 1024;
    int PieceWait = 20 * 60 * 1000;  // longest silence within the answer, in milliseconds
    /// Called on the requesting thread as the answer comes in, first with 0.
    std::function<void(qint64 received, qint64 total)> OnProgress = {};
};

/// The same for an answer behind a length of 4 bytes. It may take minutes, so this belongs on another thread.
TTradeAnswer SendRequestLong(const platform::TServerAddress& server, const QString& line,
                             const platform::TCancelFlag* cancel = nullptr, const TLongAnswer& form = {});

/// Whether the server refuses because it doesn't know the login or the password (any more). A wrong password
/// for money or for a change of passwords is something else.
bool IsLoginRefused(const QString& answer);
/// Whether a refused login or order names the password: counters lock accounts for which a wrong one comes
/// too often, so it isn't sent again.
bool IsPasswordRefused(const QString& answer);
/// Whether the server takes no orders at this hour: its clock may be some seconds behind the market's.
bool IsRefusedForTime(const QString& answer);
/// What became of an order: without a login or out of hours the server placed nothing, so it may go out again
/// when that is over.
EFate FateOfOrder(const TTradeAnswer& answer);
/// An answer that says in words that it has nothing to list is a good one; this one names a fault, or
/// nothing.
bool NamesFault(const QString& answer);

/// Free text for one field: bars, semicolons and line ends are replaced.
QString EscapeProtocolText(const QString& text);

/// Whether the text can stand in a field as it is: nothing that ends a field or a line, nothing that GBK
/// lacks.
bool IsFieldText(const QString& text);

/// The scrambled form of a pushed line, and back.
QByteArray ScrambleWireText(QByteArray bytes);

}  // namespace trading
