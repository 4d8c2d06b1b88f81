#include "kline/page/ChartPanel.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <QToolTip>

#include "foundation/ChartState.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/Log.h"
#include "foundation/TextTables.h"
#include "kline/page/ChartCommands.h"
#include "kline/page/ChartMenus.h"
#include "kline/page/ChartOptions.h"
#include "kline/page/ChartSettings.h"
#include "kline/page/Countdown.h"
#include "kline/strips/Calendar.h"
#include "kline/tools/DrawingMode.h"
#include "pages/ChartPeriods.h"
#include "pages/DataNotices.h"
#include "pages/SharedState.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TQuoteCode;

namespace {

QDomElement PageElement(const QDomDocument& document) {
    return document.documentElement().firstChildElement();
}

}  // namespace

TChartPanel::TChartPanel(datacenter::TMarketServices& services, QWidget* parent, bool mini)
    : QWidget(parent),
      services_(services),
      flow_(services, canvas_.Chart),
      replay_(services, flow_, this),
      summary_(services),
      board_(services, canvas_.Chart, flow_, this) {
    static const bool views = (foundation::LoadChartViewTable(), true);
    Q_UNUSED(views);
    TChart& chart = Chart();
    chart.Mini = mini;
    chart.HeaderHeight = mini ? 5 : 20;
    chart.DateAxisHeight = mini ? 15 : 20;
    chart.TitleHeight = 16;
    chart.AxisSide = mini ? 1 : 0;
    chart.CrosshairOn = false;
    for (TLabelFont* font : {&chart.Look.PeriodFont, &chart.Look.IndicatorFont})
        font->Family = foundation::K("StrConst30");
    chart.Look.TitleFont.Family = foundation::K("StrConst31");
    countdown_.setInterval(1000);
    connect(&countdown_, &QTimer::timeout, this, &TChartPanel::UpdateCountdown);
    connect(&flow_, &TChartFlow::Changed, this, [this] { canvas_.Redraw(); });
    connect(&flow_, &TChartFlow::Loaded, this, &TChartPanel::ShowTitle);
    connect(&flow_, &TChartFlow::ComparedChanged, this, &TChartPanel::ShowTitle);
    connect(&flow_, &TChartFlow::DayReached, this, [](bool found) {
        if (!found) foundation::GetDialogs().ShowMessage(foundation::K("str187"));
    });
    connect(&summary_, &TJYSALLKline::Updated, this, &TChartPanel::UpdatePeriodStrip);
    ConnectChart();
    ConnectMainWindow();
}

TChartPanel::~TChartPanel() {
    Chart().Events = {};
}

void TChartPanel::ConnectChart() {
    TChartEvents& events = Chart().Events;
    events.OnMenu = [this](EChartMenu which, const QPointF& at) {
        auto* menu = new QMenu(this);
        menu->setAttribute(Qt::WA_DeleteOnClose);
        FillMenu(*menu, *this, which);
        menu->popup(canvas_.mapToGlobal(at.toPoint()));
    };
    events.OnIndicatorMenu = [this](TSubGraphic&) { PopupMenu(*this, FillIndicatorMenu); };
    events.OnPeriodMenu = [this] { PopupMenu(*this, FillPeriodMenu); };
    events.OnPeriodButton = [this](int position) {
        const pages::TPeriod* period = pages::FindPeriodByStrip(position);
        if (!period) return;
        SetPeriod(period->Kind, period->Multiplier);
        Load();
    };
    events.OnOptionsClick = [this] { ShowOptions(); };
    events.OnSeriesLegendClick = [this](TSubGraphic&, controls::TSeries& series) {
        AdjustIndicator(*this, Chart().ActivePaneIndex, series.Name);
    };
    events.OnSeriesLegendMenu = [this](TSubGraphic& pane, controls::TSeries& series) {
        ToggleSeries(pane, series);
    };
    events.OnIndicatorPick = [this](int item) {
        const QString text = Chart().Strips.IndicatorListItems.value(item);
        if (!text.isEmpty() && text != QStringLiteral("+"))
            flow_.SetPaneIndicator(0, text.section(u'(', 0, 0));
    };
    events.OnNextIndicator = [this](TSubGraphic& pane) { ShowNextIndicator(pane); };
    events.OnOverlayBoxClick = [this](TSubGraphic& pane) { Chart().SwapOverlayOrder(pane); };
    events.OnOverlaySwap = [this](TSubGraphic&) { pages::ActiveChartCode() = flow_.CodeInView(); };
    events.OnDateNotFound = [this](const QDate& day) { GoToDay(day); };
    events.OnSelfCode = [this](bool on) { SetUseSelfCode(on); };
    events.OnPeriodRefresh = [this] { summary_.Reload(); };
    events.OnCrosshairChange = [this](bool shown) { board_.Show(shown); };
    events.OnCursorBar = [this](TSubGraphic&, int bar) { board_.Update(bar); };
    events.OnKeyScroll = [this](int firstBar) {
        const datacenter::TKLineBar* bar = Chart().Bars().Bar(firstBar);
        summary_.SetCursor(firstBar, bar ? bar->Time : 0);
    };
    events.OnZoomIn = events.OnZoomOut = [this](int) { ChartZoomed(); };
}

