#include "datacenter/LiveRecords.h"

#include <gtest/gtest.h>

#include <QtEndian>

#include <limits>

using namespace datacenter;

namespace {

/// Writes the record over buffers with marked bytes, to check that it fills exactly its size.
template <typename TRecord>
QByteArray Written(const TRecord& record) {
    QByteArray bytes(TRecord::WireSize + 1, '\x5A');
    record.Write(bytes.data());
    EXPECT_EQ(bytes.back(), '\x5A');
    QByteArray again(TRecord::WireSize, '\x5A');
    TRecord::Read(bytes.constData()).Write(again.data());
    EXPECT_EQ(again, bytes.chopped(1));
    return again;
}

template <typename T>
T At(const QByteArray& bytes, int offset) {
    return qFromLittleEndian<T>(bytes.constData() + offset);
}

}  // namespace

TEST(RecordsTest, QuotePlaces) {
    TQuoteRecord quote;
    quote.State = 1;
    quote.Last = -5;
    quote.Ask[2].Volume = 3;
    quote.LastVolume = 4;
    quote.Bid[4].Price = 5;
    quote.Ask[9].Price = 6;
    quote.LimitUp = 7;
    quote.TurnoverBase2 = 8;
    const QByteArray bytes = Written(quote);
    EXPECT_EQ(bytes[6], 1);
    EXPECT_EQ(At<qint32>(bytes, 23), -5);
    EXPECT_EQ(At<quint32>(bytes, 91), 3u);
    EXPECT_EQ(At<quint16>(bytes, 103), 4);
    EXPECT_EQ(At<qint32>(bytes, 119), 5);
    EXPECT_EQ(At<qint32>(bytes, 215), 6);
    EXPECT_EQ(At<qint32>(bytes, 223), 7);
    EXPECT_EQ(At<quint32>(bytes, 235), 8u);
}

TEST(RecordsTest, OtherRecordsFillTheirSize) {
    EXPECT_EQ(At<quint32>(Written(TTickRecord{.AskVolume = 9}), 26), 9u);
    EXPECT_EQ(At<qint32>(Written(TMinuteRecord{.SignedVolume = -9}), 22), -9);
    EXPECT_EQ(At<qint32>(Written(TKLineBar{.Settlement = 9}), 36), 9);
    EXPECT_EQ(At<qint32>(Written(THisRequest{.Count = 9}), 5), 9);
    TProductTradeTime times;
    times.Timezone = -5;
    times.Sessions[4].Stop = 900;
    const QByteArray bytes = Written(times);
    EXPECT_EQ(bytes[30], -5);
    EXPECT_EQ(At<quint16>(bytes, 58), 900);
}

TEST(RecordsTest, TextsAreCutBetweenCharacters) {
    TCodeFileRecord code;
    code.Name = QString(30, u'铜');
    code.TradingCode = QStringLiteral("CU03");
    const QByteArray bytes = Written(code);
    EXPECT_EQ(bytes[5], 50);
    EXPECT_EQ(TCodeFileRecord::Read(bytes.constData()).Name, QString(25, u'铜'));
    EXPECT_EQ(TCodeFileRecord::Read(bytes.constData()).TradingCode, QStringLiteral("CU03"));

    TNewsItem news;
    news.Title = QString(100, u'铜');
    news.Key = QStringLiteral("k1");
    const TNewsItem read = TNewsItem::Read(Written(news).constData());
    EXPECT_EQ(read.Title, QString(60, u'铜'));
    EXPECT_EQ(read.Key, news.Key);

    // A damaged length byte, larger than the field.
    QByteArray wrong = bytes;
    wrong[56] = '\xFF';
    EXPECT_LE(TCodeFileRecord::Read(wrong.constData()).TradingCode.size(), 22);
}

TEST(RecordsTest, CodeKeys) {
    const TQuoteCode code{82, QStringLiteral("0101")};
    EXPECT_EQ(QuoteCodeToKey(code), QStringLiteral("00520101"));
    EXPECT_EQ(ParseCodeKey(QStringLiteral("82|0101")), code);
    for (const char* wrong : {"|0101", "82", "x|0101", "70000|0101"})
        EXPECT_EQ(ParseCodeKey(QLatin1String(wrong)).Market, NoMarket) << wrong;
}

TEST(RecordsTest, DamagedPricesCanBeReckonedWith) {
    TKLineBar bar;
    bar.High = std::numeric_limits<qint32>::max();
    bar.Low = std::numeric_limits<qint32>::min();
    bar.Amount = bar.Low;  // not a price: an amount in units of 10,000
    char bytes[TKLineBar::WireSize];
    bar.Write(bytes);
    const TKLineBar read = TKLineBar::Read(bytes);
    EXPECT_GT(read.High - read.Low, 0) << "no overflow";
    EXPECT_EQ(read.Amount, bar.Amount);
}

TEST(RecordsTest, AMinuteBeginsWithAnyChangeAfterTheFirstTrade) {
    TQuoteRecord quote;
    quote.Time = 3918622500;
    quote.Last = 100;
    quote.Bid[0].Price = 99;
    std::vector<TMinuteRecord> minutes;
    quote.Volume = 5;
    EXPECT_EQ(WriteMinute(minutes, quote), EMinuteChange::NewMinute);
    quote.Time += 60;
    EXPECT_EQ(WriteMinute(minutes, quote), EMinuteChange::None);
    quote.Bid[0].Price = 98;
    EXPECT_EQ(WriteMinute(minutes, quote), EMinuteChange::NewMinute);
    EXPECT_EQ(minutes.back().Volume, 5u);
}
