#include "datacenter/MarketData.h"

#include <QEventLoop>
#include <QTimer>

#include <algorithm>

#include "datacenter/HistoryRequester.h"
#include "datacenter/SpreadData.h"
#include "MarketFixture.h"
#include "standin/StandInExchange.h"

using namespace datacenter;
using foundation::Sec1900DayStart;
using foundation::TSec1900;

namespace {

const TQuoteCode Cu03{1, QStringLiteral("cu03")};
const TQuoteCode Fruit{82, QStringLiteral("0101")};
const THisRequest NewestTicks{2, -1, 100};

class MarketDataTest : public TProgramFolderTest {
protected:
    MarketDataTest() {
        exchange_.setNow(TestMorning);
        data_.SetTimings(QuickTimings());
        data_.SetListener(&listener_);
    }

    TLoginAnswer Login(const QString& password) {
        std::optional<TLoginAnswer> result;
        const TLoginServer server{{}, QStringLiteral("127.0.0.1"), exchange_.ports().Login};
        data_.Login(server, QStringLiteral("demo"), password,
                    [&](const TLoginAnswer& answer) { result = answer; });
        EXPECT_FALSE(result);
        EXPECT_TRUE(WaitFor([&] { return result.has_value(); }));
        return *result;
    }
    bool IsReady() {
        const std::vector<TSessionStatus> status = data_.GetStatus();
        return !status.empty() &&
               std::all_of(status.begin(), status.end(), [](const TSessionStatus& session) {
                   return session.State == ESessionState::Ready;
               });
    }
    void Connect(const std::vector<TQuoteCode>& codes = {}) {
        ASSERT_TRUE(exchange_.start());
        ASSERT_TRUE(Login(QStringLiteral("demo")).Accepted);
        center_.Subscribe(codes);
        data_.Start();
        ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
        // The answer to the subscription is the last step of a connection's start.
        const int updates = 3 + (codes.empty() ? 0 : 1);
        ASSERT_TRUE(WaitFor([&] { return listener_.QuoteUpdates >= updates; }));
    }
    /// Requests history, waits for the answer and returns what is in the cache then.
    THisData Ask(const TDataID& id, const THisRequest& request, qint32 start = -1) {
        const size_t before = listener_.Answers.size();
        EXPECT_EQ(center_.RequestHisData(this_, id, request, start), ERequestResult::Accepted);
        EXPECT_EQ(listener_.Answers.size(), before);
        EXPECT_TRUE(WaitFor([&] { return listener_.Answers.size() > before; }));
        EXPECT_EQ(listener_.Answers.back().Id, id);
        EXPECT_EQ(listener_.Answers.back().Request, request);
        return center_.GetHisData(id, request);
    }
    const TQuoteRecord& Quote(const TQuoteCode& code) {
        return *data_.Services().Prices.GetQuoteRecord(code);
    }

    standin::StandInExchange exchange_;
    TMarketData data_;
    TRecordingListener listener_;
    TQDataCenter& center_ = data_.Services().Center;
    struct : QObject, IHistoryRequester {
        bool Wants(const TDataID&, const THisRequest&) const override { return true; }
    } requester_;
    QObject* this_ = &requester_;
};

}  // namespace

TEST_F(MarketDataTest, LogsInAndKeepsNoSecret) {
    ASSERT_TRUE(exchange_.start());
    const TLoginAnswer refused = Login(QStringLiteral("wrong"));
    EXPECT_FALSE(refused.Accepted);
    EXPECT_FALSE(refused.Message.isEmpty());

    const TLoginAnswer accepted = Login(QStringLiteral("demo"));
    ASSERT_TRUE(accepted.Accepted);
    EXPECT_EQ(accepted.Ticket.size(), 32);
    EXPECT_EQ(accepted.Rights, QStringList(QStringLiteral("Trade")));
    const QByteArray kept = platform::ReadWholeFile(platform::AppPath(QStringLiteral("LoginServerInfo.xml")));
    EXPECT_TRUE(kept.contains("Server"));
    EXPECT_FALSE(kept.contains(accepted.Ticket.toLatin1()));

    exchange_.stop();
    EXPECT_FALSE(Login(QStringLiteral("demo")).Message.isEmpty());
}