void TChartPanel::ConnectMainWindow() {
    const auto with = [this](auto call) {
        return [this, call] {
            if (pages::IMainFormV3* mainForm = GetMainForm()) call(*mainForm, *this);
        };
    };
    TChartEvents& events = Chart().Events;
    events.OnChartClick = with([](auto& mainForm, auto& page) { mainForm.SetActiveComponent(&page); });
    events.OnToggle =
        with([](auto& mainForm, auto& page) { mainForm.MaximizeComponent(&page, page.Chart().Collapsed); });
    events.OnWheelDown = with([](auto& mainForm, auto& page) { mainForm.StepCode(&page, 1); });
    events.OnWheelUp = with([](auto& mainForm, auto& page) { mainForm.StepCode(&page, 2); });
}

void TChartPanel::resizeEvent(QResizeEvent*) {
    canvas_.setGeometry(rect());
}

void TChartPanel::Redraw() {
    Chart().Ask(ERepaint::Everything);
    canvas_.Redraw();
}

// Code and period.

QString TChartPanel::CodeCaption(const TQuoteCode& code) const {
    const QString name = services_.Prices.GetFieldText(code, datacenter::FieldName).Text;
    return services_.Codes.IsValidCode(code) ? name : name + u'(' + code.Code + u')';
}

void TChartPanel::ShowTitle() {
    const TQuoteCode& code = flow_.Id().Code;
    Chart().CodeText = code.IsEmpty() ? QString() : CodeCaption(code);
    Chart().ComparedText = flow_.Compares() ? CodeCaption(flow_.ComparedCode()) : QString();
    if (tools_) tools_->Update();
    Redraw();
    // Nobody should have to wait for the first chart because of a hint.
    if (!flow_.MainBars().Bars().empty() && Chart().Strips.ShowDrawPictures && isVisible() &&
        std::exchange(ChartSwitches().FirstShow, false))
        ShowHint({width() - 30, 86}, foundation::K("str238"));
}

void TChartPanel::ShowHint(const QPoint& at, const QString& text) {
    constexpr int Delay = 400;  // a window that opens at the same time would take the hint away
    constexpr int Duration = 10000;
    const QString hint =
        QStringLiteral("<b>%1</b><br>%2").arg(foundation::K("str9").toHtmlEscaped(), text.toHtmlEscaped());
    QTimer::singleShot(Delay, this, [this, at, hint] {
        if (isVisible()) QToolTip::showText(mapToGlobal(at), hint, this, {}, Duration);
    });
}

QList<TQuoteCode> TChartPanel::GetCodes() {
    QList<TQuoteCode> codes = flow_.GetCodes();
    if (!code_.Code.isEmpty() && !codes.contains(code_)) codes.prepend(code_);
    return codes;
}

void TChartPanel::SetCode(const TQuoteCode& code) {
    code_ = code;
    if (!pages::HasParentQuoteCode(this)) Load();
}

void TChartPanel::Load(bool force) {
    if (code_.IsEmpty()) return;
    pages::SharedChart().SimTradeMode = false;
    pages::SharedChart().EditingBar = false;
    Chart().Collapsed = false;
    Chart().Look.AltSignalTexts = code_.Market == 5 || code_.Market == 6;
    replay_.Close();
    if (code_ != flow_.Id().Code) flow_.StopCompare();
    const int stored = StoredView();
    flow_.DisplayCount = stored > 0 ? stored : state_.DisplayCount;
    board_.SetCode(code_);
    board_.PlaceAnew();
    UpdateTimes();
    flow_.Show({code_, state_.Kind, state_.Multiplier}, force);
    summary_.SetChart(code_, state_.Kind, state_.Multiplier);
    const QString file = QStringLiteral("%1_%2_%3.DIT")
                             .arg(foundation::SafeFileName(code_.Code))
                             .arg(int(state_.Kind))
                             .arg(state_.Multiplier);
    Chart().Drawing->SetFile(platform::GetUserFolder() + QStringLiteral("DrawItem/") + file);
    UpdateCountdown();
    ShowTitle();
}

