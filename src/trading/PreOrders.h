#pragma once

#include <QStringList>

#include <optional>

namespace trading {

/// Orders that the user has prepared, one text line each: the order itself, then its state. Lines are never
/// removed, so an order's number is its index.
class TStoredOrders {
public:
    static inline const QString TimeForm = QStringLiteral("yyyyMMdd HH:mm:ss");
    struct TOrder {
        QString Text;
        QString Number;
        QString MadeAt;  // Beijing time, in the form of `TimeForm`
        QString DoneAt;  // when it was sent or deleted, else "--"
        QString Result;  // the counter's answer, "--" without one
        QString State;
    };

    /// `waiting` is the word for an order that wasn't sent. An empty path keeps the lines in memory. A file
    /// is read at once and written at each change; two programs may share it if each changes only its own
    /// lines. If it is damaged, the lines before the damage are kept, and the user is told.
    explicit TStoredOrders(QString waiting, QString path = {});

    /// Adds an order and returns its number; -1 if it can't be saved, which the user is told. The text must
    /// not contain a password.
    int Add(const QString& orderText);
    /// nullopt if there is no order with this number.
    std::optional<TOrder> Get(int number) const;
    bool IsWaiting(int number) const;
    /// All lines, the oldest first.
    const QStringList& Lines() const { return lines_; }
    /// Takes over what another program has written to the file since.
    void ReadAgain();

protected:
    /// Updates an order's line. If the disk is full, only the state is overwritten in place. False if even
    /// that fails; then nothing has changed.
    bool Rewrite(int number, const QString& doneAt, const QString& result, const QString& state);

    const QString waiting_;

    static TOrder Read(const QString& line);

private:
    bool IsWhole(const QString& line) const;
    bool Save(QStringList lines);
    bool OverwriteState(int number, const QString& state);

    const QString path_;
    bool isReadable_ = true;
    QStringList lines_;
};

/// Orders that the user sends later. Each is sent at most once, even if the program ends in between.
class TPreOrderList : public TStoredOrders {
public:
    static inline const QString Submitted = QStringLiteral("已提交"), None = QStringLiteral("--"),
                                UnknownText = QStringLiteral("结果未知，请核对委托");

    explicit TPreOrderList(QString waiting = QStringLiteral("待提交"), QString path = {})
        : TStoredOrders(std::move(waiting), std::move(path)) {}

    /// Whether the order was sent and not accepted, or this is unknown.
    static bool HasFailed(const TOrder& order);
    /// Whether the file has an order that is waiting, that was being sent when the program ended, or that has
    /// failed.
    static bool HasOpen(const QString& path);

    /// To be called right before the order is sent. False if it must not be sent: it isn't waiting any more,
    /// or can't be marked.
    bool MarkSubmitted(int number);
    /// Stores the answer to the order, or a text that says that its fate is unknown.
    void SetAnswer(int number, const QString& answer);
    /// Lets an order wait again that could not be sent.
    void SetNotSent(int number);
    /// False if the order is neither waiting nor has failed.
    bool MarkDeleted(int number);
};

/// Take-profit and stop-loss orders for forward contracts.
class TGainLossOrderList : public TStoredOrders {
public:
    TGainLossOrderList() : TStoredOrders(QStringLiteral("待提交")) {}
};

}  // namespace trading
