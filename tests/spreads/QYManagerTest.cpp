#include "SpreadFixture.h"

#include "datacenter/LiveBars.h"
#include "datacenter/LiveRecords.h"

using namespace spreads;
using datacenter::TDailyHQ;

namespace {

class QYManagerTest : public TSpreadTest {};

const QString Name = QStringLiteral("价差");

TDailyHQ Change(const TQuoteCode& code, int field, qint32 value, int hour = 10, int minute = 15) {
    TDailyHQ change;
    change.Code = code;
    change.Field = quint8(field);
    change.Value = value;
    change.Hour = quint8(hour);
    change.Minute = quint8(minute);
    return change;
}

}  // namespace

TEST(SpreadFormulaTest, OneExpressionOverTheMembers) {
    const struct {
        const char* Text;
        const char* Expected;  // "error": doesn't compile; "none": no price
    } cases[] = {
        {"A6-b6", "2"},       {"A6 - A6", "0"},      {"A6/(A6-A6)", "none"}, {"A10+A6", "none"},
        {"Abs(b6-a6)", "2"},  {"Sqrt(-A6)", "none"}, {"A6*1E6", "5000000"},  {"A6-B1 0", "error"},
        {"A20", "error"},     {"C6", "error"},       {"A6;A6", "error"},     {"x:=A6", "error"},
        {"", "error"},        {"A6+", "error"},      {"A6 // c", "5"},       {"ExpressionResult+1", "error"},
        {"A6)+(B6", "error"},
    };
    const auto valueOf = [](const TSpreadFormula::TVariable& variable) -> std::optional<double> {
        if (variable.Field != datacenter::FieldLast) return {};
        return variable.Letter == u'A' ? 5 : 3;
    };
    for (const auto& [text, expected] : cases) {
        QString error;
        const auto formula = TSpreadFormula::Compile(QString::fromLatin1(text), QStringLiteral("AB"), &error);
        QString result = QStringLiteral("error");
        if (formula) {
            const std::optional<double> value = formula->Evaluate(valueOf);
            result = value ? QString::number(*value, 'g', 12) : QStringLiteral("none");
        }
        EXPECT_EQ(result, QString::fromLatin1(expected)) << text;
        EXPECT_EQ(error.isEmpty(), formula != nullptr) << text;
    }
    QString error;
    TSpreadFormula::Compile(QStringLiteral("(A6-B6"), QStringLiteral("AB"), &error);
    EXPECT_EQ(error, QStringLiteral("缺少 ')'")) << "and nothing that the user never typed";
}

