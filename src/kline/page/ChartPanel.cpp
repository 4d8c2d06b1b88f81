#include "kline/page/ChartPanel.h"

#include <QContextMenuEvent>
#include <QMenu>
#include <QToolTip>

#include "foundation/ChartState.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/TextTables.h"
#include "kline/page/ChartCommands.h"
#include "kline/page/ChartMenus.h"
#include "kline/page/ChartOptions.h"
#include "kline/page/ChartSettings.h"
#include "kline/page/Countdown.h"
#include "kline/strips/Calendar.h"
#include "kline/tools/DrawingMode.h"
#include "kline/tools/DrawLinePalette.h"
#include "pages/ChartPeriods.h"
#include "pages/DataNotices.h"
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

TChartPanel::TChartPanel(datacenter::TMarketServices& services, std::shared_ptr<TChartCommons> commons,
                         QWidget* parent, bool mini)
    : QWidget(parent),
      services_(services),
      model_(services, canvas_.Chart),
      replay_(services, model_, this),
      summary_(services),
      live_(services),
      board_(services, canvas_.Chart, model_, this) {
    static const bool views = (foundation::LoadChartViewTable(), true);
    Q_UNUSED(views);
    TChart& chart = Chart();
    chart.Common = std::move(commons);
    chart.Mini = mini;
    chart.HeaderHeight = mini ? 18 : 20;
    chart.DateAxisHeight = mini ? 15 : 20;
    chart.TitleHeight = 16;
    chart.AxisSide = mini ? 1 : 0;
    chart.CrosshairOn = false;
    for (TLabelFont* font : {&chart.Look.PeriodFont, &chart.Look.IndicatorFont})
        font->Family = foundation::K("StrConst30");
    chart.Look.TitleFont.Family = foundation::K("StrConst31");
    countdown_.setInterval(1000);
    connect(&countdown_, &QTimer::timeout, this, &TChartPanel::UpdateCountdown);
    connect(&model_, &TChartModel::Changed, this, [this] { canvas_.Redraw(); });
    connect(&model_, &TChartModel::Loaded, this, &TChartPanel::ShowTitle);
    connect(&model_, &TChartModel::ComparedChanged, this, [this] {
        board_.PlaceAnew();
        ShowTitle();
    });
    connect(&model_, &TChartModel::DayReached, this, [](bool found) {
        if (!found) foundation::GetDialogs().ShowMessage(foundation::K("str187"));
    });
    connect(&model_, &TChartModel::IndicatorMissing, this, &TChartPanel::TellMissing);
    connect(&summary_, &TJYSALLKline::Updated, this, &TChartPanel::UpdatePeriodStrip);
    connect(&live_, &pages::TLiveWatch::Changed, this, [this] {
        UpdateCountdown();
        ShowTitle();
    });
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
    events.OnPractice = [this] { practice_.Toggle(); };
    events.OnTradeClick = [this] { practice_.ShowWindow(); };
    events.OnSeriesLegendClick = [this](TSubGraphic&, controls::TSeries& series) {
        AdjustIndicator(*this, Chart().ActivePaneIndex, series.Name);
    };
    events.OnSeriesLegendMenu = [this](TSubGraphic& pane, controls::TSeries& series) {
        ToggleSeries(pane, series);
    };
    events.OnIndicatorPick = [this](int item) {
        const QString text = Chart().Strips.IndicatorListItems.value(item);
        if (!text.isEmpty() && text != QStringLiteral("+"))
            model_.SetPaneIndicator(0, text.section(u'(', 0, 0));
    };
    events.OnNextIndicator = [this](TSubGraphic& pane) { ShowNextIndicator(pane); };
    events.OnOverlayBoxClick = [this](TSubGraphic& pane) { Chart().SwapOverlayOrder(pane); };
    events.OnOverlaySwap = [this](TSubGraphic&) { Common().Last->Code = model_.CodeInView(); };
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
    events.OnToggle = with([](auto& mainForm, auto& page) {
        mainForm.MaximizeComponent(&page, page.Chart().Collapsed);
        page.canvas_.setFocus();  // which the move to another window has taken away
    });
    events.OnWheelDown = with([](auto& mainForm, auto& page) { mainForm.StepCode(&page, 1); });
    events.OnWheelUp = with([](auto& mainForm, auto& page) { mainForm.StepCode(&page, 2); });
}

void TChartPanel::resizeEvent(QResizeEvent*) {
    canvas_.setGeometry(rect());
    board_.PlaceAnew();
}

