#pragma once

#include <QElapsedTimer>
#include <QObject>

#include "datacenter/BarFolding.h"
#include "datacenter/DataCenter.h"
#include "datacenter/HistoryRequester.h"
#include "datacenter/LiveBars.h"
#include "details/TableRows.h"

namespace details {

/// The bars of one code and period, live, with earlier ones on demand.
class TKLineFeed : public QObject, public datacenter::IHistoryRequester {
    Q_OBJECT
public:
    TKLineFeed(datacenter::TMarketServices& services, QObject* parent);

    const std::vector<datacenter::TKLineBar>& Bars() const { return bars_.Bars(); }
    const datacenter::TDataID& Period() const { return period_; }
    QList<datacenter::TQuoteCode> GetCodes() override { return {period_.Code}; }

    /// `rows`: how many bars fit on the screen.
    void Load(const datacenter::TDataID& period, int rows);
    bool LoadOlder();
    void TakeAnswer(const datacenter::THisEventParam& answer);
    void TakeQuote(const datacenter::TDailyHQ& change);

Q_SIGNALS:
    void Loaded();
    void OlderLoaded(int count);
    void Traded();

private:
    void Ask(qint32 from, qint32 count);

    datacenter::TMarketServices& services_;
    datacenter::TDataID period_;
    std::vector<datacenter::TKLineBar> base_;  // as the server has them
    datacenter::TFoldedBars bars_;
    datacenter::TLiveBars live_;
    datacenter::TQuoteRecord quoteAsked_;  // as it was when the bars were asked for
    datacenter::THisRequest asked_;
    qint32 older_ = 0;  // bars that the server has before the first one here
    int page_ = 0;
    bool isLoaded_ = false;
    bool isWaiting_ = false;
    QElapsedTimer waitingSince_;
};

/// Its bars as the rows of a table. Fields as quotes have them; 995 is the close.
class TBarRows : public ITableRows {
public:
    TBarRows(datacenter::TMarketServices& services, const std::vector<datacenter::TKLineBar>& bars,
             const datacenter::TDataID& period, const pages::TDealTexts& texts)
        : services_(services), bars_(bars), period_(period), texts_(texts) {}

    int Count() const override { return static_cast<int>(bars_.size()); }
    pages::TDealText Cell(int row, int field) const override;
    std::optional<double> Value(int row, int field) const override;
    int Group(int row) const override;

private:
    const datacenter::TKLineBar& At(int row) const { return bars_[static_cast<size_t>(row)]; }
    QString TimeText(foundation::TSec1900 time) const;
    QString AmountText(qint32 amount) const;
    /// Rise or drop of the bar; one that closed where it opened goes by the bar before.
    int Color(int row) const;

    datacenter::TMarketServices& services_;
    const std::vector<datacenter::TKLineBar>& bars_;
    const datacenter::TDataID& period_;
    const pages::TDealTexts& texts_;
};

/// "5分钟线", "日线"; empty for a kind that has no bars.
QString PeriodCaption(datacenter::EPeriodKind kind, int multiplier);

}  // namespace details