TEST_F(MarketDataTest, ShowsMovingQuotes) {
    SetClock(TestMorning - 500);  // the computer's clock is slow
    std::vector<TSec1900> connected;
    QObject::connect(&data_, &TMarketData::Connected,
                     [&] { connected.push_back(center_.GetCodeMarketTime(Cu03)); });
    Connect({Cu03, Fruit});
    EXPECT_EQ(connected, std::vector{TestMorning});
    EXPECT_EQ(listener_.Reloads, 1);
    EXPECT_EQ(Quote(Cu03).Last, 50540);
    EXPECT_EQ(Quote(Cu03).PrevSettlement, 50487);
    EXPECT_EQ(center_.GetCodeMarketTime(Cu03), TestMorning);

    exchange_.advance(20);
    const TQuoteRecord expected = exchange_.book().Find(Cu03)->Quote(TestMorning + 20);
    ASSERT_TRUE(WaitFor([&] { return Quote(Cu03).Volume == expected.Volume; }));
    EXPECT_EQ(Quote(Cu03).Last, expected.Last);
    EXPECT_EQ(Quote(Cu03).LastVolume, expected.LastVolume);
    EXPECT_EQ(Quote(Cu03).OpenInterestChange, expected.OpenInterestChange);
    const auto& changes = listener_.Changes;
    EXPECT_TRUE(std::any_of(changes.begin(), changes.end(), [](const TDailyHQ& change) {
        return change.Code == Cu03 && change.Field == FieldVolume && change.Hour == 10 && change.Minute == 15;
    }));
}

TEST_F(MarketDataTest, HistoryAgreesWithTheExchangeAndGrows) {
    Connect({Cu03});
    const TDataID ticks{Cu03, EPeriodKind::Ticks, 0}, minutes{Cu03, EPeriodKind::Minutes, 0};
    const THisRequest today{0, static_cast<qint32>(TestMorning), 0};
    Ask(ticks, today);
    Ask(minutes, today);
    const THisData newest = Ask(ticks, NewestTicks);
    EXPECT_EQ(newest.Ticks.size(), 100u);
    EXPECT_EQ(newest.Position, 352);  // a header and 451 trades

    const TSec1900 later = TestMorning + 130;
    exchange_.advance(130);
    const auto& formula = *exchange_.book().Find(Cu03);
    ASSERT_TRUE(WaitFor([&] { return Quote(Cu03).Volume == formula.Quote(later).Volume; }));
    const TSec1900 day = formula.TradingDay(later);
    const auto bytes = [](const auto& records) { return WriteRecords(std::span(records)).toHex(); };
    EXPECT_EQ(bytes(center_.GetHisData(ticks, today).Ticks), bytes(formula.Ticks(day, later)));
    EXPECT_EQ(bytes(center_.GetHisData(minutes, today).Minutes), bytes(formula.Minutes(day, later)));
    EXPECT_EQ(center_.GetHisData(ticks, NewestTicks).Ticks.size(), 113u);

    const TDataID weeks{Cu03, EPeriodKind::Week, 1};
    EXPECT_EQ(Ask(weeks, {2, -1, 120}).Bars.size(), 120u);
    EXPECT_TRUE(center_.GetHisData({Fruit, EPeriodKind::Day, 1}, {2, -1, 120}).Bars.empty());
}

