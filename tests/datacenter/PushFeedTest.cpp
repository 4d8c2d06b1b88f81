#include "datacenter/PushFeed.h"

#include "CodesFixture.h"

using namespace datacenter;
using foundation::TSec1900;

namespace {

class PushFeedTest : public TCodesTest {
protected:
    struct TField {
        quint8 Id;
        qint32 Value;
    };
    static QByteArray Group(quint16 index, TSec1900 time, std::initializer_list<TField> fields) {
        TByteWriter group;
        group.U16(index).U32(time).U8(static_cast<quint8>(fields.size()));
        for (const TField& field : fields)
            group.U8(field.Id).I32(field.Value);
        return group.Result();
    }
    bool Push(const QByteArray& groups) { return feed_.Apply(EServerKind::Futures, groups); }

    TQuotePrices prices_{codes_};
    THistoryCache history_;
    std::vector<TDailyHQ> notices_;
    std::function<void()> dialog_;  // called once, during the next notification, like a modal dialog
    TPushFeed feed_{codes_, prices_, history_, [this](const TDailyHQ& notice) {
                        notices_.push_back(notice);
                        if (dialog_) std::exchange(dialog_, nullptr)();
                    }};
    TQuoteRecord& quote_ = *prices_.GetRecordByIndex(0);
};

}  // namespace

TEST_F(PushFeedTest, EveryFieldIsToldInOrderAndUnknownCodesAreSkipped) {
    EXPECT_TRUE(Push(Group(99, TestMorning, {{9, 1}}) + Group(0, TestMorning, {{9, 50540}, {10, 2254}})));
    ASSERT_EQ(notices_.size(), 2u);
    EXPECT_EQ(notices_[0].Code, cu03_);
    EXPECT_EQ(notices_[0].Field, 9);
    EXPECT_EQ(notices_[1].Value, 2254);
    EXPECT_EQ(notices_[1].Minute, 15);
    EXPECT_TRUE(notices_[1].Derived.IsEmpty());
    EXPECT_FALSE(Push(Group(0, TestMorning, {{9, 1}}).chopped(1)));
}

TEST_F(PushFeedTest, ADialogWithinANoticeNeverBringsAnOldPriceBack) {
    dialog_ = [this] {
        dialog_ = [this] { Push(Group(0, TestMorning + 3, {{9, 105}})); };
        Push(Group(0, TestMorning + 2, {{9, 104}}));
    };
    Push(Group(0, TestMorning, {{9, 101}, {11, 7}}) + Group(0, TestMorning + 1, {{9, 102}}) +
         Group(0, TestMorning + 1, {{9, 103}}));
    EXPECT_EQ(quote_.Last, 105);
    std::vector<qint32> told;
    for (const TDailyHQ& notice : notices_)
        told.push_back(notice.Value);
    EXPECT_EQ(told, (std::vector<qint32>{101, 7, 102, 103, 104, 105}));
    Push(Group(0, TestMorning - 3570, {{9, 91}}));  // the market's clock was set back by an hour
    EXPECT_EQ(quote_.Last, 91);
}

TEST_F(PushFeedTest, DealsComeFromTheRiseOfTheVolume) {
    quote_.Time = TestMorning;
    quote_.Volume = 100;
    quote_.OpenInterest = 50;
    Push(Group(0, TestMorning + 1, {{10, 107}, {11, 48}}));
    EXPECT_EQ(quote_.LastVolume, 7);
    EXPECT_EQ(quote_.OpenInterestChange, -2);
    Push(Group(0, TestMorning + 1, {{14, 5}}));
    Push(Group(0, TestMorning + 1, {{10, 103}}));  // lower than the volume of the last snapshot
    EXPECT_EQ(quote_.LastVolume, 7);
    Push(Group(0, TestMorning + 2, {{10, 110}, {36, 2}}));
    EXPECT_EQ(quote_.LastVolume, 2);
    const TSec1900 tomorrow = TestMorning + foundation::SecondsPerDay;
    Push(Group(0, tomorrow, {{10, 114}}));  // a night session continues after midnight
    EXPECT_EQ(quote_.LastVolume, 4);
    Push(Group(0, tomorrow + foundation::SecondsPerDay, {{10, 3}}));
    EXPECT_EQ(quote_.LastVolume, 3);
    Push(Group(0, tomorrow + foundation::SecondsPerDay, {{10, 70000}}));
    EXPECT_EQ(quote_.LastVolume, 65535);
}

TEST_F(PushFeedTest, OnlyTheCurrentDaysHistoryGrows) {
    const TDataID ticks{cu03_, EPeriodKind::Ticks, 0}, minutes{cu03_, EPeriodKind::Minutes, 0};
    const THisRequest today{0, 1, 0}, before{0, 2, 0};
    const TSec1900 day = foundation::Sec1900DayStart(TestMorning);
    history_.Store(ticks, today, -1, {}, day);
    history_.Store(ticks, before, -1, {}, day - foundation::SecondsPerDay);
    history_.Store(minutes, today, -1, {}, day);
    // A trade at the ask price, and one at the bid price a minute later.
    Push(Group(0, TestMorning + 5, {{6, 90}, {9, 102}, {14, 100}, {16, 102}, {10, 3}}));
    Push(Group(0, TestMorning + 9, {{10, 5}}));
    Push(Group(0, TestMorning + 65, {{9, 100}, {10, 9}}));

    EXPECT_EQ(history_.Find(ticks, today)->Ticks.size(), 4u);
    EXPECT_EQ(history_.Find(ticks, today)->Ticks[0].Last, 90);
    EXPECT_TRUE(history_.Find(ticks, before)->Ticks.empty());
    const std::vector<TMinuteRecord>& grown = history_.Find(minutes, today)->Minutes;
    ASSERT_EQ(grown.size(), 3u);
    EXPECT_EQ(grown[1].SignedVolume, 5);
    EXPECT_EQ(grown[2].SignedVolume, -4);
    EXPECT_EQ(grown[2].Time, TestMorning + 60);
}

TEST_F(PushFeedTest, TheCacheKeepsTheLastFourAnswersOfAKind) {
    const TDataID days{cu03_, EPeriodKind::Day, 1}, weeks{cu03_, EPeriodKind::Week, 1};
    for (int count = 1; count <= 5; ++count) {
        THisData data;
        data.Position = count;
        history_.Store(days, {2, -1, count}, -1, data);
    }
    EXPECT_EQ(history_.Find(weeks, {2, -1, 2})->Position, 2);
    // This answer was dropped, so the newest one is found.
    EXPECT_EQ(history_.Find(days, {2, -1, 1})->Position, 5);
    EXPECT_FALSE(history_.Find({cu03_, EPeriodKind::Ticks, 0}, {2, -1, 1}));
}
