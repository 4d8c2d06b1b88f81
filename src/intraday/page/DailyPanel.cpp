#include "intraday/page/DailyPanel.h"

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/Texts.h"
#include "intraday/chart/MouseGesture.h"
#include "intraday/ChartTexts.h"
#include "pages/CodePicker.h"
#include "pages/DataNotices.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

#include <QMenu>
#include <QVBoxLayout>

namespace intraday {

using datacenter::TQuoteCode;

namespace {

constexpr int RepaintDelay = 500;
const QString NewStyleName = QStringLiteral("2013风格");
const QString NewStyleMark = QStringLiteral("NewSyle");  // spelt like this in the files

const TQuoteCode DefaultDailyCode{1, QStringLiteral("cu03")};

/// Converts each name; see `ConvertName`.
QStringList ConvertNames(QStringList names, bool toFile = false) {
    for (QString& name : names)
        name = ConvertName(name, toFile);
    return names;
}

}  // namespace

TDailyPanel::TDailyPanel(datacenter::TMarketServices& services, QWidget* parent, bool mini)
    : QWidget(parent),
      services_(services),
      chart_(this),
      view_(services, chart_.Chart),
      board_(services.Codes, this),
      live_(services),
      mini_(mini) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&chart_);
    chart_.Chart.Look = DefaultLook(true);
    chart_.Chart.Compact = mini;
    chart_.Chart.Hint = Text(daily::DoubleClickHint);
    board_.SetCompact(mini);
    board_.raise();
    repaint_.setSingleShot(true);
    repaint_.setInterval(RepaintDelay);
    connect(&repaint_, &QTimer::timeout, this, [this] { chart_.RequestRepaint(); });
    connect(&clock_, &QTimer::timeout, this, [this] {
        if (view_.FollowClock()) chart_.RequestRepaint();
    });
    clock_.start(1000);
    connect(&live_, &pages::TLiveWatch::Changed, this, [this] {
        chart_.Chart.IsLost = live_.IsLost();
        chart_.RequestRepaint();
    });
    ConnectChart();
    LoadBoard();
}

TDailyPanel::~TDailyPanel() = default;

void TDailyPanel::ConnectChart() {
    TChartEvents& events = chart_.Chart.Events;
    events.OnPressed = [this] {
        if (GetMainForm()) GetMainForm()->SetActiveComponent(this);
    };
    events.OnCrosshairChange = [this](bool shown) {
        if (shown && !std::exchange(boardPlaced_, true)) board_.move(0, chart_.Chart.TitleHeight);
        board_.SetWanted(shown && view_.Code().Market != datacenter::NoMarket);
    };
    events.OnCursorSlot = [this](bool compared, int slot) { ShowCursorValues(compared, slot); };
    events.OnTitleClick = [this](bool compared) {
        if (view_.Compares()) {
            if (compared != chart_.Chart.CompareShown) ToggleCompare();
        } else if (mini_) {
            ChooseCode();
        }
    };
    events.OnSeriesRightClick = [this](TDailySubGraphic& pane, TDailySeries& series) {
        ToggleSeries(pane, series);
    };
    events.OnPaneRightClick = [this](TDailySubGraphic& pane) {
        TDailySeries* volume = pane.Find(Text(daily::Volume));
        if (!volume) return false;
        volume->Kind = volume->Kind == controls::ESeriesKind::LineSticks ? controls::ESeriesKind::ColorSticks
                                                                         : controls::ESeriesKind::LineSticks;
        chart_.RequestRepaint();
        return true;
    };
    events.OnMenu = [this](const QPointF& at) {
        QMenu menu;
        FillMenu(menu);
        menu.exec(chart_.mapToGlobal(at.toPoint()));
    };
    events.OnChangeIndicatorClick = [this] {
        QMenu menu;
        FillIndicators(menu);
        if (!menu.isEmpty()) menu.exec(QCursor::pos());
    };
    events.OnGesture = [this](int gesture) {
        if (gesture != TMouseGesture::Left && gesture != TMouseGesture::Right) return;
        view_.StepDay(gesture == TMouseGesture::Left ? -1 : 1);
        chart_.RequestRepaint();
    };
    events.OnBasePrice = [this](double price) { ConfirmBasePrice(price); };
    events.OnCornerClick = [this] { ToggleMaximized(); };
    events.OnOwnCodeClick = [this] { SetUseSelfCode(!GetUseSelfCode()); };
    events.OnUpDownKey = [this](bool up) {
        if (up ? view_.RemoveDay() : view_.AddDay()) chart_.RequestRepaint();
    };
}