TEST_F(MarketDataTest, PastDaysComeFromDiskTheSecondTime) {
    Connect();
    const TDataID ticks{Cu03, EPeriodKind::Ticks, 0};
    const THisRequest yesterday{0, static_cast<qint32>(TestMorning - foundation::SecondsPerDay), 0};
    const QString file = platform::AppPath(QStringLiteral("DiskCache_His/1/cu03/20240304.acc"));
    ASSERT_TRUE(platform::WriteFileSafely(file, QByteArray(TTickRecord::WireSize, '\0')));  // only a header
    const size_t count = Ask(ticks, yesterday).Ticks.size();
    EXPECT_GT(count, 1000u);

    exchange_.delayAnswers(1000000);
    EXPECT_EQ(Ask(ticks, yesterday).Ticks.size(), count);
    EXPECT_EQ(platform::ReadWholeFile(file).size(), static_cast<qsizetype>(count) * TTickRecord::WireSize);

    // After a reset the server may have other data, so the file is deleted.
    exchange_.resetCode(Cu03);
    ASSERT_TRUE(WaitFor([&] { return !listener_.Resets.empty(); }));
    EXPECT_EQ(listener_.Resets.front(), Cu03);
    EXPECT_TRUE(platform::ReadWholeFile(file).isEmpty());
    EXPECT_TRUE(center_.GetHisData(ticks, yesterday).Ticks.empty());
}

TEST_F(MarketDataTest, TheNewestQuestionGoesFirstAndALostOneLast) {
    Connect();
    const TDataID bars{Cu03, EPeriodKind::Day, 1};
    EXPECT_EQ(center_.RequestHisData(this_, {{1, QStringLiteral("none")}, EPeriodKind::Day, 1}, NewestTicks),
              ERequestResult::Refused);
    const auto ask = [&](std::initializer_list<int> counts) {  // all without a return to the event loop
        for (const int count : counts)
            EXPECT_EQ(center_.RequestHisData(this_, bars, {2, -1, count}), ERequestResult::Accepted);
        QCoreApplication::sendPostedEvents();
    };
    const auto answered = [&](size_t count) {
        EXPECT_TRUE(WaitFor([&] { return listener_.Answers.size() == count; }));
        std::vector<int> counts;
        for (const THisEventParam& answer : std::exchange(listener_.Answers, {}))
            counts.push_back(answer.Request.Count);
        return counts;
    };
    for (const auto& act : {std::initializer_list<int>{1, 2, 3}, {4, 5}, {2}})
        ask(act);
    QObject background;
    center_.RequestHisData(&background, bars, {2, -1, 6});
    EXPECT_EQ(answered(6), (std::vector{1, 2, 4, 5, 3, 6}))
        << "the first was under way, the second wanted again, and nobody looks at the last";

    exchange_.delayAnswers(50);
    ask({1, 2});
    WaitFor([] { return false; }, 20);  // until the first request has been sent
    for (int losses = 0; losses < 3; ++losses) {
        exchange_.dropConnections();
        ASSERT_TRUE(WaitFor([this] { return !IsReady(); }));
        ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    }
    EXPECT_EQ(answered(2), (std::vector{2, 1}));
}

TEST_F(MarketDataTest, NobodyWaitsForWhatTheUserLeft) {
    struct TPage : QObject, IHistoryRequester {
        bool Wants(const TDataID& id, const THisRequest&) const override { return id == Id; }
        TDataID Id;
    } page;
    Connect();
    for (const EPeriodKind kind : {EPeriodKind::Day, EPeriodKind::MinuteBars, EPeriodKind::Ticks}) {
        page.Id = {Cu03, kind, 1};
        center_.RequestHisData(&page, page.Id, {2, -1, 1});
    }
    ASSERT_TRUE(WaitFor([&] { return !listener_.Answers.empty(); }));
    auto gone = std::make_unique<QObject>();
    center_.RequestHisData(this_, page.Id, {2, -1, 2});
    center_.RequestHisData(this_, page.Id, {2, -1, 3});
    center_.RequestHisData(gone.get(), page.Id, {2, -1, 4});
    gone.reset();
    ASSERT_TRUE(WaitFor([&] { return listener_.Answers.size() == 3; }));
    for (const THisEventParam& answer : listener_.Answers)
        EXPECT_EQ(answer.Id, page.Id);
}