void TChartPanel::hideEvent(QHideEvent* event) {
    if (event->spontaneous()) return;
    const auto leave = [this] {
        if (isVisible()) return;
        practice_.Leave();
        replay_.Close();
        CloseDrawLinePalette(canvas_);
    };
    // Queued, as a page that is being enlarged is hidden for a moment.
    QMetaObject::invokeMethod(this, leave, Qt::QueuedConnection);
}

void TChartPanel::Redraw() {
    Chart().MarkForRepaint(ERepaint::Everything);
    canvas_.Redraw();
}

// Code and period.

QString TChartPanel::CodeCaption(const TQuoteCode& code) const {
    const QString name = services_.Prices.GetFieldText(code, datacenter::FieldName).Text;
    return services_.Codes.IsValidCode(code) ? name : name + u'(' + code.Code + u')';
}

void TChartPanel::ShowTitle() {
    const TQuoteCode& code = model_.Id().Code;
    Chart().IsLost = live_.IsLost();
    Chart().CodeText = code.IsEmpty() ? QString() : CodeCaption(code);
    Chart().ComparedText = model_.Compares() ? CodeCaption(model_.ComparedCode()) : QString();
    if (tools_) tools_->Update();
    Redraw();
    // The hint waits for the bars, so that it doesn't delay the first chart.
    if (!model_.MainBars().Bars().empty() && Chart().Strips.ShowDrawPictures && isVisible() &&
        std::exchange(Common().FirstShow, false))
        ShowHint({width() - 30, 86}, foundation::K("str238"));
}

void TChartPanel::ShowHint(const QPoint& at, const QString& text) {
    constexpr int Delay = 400;  // a window that opens at the same time would close the hint
    constexpr int Duration = 10000;
    const QString hint =
        QStringLiteral("<b>%1</b><br>%2").arg(foundation::K("str9").toHtmlEscaped(), text.toHtmlEscaped());
    QTimer::singleShot(Delay, this, [this, at, hint] {
        if (isVisible()) QToolTip::showText(mapToGlobal(at), hint, this, {}, Duration);
    });
}

QList<TQuoteCode> TChartPanel::GetCodes() {
    QList<TQuoteCode> codes = model_.GetCodes();
    if (!code_.Code.isEmpty() && !codes.contains(code_)) codes.prepend(code_);
    return codes;
}

void TChartPanel::SetCode(const TQuoteCode& code) {
    code_ = code;
    Load();
}

void TChartPanel::Load(bool force) {
    if (code_.IsEmpty()) return;
    practice_.Leave();
    if (std::exchange(Chart().Collapsed, false)) Raise(Chart().Events.OnToggle);
    Chart().Look.AltSignalTexts = code_.Market == 5 || code_.Market == 6;
    replay_.Close();
    if (code_ == model_.ComparedCode()) model_.StopCompare();
    const int stored = StoredView();
    model_.DisplayCount = stored > 0 ? stored : state_.DisplayCount;
    board_.SetCode(code_);
    board_.PlaceAnew();
    UpdateTimes();
    live_.SetCode(code_);
    model_.Show({code_, state_.Kind, state_.Multiplier}, force);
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
    model_.GoToDay(foundation::ToSec1900(day.startOfDay(Qt::UTC)));
}

void TChartPanel::UpdateTimes() {
    datacenter::TProductTradeTime times;
    services_.Codes.GetProductTradeTime(model_.Compares() ? model_.CodeInView() : code_, times);
    const int shown = state_.ShowLocalTime ? foundation::GetPcUtcOffset()
                                           : (code_.Market == 14 ? 9 : times.Timezone) * 3600;
    model_.TimeShift = shown - times.Timezone * 3600;
}

void TChartPanel::UpdateCountdown() {
    if (state_.Countdown != countdown_.isActive()) state_.Countdown ? countdown_.start() : countdown_.stop();
    int& shown = Chart().Strips.Countdown;
    const int before = shown;
    shown = state_.Countdown && !model_.Id().Code.IsEmpty() && !live_.IsLost()
                ? SecondsToBarEnd(services_.Codes, model_.Id(),
                                  services_.Center.GetCodeMarketTime(model_.Id().Code))
                : -1;
    if (shown == before) return;
    Chart().MarkForRepaint(ERepaint::Screen);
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
    if (!model_.MainBars().IsLoading()) StoreView();
    if (!std::exchange(Common().AskForWheel, false)) return;
    // Queued, as the question must not open within the wheel event.
    QMetaObject::invokeMethod(
        this, [this] { SetWheelForCode(AskForWheel(this)); }, Qt::QueuedConnection);
}

