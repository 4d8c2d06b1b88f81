#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "intraday/ChartTexts.h"
#include "intraday/page/DailyPanel.h"
#include "intraday/page/DateForm.h"
#include "intraday/page/MenuItems.h"

namespace intraday {

void TDailyPanel::FillMenu(QMenu& menu) {
    TDailyChart& chart = chart_.Chart;
    const auto add = [&](daily::EText text, std::function<void()> click, std::optional<bool> checked = {}) {
        AddMenuItem(menu, Text(text), this, std::move(click), checked);
    };
    /// Adds an item that switches a flag of the chart.
    const auto addFlag = [&](daily::EText text, bool TDailyChart::*flag) {
        add(
            text,
            [this, flag] {
                chart_.Chart.*flag = !(chart_.Chart.*flag);
                chart_.RequestRepaint();
            },
            chart.*flag);
    };
    /// Adds an item that shows or hides a line or pane, if this market has it.
    const auto addOption = [&](daily::EText text, daily::EText option) {
        if (!view_.HasOption(option)) return;
        add(
            text,
            [this, option] {
                view_.Toggle(Text(option));
                chart_.Redraw();
            },
            view_.IsShown(Text(option)));
    };

    addFlag(daily::PriceFollow, &TDailyChart::PriceFollow);
    menu.addSeparator();
    QMenu* groups = menu.addMenu(Text(daily::PaneGroups));
    for (const TPaneGroup& group : view_.Groups()) {
        const QString name = group.Name;
        AddMenuItem(
            *groups, name, this,
            [this, name] {
                if (view_.SwitchGroup(name)) chart_.RequestRepaint();
            },
            name == view_.GroupName());
    }
    add(
        daily::LocalTime,
        [this] {
            view_.SetLocalTime(!view_.LocalTime());
            chart_.Redraw();
        },
        view_.LocalTime());
    addFlag(daily::ShowTitle, &TDailyChart::ShowCaption);

    QMenu* prices = menu.addMenu(Text(daily::SetBasePrice));
    for (const auto& [text, kind] : {std::pair(daily::PreviousClose, EBasePrice::Close),
                                     std::pair(daily::PreviousSettlement, EBasePrice::Settlement),
                                     std::pair(daily::OpeningPrice, EBasePrice::Open)}) {
        const EBasePrice chosen = kind;
        AddMenuItem(
            *prices, Text(text), this,
            [this, chosen] {
                view_.SetBasePrice(chosen);
                chart_.Redraw();
            },
            view_.BasePrice() == chosen);
    }
    AddMenuItem(
        *prices, Text(daily::CustomPrice), this, [this] { AskBasePrice(); },
        view_.BasePrice() == EBasePrice::Custom);
    add(
        daily::ShowLadder,
        [this] {
            chart_.Chart.ShowLadder = !chart_.Chart.ShowLadder;
            view_.ReadLadder();
            chart_.RequestRepaint();
        },
        chart.ShowLadder);
    addOption(daily::TendencyPane, daily::TendencyPane);
    addOption(daily::AveragesPane, daily::AveragesPane);

    menu.addSeparator();
    add(
        daily::HistoryDay, [this] { ChooseDay(); }, view_.IsHistory());
    add(daily::Compare, [this] { ChooseCompared(); });
    if (view_.Compares()) add(daily::EndCompare, [this] { EndCompare(); });
    menu.addSeparator();
    addOption(daily::BidLine, daily::BidPrice);
    addOption(daily::AskLine, daily::AskPrice);
    addOption(daily::AveragePrice, daily::AveragePrice);
    addOption(daily::OpenInterest, daily::OpenInterest);
    menu.addSeparator();
    add(daily::Refresh, [this] { ShowAgain(); });
    if (!view_.LowerIndicators().isEmpty()) FillIndicators(*menu.addMenu(Text(daily::ChangeIndicator)));
    add(
        daily::SwitchBackground,
        [this] {
            chart_.Chart.Look.IscommonBackground = !chart_.Chart.Look.IscommonBackground;
            chart_.RequestRepaint();
        },
        chart.Look.IscommonBackground);
    addOption(daily::SmoothLine, daily::SmoothLine);
}

void TDailyPanel::FillIndicators(QMenu& menu) {
    for (const QString& caption : view_.LowerIndicators()) {
        const TDailySubGraphic* pane = chart_.Chart.Find(caption);
        AddMenuItem(
            menu, caption, this,
            [this, caption] {
                view_.ChooseLowerIndicator(caption);
                chart_.Redraw();
            },
            pane && pane->Visible);
    }
}

void TDailyPanel::ChooseDay() {
    if (view_.Code().IsEmpty()) return;
    const auto date = SelectDate(foundation::FromSec1900(view_.CurrentDay()).date(), this);
    if (!date) return;
    const foundation::TSec1900 day = foundation::ToSec1900(QDateTime(*date, QTime(0, 0), Qt::UTC));
    ShowCode(view_.Code(), day >= view_.CurrentDay() ? 0 : day);
}

void TDailyPanel::AskBasePrice() {
    const TDailySubGraphic* price = chart_.Chart.PricePane();
    if (!price) return;
    const int decimals = chart_.Chart.TopCode().PriceDecimals;
    const double unit = foundation::PowerOf10(decimals);
    const double reference = chart_.Chart.TopPane(*chart_.Chart.PricePane()).RefPrice.value_or(0);
    const bool isSpread = chart_.Chart.TopCode().Minutes.IsSpread;
    if (const auto entered = AskPrice(reference / unit, decimals, isSpread, this)) {
        view_.SetBasePrice(EBasePrice::Custom, std::round(*entered * unit));
        chart_.Redraw();
    }
}

void TDailyPanel::ConfirmBasePrice(double price) {
    const int decimals = chart_.Chart.TopCode().PriceDecimals;
    const QString text = Text(daily::BasePriceQuestion) +
                         foundation::FixedText(price / foundation::PowerOf10(decimals), decimals) +
                         Text(daily::BasePriceQuestionEnd);
    const QString title = Text(daily::BasePriceTitle);
    const bool isWanted =
        GetMainForm() ? GetMainForm()->AskYesNo(text, title) : foundation::GetDialogs().AskYesNo(text, title);
    if (!isWanted) return;
    view_.SetBasePrice(EBasePrice::Custom, price);
    ShowCursorValues(chart_.Chart.CompareShown, boardSlot_);
    chart_.Redraw();
}

}  // namespace intraday