TEST_F(QYManagerTest, ASpreadMayCostNothingOrLess) {
    Store(Item(Name, {{9, QStringLiteral("A6-B6")},
                      {6, QStringLiteral("A3-B3")},
                      {7, QStringLiteral("C6")},
                      {14, QStringLiteral("A9-B9")},
                      {16, QStringLiteral("A6/(B6-B6)")},
                      {13, QStringLiteral("A6*1E9")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    const struct {
        qint32 A, B, SettlementA, SettlementB;  // with one and two decimals
        const char *Last, *Change, *Percent;
    } cases[] = {
        {100, 1000, 110, 1000, "0.00", "▼1.00", "▼100.00%"},
        {100, 1001, 100, 1001, "-0.01", "→", "--"},
        {100, 1100, 100, 1000, "-1.00", "▼1.00", "--"},
        {100, 900, 100, 1100, "1.00", "▲2.00", "--"},
        {0, 900, 100, 1100, "--", "--", "--"},
    };
    for (const auto& item : cases) {
        Quote(A, item.A, item.SettlementA);
        Quote(B, item.B, item.SettlementB);
        book_->ComputeAll();
        EXPECT_EQ(Text(spread, 9), QString::fromUtf8(item.Last));
        EXPECT_EQ(Text(spread, 37), QString::fromUtf8(item.Change)) << item.Last;
        EXPECT_EQ(Text(spread, 38), QString::fromUtf8(item.Percent)) << item.Last;
        // The formulas have an unknown contract, a missing bid, a division by 0, a result that is too large,
        // and no text.
        for (const int field : {7, 14, 16, 13, 8})
            EXPECT_EQ(Text(spread, field), QStringLiteral("--")) << field;
    }
    EXPECT_EQ(Record(spread).Time, datacenter::TestMorning);
}

TEST_F(QYManagerTest, ChangesOfMembersBecomeChangesOfSpreads) {
    Store(Item(Name,
               {{9, QStringLiteral("A6-B6")}, {14, QStringLiteral("A9+1")}, {10, QStringLiteral("A10")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    Quote(A, 110);
    Quote(B, 1000);
    ASSERT_EQ(book_->GetSpreadCodes(A), std::vector{spread});
    std::vector<TDailyHQ> changes = book_->DeriveChanges(spread, Change(A, datacenter::FieldLast, 110));
    ASSERT_EQ(changes.size(), 2u);
    EXPECT_EQ(changes[0].Field, 94);  // the contract's own price, with its own decimals
    EXPECT_EQ(changes[0].Value, 110);
    EXPECT_EQ(changes[1].Field, 9);
    EXPECT_EQ(changes[1].Value, 100);
    EXPECT_EQ(changes[1].Code, spread);
    EXPECT_EQ(Text(spread, 9), QStringLiteral("1.00"));
    // A change of A1 must not affect a formula with A10.
    EXPECT_TRUE(book_->DeriveChanges(spread, Change(A, datacenter::FieldPrevClose, 1)).empty());
    EXPECT_TRUE(book_->DeriveChanges(spread, Change(A, datacenter::FieldLast, 1, 12, 0)).empty())
        << "a break";
    EXPECT_FALSE(book_->DeriveChanges(spread, Change(A, datacenter::FieldLast, 1, 15, 0)).empty())
        << "the last minute";
}

TEST_F(QYManagerTest, SessionsRunOverMidnightInTheirMarketsZone) {
    TTLItem item = Item(Name, {{9, QStringLiteral("A6")}});
    item.Members = {{u'A', Night}};
    item.MainCode = Night;
    Store(item);
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    Quote(Night, 5);
    const struct {
        int Hour, Minute;
        bool IsOpen;
    } cases[] = {
        {21, 59, false}, {22, 0, true}, {0, 30, true}, {3, 0, true}, {3, 1, false}};  // in local time
    for (const auto& [hour, minute, isOpen] : cases)
        EXPECT_EQ(
            !book_->DeriveChanges(spread, Change(Night, datacenter::FieldLast, 5, hour, minute)).empty(),
            isOpen)
            << hour << ":" << minute;
    // Charts use the sessions of the spread's main contract.
    EXPECT_EQ(datacenter::TSessionAxis(Services().Codes, spread).Sessions().size(), 2u);
}

TEST_F(QYManagerTest, WithoutItsMainContractASpreadKeepsTheTimeOfItsMarket) {
    TTLItem item = Item(Name, {{9, QStringLiteral("A6")}});
    item.MainCode = {1, QStringLiteral("gone")};
    Store(item);
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    const auto time = [this](const TQuoteCode& code) {
        return Services().Codes.ToLocalTime(code, datacenter::TestMorning);
    };
    EXPECT_EQ(time(spread), time(A));
}

TEST_F(QYManagerTest, CodesFollowTheFile) {
    Store(Item(Name, {{9, QStringLiteral("A6")}}));
    // Two names may give the same code. The second spread would then show the price of the first.
    QString twin;
    for (int i = 0; twin.isEmpty(); ++i)
        if (SpreadCode(QString::number(i)) == SpreadCode(Name)) twin = QString::number(i);
    Store(Item(twin, {{9, QStringLiteral("B6")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    EXPECT_TRUE(book_->GetInstrumentCode(twin).IsEmpty());
    EXPECT_EQ(Services().Codes.GetMarketCodeCount(88), 2);
    EXPECT_EQ(Services().Codes.GetCodeName(spread), Name);

    Quote(A, 50);
    EXPECT_EQ(Text(spread, 9), QStringLiteral("5.00"));
    QString error;
    ASSERT_TRUE(RemoveSpread(LoadSpreadFile().Items[0], &error));
    book_->LoadInstruments();
    EXPECT_EQ(listener_.Reloads, 1);  // the main window then registers the codes
    book_->RegisterCodes();
    EXPECT_EQ(Services().Codes.GetCodeName(spread), twin);
    EXPECT_EQ(Text(spread, 9), QStringLiteral("--"));
}

TEST_F(QYManagerTest, ALineBeginsWithPricesOfOneTime) {
    Store(Item(Name, {{9, QStringLiteral("A6-B6")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    const auto countDays = [&] {
        book_->ComputeAll();
        return book_->GetHisData({spread, datacenter::EPeriodKind::Day, 1}, {0, 0, 100}, -1).Bars.size();
    };
    Quote(A, 100);
    Quote(B, 900);
    Record(B).Time -= foundation::SecondsPerDay;
    EXPECT_EQ(countDays(), 0u);
    EXPECT_EQ(Text(spread, 9), QStringLiteral("1.00"));
    Quote(B, 900);
    EXPECT_EQ(countDays(), 1u);
}

TEST_F(QYManagerTest, AfterABreakTheOldPriceOfOneMemberSaysNothing) {
    Store(Item(Name, {{9, QStringLiteral("A6-B6")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    const foundation::TSec1900 afternoon =
        foundation::Sec1900DayStart(datacenter::TestMorning) + 13 * 3600 + 30 * 60;
    Quote(A, 100);
    Quote(B, 1000);
    book_->ComputeAll();
    const auto trade = [&](const TQuoteCode& code, qint32 last, int second) {
        Quote(code, last);
        Record(code).Time = afternoon + foundation::TSec1900(second);
        book_->DeriveChanges(spread, Change(code, datacenter::FieldLast, last, 13, 30 + second / 60));
        book_->ComputeAll();
        return Text(spread, 9);
    };
    EXPECT_EQ(trade(A, 120, 5), QStringLiteral("0.00"));
    EXPECT_EQ(trade(B, 1210, 9), QStringLiteral("-0.10"));
    Quote(B, 1000);  // not traded since the morning
    EXPECT_EQ(trade(A, 120, 70), QStringLiteral("2.00")) << "who seldom trades doesn't hold it up for long";
}

TEST_F(QYManagerTest, BarsGrowThroughZero) {
    Store(Item(Name, {{9, QStringLiteral("A6-B6")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    datacenter::TLiveBars live(Services().Codes);
    std::vector<datacenter::TKLineBar> bars;
    live.Start({spread, datacenter::EPeriodKind::Day, 1}, bars, 0, {});
    Quote(B, 1000);
    for (const qint32 last : {101, 100, 99, 0}) {  // with 0, A has no price
        Quote(A, last);
        book_->ComputeAll();
        live.Take(bars, Record(spread));
    }
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(bars[0].Open, 10);
    EXPECT_EQ(bars[0].High, 10);
    EXPECT_EQ(bars[0].Low, -10);
    EXPECT_EQ(bars[0].Close, -10);
}

TEST_F(QYManagerTest, OfALongTimeTheNewestIsKept) {
    TSpreadHistory history(Services().Codes);
    history.SetCode(A);
    history.SetLimit(100);
    datacenter::TQuoteRecord quote;
    quote.Time = datacenter::TestMorning;
    for (int i = 0; i < 5000; ++i, quote.Time += 30) {
        quote.Last = 100 + i % 7;
        ++quote.Volume;
        history.Take(quote, true);
    }
    const auto sizeOf = [&](datacenter::EPeriodKind kind) {
        const qint32 day = qint32(quote.Time - quote.Time % foundation::SecondsPerDay);
        const datacenter::THisData data = history.Answer({A, kind, 1}, {0, day, 2000}, -1);
        EXPECT_EQ(data.Ticks.empty() ? quote.Volume : data.Ticks.back().Volume, quote.Volume);
        return data.Ticks.size() + data.Bars.size();
    };
    for (const auto kind : {datacenter::EPeriodKind::Ticks, datacenter::EPeriodKind::MinuteBars}) {
        EXPECT_GT(sizeOf(kind), 50u);
        EXPECT_LE(sizeOf(kind), 100u);
    }
}

TEST_F(QYManagerTest, TheFirstMinuteHoldsOnlyWhatIsTradedInIt) {
    datacenter::TQuoteRecord quote;
    quote.Time = datacenter::TestMorning;
    quote.Volume = 5000;
    datacenter::TLiveBars live(Services().Codes);
    std::vector<datacenter::TKLineBar> bars;
    Store(Item(Name, {{9, QStringLiteral("A6-A6")}}));
    const TQuoteCode spread = OpenBook().GetInstrumentCode(Name);
    Quote(A, 100);
    book_->ComputeAll();
    live.Start({spread, datacenter::EPeriodKind::MinuteBars, 1}, bars, quote.Volume, quote);
    live.Take(bars, quote);
    quote.Volume = 5003;
    live.Take(bars, quote);
    ASSERT_EQ(bars.size(), 1u);
    EXPECT_EQ(bars[0].Volume, 3u);

    std::vector<datacenter::TMinuteRecord> minutes;
    quote.Volume = 0;
    EXPECT_EQ(datacenter::WriteMinute(minutes, quote), datacenter::EMinuteChange::NewMinute) << "at price 0";
}
