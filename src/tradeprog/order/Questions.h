#pragma once

#include <QDeadlineTimer>
#include <QPointer>
#include <QSet>

#include "tradeprog/core/TradeServer.h"

namespace tradeprog {

struct TLogon {
    QString User;
    QString Password;     // in memory only
    QString DisplayName;  // the client's name
};

/// The requests of one user. Those of one operation go out one after the other; the same one that waits
/// already isn't asked twice.
class TQuestions : public QObject {
    Q_OBJECT
public:
    using TDeliver = TTradeServer::TDeliver;

    /// `logon` must live as long: a request carries the name and password of the moment in which it goes out.
    TQuestions(TTradeServer& server, const TLogon& logon) : server_(server), logon_(logon) {}

    void Ask(QObject* receiver, int operation, bool withLogon, const QStringList& fields, TDeliver deliver);
    bool IsAsking(int operation) const;

    /// The user wants a list fresh: a question that hangs is given up and asked anew, now or as soon as it
    /// has had its time. Only for what changes nothing at the server.
    void HurryUp(int operation);
    /// False while the last answer to that operation is overdue, or when it was none.
    bool IsCurrent(int operation) const { return !old_.contains(operation); }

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
        bool IsLate = false, IsWanted = false;
        QDeadlineTimer Quick{Patience};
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
    QHash<int, int> patience_;  // milliseconds, longer for a server that needs longer
    QSet<int> old_;
    int lastNumber_ = 0;
};

}  // namespace tradeprog
