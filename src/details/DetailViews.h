#pragma once

#include "details/BarRows.h"
#include "details/BlockTable.h"
#include "details/DealRows.h"
#include "details/MinuteRows.h"
#include "feeds/BarFeed.h"
#include "feeds/DealFeed.h"

namespace details {

/// One of the tables of the trade-detail page. Only the one in front loads and lives.
class TDetailView : public TBlockTable {
    Q_OBJECT
public:
    TDetailView(datacenter::TMarketServices& services, QWidget* parent);

    /// Loads anew, also when the code is the same.
    void ShowCode(const datacenter::TQuoteCode& code);
    const datacenter::TQuoteCode& Code() const { return code_; }
    virtual void QuotesUpdated();

    virtual void TakeHistory(const datacenter::THisEventParam& answer) = 0;
    virtual void TakeQuote(const datacenter::TDailyHQ& change) = 0;
    /// "铜03 cu03 成交明细", with the day where there is one.
    virtual QString Caption() const = 0;
    /// The caption, and that the connection is lost where it is. Nothing for an unknown code.
    QString Title() const;
    void SetLost(bool lost);

protected:
    virtual void Load() = 0;
    QString CodeCaption(const char* format, const QStringList& more = {}) const;
    /// The caption without a day stands above the table in the classic look.
    void RefreshTitle();

    datacenter::TMarketServices& Services;
    pages::TDealTexts Texts;

private:
    datacenter::TQuoteCode code_;
    bool isLost_ = false;
};

/// Every trade of the day.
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
    /// Columns 0 to 9 with the opened and closed parts, the nature in their place, or neither.
    enum class EForm { Full, Nature, Short };
    void SetForm(EForm form);

    feeds::TDealFeed feed_;
    TDealRows rows_;
    EForm form_ = EForm::Full;
    bool choosesForm_ = true;
};

/// One row a minute.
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

/// One row a bar.
class TDetailKLineData : public TDetailView {
    Q_OBJECT
public:
    TDetailKLineData(datacenter::TMarketServices& services, QWidget* parent);

    /// Counts from the next ShowCode.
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
    int barCount_ = 0;  // that the table knows
    TBarRows rows_;
};

/// Open interest means nothing for stocks and for markets of other kinds.
bool HasOpenInterest(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code);

}  // namespace details
