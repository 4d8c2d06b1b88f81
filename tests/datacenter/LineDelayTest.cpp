#include "datacenter/LineDelay.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <deque>
#include <random>

using namespace datacenter;

namespace {

/// A stall of the line, in milliseconds: nothing arrives between `From` and `To`, then one frame every
/// `Spacing` until `SlowUntil`.
struct TStall {
    qint64 From, To, SlowUntil = 0, Spacing = 0;
};
struct TLine {
    qint64 Delay = 50, Jitter = 0, Later = 0;  // `Later` is added after a minute
    double Clogs = 0;                          // growth of the delay after that minute, in ms per ms
    std::vector<TStall> Stalls = {};
};

/// The results of watching a server for three minutes. It sends four quotes a second, and its clock is an
/// hour ahead.
struct TSeen {
    qint64 Oldest = 0;    // greatest age of a quote that counted as current
    qint64 Blindest = 0;  // longest time without a current quote
    int Heartbeats = 0;
};

TSeen Watch(const TLine& line) {
    TSeen seen;
    std::deque<qint64> questions;  // times at which requests reach the server
    qint64 now = 0, arrivedAt = 0, countedAt = 0;
    TLineDelay delay(15000, [&] {
        ++seen.Heartbeats;
        questions.push_back(now + line.Delay);
    });
    std::mt19937 random(7);
    const auto take = [&](qint64 sentAt, bool isAnswer) {
        const qint64 later = sentAt < 60000 ? 0 : line.Later + qint64(line.Clogs * double(sentAt - 60000));
        qint64 at = std::max(sentAt + line.Delay + later + qint64(line.Jitter ? random() % line.Jitter : 0),
                             arrivedAt);
        for (const TStall& stall : line.Stalls) {
            if (at >= stall.From && at < stall.To) at = stall.To;
            if (at >= stall.To && at < stall.SlowUntil) at = std::max(at, arrivedAt + stall.Spacing);
        }
        now = arrivedAt = at;
        // Frames have their time in whole seconds.
        delay.Take(now, (sentAt + 3600000) / 1000 * 1000, isAnswer);
        if (!delay.IsCurrent()) return;
        seen.Oldest = std::max(seen.Oldest, now - sentAt);
        seen.Blindest = std::max(seen.Blindest, now - countedAt);
        countedAt = now;
    };
    qint64 heartbeatAt = 0;
    for (qint64 sentAt = 0; sentAt < 180000; sentAt += 250) {
        if (now >= heartbeatAt) {
            delay.SendHeartbeat();
            heartbeatAt = now + 5000;
        }
        while (!questions.empty() && questions.front() <= sentAt) {
            questions.pop_front();
            take(sentAt, true);
        }
        take(sentAt, false);
    }
    return seen;
}

}  // namespace

TEST(LineDelayTest, WhatHasPiledUpCountsOnlyOnALineThatIsAlwaysSlow) {
    const struct {
        const char* Name;
        TLine Line;
        qint64 Oldest, Blindest;
    } tests[] = {
        {"good", {}, 100, 400},
        {"stalls", {.Stalls = {{30000, 40000}}}, 3000, 11000},
        {"stalls and brings it slowly", {.Stalls = {{30000, 40000, 90000, 100}}}, 4100, 20000},
        {"stalls again behind a few frames",
         {.Stalls = {{30000, 35000, 36500, 200}, {36500, 50500}}},
         4100,
         25000},
        {"stalls again at once", {.Stalls = {{30000, 39500}, {39600, 46600}}}, 4100, 20000},
        {"is always slow", {.Delay = 5000}, 5100, 6000},
        {"grows slow", {.Later = 7000}, 7100, 25000},
        {"clogs", {.Clogs = 0.5}, 4100, 200000},
        {"trembles", {.Delay = 300, .Jitter = 4700}, 5100, 16000},
    };
    for (const auto& test : tests) {
        const TSeen seen = Watch(test.Line);
        EXPECT_LE(seen.Oldest, test.Oldest) << test.Name;
        EXPECT_LE(seen.Blindest, test.Blindest) << test.Name;
        EXPECT_LE(seen.Heartbeats, 60) << test.Name;
    }
}