void TChartPanel::GoToDay(const QDate& day) {
    if (!foundation::GetDialogs().AskYesNo(foundation::K("str161"))) return;
    flow_.GoToDay(foundation::ToSec1900(day.startOfDay(Qt::UTC)));
}

void TChartPanel::UpdateTimes() {
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(flow_.Compares() ? flow_.CodeInView() : code_, times);
    const int own = foundation::GetPcTimeZoneHours();
    const int shown = state_.ShowLocalTime ? own : code_.Market == 14 ? 9 : times.Timezone;
    services_.Center.DisplayZone = qint8(shown);
    flow_.TimeShift = (shown - times.Timezone) * 3600;
}

void TChartPanel::UpdateCountdown() {
    if (state_.Countdown != countdown_.isActive()) state_.Countdown ? countdown_.start() : countdown_.stop();
    int& shown = Chart().Strips.Countdown;
    const int before = shown;
    shown = state_.Countdown && !flow_.Id().Code.IsEmpty()
                ? SecondsToBarEnd(services_.Codes, flow_.Id(),
                                  services_.Center.GetCodeMarketTime(flow_.Id().Code))
                : -1;
    if (shown == before) return;
    Chart().Ask(ERepaint::Screen);
    canvas_.Redraw();
}

void TChartPanel::UpdatePeriodStrip() {
    TChartStrips& strips = Chart().Strips;
    if (strips.ShowPeriodStrip != summary_.IsActive()) {
        summary_.BarUnit = std::max(Chart().DataBarCount, 40);
        summary_.SetChart(code_, state_.Kind, state_.Multiplier);
        summary_.SetActive(strips.ShowPeriodStrip);
        FitTopMargin(Chart());
    }
    strips.PeriodTexts = {summary_.PeriodTexts().begin(), summary_.PeriodTexts().end()};
    strips.MaxPeriodIndex = summary_.MaxPeriodIndex();
    Redraw();
}

void TChartPanel::ChartZoomed() {
    if (!flow_.MainBars().IsWaiting()) StoreView();
    if (!std::exchange(ChartSwitches().AskForWheel, false)) return;
    // Not from within the wheel's own event.
    QMetaObject::invokeMethod(
        this, [this] { Chart().WheelForChange = AskForWheel(this); }, Qt::QueuedConnection);
}

void TChartPanel::ShowOptions() {
    TChart& chart = Chart();
    TChartSwitches& all = ChartSwitches();
    int& kMode = pages::SharedChart().KMode;
    TFrmConfig dialog(
        {chart.Look.ShowLastValueMarks, chart.LRMove, chart.Look.NewStyleBG, chart.AxisSide == 0, kMode,
         state_.Countdown, chart.Look.DaySplit, chart.Look.SnapCrosshair, chart.Strips.ShowDrawPictures,
         chart.WheelForChange, all.KeepView, state_.DisplayCount},
        this);
    if (dialog.exec() != QDialog::Accepted) return;
    const TChartOptions& chosen = dialog.Options();
    chart.Look.ShowLastValueMarks = chosen.LastValueMarks;
    chart.LRMove = chosen.MoveWhole;
    chart.Look.NewStyleBG = chosen.Gradient;
    if (!flow_.Compares()) chart.AxisSide = chosen.LeftAxis ? 0 : 1;
    kMode = chosen.KMode;
    state_.Countdown = chosen.Countdown;
    chart.Look.DaySplit = chosen.DaySplit;
    chart.Look.SnapCrosshair = chosen.SnapCrosshair;
    chart.Strips.ShowDrawPictures = chosen.DrawPictures;
    chart.WheelForChange = chosen.WheelForCode;
    all.KeepView = chosen.KeepView;
    state_.DisplayCount = chosen.BarCount;
    UpdateCountdown();
    Redraw();
}

void TChartPanel::ShowCalendar() {
    kline::ShowCalendar(canvas_, [this](const QDate& day) {
        const int bar = Chart().Bars().FindBarByTime(foundation::ToSec1900(day.startOfDay(Qt::UTC)));
        if (bar < 0) return GoToDay(day);
        Chart().ScrollTo(bar);
        canvas_.Redraw();
    });
}

void TChartPanel::Reload() {
    Load(true);
}

