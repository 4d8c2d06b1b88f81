#pragma once

#include <gtest/gtest.h>

#include <QTemporaryDir>

#include "datacenter/MarketData.h"
#include "datacenter/RequestChannel.h"
#include "foundation/Times.h"
#include "platform/Paths.h"
#include "support/WaitFor.h"

namespace datacenter {

constexpr foundation::TSec1900 TestMorning = 3918622500;  // 2024-03-05 10:15:00, a Tuesday

inline std::ostream& operator<<(std::ostream& out, const TQuoteCode& code) {
    return out << code.Market << "|" << code.Code.toStdString();
}

/// Sets up a temporary program folder and a clock that stands still. The computer is in the markets' time
/// zone unless the test calls `MoveComputer`.
class TProgramFolderTest : public testing::Test {
protected:
    TProgramFolderTest() {
        platform::SetAppFolder(folder_.path());
        MoveComputer("Asia/Shanghai");
        SetClock(TestMorning);
    }
    ~TProgramFolderTest() override {
        platform::SetAppFolder({});
        MoveComputer(zoneBefore_);
        foundation::SetPcClock({});
    }
    /// To be followed by `SetClock`.
    static void MoveComputer(const QByteArray& zone) {
        qputenv("TZ", zone);
        tzset();
    }
    static void SetClock(foundation::TSec1900 now) {
        foundation::SetPcClock([now] { return now; });
    }
    void WriteFile(const QString& name, const QByteArray& bytes) {
        ASSERT_TRUE(platform::WriteFileSafely(platform::AppPath(name), bytes));
    }

    const QByteArray zoneBefore_ = qgetenv("TZ");
    QTemporaryDir folder_;
};

/// Records what pages would be told, in order.
class TRecordingListener : public IMarketDataListener {
public:
    void OnRealHQ(const TDailyHQ& change) override {
        Changes.push_back(change);
        if (OnChange) std::exchange(OnChange, nullptr)();
        if (OnQuotes) OnQuotes();
    }
    void OnQuotesUpdated() override {
        ++QuoteUpdates;
        if (OnQuotes) OnQuotes();
    }
    void OnHisData(const THisEventParam& answer) override { Answers.push_back(answer); }
    void CodeReset(const TQuoteCode& code) override { Resets.push_back(code); }
    void CodeTablesReloaded() override { ++Reloads; }

    std::function<void()> OnChange;  // called once, during the next notification
    std::function<void()> OnQuotes;  // called whenever prices have changed
    std::vector<TDailyHQ> Changes;
    std::vector<THisEventParam> Answers;
    std::vector<TQuoteCode> Resets;
    int QuoteUpdates = 0;
    int Reloads = 0;
};

/// Intervals in the same proportions as the real ones, but short enough for a test.
inline TSessionTimings QuickTimings() {
    TSessionTimings timings;
    timings.Heartbeat = 50;
    timings.Silence = 300;
    timings.QuickRetry = 20;
    timings.SlowRetry = 60;
    timings.RequestGap = 5;
    timings.IdleClose = 100;
    timings.TableReload = 30;
    timings.FilesWait = 100;
    return timings;
}

}  // namespace datacenter