void TDailyPanel::ShowCode(const TQuoteCode& code, foundation::TSec1900 day) {
    if (!services_.Codes.IsValidCode(code)) return;
    repaint_.stop();
    live_.SetCode(code);
    board_.ApplyCode(code);
    KeepRoom();
    view_.ShowCode(code, day);
    if (view_.Code() == view_.ComparedCode()) EndCompare();
    chart_.RequestRepaint();
}

QList<TQuoteCode> TDailyPanel::GetCodes() {
    QList<TQuoteCode> codes;
    for (const TQuoteCode& code : {view_.Code(), view_.ComparedCode()}) {
        if (!code.IsEmpty()) codes += code;
    }
    return codes;
}

void TDailyPanel::ShowAgain(bool ask) {
    view_.ShowAgain(ask);
    chart_.RequestRepaint();
}

void TDailyPanel::SetCode(const TQuoteCode& code) {
    // If the user only returns to the page, it keeps the days that he has chosen.
    code == view_.Code() ? ShowAgain() : ShowCode(code);
}

void TDailyPanel::CodeReset(const TQuoteCode& code) {
    if (code != view_.Code() && code != view_.ComparedCode()) return;
    // A new day, without a price yet, has no minutes to load. After a lost connection, some are missing.
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(view_.Code());
    ShowAgain(quote && services_.Codes.HasPrice(view_.Code(), datacenter::FieldLast, quote->Last));
}

void TDailyPanel::OnRealHQ(const datacenter::TDailyHQ& change) {
    switch (view_.TakeNotice(change)) {
        case TDailyView::EChange::Nothing:
            break;
        case TDailyView::EChange::Minute:
            if (!repaint_.isActive()) repaint_.start();
            break;
        case TDailyView::EChange::NewMinute:
            chart_.RequestRepaint();
            break;
        case TDailyView::EChange::NewDay:
            ShowAgain();
            break;
    }
}

void TDailyPanel::OnQuotesUpdated() {
    const TDailyView::EChange change = view_.TakeQuotes();
    if (change == TDailyView::EChange::NewDay) return ShowAgain();
    if (change != TDailyView::EChange::Nothing) chart_.RequestRepaint();
}

void TDailyPanel::OnHisData(const datacenter::THisEventParam& answer) {
    if (view_.TakeHistory(answer)) chart_.RequestRepaint();
}

void TDailyPanel::SetActive(bool active) {
    if (chart_.Chart.Active != active) {
        chart_.Chart.Active = active;
        chart_.update();
    }
    if (active && chart_.isVisible()) chart_.setFocus();
}

void TDailyPanel::SetUseSelfCode(bool on) {
    chart_.Chart.OwnCode = on;
    chart_.RequestRepaint();
}

QString TDailyPanel::GetCaption() {
    return Text(mini_ ? daily::SmallPage : daily::PricePane);
}