void TChartPanel::CodeReset(const TQuoteCode& code) {
    if (!flow_.GetCodes().contains(code)) return;
    flow_.DisplayCount = Chart().BarCount - Chart().RightGap + 1;
    flow_.Show(flow_.Id(), true);
}

void TChartPanel::SetPeriod(EPeriodKind kind, int multiplier) {
    const auto layoutName = [this] { return pages::PeriodLayoutName(state_.Kind, state_.Multiplier); };
    const bool hasOwnPanes = ChartSwitches().PeriodLayouts;
    if (hasOwnPanes && !layoutName().isEmpty()) state_.PeriodLayouts.Set(layoutName(), flow_.GetPanes());
    state_.Kind = kind;
    state_.Multiplier = multiplier;
    if (const TPaneLayout* panes = hasOwnPanes ? state_.PeriodLayouts.Find(layoutName()) : nullptr)
        flow_.SetPanes(TPaneLayout(*panes));
    if (!IsMini()) pages::LastChartPeriod() = {int(kind), multiplier};
    if (tools_) tools_->Update();
}

int TChartPanel::SetPeriodCode(int code) {
    if (const pages::TPeriod* period = pages::FindPeriodByCode(code))
        SetPeriod(period->Kind, period->Multiplier);
    return (state_.DisplayCount + 60) * state_.Multiplier;
}

int TChartPanel::GetPeriodCode() {
    return pages::PeriodCode(state_.Kind, state_.Multiplier);
}

int TChartPanel::StoredView() const {
    const pages::TPeriod* period = pages::FindPeriod(state_.Kind, state_.Multiplier);
    const auto* view = foundation::GetChartViewState(services_.Codes.GetServerIndex(code_));
    if (!ChartSwitches().KeepView || !period || !view || period->ViewSlot < 0) return 0;
    return view->Slots[size_t(period->ViewSlot)];
}

void TChartPanel::StoreView() {
    const pages::TPeriod* period = pages::FindPeriod(state_.Kind, state_.Multiplier);
    auto* view = foundation::GetChartViewState(services_.Codes.GetServerIndex(code_));
    if (!ChartSwitches().KeepView || !period || !view || period->ViewSlot < 0) return;
    view->Slots[size_t(period->ViewSlot)] = quint16(Chart().BarCount - Chart().RightGap + 1);
    ChartSwitches().ViewsChanged = true;
}

// The market.

void TChartPanel::OnRealHQ(const datacenter::TDailyHQ& change) {
    flow_.TakeQuote(change);
    if (summary_.IsActive()) summary_.TakeQuote(change);
}

void TChartPanel::OnQuotesUpdated() {
    flow_.QuotesUpdated();
    summary_.QuotesUpdated();
    // The code's name may have come with the tables just now.
    if (!flow_.Id().Code.IsEmpty() && Chart().CodeText != CodeCaption(flow_.Id().Code)) ShowTitle();
}

void TChartPanel::OnHisData(const datacenter::THisEventParam& answer) {
    flow_.TakeHistory(answer);
    replay_.TakeHistory(answer);
    if (summary_.IsActive()) summary_.TakeHistory(answer);
}

// Settings.

void TChartPanel::ReadSettings(const QDomElement& page, int layoutNumber) {
    flow_.StopCompare();
    state_.Layouts.Clear();
    state_.PageLayouts.Clear();
    const QString layout = ReadChartSettings(page, layoutNumber, Chart(), state_);
    flow_.SetSharedScale(state_.SameOverlayScale);
    ApplyLayout(layout);
    UpdateCountdown();
    if (!code_.IsEmpty()) Load();
}

void TChartPanel::LoadSettings(QDomElement node) {
    platform::TXmlLoadResult defaults;
    if (node.isNull()) {
        defaults =
            platform::LoadXmlFile(platform::AppPath(QStringLiteral("NewPages_Control/default/KLine.xml")));
        node = defaults.Document.documentElement();
    }
    board_.Board().LoadBoardStyle(node);
    ReadSettings(node.firstChildElement(), 1);
}

void TChartPanel::SaveSettings(QDomElement node) {
    if (node.isNull()) return;
    QDomElement page = node.firstChildElement();
    if (page.isNull()) {
        page = node.ownerDocument().createElement(QStringLiteral("Panel"));
        node.appendChild(page);
    }
    WriteChartSettings(page, Chart(), state_);
    board_.Board().SaveBoardStyle(node);
    QString error;
    if (std::exchange(ChartSwitches().ViewsChanged, false) && !foundation::SaveChartViewTable(&error))
        foundation::WriteLog(error);
}

