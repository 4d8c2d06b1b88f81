#pragma once

#include "intraday/ChartTexts.h"
#include "intraday/minutes/ShownDays.h"
#include "intraday/page/DailySettings.h"

namespace intraday {

/// With what the prices are compared; the numbers stand in settings files.
enum class EBasePrice { Settlement = 0, Open = 1, Close = 2, Custom = 3 };

/// What the intraday page shows, without its window: code, days, compared code, panes and base price. It
/// keeps the chart's lines up to date with history answers and quotes.
class TDailyView {
public:
    TDailyView(datacenter::TMarketServices& services, TDailyChart& chart);

    // Panes.
    void SetGroups(std::vector<TPaneGroup> groups, const QString& name);
    const std::vector<TPaneGroup>& Groups() const { return groups_; }
    const QString& GroupName() const { return groupName_; }
    /// False when it is shown already, or unknown.
    bool SwitchGroup(const QString& name);
    /// Indicators that the lower pane may show now; none while it is fixed.
    QStringList LowerIndicators() const;
    void ShowLowerIndicator(const QString& caption);
    /// Lines and panes over the price pane that this market has.
    bool HasOption(daily::EText name) const { return options_.contains(name); }
    bool IsShown(const QString& name) const;
    /// What the user switches off stays off until he looks at another code.
    void Toggle(const QString& name);

    // Codes and days.
    const datacenter::TQuoteCode& Code() const { return code_; }
    const datacenter::TQuoteCode& ComparedCode() const { return comparedCode_; }
    /// Nothing for a code that the tables don't hold. `day` 0 is the current one; without `ask` the chart
    /// fills from live quotes alone.
    void ShowCode(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0, bool ask = true);
    /// Loads the days anew that the user has chosen; a current day that ended gives way to the next one.
    void ShowAgain(bool ask = true);
    /// One trading day back or forward, no further than the current one.
    void StepDay(int direction);
    foundation::TSec1900 ShownDay() const { return days_.NewestDay(); }
    foundation::TSec1900 CurrentDay() const { return days_.CurrentDay(); }
    bool IsHistory() const { return chart_.ShowDate; }
    bool AddDay();
    bool RemoveDay();
    void StartCompare(const datacenter::TQuoteCode& code);
    void EndCompare();
    bool Compares() const { return !comparedCode_.IsEmpty(); }

    void SetBasePrice(EBasePrice kind, double custom = 0);
    EBasePrice BasePrice() const { return basePrice_; }
    /// Seconds that separate this computer's clock from the market's count as shown time.
    void SetLocalTime(bool on);
    bool LocalTime() const { return localTime_; }

    // Data.
    bool TakeHistory(const datacenter::THisEventParam& answer);
    enum class EChange { Nothing, Minute, NewMinute, NewDay };
    EChange TakeNotice(const datacenter::TDailyHQ& notice);
    /// Quotes came all at once, as after a lost connection.
    EChange TakeQuotes();
    /// True when a minute passed, with or without trades. Nothing is known while the server is away.
    bool FollowClock();
    /// The order book as it is now.
    void ReadLadder();

private:
    bool Has(const QString& name) const;
    void Show(const QString& name, bool shown);
    bool HasGroup(const QString& name) const;
    void UsePanes(const QString& group);
    void PrepareCode(TDailyChart::TCode& shown, const datacenter::TQuoteCode& code) const;
    /// Shows what this market has. Several days, or two codes, leave room for price and volume alone.
    void ApplyMarket();
    void ApplyBasePrice();
    std::optional<double> ReferenceOf(const datacenter::TQuoteCode& code, const TShownDays& days,
                                      std::optional<double> custom) const;
    void UpdateTimeShift();
    void Update(int from, int comparedFrom);
    void UpdateLines(TDailySubGraphic& pane, int from, int comparedFrom) const;
    /// Marks stand at minutes that the chart has, so each new one may bring some.
    void ReadMarkers();

    datacenter::TMarketServices& services_;
    TDailyChart& chart_;
    std::vector<TPaneGroup> groups_;
    QString groupName_;
    QList<daily::EText> options_;
    QSet<QString> hidden_;  // panes and lines, by the user
    QStringList allowedLower_;

    datacenter::TQuoteCode code_, comparedCode_;
    TShownDays days_, comparedDays_;
    TDailyCA comparedMinutes_;  // on their own times
    EBasePrice basePrice_ = EBasePrice::Settlement;
    std::optional<double> customPrice_, comparedCustomPrice_;
    bool localTime_ = true;
};

}  // namespace intraday
