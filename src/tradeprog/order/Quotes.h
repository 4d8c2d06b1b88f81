#pragma once

#include <QHash>
#include <QLocale>
#include <QString>
#include <QStringList>

#include <algorithm>
#include <cmath>

#include "foundation/Times.h"

namespace tradeprog {

/// The shortest text for a price, but never with an exponent: no server reads 1e-05.
inline QString PriceText(double price) {
    return QString::number(price, 'f', QLocale::FloatingPointShortest);
}

/// The quote of one code. The server sends it as fields between commas.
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
        Bid4 = 27,
        BidVolume4 = 28,
        Ask4 = 29,
        AskVolume4 = 30,
        Bid5 = 31,
        BidVolume5 = 32,
        Ask5 = 33,
        AskVolume5 = 34,
    };

    TClientQuote() = default;
    explicit TClientQuote(const QString& body)
        : fields_(body.split(u',')), arrivedAt_(foundation::BeijingNow()) {}

    QString Text(EField field) const { return fields_.value(field).trimmed(); }
    /// 0 if the field is missing, isn't a number or is impossibly large.
    double Number(EField field) const {
        const double number = Text(field).toDouble();
        return std::abs(number) < 1e15 ? number : 0;
    }
    qint64 Count(EField field) const { return qint64(Number(field)); }
    QString Price(EField field) const { return PriceText(Number(field)); }
    /// Number of decimals in the code's prices, as the server writes them.
    int Decimals() const {
        constexpr qsizetype limit = 6;
        qsizetype most = 0;
        for (const EField field : {PrevSettlement, Last, Bid1, Ask1, Bid2, Ask2, LimitUp}) {
            const QString text = Text(field);
            if (const qsizetype point = text.indexOf(u'.'); point >= 0)
                most = std::max(most, text.size() - point - 1);
        }
        return int(std::min(most, limit));
    }

    foundation::TSec1900 ArrivedAt() const { return arrivedAt_; }
    /// False if the connection was lost since, so that the prices may be old.
    bool IsLive() const { return isLive_; }
    /// Number of the code's trading session. A new one begins with the first deal after a break of five
    /// minutes.
    int Session() const { return session_; }

private:
    friend class TClientQuotes;

    static constexpr foundation::TSec1900 ShortestBreak = 300;

    void Follow(const TClientQuote& before) {
        session_ = before.session_;
        dealtAt_ = before.dealtAt_;
        const qint64 dealt = Count(Volume);
        // A volume of 0 isn't a deal: the server has reset it for the new day, perhaps just before the
        // opening.
        if (before.fields_.isEmpty() || dealt == 0 || dealt == before.Count(Volume)) return;
        session_ += arrivedAt_ >= dealtAt_ + ShortestBreak;
        dealtAt_ = arrivedAt_;
    }

    QStringList fields_;
    foundation::TSec1900 arrivedAt_ = 0, dealtAt_ = 0;
    int connection_ = 0, session_ = 0;
    bool isLive_ = true;
};

/// The last quote of each code.
class TClientQuotes {
public:
    /// False if the quote has no code.
    bool Take(const TClientQuote& quote, bool isLive = true) {
        const QString code = quote.Text(TClientQuote::Code);
        if (code.isEmpty()) return false;
        TClientQuote& kept = quotes_[code.toUpper()];
        const TClientQuote before = std::exchange(kept, quote);
        kept.Follow(before);
        kept.connection_ = connection_;
        kept.isLive_ = isLive;
        return true;
    }
    /// Ignores the letter case. nullptr before the code's first quote.
    const TClientQuote* Find(const QString& code) const {
        const auto at = quotes_.constFind(code.toUpper());
        return at == quotes_.cend() ? nullptr : &*at;
    }

    /// To be called when a new connection begins: quotes of earlier ones may be old.
    void BeginAnew() { ++connection_; }
    /// Quotes of earlier connections no longer count as live, until the code's next quote.
    void MarkOld() {
        for (TClientQuote& quote : quotes_)
            if (quote.connection_ != connection_) quote.isLive_ = false;
    }

private:
    QHash<QString, TClientQuote> quotes_;
    int connection_ = 0;
};

}  // namespace tradeprog