TEST_F(MarketDataTest, QuotesAreRefreshedOnRequest) {
    Connect({Cu03});
    EXPECT_TRUE(WaitFor([&] { return center_.IsLive(Cu03); }));
    EXPECT_FALSE(center_.IsLive(Fruit));
    exchange_.advance(600);
    QObject receiver;
    int answers = 0;
    const auto done = [&] { ++answers; };
    center_.RefreshQuotes({Fruit, Cu03}, &receiver, done);
    center_.RefreshQuotes({Fruit}, &receiver, done);
    EXPECT_EQ(answers, 0);
    ASSERT_TRUE(WaitFor([&] { return answers == 2; }));
    EXPECT_EQ(Quote(Fruit).Last, exchange_.book().Find(Fruit)->Quote(TestMorning + 600).Last);

    exchange_.delayAnswers(1000000);
    center_.RefreshQuotes({Fruit}, &receiver, done);
    const int updates = listener_.QuoteUpdates;
    exchange_.stop();
    ASSERT_TRUE(WaitFor([&] { return answers == 3; }));
    EXPECT_TRUE(WaitFor([&] { return listener_.QuoteUpdates > updates; })) << "pages hear that prices stand";
    center_.RefreshQuotes({Fruit}, &receiver, done);
    ASSERT_TRUE(WaitFor([&] { return answers == 4; }));
    EXPECT_FALSE(center_.IsLive(Cu03));
}

// At midnight the server resets every code by itself.
TEST_F(MarketDataTest, AResetLeavesTheOtherCodesLive) {
    const TQuoteCode other{1, QStringLiteral("cu04")}, left{0, QStringLiteral("IF06")};
    Connect({Cu03, other, left});
    const auto areLive = [this](const std::vector<TQuoteCode>& codes) {
        return std::all_of(codes.begin(), codes.end(),
                           [this](const auto& code) { return center_.IsLive(code); });
    };
    ASSERT_TRUE(WaitFor([&] { return areLive({Cu03, other, left}); }));
    center_.Subscribe({Cu03, other});
    EXPECT_FALSE(center_.IsLive(left));
    for (const TQuoteCode& code : {other, left, Cu03}) {
        const int updates = listener_.QuoteUpdates;
        exchange_.resetCode(code);
        ASSERT_TRUE(WaitFor([&] { return !listener_.Resets.empty() && listener_.Resets.back() == code; }));
        ASSERT_TRUE(WaitFor([&] { return listener_.QuoteUpdates > updates; }));
        EXPECT_TRUE(WaitFor([&] { return areLive({Cu03, other}); })) << code;
        EXPECT_FALSE(center_.IsLive(left)) << "nobody hears its changes";
    }
}

TEST_F(MarketDataTest, ComesBackAfterADropWithWholeHistory) {
    Connect({Cu03});
    const TDataID ticks{Cu03, EPeriodKind::Ticks, 0};
    const THisRequest today{0, static_cast<qint32>(TestMorning), 0};
    Ask(ticks, today);

    const standin::TPorts ports = exchange_.ports();
    exchange_.stop();
    ASSERT_TRUE(WaitFor([this] { return data_.GetStatus().front().Retries > 0; }));
    // A request that is made while the server is away is sent when it is back.
    const size_t answers = listener_.Answers.size();
    EXPECT_EQ(center_.RequestHisData(this_, ticks, NewestTicks), ERequestResult::Accepted);
    exchange_.advance(60);
    ASSERT_TRUE(exchange_.start(ports));
    ASSERT_TRUE(WaitFor([&] { return IsReady() && listener_.Answers.size() > answers; }));
    EXPECT_EQ(data_.GetStatus().front().Retries, 0);

    // The cache lacks the trades of that time, so the pages have to load again.
    EXPECT_EQ(listener_.Resets, std::vector<TQuoteCode>{Cu03});
    listener_.Changes.clear();
    exchange_.advance(10);
    EXPECT_TRUE(WaitFor([&] { return !listener_.Changes.empty(); }));
}