void TDailyPanel::LoadSettings(QDomElement node) {
    platform::TXmlLoadResult file;
    if (node.firstChildElement().isNull()) {
        file = platform::LoadXmlFile(platform::GetSystemFolder() + QStringLiteral("Default/Daily.XML"));
        node = file.Document.documentElement();
        // The node with the settings is below the root of the file, as in the files of pages.
        while (!node.isNull() && node.firstChildElement(QStringLiteral("ZH")).isNull())
            node = node.firstChildElement();
    }
    if (node.isNull()) return;
    TDailyChart& chart = chart_.Chart;
    savedStyle_ = style_ = node.attribute(QStringLiteral("Sytle"), NewStyleMark);
    chart.Look = DefaultLook(style_.isEmpty() || style_ == NewStyleMark);
    chart.Look.axisright = std::clamp(platform::XmlInt(node, QStringLiteral("axisright"), 2), 0, 2);
    ReadLook(node, chart.Look);
    chart.ShowCaption = platform::XmlBool(node, QStringLiteral("ShowCaption"), true);
    chart.ShowLadder = platform::XmlBool(node, QStringLiteral("ShowLadder"));
    chart.PriceFollow = platform::XmlBool(node, QStringLiteral("PriceFollow"), true);
    view_.SetLocalTime(platform::XmlBool(node, QStringLiteral("ShowBeijingTime"), true));
    view_.SetGroups(ReadGroups(node), node.attribute(QStringLiteral("zhname")));
    view_.ChooseLowerIndicator(ConvertName(node.attribute(QStringLiteral("LowerPane"))));
    view_.SetHidden(ConvertNames(node.attribute(QStringLiteral("Hidden")).split(u',', Qt::SkipEmptyParts)));
    const int base = platform::XmlInt(node, QStringLiteral("BeginAxisPrice"));
    view_.SetBasePrice(base == 1 || base == 2 ? EBasePrice(base) : EBasePrice::Settlement);
    useLocalCode_ = platform::XmlBool(node, QStringLiteral("UseLocalCode"));
    if (useLocalCode_) {
        const TQuoteCode code = datacenter::ParseCodeKey(node.attribute(QStringLiteral("Code")));
        // Set first, as the desktop would replace the code at once.
        SetUseSelfCode(true);
        SetCode(code.IsEmpty() ? DefaultDailyCode : code);
    }
    chart_.RequestRepaint();
}

void TDailyPanel::SaveSettings(QDomElement node) {
    if (node.isNull()) return;
    const TDailyChart& chart = chart_.Chart;
    WriteGroups(node, view_.Groups());
    WriteLook(node, chart.Look);
    node.setAttribute(QStringLiteral("axisright"), chart.Look.axisright);
    node.setAttribute(QStringLiteral("zhname"), view_.GroupName());
    node.setAttribute(QStringLiteral("parentval"), platform::XmlBoolText(false));
    node.setAttribute(QStringLiteral("ShowCaption"), platform::XmlBoolText(chart.ShowCaption));
    node.setAttribute(QStringLiteral("ShowLadder"), platform::XmlBoolText(chart.ShowLadder));
    node.setAttribute(QStringLiteral("PriceFollow"), platform::XmlBoolText(chart.PriceFollow));
    node.setAttribute(QStringLiteral("ShowBeijingTime"), platform::XmlBoolText(view_.LocalTime()));
    node.setAttribute(QStringLiteral("LowerPane"), ConvertName(view_.ChosenLowerIndicator(), true));
    node.setAttribute(QStringLiteral("Hidden"), ConvertNames(view_.Hidden(), true).join(u','));
    if (useLocalCode_)
        node.setAttribute(QStringLiteral("UseLocalCode"), QStringLiteral("TRUE"));
    else
        node.removeAttribute(QStringLiteral("UseLocalCode"));
    if (!view_.Code().IsEmpty())
        node.setAttribute(QStringLiteral("Code"), services_.Codes.MakeCodeKey(view_.Code(), u'|'));
    const EBasePrice base = view_.BasePrice();
    node.setAttribute(QStringLiteral("BeginAxisPrice"), base == EBasePrice::Custom ? 0 : int(base));
    node.setAttribute(QStringLiteral("Sytle"), style_.isEmpty() ? NewStyleMark : style_);
}

void TDailyPanel::SetStyle(const QString& style) {
    const QString path = foundation::GetPageCssPath(style, QStringLiteral("Daily.xml"));
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    const QDomElement node = file.Document.documentElement()
                                 .firstChildElement(QStringLiteral("Panel"))
                                 .firstChildElement(QStringLiteral("TDailyPanel"));
    styleFile_ = node.isNull() ? QString() : path;
    if (node.isNull()) {
        foundation::GetDialogs().ShowMessage(QStringLiteral("配置不存在"));
        return;
    }
    const bool isNew = style == NewStyleName;
    style_ = isNew ? NewStyleMark : style;
    const TDailyLook before = std::exchange(chart_.Chart.Look, DefaultLook(isNew));
    chart_.Chart.Look.axisright = before.axisright;
    ReadLook(node, chart_.Chart.Look);
    // If the settings, loaded just before, are for this style, the background that the user chose stays.
    if (std::exchange(savedStyle_, QString()) == style_)
        chart_.Chart.Look.IscommonBackground = before.IscommonBackground;
    ReadLineColors(node, chart_.Chart.Panes);
    LoadBoard();
    chart_.RequestRepaint();
}

