#include "intraday/tick/TickPanel.h"

#include "controls/Colors.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "intraday/ChartTexts.h"
#include "intraday/page/MenuItems.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

#include <QApplication>
#include <QVBoxLayout>

namespace intraday {

using controls::ESeriesKind;
using datacenter::TQuoteCode;

namespace {

constexpr int TickCount = 2000;
const QString NewStyle = QStringLiteral("NewStyle");

/// The price that all tick charts of the program draw; not set until the user has chosen it or the first
/// chart has loaded its settings.
std::optional<ETickPrice>& ChosenPrice() {
    static std::optional<ETickPrice> price;
    return price;
}

ETickPrice TickPriceKind() {
    return ChosenPrice().value_or(ETickPrice::Last);
}

ELine LineOf(ETickPrice price) {
    return price == ETickPrice::Bid ? ELine::Bid : price == ETickPrice::Ask ? ELine::Ask : ELine::Last;
}

/// The title for charts of this price. The last price, the usual one, isn't named.
tick::EText TitleOf(ETickPrice price) {
    return price == ETickPrice::Bid   ? tick::BidPriceItem
           : price == ETickPrice::Ask ? tick::AskPriceItem
                                      : tick::Title;
}

/// The first values of an RSI are zeros without a meaning. Replaces them by the first real one.
void HideLeadingZeros(const TDailySubGraphic& pane) {
    for (const auto& series : pane.Series) {
        auto* line = dynamic_cast<TDailySeries*>(series.get());
        if (!line || line->Line < ELine::Rsi1 || line->Line > ELine::Rsi3) continue;
        const std::span<const double> values = line->Values.Values();
        const auto first =
            std::find_if(values.begin(), values.end(), [](double value) { return value != 0; });
        if (first == values.end()) continue;
        const double real = *first;
        const auto count = int(first - values.begin());
        for (int i = 0; i < count; ++i)
            line->SetValue(i, real);
    }
}

}  // namespace

TTickPanel2::TTickPanel2(datacenter::TMarketServices& services, QWidget* parent)
    : QWidget(parent),
      services_(services),
      chart_(this),
      board_(services.Codes, this),
      live_(services),
      ticks_(services, datacenter::EPeriodKind::Ticks) {
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(&chart_);
    board_.LoadBoardFile(platform::AppPath(QStringLiteral("NewPages_Control/default/Tick2.xml")));
    board_.move(0, 26);
    board_.raise();
    MakePanes();
    ConnectChart();
    connect(&live_, &pages::TLiveWatch::Changed, this, [this] {
        chart_.Chart.IsLost = live_.IsLost();
        chart_.RequestRepaint();
    });
    ticks_.SetMostTicks(TickCount);
    connect(&ticks_, &feeds::TDayFeed::Loaded, this, [this] { Update(0); });
    connect(&ticks_, &feeds::TDayFeed::Grown, this, [this] { Update(chart_.Chart.ValueCount()); });
}

void TTickPanel2::MakePanes() {
    const auto add = [this](daily::EText caption, double share, std::initializer_list<ELine> lines,
                            ESeriesKind kind) {
        auto pane = std::make_unique<TDailySubGraphic>();
        pane->Caption = Text(caption);
        pane->ClassifyByCaption();
        pane->HeightPercent = share;
        pane->Visible = false;
        for (const ELine line : lines) {
            const bool isSticks = line == ELine::Volume || line == ELine::Macd;
            const QColor white(Qt::white);
            const auto color = caption == daily::PricePane ? std::optional(white) : std::nullopt;
            pane->Series.push_back(
                CreateSeries(LineName(line), isSticks ? ESeriesKind::LineSticks : kind, kind, color));
        }
        panes_.push_back(std::move(pane));
        chart_.Chart.Panes.push_back(panes_.back().get());
    };
    add(daily::PricePane, 70, {ELine::Last, ELine::Bid, ELine::Ask}, ESeriesKind::Line);
    add(daily::VolumePane, 30, {ELine::Volume}, ESeriesKind::Line);
    add(daily::MacdPane, 30, {ELine::Diff, ELine::Dea, ELine::Macd}, ESeriesKind::Line);
    add(daily::RsiPane, 30, {ELine::Rsi1, ELine::Rsi2, ELine::Rsi3}, ESeriesKind::Line);
    for (size_t i = 1; i < panes_.size(); ++i)
        panes_[i]->Title = Text(std::array{tick::VolumePane, tick::MacdPane, tick::RsiPane}[i - 1]);
    panes_.front()->Visible = true;

    const QString hidden = GetTickZbConfigValue(QStringLiteral("not"));
    const QString first = GetTickZbConfigValue(QStringLiteral("firstshow"));
    for (const auto item : {tick::VolumeItem, tick::MacdItem, tick::RsiItem})
        lowerItems_ += hidden.contains(Text(item)) ? QString() : Text(item);
    const auto named = std::ranges::find_if(
        lowerItems_, [&](const QString& item) { return !item.isEmpty() && first.contains(item); });
    ShowLower(named == lowerItems_.end() ? lowerItems_.front() : *named);
}

void TTickPanel2::ConnectChart() {
    TChartEvents& events = chart_.Chart.Events;
    events.OnPressed = [this] {
        if (GetMainForm()) GetMainForm()->SetActiveComponent(this);
    };
    events.OnCrosshairChange = [this](bool shown) { board_.SetWanted(shown && !code_.IsEmpty()); };
    events.OnCursorSlot = [this](bool, int slot) { ShowCursorTick(slot); };
    events.OnOwnCodeClick = [this] { SetUseSelfCode(!GetUseSelfCode()); };
    events.OnMenu = [this](const QPointF& at) {
        QMenu menu;
        FillMenu(menu);
        menu.exec(chart_.mapToGlobal(at.toPoint()));
    };
    events.OnUpDownKey = events.OnWheel = [this](bool up) {
        chart_.Chart.Zoom(up);
        chart_.RequestRepaint();
    };
}

QList<TQuoteCode> TTickPanel2::GetCodes() {
    return code_.IsEmpty() ? QList<TQuoteCode>() : QList{code_};
}

void TTickPanel2::SetCode(const TQuoteCode& code) {
    if (!services_.Codes.IsValidCode(code)) return;
    TTickChart& chart = chart_.Chart;
    if (code != code_) chart.Capacity = TTickChart::UsualCapacity;  // the page may only be shown again
    code_ = code;
    chart.HasCode = true;
    chart.Main.PriceDecimals = services_.Codes.GetPriceDecimals(code);
    chart.Main.VolumeDecimals = services_.Codes.GetVolumeDecimals(code);
    chart.Main.Minutes.IsSpread = code.Market == datacenter::ArbitrageMarket;
    // The scales are set at the first trade.
    chart.PricePane()->RefPrice.reset();
    chart.ResetScales();
    board_.ApplyCode(code, QStringLiteral("acc"));
    KeepRoom();
    live_.SetCode(code);
    ticks_.Load(code);
    UpdateTimeShift();
    Update(0);
    chart.SetCrosshairShown(false);
}

void TTickPanel2::CodeReset(const TQuoteCode& code) {
    if (code == code_) Reload();
}

void TTickPanel2::OnHisData(const datacenter::THisEventParam& answer) {
    ticks_.TakeHistory(answer);
}

void TTickPanel2::OnRealHQ(const datacenter::TDailyHQ& change) {
    ticks_.TakeQuote(change);
}

void TTickPanel2::OnQuotesUpdated() {
    ticks_.QuotesUpdated();
}

void TTickPanel2::WriteTitle() {
    if (code_.IsEmpty()) return;
    TTickChart& chart = chart_.Chart;
    chart.Main.Title = services_.Prices.GetNameText(code_) + u' ' + Text(TitleOf(TickPriceKind()));
    chart.Note = ticks_.IsLoading() ? Text(tick::Loading) : QString();
}

void TTickPanel2::Update(int from) {
    TTickChart& chart = chart_.Chart;
    WriteTitle();
    for (const auto& series : panes_.front()->Series) {
        const auto* line = dynamic_cast<const TDailySeries*>(series.get());
        series->Visible = line && line->Line == LineOf(TickPriceKind());
    }
    chart.Main.Minutes.LoadTicks(ticks_.Ticks(), ticks_.TickBefore(), from);
    for (TDailySubGraphic* pane : chart.Panes) {
        if (!pane->Visible) continue;
        pane->Lines.Update(pane->Series, chart.Main.Minutes.Records(), from);
        if (from == 0) HideLeadingZeros(*pane);
    }
    chart_.RequestRepaint();
}

void TTickPanel2::ShowCursorTick(int slot) {
    const std::span<const datacenter::TTickRecord> ticks = ticks_.Ticks();
    const datacenter::TQuoteRecord* quote = services_.Prices.GetQuoteRecord(code_);
    if (!quote || slot < 0 || slot >= int(ticks.size())) return;
    const quint32 before = slot > 0 ? ticks[size_t(slot) - 1].Volume : ticks_.TickBefore().Volume;
    board_.ShowTick(code_, ticks[size_t(slot)], before, quote->PrevSettlement, chart_.Chart.TimeShift);
}

void TTickPanel2::UpdateTimeShift() {
    chart_.Chart.TimeShift = localTime_ ? services_.Codes.BeijingShift(code_) : 0;
}

void TTickPanel2::SetActive(bool active) {
    if (chart_.Chart.Active != active) {
        chart_.Chart.Active = active;
        chart_.update();
    }
    if (active && chart_.isVisible()) chart_.setFocus();
}

void TTickPanel2::SetUseSelfCode(bool on) {
    chart_.Chart.OwnCode = on;
    chart_.RequestRepaint();
}

void TTickPanel2::LoadSettings(QDomElement node) {
    if (node.isNull()) return;
    TDailyLook& look = chart_.Chart.Look;
    const auto take = [&node](const char* name, QColor& color) {
        color = controls::ColorFromText(node.attribute(QLatin1String(name)), color);
    };
    take("BorderColor", look.borderColor);
    take("ColorBackground", look.ColorBackground);
    take("GridColor", look.GridColor);
    look.NewStyle = node.attribute(QStringLiteral("Style")) == NewStyle;
    // A style file has only colours and the look.
    chart_.Chart.PriceFollow =
        platform::XmlBool(node, QStringLiteral("PriceFollow"), chart_.Chart.PriceFollow);
    localTime_ = platform::XmlBool(node, QStringLiteral("ShowBeijingTime"), localTime_);
    UpdateTimeShift();
    if (const QString price = QStringLiteral("Price"); !ChosenPrice() && node.hasAttribute(price))
        ChosenPrice() = ETickPrice(std::clamp(platform::XmlInt(node, price), 0, 2));
    const QStringList heights = node.attribute(QStringLiteral("Heights")).split(u',');
    for (size_t i = 0; i < panes_.size(); ++i)
        if (const double height = heights.value(qsizetype(i)).toDouble(); height > 0 && height < 100)
            panes_[i]->HeightPercent = height;
    const QString lower = node.attribute(QStringLiteral("LowerPane"));
    if (!lower.isEmpty() && lowerItems_.contains(lower)) ShowLower(lower);
    chart_.RequestRepaint();
}

void TTickPanel2::SaveSettings(QDomElement node) {
    if (node.isNull()) return;
    const TDailyLook& look = chart_.Chart.Look;
    node.setAttribute(QStringLiteral("BorderColor"), int(controls::ColorToRef(look.borderColor)));
    node.setAttribute(QStringLiteral("ColorBackground"), int(controls::ColorToRef(look.ColorBackground)));
    node.setAttribute(QStringLiteral("GridColor"), int(controls::ColorToRef(look.GridColor)));
    node.setAttribute(QStringLiteral("Style"), look.NewStyle ? NewStyle : QString());
    node.setAttribute(QStringLiteral("PriceFollow"), platform::XmlBoolText(chart_.Chart.PriceFollow));
    node.setAttribute(QStringLiteral("ShowBeijingTime"), platform::XmlBoolText(localTime_));
    node.setAttribute(QStringLiteral("Price"), int(TickPriceKind()));
    QStringList heights;
    for (const auto& pane : panes_)
        heights += QString::number(pane->HeightPercent);
    node.setAttribute(QStringLiteral("Heights"), heights.join(u','));
    for (qsizetype i = 0; i < lowerItems_.size(); ++i)
        if (panes_[size_t(i) + 1]->Visible) node.setAttribute(QStringLiteral("LowerPane"), lowerItems_[i]);
}

void TTickPanel2::SetStyle(const QString& style) {
    const QString path = foundation::GetPageCssPath(style, QStringLiteral("Tick2.xml"));
    const platform::TXmlLoadResult file = platform::LoadXmlFile(path);
    const bool isThere = file.State == platform::EXmlLoad::Loaded;
    styleFile_ = isThere ? path : QString();
    if (isThere)
        LoadSettings(file.Document.documentElement());
    else
        foundation::GetDialogs().ShowMessage(QStringLiteral("配置不存在"));
}

void TTickPanel2::ShowPrice(ETickPrice price) {
    ChosenPrice() = price;
    for (QWidget* widget : QApplication::allWidgets())
        if (auto* page = dynamic_cast<TTickPanel2*>(widget)) page->Update(0);
}

void TTickPanel2::ShowLower(const QString& item) {
    for (size_t i = 1; i < panes_.size(); ++i)
        panes_[i]->Visible = !item.isEmpty() && lowerItems_.value(qsizetype(i) - 1) == item;
    Update(0);
}

void TTickPanel2::FillMenu(QMenu& menu) {
    const auto addPrice = [&](tick::EText text, ETickPrice price) {
        const auto click = [this, price] { ShowPrice(price); };
        AddMenuItem(menu, Text(text), this, click, TickPriceKind() == price);
    };
    addPrice(tick::LastPriceItem, ETickPrice::Last);
    addPrice(tick::BidPriceItem, ETickPrice::Bid);
    addPrice(tick::AskPriceItem, ETickPrice::Ask);
    menu.addSeparator();
    AddMenuItem(menu, Text(tick::Refresh), this, [this] { Reload(); });
    const auto toggleTime = [this] {
        localTime_ = !localTime_;
        UpdateTimeShift();
        chart_.RequestRepaint();
    };
    AddMenuItem(menu, Text(tick::LocalTime), this, toggleTime, localTime_);
    const auto toggleFollow = [this] {
        chart_.Chart.PriceFollow = !chart_.Chart.PriceFollow;
        chart_.RequestRepaint();
    };
    AddMenuItem(menu, Text(tick::PriceFollow), this, toggleFollow, chart_.Chart.PriceFollow);
    QMenu* panes = menu.addMenu(Text(tick::ChangePane));
    for (int i = 0; i < lowerItems_.size(); ++i) {
        const QString item = lowerItems_[i];
        const auto click = [this, item] { ShowLower(item); };
        if (!item.isEmpty()) AddMenuItem(*panes, item, this, click, panes_[size_t(i) + 1]->Visible);
    }
}

void TTickPanel2::resizeEvent(QResizeEvent* event) {
    QWidget::resizeEvent(event);
    board_.FitHeight();
    KeepRoom();
}

void TTickPanel2::KeepRoom() {
    chart_.Chart.BoardRoom = board_.Room();
    chart_.RequestRepaint();
}

}  // namespace intraday