void TChartPanel::SetWheelForCode(bool on) {
    Chart().WheelForChange = on;
    Common().AskForWheel = false;
}

void TChartPanel::ShowOptions() {
    TChart& chart = Chart();
    TChartCommons& all = Common();
    const bool hasLeftAxis = model_.AxisSide() != 1;
    TFrmConfig dialog({chart.Look.ShowLastValueMarks, chart.LRMove, chart.Look.NewStyleBG, hasLeftAxis,
                       all.KMode.value_or(0), state_.Countdown, chart.Look.DaySplit, chart.Look.SnapCrosshair,
                       chart.Strips.ShowDrawPictures, chart.WheelForChange, all.KeepView, state_.DisplayCount,
                       !state_.OtherStyle},
                      this);
    if (dialog.exec() != QDialog::Accepted) return;
    const TChartOptions& chosen = dialog.Options();
    chart.Look.ShowLastValueMarks = chosen.LastValueMarks;
    chart.LRMove = chosen.MoveWhole;
    chart.Look.NewStyleBG = chosen.Gradient;
    if (chosen.LeftAxis != hasLeftAxis) model_.SetAxisSide(chosen.LeftAxis ? 0 : 1);
    all.KMode = chosen.KMode;
    state_.Countdown = chosen.Countdown;
    chart.Look.DaySplit = chosen.DaySplit;
    chart.Look.SnapCrosshair = chosen.SnapCrosshair;
    chart.Strips.ShowDrawPictures = chosen.DrawPictures;
    SetWheelForCode(chosen.WheelForCode);
    all.KeepView = chosen.KeepView;
    if (std::exchange(state_.DisplayCount, chosen.BarCount) != chosen.BarCount) {
        model_.ShowBars(chosen.BarCount);
        if (StoredView() > 0) StoreView();  // else this chart would go back to the user's former zoom
    }
    board_.PlaceAnew();
    UpdateCountdown();
    Redraw();
}

void TChartPanel::ShowCalendar() {
    kline::ShowCalendar(canvas_, [this](const QDate& day) {
        const int bar = Chart().Bars().FindBarByDay(foundation::ToSec1900(day.startOfDay(Qt::UTC)));
        if (bar < 0) return GoToDay(day);
        Chart().ScrollTo(bar);
        canvas_.Redraw();
    });
}

void TChartPanel::Reload() {
    Load(true);
}

void TChartPanel::CodeReset(const TQuoteCode& code) {
    model_.Renew(code);
    if (code == code_ && summary_.IsActive()) summary_.Reload();
}

void TChartPanel::SetPeriod(EPeriodKind kind, int multiplier) {
    KeepPanes();
    state_.Kind = kind;
    state_.Multiplier = multiplier;
    ShowPeriodPanes();
    if (!IsMini()) Common().Last->Period = {int(kind), multiplier};
    if (tools_) tools_->Update();
}

QString TChartPanel::PeriodPanes() const {
    return Common().PeriodLayouts ? pages::PeriodLayoutName(state_.Kind, state_.Multiplier) : QString();
}

void TChartPanel::KeepPanes() {
    if (Chart().Panes.empty()) return;
    if (const QString period = PeriodPanes(); !period.isEmpty())
        state_.PeriodLayouts.Set(period, model_.GetPanes());
    else if (!state_.LayoutName.isEmpty())
        state_.Layouts.Set(state_.LayoutName, model_.GetPanes());
}

void TChartPanel::ShowPeriodPanes() {
    if (const TPaneLayout* panes = state_.PeriodLayouts.Find(PeriodPanes());
        panes && !PeriodPanes().isEmpty())
        model_.SetPanes(TPaneLayout(*panes));
}

int TChartPanel::StoredView() const {
    const pages::TPeriod* period = pages::FindPeriod(state_.Kind, state_.Multiplier);
    const auto* view = foundation::GetChartViewState(services_.Codes.GetServerIndex(code_));
    if (!Common().KeepView || !period || !view || period->ViewSlot < 0) return 0;
    return view->Slots[size_t(period->ViewSlot)];
}

void TChartPanel::StoreView() {
    const pages::TPeriod* period = pages::FindPeriod(state_.Kind, state_.Multiplier);
    auto* view = foundation::GetChartViewState(services_.Codes.GetServerIndex(code_));
    if (!Common().KeepView || !period || !view || period->ViewSlot < 0) return;
    view->Slots[size_t(period->ViewSlot)] = quint16(Chart().BarCount - Chart().RightGap + 1);
    Common().ViewsChanged = true;
}

