#pragma once

#include <QString>

#include <optional>

namespace kline {

class TChartPanel;

/// The commands of a chart page by the numbers that menus and the file KlineMenu.xml have for them.
enum EChartCommand : int {
    AxisSideCommand = 1,
    InvertCommand = 2,
    CatalogueCommand = 3,
    DrawCommand = 4,
    CompareCommand = 5,
    EndCompareCommand = 6,
    RefreshCommand = 9,
    AdjustCommand = 10,
    OwnCodeCommand = 13,
    LocalTimeCommand = 15,
    RangeCommand = 16,
    CollapseHandleCommand = 17,
    MirrorExtremesCommand = 18,
    SharedScaleCommand = 20,
    SignalBoxByItselfCommand = 23,  // 24 top, 25 bottom
    SignalBoxBottomCommand = 25,
    DeleteListItemCommand = 26,
    WheelForCodeCommand = 27,
    WheelForZoomCommand = 28,
    CandleModeCommand = 29,  // the item's caption names the mode
    StyleCommand = 30,       // the item's caption names the style
    GradientCommand = 31,
    ReplayCommand = 32,
    LastValuesCommand = 34,
    SnapCommand = 35,
    IndicatorListCommand = 36,
    TitleStyleCommand = 37,
    PeriodStripCommand = 39,
    OtherStyleCommand = 40,
    TradeModelsCommand = 41,
    CountdownCommand = 42,
    CalendarCommand = 43,
    DaySplitCommand = 44,
};

/// Numbers without a command do nothing.
void RunCommand(TChartPanel& page, int command, const QString& caption = {});
/// Whether the command's menu item has a check mark; nothing for commands without a state.
std::optional<bool> IsCommandOn(TChartPanel& page, int command, const QString& caption = {});

/// Opens the dialog for the parameters and lines of a pane's indicator, with `line` selected.
void AdjustIndicator(TChartPanel& page, int pane, const QString& line = {});

}  // namespace kline