bool TChartPanel::ApplyLayout(const QString& name) {
    const TPaneLayout* panes = state_.Layouts.Find(name);
    if (!panes) return false;
    state_.LayoutName = name;
    flow_.SetPanes(TPaneLayout(*panes));
    if (tools_) tools_->Update();
    return true;
}

void TChartPanel::ApplyLayoutNumber(int number) {
    ApplyLayout(foundation::K("StrConst65") + QString::number(number));
}

void TChartPanel::SetStyle(const QString& style) {
    style_ = style;
    UpdateStyle();
}

void TChartPanel::UpdateStyle() {
    Chart().Look.ColourVariant = state_.OtherStyle;
    const QString folder = state_.OtherStyle ? foundation::K("str242") : style_;
    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(pages::GetPageCssPath(folder, QStringLiteral("kline.xml")));
    if (file.State == platform::EXmlLoad::Loaded)
        ReadChartStyle(PageElement(file.Document), state_.OtherStyle, Chart());
    Redraw();
}

void TChartPanel::SetActive(bool active) {
    Chart().Active = active;
    if (active && canvas_.isVisible()) canvas_.setFocus();
    Redraw();
}

void TChartPanel::SetUseSelfCode(bool on) {
    TPageComponent::SetUseSelfCode(on);
    Chart().Strips.SelfCodeMark = on;
    Redraw();
}

// Notices.

QString TChartPanel::GetCaption() {
    return foundation::K(IsMini() ? "StrConst96" : "StrConst608");
}

qintptr TChartPanel::Notify(QObject*, int code, quintptr data, quintptr param) {
    using namespace pages;
    if (TakeDataNotice(*this, code, data, param)) return 0;
    switch (code) {
        case NC_CLEAR:
            Chart().SetCrosshairOn(false);
            break;
        case NC_CHANGE_PERIOD:
            SetPeriod(NC_CHANGE_PERIOD.Data(data), std::max(NC_CHANGE_PERIOD.Param(param), 1));
            Load();
            break;
        case NC_SAVE_SETTINGS:
            if (const QDomElement* node = NC_SAVE_SETTINGS.Data(data)) SaveSettings(*node);
            break;
        case NC_LOAD_SETTINGS:
            if (const QDomElement* node = NC_LOAD_SETTINGS.Data(data))
                ReadSettings(node->firstChildElement(), NC_LOAD_SETTINGS.Param(param));
            break;
        case NC_DEFAULT_SETTINGS:
            SetUseSelfCode(true);
            LoadSettings({});
            SetCode(ActiveChartCode());
            break;
        case NC_RELOAD:
        case NC_RELOAD_CHART:
        case NC_FOLLOW_AND_RELOAD:
            Reload();
            break;
        case NC_HIDE_CROSSHAIR:
            Chart().SetCrosshairOn(false);
            board_.PlaceAnew();
            canvas_.Redraw();
            break;
        case NC_LAYOUT:
            TakeLayoutNotice(NC_LAYOUT.Data(data), NC_LAYOUT.Param(param));
            break;
        case NC_PANE_INDICATOR:
            TakePaneNotice(NC_PANE_INDICATOR.Data(data), NC_PANE_INDICATOR.Param(param));
            break;
        case NC_CHART_BARS:
            ShowMainAs(controls::ESeriesKind::Bars);
            break;
        case NC_CHART_CANDLES:
            ShowMainAs(controls::ESeriesKind::Candles);
            break;
        case NC_KEY:
            if (NC_KEY.Data(data) == Qt::Key_Escape)
                *NC_KEY.Param(param) = TakeEscape();
            else
                canvas_.setFocus();
            break;
        case NC_FOCUS:
            if (canvas_.isVisible()) canvas_.setFocus();
            break;
        case NC_ADD_TOOLS:
            if (IsMini() || !data) break;
            if (!tools_) tools_ = std::make_unique<TToolStrip>(*this);
            NC_ADD_TOOLS.Data(data)->append(tools_->Controls());
            break;
        case NC_PAGE_KIND:
            return 116;
        case NC_IS_FULL_PAGE:
            return IsMini() ? 0 : 1;
        default:
            break;
    }
    return 0;
}

bool TChartPanel::TakeEscape() {
    if (Chart().CrosshairOn) {
        Chart().SetCrosshairOn(false);
        canvas_.Redraw();
    } else if (Chart().Drawing->IsOn()) {
        Chart().Drawing->Disarm();
        canvas_.Redraw();
    } else if (flow_.Compares()) {
        RunCommand(*this, CompareCommand);
    } else {
        return false;
    }
    return true;
}