// The market.

void TChartPanel::OnRealHQ(const datacenter::TDailyHQ& change) {
    model_.TakeQuote(change);
    if (summary_.IsActive()) summary_.TakeQuote(change);
}

void TChartPanel::OnQuotesUpdated() {
    model_.QuotesUpdated();
    summary_.QuotesUpdated();
    replay_.QuotesUpdated();
    // The code's name may have been loaded only now, with the code tables.
    if (!model_.Id().Code.IsEmpty() && Chart().CodeText != CodeCaption(model_.Id().Code)) ShowTitle();
}

void TChartPanel::OnHisData(const datacenter::THisEventParam& answer) {
    model_.TakeHistory(answer);
    replay_.TakeHistory(answer);
    if (summary_.IsActive()) summary_.TakeHistory(answer);
}

// Settings.

void TChartPanel::ReadSettings(const QDomElement& page, int layoutNumber) {
    model_.StopCompare();
    state_.Layouts.Clear();
    state_.PageLayouts.Clear();
    state_.LayoutName.clear();
    const QString layout = ReadChartSettings(page, layoutNumber, Chart(), state_);
    model_.SetSharedScale(state_.SameOverlayScale);
    ShowLayout(layout);
    ShowPeriodPanes();
    UpdatePeriodStrip();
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
    KeepPanes();
    WriteChartSettings(page, Chart(), state_);
    page.setAttribute(QStringLiteral("axisright"), model_.AxisSide());
    board_.Board().SaveBoardStyle(node);
    QString error;
    Common().ViewsChanged = Common().ViewsChanged && !foundation::SaveChartViewTable(&error);
    if (Common().ViewsChanged) foundation::ReportUnsaved(error);
}

bool TChartPanel::ApplyLayout(const QString& name) {
    KeepPanes();
    return ShowLayout(name);
}

bool TChartPanel::ShowLayout(const QString& name) {
    const TPaneLayout* panes = state_.Layouts.Find(name);
    if (!panes) return false;
    state_.LayoutName = name;
    model_.SetPanes(TPaneLayout(*panes));
    if (tools_) tools_->Update();
    return true;
}

void TChartPanel::SetStyle(const QString& style) {
    // If the settings, loaded just before, are for this style, they contain the user's changes to it.
    const QString before = std::exchange(state_.DeskStyle, style);
    before == style ? Redraw() : ChooseStyle(style);
}

void TChartPanel::ChooseStyle(const QString& style) {
    state_.Style = style;
    state_.OtherStyle = false;
    UpdateStyle();
}

void TChartPanel::UpdateStyle() {
    Chart().Look.ColourVariant = state_.OtherStyle;
    const QString folder = state_.OtherStyle ? foundation::K("str242") : state_.Style;
    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(pages::GetPageCssPath(folder, QStringLiteral("kline.xml")));
    if (file.State == platform::EXmlLoad::Loaded) {
        const QDomElement page = PageElement(file.Document);
        ReadChartStyle(page, state_.OtherStyle, Chart());
        // The candles stay once the user has chosen them.
        if (const QString candles = QStringLiteral("KMode"); !Common().KMode && page.hasAttribute(candles))
            Common().KMode = platform::XmlInt(page, candles);
    }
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
        case NC_KEY:
            if (NC_KEY.Data(data) == Qt::Key_Escape)
                *NC_KEY.Param(param) = TakeEscape();
            else
                canvas_.setFocus();
            break;
        case NC_INDICATOR_RENAMED:
            TakeIndicator(*NC_INDICATOR_RENAMED.Data(data), *NC_INDICATOR_RENAMED.Param(param));
            break;
        case NC_FOCUS:
            if (canvas_.isVisible()) canvas_.setFocus();
            break;
        case NC_ADD_TOOLS:
            if (IsMini()) break;
            if (!tools_) tools_ = std::make_unique<TToolStrip>(*this);
            NC_ADD_TOOLS.Data(data)->append(tools_->Controls());
            break;
        default:
            break;
    }
    return 0;
}

bool TChartPanel::TakeEscape() {
    if (canvas_.TakeKey(Qt::Key_Escape)) return true;
    if (Chart().Drawing->IsOn()) {
        CloseDrawLinePalette(canvas_);
        Chart().Drawing->Disarm();
        canvas_.Redraw();
    } else if (model_.Compares()) {
        model_.StopCompare();
    } else {
        return false;
    }
    return true;
}

}  // namespace kline
