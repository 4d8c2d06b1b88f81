#pragma once

#include "details/BarRows.h"
#include "details/BlockTable.h"
#include "details/DealRows.h"
#include "details/MinuteRows.h"
#include "feeds/BarFeed.h"
#include "feeds/DealFeed.h"

namespace details {

/// Base of the tables of the trade-detail page. Only the visible one loads data.
class TDetailView : public TBlockTable {
    Q_OBJECT
public:
    TDetailView(datacenter::TMarketServices& services, QWidget* parent);

    /// Loads the code, also if it is the same as before.
    void ShowCode(const datacenter::TQuoteCode& code);
    const datacenter::TQuoteCode& Code() const { return code_; }
    virtual void QuotesUpdated();

    virtual void TakeHistory(const datacenter::THisEventParam& answer) = 0;
    virtual void TakeQuote(const datacenter::TDailyHQ& change) = 0;
    /// Such as "铜03 cu03 成交明细", with the day if there is one.
    virtual QString Caption() const = 0;
    /// The caption, with a note if the connection is lost; empty for an unknown code.
    QString Title() const;
    void SetLost(bool lost);

protected:
    virtual void Load() = 0;
    QString CodeCaption(const char* format, const QStringList& more = {}) const;
    /// Updates the title above the table.
    void RefreshTitle();

    datacenter::TMarketServices& Services;
    pages::TDealTexts Texts;

private:
    datacenter::TQuoteCode code_;
    bool isLost_ = false;
};

/// The table of the day's trades.
class TDetailAcceptListGraph1 : public TDetailView {
    Q_OBJECT
public:
    TDetailAcceptListGraph1(datacenter::TMarketServices& services, QWidget* parent);

    void TakeHistory(const datacenter::THisEventParam& answer) override { feed_.TakeHistory(answer); }
    void TakeQuote(const datacenter::TDailyHQ& change) override { feed_.TakeQuote(change); }
    void QuotesUpdated() override;
    QString Caption() const override;
    const feeds::TDealFeed& Feed() const { return feed_; }

protected:
    void Load() override;

private:
    /// Columns with the opened and closed parts of a trade, with its nature instead, or with neither.
    enum class EForm { Full, Nature, Short };
    void SetForm(EForm form);

    feeds::TDealFeed feed_;
    TDealRows rows_;
    foundation::TSec1900 day_ = 0;  // of the trades shown: the old ones stay while a new day is loaded
    EForm form_ = EForm::Full;
    bool choosesForm_ = true;
};

/// The table of the day's minutes.
class TDetailDailyData : public TDetailView {
    Q_OBJECT
public:
    TDetailDailyData(datacenter::TMarketServices& services, QWidget* parent);

    void TakeHistory(const datacenter::THisEventParam& answer) override { feed_.TakeHistory(answer); }
    void TakeQuote(const datacenter::TDailyHQ& change) override { feed_.TakeQuote(change); }
    void QuotesUpdated() override;
    QString Caption() const override;

protected:
    void Load() override;

private:
    feeds::TDayFeed feed_;
    TMinuteRows rows_;
};

/// The table of bars.
class TDetailKLineData : public TDetailView {
    Q_OBJECT
public:
    TDetailKLineData(datacenter::TMarketServices& services, QWidget* parent);

    /// Takes effect at the next `ShowCode`.
    void SetPeriod(datacenter::EPeriodKind kind, int multiplier);
    void TakeHistory(const datacenter::THisEventParam& answer) override { feed_.TakeHistory(answer); }
    void TakeQuote(const datacenter::TDailyHQ& change) override { feed_.TakeQuote(change); }
    void QuotesUpdated() override;
    QString Caption() const override;
    const feeds::TBarFeed& Feed() const { return feed_; }

protected:
    void Load() override;

private:
    int LoadedRows() const;

    datacenter::EPeriodKind kind_ = datacenter::EPeriodKind::Day;
    int multiplier_ = 1;
    feeds::TBarFeed feed_;
    int barCount_ = 0;  // number of bars when the table was last updated
    TBarRows rows_;
};

}  // namespace details