// At the start of a day the server resets every code. A terminal that is disconnected then doesn't get these
// resets.
TEST_F(MarketDataTest, ADropWithoutTradesResetsCodesOnlyAfterANewDay) {
    const TSec1900 friday =
        TestMorning - TestMorning % foundation::SecondsPerDay + 3 * foundation::SecondsPerDay;
    exchange_.setNow(friday + 16 * 3600);
    Connect({Cu03});
    const TSec1900 day = foundation::SecondsPerDay;
    for (const auto& [now, isNewDay] :
         std::initializer_list<std::pair<TSec1900, bool>>{{friday + 20 * 3600, false},
                                                          {friday + day + 3600, false},
                                                          {friday + 3 * day + 8 * 3600, true}}) {
        const standin::TPorts ports = exchange_.ports();
        exchange_.stop();
        ASSERT_TRUE(WaitFor([this] { return !IsReady(); }));
        exchange_.setNow(now);
        ASSERT_TRUE(exchange_.start(ports));
        ASSERT_TRUE(WaitFor([&] { return IsReady() && center_.IsLive(Cu03); }));
        EXPECT_EQ(listener_.Resets.size(), size_t(isNewDay)) << now - friday;
    }
}

TEST_F(MarketDataTest, APageMayWaitOrStopEverythingWithinANotice) {
    Connect({Cu03});
    const quint32 later = exchange_.book().Find(Cu03)->Quote(TestMorning + 40).Volume;
    bool flowed = false;
    listener_.OnChange = [&] {  // like a page that opens a modal dialog
        exchange_.advance(30);
        flowed = WaitFor([&] { return Quote(Cu03).Volume == later; });
    };
    exchange_.advance(10);
    ASSERT_TRUE(WaitFor([&] { return flowed; }));

    bool ended = false;
    listener_.OnChange = [&] {  // the program ends while the dialog is open
        QEventLoop dialog;
        QTimer::singleShot(0, &dialog, [&] { data_.Shutdown(); });
        QTimer::singleShot(20, &dialog, &QEventLoop::quit);
        dialog.exec();
        ended = true;
    };
    exchange_.advance(10);
    ASSERT_TRUE(WaitFor([&] { return ended; }));
    EXPECT_TRUE(data_.GetStatus().empty());
    EXPECT_FALSE(data_.IsConnected());
}

TEST_F(MarketDataTest, LateAnswersAreAskedForOnceMore) {
    Connect();
    exchange_.delayAnswers(500);  // longer than the timeout
    EXPECT_EQ(center_.RequestHisData(this_, {Cu03, EPeriodKind::Day, 1}, NewestTicks),
              ERequestResult::Accepted);
    ASSERT_TRUE(WaitFor([&] { return data_.GetStatus().front().State != ESessionState::Ready; }));
    exchange_.delayAnswers(0);
    EXPECT_TRUE(WaitFor([&] { return listener_.Answers.size() == 1; }));
}

TEST_F(MarketDataTest, NewFilesAreLoadedAndTold) {
    Connect({Cu03, Fruit});
    const TQuoteCode added{82, QStringLiteral("X820001")};
    EXPECT_FALSE(data_.Services().Codes.IsValidCode(added));
    const QString file = platform::AppPath(QStringLiteral("SpotTable.dat"));
    const qsizetype size = platform::ReadWholeFile(file).size();
    exchange_.setExtraCodes(82, 3);
    ASSERT_TRUE(WaitFor([&] { return listener_.Reloads == 2; }));
    EXPECT_TRUE(data_.Services().Codes.IsValidCode(added));
    EXPECT_EQ(platform::ReadWholeFile(file).size(), size + 3 * TCodeFileRecord::WireSize);
    EXPECT_TRUE(WaitFor([&] { return Quote(added).Last != 0; }));
}

