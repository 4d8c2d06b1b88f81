#pragma once

#include <QHash>
#include <QString>
#include <QStringList>

namespace tradeprog {

/// One code's quote as the server sends it: fields between commas.
class TClientQuote {
public:
    enum EField : int {
        Code = 0,
        PrevSettlement = 1,
        Open = 2,
        Last = 3,
        Bid1 = 4,
        BidVolume1 = 5,
        Ask1 = 7,
        AskVolume1 = 8,
        High = 10,
        Low = 11,
        Average = 12,
        Change = 13,
        Volume = 14,
        OpenInterest = 15,
        Amount = 16,
        LimitUp = 17,
        LimitDown = 18,
        Bid2 = 19,
        BidVolume2 = 20,
        Ask2 = 21,
        AskVolume2 = 22,
        Bid3 = 23,
        BidVolume3 = 24,
        Ask3 = 25,
        AskVolume3 = 26,
    };

    TClientQuote() = default;
    explicit TClientQuote(const QString& body) : fields_(body.split(u',')) {}

    QString Text(EField field) const { return fields_.value(field).trimmed(); }
    /// 0 for a field that is missing or no number.
    double Number(EField field) const { return Text(field).toDouble(); }
    /// The number in its shortest form.
    QString Price(EField field) const { return QString::number(Number(field), 'g', 15); }

private:
    QStringList fields_;
};

/// The last quote of each code.
class TClientQuotes {
public:
    /// False for a body without a code.
    bool Take(const TClientQuote& quote) {
        const QString code = quote.Text(TClientQuote::Code);
        if (code.isEmpty()) return false;
        quotes_[code] = quote;
        return true;
    }
    /// nullptr before the code's first quote.
    const TClientQuote* Find(const QString& code) const {
        const auto at = quotes_.constFind(code);
        return at == quotes_.cend() ? nullptr : &*at;
    }

private:
    QHash<QString, TClientQuote> quotes_;
};

}  // namespace tradeprog
