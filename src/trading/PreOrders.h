#pragma once

#include <QStringList>

#include <optional>

namespace trading {

/// Orders that the user prepares now: one text line each, the order's own text and then what became of it.
/// Lines are never removed, so an order's number is its place.
class TOrderLines {
public:
    struct TOrder {
        QString Text;
        QString Number;
        QString MadeAt;  // yyyymmdd HH:mm:ss
        QString DoneAt;  // the same when it was sent or deleted, else "--"
        QString Result;  // the counter's answer, "--" without one
        QString State;
    };

    /// `waiting`: the word for an order that was not sent. An empty path keeps the lines in memory; a file is
    /// read at once and written at each change. Two programs may share it as long as each changes lines of
    /// its own. Of a damaged one the whole lines in front stay, and the user is told.
    explicit TOrderLines(QString waiting, QString path = {});

    /// The number of the new one; -1 when it can't be kept, which the user is told. A password has no place
    /// in the text.
    int Add(const QString& orderText);
    /// Nothing for a number without an order.
    std::optional<TOrder> Get(int number) const;
    /// In the order in which they were made.
    const QStringList& Lines() const { return lines_; }
    /// What another program has written since.
    void ReadAgain();

protected:
    bool IsWaiting(int number) const;
    /// A disk without room takes the state alone. False when not even that can be written; then nothing has
    /// changed.
    bool Rewrite(int number, const QString& doneAt, const QString& result, const QString& state);

    const QString waiting_;

private:
    bool IsWhole(const QString& line) const;
    bool Save(QStringList lines);
    bool OverwriteState(int number, const QString& state);

    const QString path_;
    bool isReadable_ = true;
    QStringList lines_;
};

/// Orders that are sent later: each at most once, whatever happens to the program meanwhile.
class TPreOrderList : public TOrderLines {
public:
    explicit TPreOrderList(QString waiting = QStringLiteral("待提交"), QString path = {})
        : TOrderLines(std::move(waiting), std::move(path)) {}

    /// Whether an order in the file waits, or was on its way when the program ended.
    static bool HasOpen(const QString& path);

    /// Right before it goes out. False: it doesn't wait any more or can't be marked, so don't send it.
    bool MarkSubmitted(int number);
    /// What came of it; a text like any other when nobody knows.
    void SetAnswer(int number, const QString& answer);
    /// It never left: it waits again.
    void SetNotSent(int number);
    /// False when it doesn't wait any more.
    bool MarkDeleted(int number);
};

/// Stop and profit orders of the forward contracts.
class TGainLossOrderList : public TOrderLines {
public:
    TGainLossOrderList() : TOrderLines(QStringLiteral("待提交")) {}
};

}  // namespace trading