void TDailyPanel::LoadBoard() {
    const QString file = QStringLiteral("ACMValue.xml");
    const QString style = style_ == NewStyleMark ? NewStyleName : style_;
    for (const QString& path : {platform::GetSystemFolder() + file,
                                platform::AppPath(QStringLiteral("NewPages_Control/default/") + file),
                                foundation::GetPageCssPath(style, file)})
        board_.LoadBoardFile(path);  // the last one that exists counts
    if (!view_.Code().IsEmpty()) board_.ApplyCode(view_.Code());
    KeepRoom();
}

void TDailyPanel::KeepRoom() {
    chart_.Chart.BoardRoom = board_.Room();
    chart_.RequestRepaint();
}

void TDailyPanel::ShowCursorValues(bool compared, int slot) {
    boardSlot_ = slot;
    const TDailyChart& chart = chart_.Chart;
    const TDailySubGraphic* price = chart.PricePane();
    if (!price || view_.Code().IsEmpty()) return;
    const bool isOverlay = compared && price->Overlay;
    board_.ShowMinute(compared ? view_.ComparedCode() : view_.Code(),
                      (compared ? chart.Compared : chart.Main).Minutes.GetRecord(slot),
                      isOverlay ? price->Overlay->RefPrice.value_or(0) : view_.ReferenceAt(slot),
                      chart.TimeShift);
}

void TDailyPanel::ToggleMaximized() {
    TDailyChart& chart = chart_.Chart;
    chart.IsMaximized = !chart.IsMaximized;
    if (mini_) chart.Compact = !chart.IsMaximized;
    if (GetMainForm()) GetMainForm()->MaximizeComponent(this, chart.IsMaximized);
    chart_.RequestRepaint();
}

void TDailyPanel::ChooseCode() {
    const TQuoteCode code = pages::SelectQuoteCode(services_, this);
    if (code.IsEmpty()) return;
    SetUseSelfCode(true);  // else the desktop's code would come back when the page changes
    ShowCode(code);
}

void TDailyPanel::ChooseCompared() {
    const TQuoteCode code = pages::SelectQuoteCode(services_, this);
    if (code.IsEmpty() || code == view_.Code()) return;
    if (!view_.Compares()) hadCaption_ = chart_.Chart.ShowCaption;
    view_.StartCompare(code);
    ShowCursorValues(false, boardSlot_);
    chart_.Chart.ShowCaption = true;
    chart_.RequestRepaint();
}

void TDailyPanel::EndCompare() {
    view_.EndCompare();
    ShowCursorValues(false, boardSlot_);
    chart_.Chart.ShowCaption = hadCaption_;
    chart_.RequestRepaint();
}

void TDailyPanel::ToggleCompare() {
    chart_.Chart.ToggleCompare();
    view_.ReadLadder();
    ShowCursorValues(chart_.Chart.CompareShown, boardSlot_);
}

void TDailyPanel::ToggleSeries(TDailySubGraphic& pane, TDailySeries& series) {
    const auto shown =
        std::count_if(pane.Series.begin(), pane.Series.end(), [](const auto& one) { return one->Visible; });
    if (series.Line == ELine::Last || (series.Visible && shown == 1)) return;
    view_.Toggle(series.Name);
    chart_.RequestRepaint();
}

void TDailyPanel::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    board_.FitHeight();
    KeepRoom();
}

qintptr TDailyPanel::Notify(QObject*, int code, quintptr data, quintptr param) {
    if (pages::TakeDataNotice(*this, code, data, param)) return 0;
    if (code == pages::NC_ADD_TOOLS) {
        if (!mini_ && chart_.isVisible()) chart_.setFocus();
    } else if (code == pages::NC_KEY) {
        if (pages::NC_KEY.Data(data) == Qt::Key_Escape)
            *pages::NC_KEY.Param(param) = TakeEscape();
        else
            chart_.setFocus();
    }
    return 0;
}

bool TDailyPanel::TakeEscape() {
    if (chart_.TakeKey(Qt::Key_Escape)) return true;
    if (!view_.Compares()) return false;
    EndCompare();
    return true;
}

}  // namespace intraday
