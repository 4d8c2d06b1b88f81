#pragma once

#include <QDirIterator>

#include "intraday/chart/ChartPainters.h"
#include "intraday/chart/MouseGesture.h"
#include "intraday/ChartTexts.h"
#include "intraday/page/DailyPanel.h"
#include "intraday/tick/TickPanel.h"
#include "support/LivePages.h"

namespace intraday {

constexpr foundation::TSec1900 Tuesday = datacenter::TestMorning - datacenter::TestMorning % 86400;
constexpr foundation::TSec1900 Monday = Tuesday - 86400;

/// Chart pages with the delivered settings, on a stand-in exchange.
class TChartPageTest : public datacenter::TProgramFolderTest {
protected:
    TChartPageTest() {
        const QString deployed = QStringLiteral(DEPLOY_FOLDER);
        QDirIterator files(deployed, QDir::Files, QDirIterator::Subdirectories);
        while (files.hasNext()) {
            const QString file = files.next();
            WriteFile(file.mid(deployed.size()), platform::ReadWholeFile(file));
        }
    }
    ~TChartPageTest() override { Close(); }

    void Connect(foundation::TSec1900 now) {
        Close();
        live_ = std::make_unique<TLivePages>();
        ASSERT_TRUE(live_->Connect(now));
    }
    TDailyPanel& Open(const char* code) {
        auto page = std::make_unique<TDailyPanel>(live_->Market.Services());
        page->LoadSettings({});
        return Show(std::move(page), code, pages_);
    }
    TTickPanel2& OpenTicks(const char* code) {
        return Show(std::make_unique<TTickPanel2>(live_->Market.Services()), code, ticks_);
    }
    /// Waits until the chart has this number of minutes.
    static bool Fills(TDailyPanel& page, int count) {
        return WaitFor([&] { return page.Graphic().Chart.ValueCount() == count; }, 3000);
    }
    static const TDailyCA& Minutes(TDailyPanel& page) { return page.Graphic().Chart.Main.Minutes; }
    /// The records of a chart that is opened now, for comparison.
    std::vector<TDailyCARecord> Fresh(const char* code, int count) {
        TDailyPanel& page = Open(code);
        EXPECT_TRUE(Fills(page, count)) << Minutes(page).GetRecordCount();
        const auto records = Minutes(page).Records();
        return {records.begin(), records.end()};
    }
    static std::vector<TDailyCARecord> Records(TDailyPanel& page) {
        const auto records = Minutes(page).Records();
        return {records.begin(), records.end()};
    }

    std::unique_ptr<TLivePages> live_;

private:
    /// Deletes the pages, which have to go before the market data.
    void Close() {
        ticks_.clear();
        pages_.clear();
    }
    template <typename TPage>
    TPage& Show(std::unique_ptr<TPage> page, const char* code, std::vector<std::unique_ptr<TPage>>& list) {
        live_->Add(*page);
        page->resize(700, 400);
        page->show();
        page->SetCode(datacenter::ParseCodeKey(QString::fromLatin1(code)));
        EXPECT_TRUE(live_->Subscribe());
        list.push_back(std::move(page));
        return *list.back();
    }

    std::vector<std::unique_ptr<TDailyPanel>> pages_;
    std::vector<std::unique_ptr<TTickPanel2>> ticks_;
};

}  // namespace intraday