namespace {

using TInstruments = std::vector<standin::TInstrument>;

standin::TInstrument& FindInstrument(TInstruments& list, const QString& tradingCode) {
    return *std::ranges::find_if(list,
                                 [&](const auto& item) { return item.Record.TradingCode == tradingCode; });
}

/// The two contracts get each other's number.
void SwapNumbers(TInstruments& list) {
    std::swap(FindInstrument(list, QStringLiteral("GP01")).Record.NumericCode,
              FindInstrument(list, QStringLiteral("GP02")).Record.NumericCode);
}

/// The two contracts get each other's index.
void SwapPlaces(TInstruments& list) {
    std::swap(FindInstrument(list, QStringLiteral("GP01")), FindInstrument(list, QStringLiteral("GP02")));
}

/// A contract ends, so that the indexes behind it move.
void EndContract(TInstruments& list) {
    std::erase_if(list, [](const auto& item) { return item.Record.TradingCode == QStringLiteral("GP01"); });
}

void ChangeUnit(TInstruments& list) {
    for (const QString& code : {QStringLiteral("CU03"), QStringLiteral("GP02")}) {
        standin::TInstrument& item = FindInstrument(list, code);
        const bool isFine = item.Record.Decimals > 2;
        item.Record.Decimals = isFine ? 2 : 3;
        item.BasePrice = isFine ? item.BasePrice / 10 : item.BasePrice * 10;
    }
}

}  // namespace

// Automatic trading compares prices that are live and current.
TEST_F(MarketDataTest, WhileCodesChangeNoPriceIsTakenForAnother) {
    const TQuoteCode second{82, QStringLiteral("0102")}, third{82, QStringLiteral("0103")};
    const std::vector<TQuoteCode> codes{Cu03, Fruit, second, third};
    TSessionTimings timings = QuickTimings();
    timings.TableReload = 1000000;  // the files are loaded without this wait
    data_.SetTimings(timings);
    Connect(codes);
    const auto isUsable = [&](const TQuoteCode& code) {
        return center_.IsLive(code) && center_.IsCurrent(code);
    };
    listener_.OnQuotes = [&] {
        for (const TQuoteCode& code : codes) {
            if (!isUsable(code)) continue;
            const standin::TMarketFormula* const formula = exchange_.book().Find(code);
            ASSERT_TRUE(formula) << code;
            EXPECT_EQ(Quote(code).PrevSettlement, formula->Quote(exchange_.now()).PrevSettlement) << code;
            EXPECT_EQ(data_.Services().Codes.GetPriceDecimals(code), formula->Instrument().Record.Decimals);
        }
    };
    const auto areBack = [&] {
        return std::ranges::all_of(codes, [&](const auto& code) {
            return isUsable(code) == (exchange_.book().Find(code) != nullptr);
        });
    };
    ASSERT_TRUE(WaitFor(areBack));
    const std::vector<void (*)(TInstruments&)> trials[]{
        {SwapNumbers}, {ChangeUnit}, {ChangeUnit, SwapNumbers, ChangeUnit}, {SwapNumbers, EndContract}};
    for (const auto& changes : trials) {
        const int reloads = listener_.Reloads;
        exchange_.delayAnswers(changes.size() > 1 ? 20 : 0);
        for (const auto change : changes) {
            exchange_.changeCodes(change);
            exchange_.advance(20);  // pushes with the new indexes and units, before the table is there
            if (changes.size() > 1) WaitFor([] { return false; }, 30);
        }
        EXPECT_TRUE(WaitFor([&] { return listener_.Reloads > reloads && areBack(); }));
    }
}

