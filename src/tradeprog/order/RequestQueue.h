#pragma once

#include <QDeadlineTimer>
#include <QPointer>
#include <QSet>

#include "tradeprog/core/TradeServer.h"

namespace tradeprog {

struct TLogon {
    QString User;
    QString Password;     // kept in memory only
    QString DisplayName;  // the client's name
};

/// Sends the requests of one user. Those of the same operation are sent one after the other; equal ones that
/// are waiting are sent only once.
class TRequestQueue : public QObject {
    Q_OBJECT
public:
    using TDeliver = TTradeServer::TDeliver;

    /// `logon` must outlive this object: each request uses the name and password that it has when the request
    /// is sent.
    TRequestQueue(TTradeServer& server, const TLogon& logon) : server_(server), logon_(logon) {}

    void Ask(QObject* receiver, int operation, bool withLogon, const QStringList& fields, TDeliver deliver);
    bool IsAsking(int operation) const;

    /// To be called when the user wants fresh data: a request that hangs is given up and sent again, now or
    /// as soon as it is overdue. Only for operations that change nothing at the server.
    void HurryUp(int operation);
    /// False while the answer to the last request of that operation is overdue, and after an error.
    bool IsCurrent(int operation) const { return !old_.contains(operation); }
    /// To be called when the answer was a refusal that this class doesn't recognise.
    void MarkOld(int operation) { SetCurrent(operation, false); }

Q_SIGNALS:
    void CurrentChanged();

private:
    static constexpr int Patience = 2500;

    struct TQuestion {
        int Operation;
        bool WithLogon;
        QStringList Fields;
        QList<std::pair<QPointer<QObject>, TDeliver>> Receivers;
    };
    struct TRunning {
        TQuestion Question;
        int Number;
        bool IsLate = false, IsWanted = false;  // wanted: the user is waiting for the answer (`HurryUp`)
        QDeadlineTimer Quick{Patience};         // an answer before its end shows that the server isn't slow
        /// Until then it isn't sent again: at a slow server it would never be answered if the user kept
        /// asking.
        QDeadlineTimer Hopeful{};
    };
    void Start(TQuestion question);
    void TakeAnswer(int operation, const TServerAnswer& answer);
    void TakeDelay(int operation, int number);
    void StartAnew(int operation);
    void SetCurrent(int operation, bool on);

    TTradeServer& server_;
    const TLogon& logon_;
    std::map<int, TRunning> running_;  // by operation
    QList<TQuestion> waiting_;
    QHash<int, int> patience_;  // in ms, by operation: when an answer is overdue; longer for a slow server
    QSet<int> old_;
    int lastNumber_ = 0;
};

}  // namespace tradeprog
