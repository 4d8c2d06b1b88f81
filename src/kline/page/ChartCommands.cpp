#include "kline/page/ChartCommands.h"

#include <QToolTip>

#include <algorithm>

#include "editors/IndicatorCatalogue.h"
#include "editors/IndicatorSettings.h"
#include "editors/TradeModelManager.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "kline/page/ChartPanel.h"
#include "kline/page/ChartSettings.h"
#include "kline/tools/DrawLinePalette.h"
#include "pages/CodePicker.h"

namespace kline {

using foundation::K;

namespace {

/// Shows the colours of the alternative style, or the usual ones again. The gradient stays if the user has
/// switched it on.
void ChangeColours(TChartPanel& page) {
    TChartLook& look = page.Chart().Look;
    const bool hadGradient = look.NewStyleBG;
    page.UpdateStyle();
    if (page.State().OtherStyle)
        page.State().HadGradient = hadGradient;
    else
        look.NewStyleBG = hadGradient || page.State().HadGradient;
}

/// Commands that switch something on and off.
struct TSwitch {
    int Command;
    bool& (*Field)(TChartPanel&);
    void (*After)(TChartPanel&) = nullptr;
};
constexpr TSwitch Switches[] = {
    {LocalTimeCommand, [](TChartPanel& page) -> bool& { return page.State().ShowLocalTime; },
     [](TChartPanel& page) { page.UpdateTimes(); }},
    {RangeCommand, [](TChartPanel& page) -> bool& { return page.Chart().RangeOption; }},
    {CollapseHandleCommand,
     [](TChartPanel& page) -> bool& { return page.Chart().Strips.ShowCollapseHandle; }},
    {MirrorExtremesCommand, [](TChartPanel& page) -> bool& { return page.Chart().Look.MirrorExtremes; }},
    {SharedScaleCommand, [](TChartPanel& page) -> bool& { return page.State().SameOverlayScale; },
     [](TChartPanel& page) { page.Model().SetSharedScale(page.State().SameOverlayScale); }},
    {GradientCommand, [](TChartPanel& page) -> bool& { return page.Chart().Look.NewStyleBG; }},
    {LastValuesCommand, [](TChartPanel& page) -> bool& { return page.Chart().Look.ShowLastValueMarks; }},
    {SnapCommand, [](TChartPanel& page) -> bool& { return page.Chart().Look.SnapCrosshair; }},
    {IndicatorListCommand, [](TChartPanel& page) -> bool& { return page.Chart().Strips.ShowIndicatorList; },
     [](TChartPanel& page) { FitTopMargin(page.Chart()); }},
    {PeriodStripCommand, [](TChartPanel& page) -> bool& { return page.Chart().Strips.ShowPeriodStrip; },
     [](TChartPanel& page) { page.UpdatePeriodStrip(); }},
    {OtherStyleCommand, [](TChartPanel& page) -> bool& { return page.State().OtherStyle; },
     [](TChartPanel& page) { ChangeColours(page); }},
    {CountdownCommand, [](TChartPanel& page) -> bool& { return page.State().Countdown; },
     [](TChartPanel& page) { page.UpdateCountdown(); }},
    {DaySplitCommand, [](TChartPanel& page) -> bool& { return page.Chart().Look.DaySplit; }},
};

const TSwitch* FindSwitch(int command) {
    const auto found = std::ranges::find(Switches, command, &TSwitch::Command);
    return found == std::end(Switches) ? nullptr : found;
}

void ChangeAxisSide(TChartPanel& page) {
    if (!page.Model().Compares()) page.Model().SetAxisSide(page.Model().AxisSide() == 1 ? 0 : 1);
    page.AxisSideChanged();
}

void InvertPane(TChartPanel& page) {
    TSubGraphic* pane = page.Chart().Pane(page.Chart().ActivePaneIndex);
    if (!pane) return;
    pane->Inverted = !pane->Inverted;
    if (pane->OverlayPane) pane->OverlayPane->Inverted = pane->Inverted;
}

/// Lets all charts show the changed indicator.
void TellChange(TChartPanel& page, const QString& before, const QString& now) {
    if (pages::IMainFormV3* mainForm = page.GetMainForm())
        mainForm->Broadcast(pages::NC_INDICATOR_RENAMED, &before, &now);
    else
        pages::NC_INDICATOR_RENAMED.Send(page, &page, &before, &now);
}

void OpenCatalogue(TChartPanel& page) {
    editors::TFrmSelZB catalogue(foundation::KLineIndicators(), page.Services(), &page);
    QObject::connect(&catalogue, &editors::TFrmSelZB::IndicatorChanged, &page,
                     [&page](const QString& before, const QString& now) { TellChange(page, before, now); });
    if (const TSubGraphic* pane = page.Chart().Pane(page.Chart().ActivePaneIndex))
        catalogue.SelectIndicator(pane->IndicatorName);
    catalogue.exec();
    page.Model().ReloadIndicators();
}

void Draw(TChartPanel& page) {
    const QWidget& palette = ShowDrawLinePalette(page.Canvas());
    if (std::exchange(page.Chart().Common->FirstDraw, false))
        page.ShowHint(page.mapFromGlobal(palette.geometry().bottomLeft()), K("str239"));
}

void Compare(TChartPanel& page) {
    const datacenter::TQuoteCode code = pages::SelectQuoteCode(page.Services(), &page);
    if (code.IsEmpty()) return;
    if (code == page.Model().Id().Code)
        return foundation::GetDialogs().ShowMessage(
            QStringLiteral("图上已经是这个品种，请选择另一个来叠加。"));
    page.Model().StartCompare(code);
}

void EndCompare(TChartPanel& page) {
    page.Model().StopCompare();  // also restores the side of the value axis
}

void Refresh(TChartPanel& page) {
    page.StoreView();
    page.Load(true);
}

void ChooseOwnCode(TChartPanel& page) {
    const datacenter::TQuoteCode code = pages::SelectQuoteCode(page.Services(), &page);
    if (code.IsEmpty()) return;
    page.SetUseSelfCode(true);  // else the desktop's code would come back when the page changes
    page.SetCode(code);
}

void DeleteListItem(TChartPanel& page) {
    TChartStrips& strips = page.Chart().Strips;
    const QString more = QStringLiteral("+");
    if (strips.IndicatorListItem >= 0 && strips.IndicatorListItem < strips.IndicatorListItems.size())
        strips.IndicatorListItems.removeAt(strips.IndicatorListItem);
    if (!strips.IndicatorListItems.contains(more)) strips.IndicatorListItems.append(more);
    strips.IndicatorListItem = -1;
}

void NextTitleStyle(TChartPanel& page) {
    int& style = page.Chart().Strips.TitleStyle;
    style = style > 0 ? style - 1 : 1 - style;
}

struct TAction {
    int Command;
    void (*Run)(TChartPanel&);
};
constexpr TAction Actions[] = {
    {AxisSideCommand, ChangeAxisSide},
    {InvertCommand, InvertPane},
    {CatalogueCommand, OpenCatalogue},
    {DrawCommand, Draw},
    {CompareCommand, Compare},
    {EndCompareCommand, EndCompare},
    {RefreshCommand, Refresh},
    {AdjustCommand, [](TChartPanel& page) { AdjustIndicator(page, page.Chart().ActivePaneIndex); }},
    {OwnCodeCommand, ChooseOwnCode},
    {DeleteListItemCommand, DeleteListItem},
    {WheelForCodeCommand, [](TChartPanel& page) { page.SetWheelForCode(true); }},
    {WheelForZoomCommand, [](TChartPanel& page) { page.SetWheelForCode(false); }},
    {ReplayCommand,
     [](TChartPanel& page) {
         if (!page.Replay().CanOpen()) return foundation::GetDialogs().ShowMessage(K("str178"));
         if (page.Practice().AskToLeave()) page.Replay().Open();
     }},
    {TitleStyleCommand, NextTitleStyle},
    {TradeModelsCommand, [](TChartPanel& page) { editors::ShowTradeModels(page.Services()); }},
    {CalendarCommand, [](TChartPanel& page) { page.ShowCalendar(); }},
};

}  // namespace

void AdjustIndicator(TChartPanel& page, int index, const QString& line) {
    const TSubGraphic* pane = page.Chart().Pane(index);
    if (!pane || pane->SignalPane) return;
    const QString name = pane->IndicatorName;
    if (foundation::KLineIndicators().FindByName(name).isNull()) return;
    editors::TFrmNewParseSet dialog(foundation::KLineIndicators(), name, &page);
    if (!line.isEmpty()) dialog.SelectLine(line);
    QObject::connect(&dialog, &editors::TFrmNewParseSet::Applied, &page,
                     [&page, name] { TellChange(page, name, name); });
    dialog.exec();
}

void RunCommand(TChartPanel& page, int command, const QString& caption) {
    if (const TSwitch* found = FindSwitch(command)) {
        bool& field = found->Field(page);
        field = !field;
        if (found->After) found->After(page);
    } else if (command >= SignalBoxByItselfCommand && command <= SignalBoxBottomCommand) {
        page.Chart().Strips.SignalBoxPlace = command - SignalBoxByItselfCommand + 1;
    } else if (command == CandleModeCommand) {
        const qsizetype mode = foundation::KList("str159").indexOf(caption);
        if (mode >= 0) page.Chart().Common->KMode = int(mode);
    } else if (command == StyleCommand) {
        page.ChooseStyle(caption);
    } else if (const auto action = std::ranges::find(Actions, command, &TAction::Command);
               action != std::end(Actions)) {
        action->Run(page);
    } else {
        return;
    }
    page.Redraw();
}

std::optional<bool> IsCommandOn(TChartPanel& page, int command, const QString& caption) {
    if (const TSwitch* found = FindSwitch(command)) return found->Field(page);
    if (command >= SignalBoxByItselfCommand && command <= SignalBoxBottomCommand)
        return page.Chart().Strips.SignalBoxPlace == command - SignalBoxByItselfCommand + 1;
    const TSubGraphic* pane = page.Chart().Pane(page.Chart().ActivePaneIndex);
    switch (command) {
        case InvertCommand:
            return pane ? std::optional(pane->Inverted) : std::nullopt;
        case WheelForCodeCommand:
            return page.Chart().WheelForChange;
        case WheelForZoomCommand:
            return !page.Chart().WheelForChange;
        case CandleModeCommand:
            return foundation::KList("str159").value(page.Chart().Common->KMode.value_or(0)) == caption;
        case StyleCommand:
            return page.GetStyleFile() == caption;
        default:
            return std::nullopt;
    }
}

}  // namespace kline