TEST_F(MarketDataTest, StoredHistoryFollowsTheContractAndItsPriceUnit) {
    const TQuoteCode second{82, QStringLiteral("0102")}, third{82, QStringLiteral("0103")};
    const TSec1900 day = Sec1900DayStart(TestMorning) - foundation::SecondsPerDay;
    const auto load = [&](const TQuoteCode& code, TSec1900 from) {
        return Ask({code, EPeriodKind::Ticks, 0}, {0, static_cast<qint32>(from), 0}).Ticks;
    };
    const auto checkDay = [&](const TQuoteCode& code, TSec1900 from) {
        const auto ticks = load(code, from);
        const auto expected = exchange_.book().Find(code)->Ticks(from, TestMorning);
        ASSERT_EQ(ticks.size(), expected.size()) << code;
        EXPECT_EQ(ticks.back().Last, expected.back().Last) << code;
    };
    const auto check = [&] {
        for (const TQuoteCode& code : {Cu03, Fruit, second, third})
            checkDay(code, day);
    };
    Connect({Fruit});
    check();
    TSec1900 earlier = day;
    for (const auto change : {ChangeUnit, SwapNumbers, SwapPlaces}) {
        listener_.Resets.clear();
        const int reloads = listener_.Reloads;
        earlier -= foundation::SecondsPerDay;
        exchange_.changeCodes(change, false);
        load(second, earlier);  // may be the history of another code, until the terminal knows of the change
        exchange_.changeFiles();
        ASSERT_TRUE(WaitFor([&] { return listener_.Reloads > reloads; }));
        EXPECT_EQ(std::ranges::count(listener_.Resets, second), 1) << "charts load it again";
        EXPECT_EQ(std::ranges::count(listener_.Resets, third), 0);
        checkDay(second, earlier);
        check();
    }
    data_.Shutdown();
    exchange_.changeCodes(SwapNumbers);
    data_.Start();
    ASSERT_TRUE(WaitFor([this] { return IsReady(); }));
    check();
    exchange_.delayAnswers(1000000);
    Ask({third, EPeriodKind::Ticks, 0}, {0, static_cast<qint32>(day), 0});  // still comes from the disk
}

TEST_F(MarketDataTest, PricesStayLiveIfOnlyTheStampsOfFilesChange) {
    Connect({Cu03, Fruit});
    ASSERT_TRUE(WaitFor([&] { return center_.IsLive(Cu03) && center_.IsLive(Fruit); }));
    listener_.OnQuotes = [&] { EXPECT_TRUE(center_.IsLive(Cu03) && center_.IsLive(Fruit)); };
    for (int message = 0; message < 20; ++message)
        exchange_.changeFiles();
    ASSERT_TRUE(WaitFor([&] { return !center_.IsCurrent(Cu03); }));
    ASSERT_TRUE(WaitFor([&] { return center_.IsCurrent(Cu03) && center_.IsCurrent(Fruit); }));
    exchange_.advance(10);
    EXPECT_TRUE(WaitFor([&] { return Quote(Fruit).Time == TestMorning + 10; }));
    EXPECT_EQ(listener_.Reloads, 1) << "pages have nothing to reload";
}

TEST_F(MarketDataTest, AFileThatCannotBeWrittenIsReportedOnce) {
    WriteFile(QStringLiteral("MarInfo.xml/x"), "a folder in the file's place");
    Connect();
    EXPECT_TRUE(data_.Services().Markets.Find(82));
    const QByteArray log = platform::ReadWholeFile(platform::AppPath(QStringLiteral("log.txt")));
    EXPECT_EQ(log.count("MarInfo.xml"), 1) << log.toStdString();
}

TEST_F(MarketDataTest, NewsArePaged) {
    Connect();
    const auto ask = [this](const THisRequest& request) {
        const size_t before = listener_.Answers.size();
        center_.RequestNews(this_, 3, request);
        EXPECT_TRUE(WaitFor([&] { return listener_.Answers.size() > before; }));
        EXPECT_EQ(listener_.Answers.back().Id, TQDataCenter::GetNewsID(3));
        return center_.GetHisData(listener_.Answers.back().Id, request);
    };
    const THisData first = ask({2, -1, 5});
    ASSERT_EQ(first.News.size(), 5u);
    EXPECT_GT(first.Position, 0);
    const THisData second = ask({2, first.Position, 5});
    ASSERT_FALSE(second.News.empty());
    EXPECT_NE(first.News.front().Title, second.News.front().Title);
}

