#pragma once

#include <QString>
#include <QStringList>

#include <random>
#include <vector>

/// Random quotes that change all the time: names in Chinese and Latin letters, prices, volumes, times and
/// notes. The gallery and the benchmarks use them.
class TSampleQuotes {
public:
    explicit TSampleQuotes(int count);

    struct TValue {
        QString Text;
        int Flag = 0;  ///< 0 none, 1 up, 2 down, 3 unchanged
    };

    static const QStringList& Titles();
    int Count() const { return int(quotes_.size()); }
    TValue Value(int column, int code) const;

    /// The columns that change when `Move` changes the price of a code.
    static const std::vector<int>& MovingColumns();
    void Move(int code);
    int RandomCode() { return int(random_() % quotes_.size()); }

    static constexpr int NoteColumn = 19;

private:
    struct TQuote {
        QString Name;
        QString Code;
        int Last;
        int Settlement;
        int High;
        int Low;
        int Volume;
        int OpenInterest;
        int Seconds;
    };

    std::vector<TQuote> quotes_;
    std::mt19937 random_{7};
};
