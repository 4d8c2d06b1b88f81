#pragma once

#include "intraday/ChartTexts.h"
#include "intraday/minutes/ShownDays.h"
#include "intraday/page/DailySettings.h"

namespace intraday {

/// The reference price with which prices are compared. The numbers are used in settings files.
enum class EBasePrice { Settlement = 0, Open = 1, Close = 2, Custom = 3 };

/// What the intraday page shows, without its widget: code, days, compared code, panes and reference price.
/// Updates the chart's lines with history and quotes.
class TDailyView {
public:
    TDailyView(datacenter::TMarketServices& services, TDailyChart& chart);

    // Panes.
    void SetGroups(std::vector<TPaneGroup> groups, const QString& name);
    const std::vector<TPaneGroup>& Groups() const { return groups_; }
    const QString& GroupName() const { return groupName_; }
    /// Shows another group of panes; false if it is unknown or already shown.
    bool SwitchGroup(const QString& name);
    /// Indicators that the user can choose for the lower pane; empty if he can't.
    QStringList LowerIndicators() const;
    void ChooseLowerIndicator(const QString& caption);
    /// The user's choice, also while another indicator is shown in its place.
    const QString& ChosenLowerIndicator() const { return chosenLower_; }
    /// Whether the menu offers to show or hide this line or pane. That depends on the market.
    bool HasOption(daily::EText name) const { return options_.contains(name); }
    bool IsShown(const QString& name) const;
    /// Shows or hides a line or pane. What the user hides stays hidden, also for other codes.
    void Toggle(const QString& name);
    const QStringList& Hidden() const { return hidden_; }
    void SetHidden(const QStringList& names);

    // Codes and days.
    const datacenter::TQuoteCode& Code() const { return code_; }
    const datacenter::TQuoteCode& ComparedCode() const { return comparedCode_; }
    /// Does nothing for a code that isn't in the tables. `day` 0 is the current one. Without `ask`, the chart
    /// is filled from live quotes alone.
    void ShowCode(const datacenter::TQuoteCode& code, foundation::TSec1900 day = 0, bool ask = true);
    /// Loads the chosen days again. If the current day has ended, shows the new one instead.
    void ShowAgain(bool ask = true);
    /// Shows the previous or the next trading day, up to the current one.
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
    /// The price with which this minute is compared. For an earlier one of several days, that is the
    /// settlement price before it, unless the user has chosen a price.
    double ReferenceAt(int minute) const;
    EBasePrice BasePrice() const { return basePrice_; }
    /// Shows Beijing time instead of the market's own.
    void SetLocalTime(bool on);
    bool LocalTime() const { return localTime_; }

    // Data.
    bool TakeHistory(const datacenter::THisEventParam& answer);
    enum class EChange { Nothing, Minute, NewMinute, NewDay };
    EChange TakeNotice(const datacenter::TDailyHQ& notice);
    /// To be called when any quote may have changed, as after a lost connection.
    EChange TakeQuotes();
    /// Adds minutes that have passed, also without trades; true if any. Needs the quote server's connection.
    bool FollowClock();
    /// Reads the current order book. There is none for an earlier day.
    void ReadLadder();

private:
    bool Has(const QString& name) const;
    void Show(const QString& name, bool shown);
    bool IsReduced() const { return days_.Count() > 1 || Compares(); }
    void ShowLowerIndicator();
    bool HasGroup(const QString& name) const;
    void UsePanes(const QString& group);
    void PrepareCode(TDailyChart::TCode& shown, const datacenter::TQuoteCode& code) const;
    /// Shows what this market has. With several days or two codes, the averages pane is left out, and the
    /// user can't choose the lower one.
    void ApplyMarket();
    void ApplyBasePrice();
    std::optional<double> ReferenceOf(const datacenter::TQuoteCode& code, const TShownDays& days,
                                      std::optional<double> custom) const;
    void UpdateTimeShift();
    void Update(int from, int comparedFrom);
    void UpdateLines(TDailySubGraphic& pane, int from, int comparedFrom) const;
    /// Reads the code's marks from a file, at each new minute, as only marks at existing ones are shown.
    void ReadMarkers();

    datacenter::TMarketServices& services_;
    TDailyChart& chart_;
    std::vector<TPaneGroup> groups_;
    QString groupName_;
    QList<daily::EText> options_;
    QStringList hidden_;  // panes and lines that the user has hidden
    QStringList allowedLower_;
    QString chosenLower_;

    datacenter::TQuoteCode code_, comparedCode_;
    TShownDays days_, comparedDays_;
    TDailyCA comparedMinutes_;  // before they are aligned to the main code
    EBasePrice basePrice_ = EBasePrice::Settlement;
    std::optional<double> customPrice_, comparedCustomPrice_;
    bool localTime_ = true;
};

}  // namespace intraday