// Indicators.

void TChartPanel::ChooseIndicator(const QString& name, const QString& caption) {
    TChart& chart = Chart();
    if (chart.Panes.empty()) return;
    if (const TSubGraphic* pane = chart.Pane(chart.ActivePaneIndex)) {
        if (pane->IndicatorName != name && !pages::SharedChart().SimTradeMode)
            flow_.SetPaneIndicator(chart.ActivePaneIndex, name);
        return;
    }
    QStringList& items = chart.Strips.IndicatorListItems;
    const int clicked = chart.Strips.IndicatorListItem;
    if (items.value(clicked) == QStringLiteral("+")) {
        for (qsizetype i = 0; i + 1 < items.size(); ++i)
            if (items[i].section(u'(', 0, 0) == name) return;
        items[clicked] = caption;
        constexpr int MostIndicators = 10;
        if (items.size() < MostIndicators && items.last() != QStringLiteral("+"))
            items.append(QStringLiteral("+"));
    }
    Redraw();
}

void TChartPanel::ToggleSeries(TSubGraphic& pane, controls::TSeries& series) {
    const auto visible = std::ranges::count_if(pane.Series, [](const auto& other) { return other->Visible; });
    if (series.Visible && visible < 2) return;
    series.Visible = !series.Visible;
    if (pane.ShowParams) flow_.Indicators().SaveSeriesVisibility(pane);
    Redraw();
}

void TChartPanel::ShowNextIndicator(const TSubGraphic& pane) {
    const QDomElement entry = foundation::KLineIndicators().FindByName(pane.IndicatorName);
    if (entry.isNull() || !pane.ShowParams) return;
    QDomElement next = entry.nextSiblingElement();
    if (next.isNull()) next = entry.parentNode().firstChildElement();
    if (next == entry) return;
    const auto index =
        std::ranges::find_if(Chart().Panes, [&](const auto& other) { return other.get() == &pane; });
    flow_.SetPaneIndicator(int(index - Chart().Panes.begin()), next.attribute(QStringLiteral("Name")));
}

void TChartPanel::NextStripIndicator() {
    const QStringList& items = Chart().Strips.IndicatorListItems;
    if (Chart().Panes.empty() || items.isEmpty()) return;
    qsizetype next = 0;
    for (qsizetype i = 0; i < items.size(); ++i)
        if (items[i].section(u'(', 0, 0) == Chart().Panes.front()->IndicatorName) next = i + 1;
    if (next >= items.size() || next > 7 || items[next] == QStringLiteral("+")) next = 0;
    Chart().Events.OnIndicatorPick(int(next));
}

void TChartPanel::ShowSignalIndicator() {
    flow_.SetPaneIndicator(0, foundation::K("str10"));
}

void TChartPanel::TakeLayoutNotice(const QString* name, const QString* indicators) {
    if (name) ApplyLayout(*name);
    if (!indicators) return;
    const QStringList names = indicators->split(u'|');
    for (int pane = 0; pane < int(Chart().Panes.size()) && pane < names.size(); ++pane)
        flow_.SetPaneIndicator(pane, names[pane].trimmed());
}

void TChartPanel::TakePaneNotice(const QString* pane, const QString* indicator) {
    if (!pane || !indicator || Chart().Panes.empty()) return;
    QString name = *indicator;
    // Also "short name(name)", as code searches show it.
    for (QDomElement group = foundation::KLineIndicators().GetRoot().firstChildElement(); !group.isNull();
         group = group.nextSiblingElement())
        for (QDomElement entry = group.firstChildElement(); !entry.isNull();
             entry = entry.nextSiblingElement()) {
            const QString entryName = entry.attribute(QStringLiteral("Name"));
            if (*indicator == entry.attribute(QStringLiteral("Key")) + u'(' + entryName + u')')
                name = entryName;
        }
    flow_.SetPaneIndicator(*pane == foundation::K("StrConst26") ? 0 : std::max(Chart().ActivePaneIndex, 0),
                           name);
}

void TChartPanel::ShowMainAs(controls::ESeriesKind kind) {
    if (Chart().Panes.empty()) return;
    flow_.SetPaneIndicator(0, foundation::K("str14"));
    if (controls::TKLineSeries* series = Chart().Panes.front()->KLineSeries()) series->Kind = kind;
    Redraw();
}

}  // namespace kline