namespace {

/// A book with a single spread of two codes.
class TBook : public ITLDataInterface {
public:
    const TQuoteCode Spread{ArbitrageMarket, QStringLiteral("TLAB")};
    const std::vector<TQuoteCode> Members{Cu03, {1, QStringLiteral("cu04")}};

    void RefreshQuotes(const TQuoteCode&) override {}
    void ComputeAll() override {}
    bool HasPrice(const TQuoteCode&, int) override { return false; }
    std::optional<int> GetDecimals(const TQuoteCode&) override { return std::nullopt; }
    std::vector<TQuoteCode> GetMembers(const TQuoteCode&) override { return Members; }
    std::vector<TQuoteCode> GetSpreadCodes(const TQuoteCode& member) override {
        const bool isMember = std::count(Members.begin(), Members.end(), member) > 0;
        return isMember ? std::vector{Spread} : std::vector<TQuoteCode>();
    }
    std::vector<TDailyHQ> DeriveChanges(const TQuoteCode& spread, const TDailyHQ& change) override {
        TDailyHQ derived = change;
        derived.Code = spread;
        return {derived};
    }
    TQuoteCode GetMainCode(const TQuoteCode&) override { return Members[0]; }
    THisData GetHisData(const TDataID&, const THisRequest& request, qint32) const override {
        THisData answer;
        answer.Position = request.Count;
        return answer;
    }
    void RegisterCodes() override {}
};

}  // namespace

TEST_F(MarketDataTest, SpreadsFollowTheirMembersAndAnswerThemselves) {
    Connect({Cu03});
    TBook book;
    data_.Services().Codes.TLDataIntf = &book;
    data_.Services().Codes.SetArbitrageCodes({{8800, ArbitrageMarket, 0, {}, {}, book.Spread.Code, 0, true}});
    const TDataID id{book.Spread, EPeriodKind::Day, 1};
    EXPECT_EQ(center_.RequestHisData(this_, id, NewestTicks), ERequestResult::Accepted);
    exchange_.advance(10);
    const auto count = [&](const auto& notices, auto codeOf, const TQuoteCode& code) {
        return std::count_if(notices.begin(), notices.end(),
                             [&](const auto& item) { return codeOf(item) == code; });
    };
    const auto ofChange = [](const TDailyHQ& change) { return change.Code; };
    ASSERT_TRUE(WaitFor([&] { return listener_.Answers.size() == 1 && !listener_.Changes.empty(); }));
    data_.Services().Codes.TLDataIntf = nullptr;
    EXPECT_EQ(listener_.Answers[0].Id.Code, book.Spread);
    EXPECT_EQ(center_.GetHisData(id, NewestTicks).Position, NewestTicks.Count);
    EXPECT_EQ(count(listener_.Changes, ofChange, book.Spread), count(listener_.Changes, ofChange, Cu03));
}

TEST_F(MarketDataTest, TimesFollowTheMarketOnAComputerElsewhere) {
    MoveComputer("America/New_York");
    SetClock(TestMorning - 13 * 3600);  // 2024-03-04 21:15 in New York
    Connect({Cu03});
    EXPECT_EQ(center_.GetCodeServerTime(Cu03), TestMorning - 13 * 3600);
    EXPECT_EQ(center_.GetCodeMarketTime(Cu03), TestMorning);
    EXPECT_EQ(foundation::Sec1900ToYmd(center_.GetLastTradeDay(Cu03)), 20240305);

    Ask({Cu03, EPeriodKind::Minutes, 0}, {0, static_cast<qint32>(TestMorning), 0});
    exchange_.advance(10);
    ASSERT_TRUE(WaitFor([&] { return !listener_.Changes.empty(); }));
    EXPECT_EQ(listener_.Changes.front().Hour, 21);
    EXPECT_EQ(Quote(Cu03).Time, TestMorning + 10);
}
