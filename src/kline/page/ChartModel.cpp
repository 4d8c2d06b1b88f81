#include "kline/page/ChartModel.h"

#include "editors/TradeModels.h"
#include "foundation/TextTables.h"
#include "pages/ChartPeriods.h"

namespace kline {

using feeds::TBarFeed;

using datacenter::TDataID;
using datacenter::TKLineBar;
using datacenter::TQuoteCode;

namespace {

constexpr int RedrawInterval = 1000;
constexpr int UsualGap = 2, SignalGap = 10;

}  // namespace

TChartModel::TChartModel(const datacenter::TMarketServices& services, TChart& chart, QObject* parent)
    : QObject(parent), services_(services), chart_(chart), main_(services), compared_(services) {
    chart_.Host = this;
    chart_.RightGap = UsualGap;
    redraw_.setSingleShot(true);
    connect(&redraw_, &QTimer::timeout, this, &TChartModel::RedrawLive);
    connect(&main_, &TBarFeed::Loaded, this, [this] {
        if (isRenewing_) return;  // `ReachedTime` follows
        TakeMain();
        ShowNewest();
        Q_EMIT Loaded();
    });
    connect(&main_, &TBarFeed::Extended, this, [this] {
        if (isRenewing_) return;
        TakeMain();
        // A code may have fewer bars than a new chart shows, but more than the first answer.
        const bool isNewView = chart_.BarCount == DisplayCount + chart_.RightGap - 1;
        if (isNewView && !main_.HasOlder() && int(main_.Bars().size()) < DisplayCount) ShowNewest();
        // The user may have scrolled further meanwhile.
        if (!wantedDay_) chart_.RequestForWindow();
    });
    connect(&main_, &TBarFeed::Grown, this, &TChartModel::RedrawLater);
    connect(&main_, &TBarFeed::ReachedTime, this, [this] {
        if (std::exchange(isRenewing_, false)) {
            const quint32 newest = NewestTime();
            TakeMain();
            KeepView(newest);
        }
        if (!wantedDay_) return;
        const int bar = GetBars(false).FindBarByDay(*std::exchange(wantedDay_, std::nullopt));
        if (bar >= 0) {
            chart_.ScrollTo(bar);
            chart_.CursorBar = 0;
            Repaint();
        }
        Q_EMIT DayReached(bar >= 0);
    });
    connect(&compared_, &TBarFeed::Loaded, this, &TChartModel::TakeCompared);
    connect(&compared_, &TBarFeed::Extended, this, &TChartModel::TakeCompared);
    connect(&compared_, &TBarFeed::Grown, this, &TChartModel::RedrawLater);
}

TChartModel::~TChartModel() {
    chart_.Host = nullptr;
}

void TChartModel::Repaint() {
    chart_.IsLoading = main_.IsLoading();
    chart_.MarkForRepaint(ERepaint::Everything);
    Q_EMIT Changed();
}

void TChartModel::SetBars(const TQuoteCode& code, std::span<const TKLineBar> bars) {
    const datacenter::TCodeHandler& codes = services_.Codes;
    indicators_.SetKLineData(code, bars, codes.GetPriceDecimals(code), codes.GetVolumeDecimals(code));
}

QList<TQuoteCode> TChartModel::GetCodes() const {
    QList<TQuoteCode> codes;
    if (!Id().Code.IsEmpty()) codes.append(Id().Code);
    if (Compares()) codes.append(ComparedCode());
    for (const auto& [code, feed] : sources_)
        codes.append(code);
    return codes;
}

// Bars.

void TChartModel::Show(const TDataID& id, bool force) {
    const bool isHere = isRenewing_ || !main_.IsLoading();
    if (id == Id() && isHere && !isReplaying_ && !force) return main_.Prioritize();
    isReplaying_ = isRenewing_ = false;
    wantedDay_.reset();
    chart_.PeriodKind = id.Kind;
    chart_.PeriodMultiplier = id.Multiplier;
    chart_.Code = id.Code;
    indicators_.MainId = id;
    main_.Load(id, DisplayCount + TChart::SpareBars, force);
    if (main_.Bars().empty()) {
        // Removes the bars of the previous code or period while the new ones are being loaded.
        indicators_.ClearCodes();
        ClearSeries();
        chart_.SetCrosshairOn(false);
    }
    if (Compares()) {
        TDataID other = id;
        other.Code = ComparedCode();
        compared_.Load(other, DisplayCount + TChart::SpareBars, force);
    }
    for (const auto& [code, feed] : sources_) {
        TDataID other = id;
        other.Code = code;
        feed->Load(other, DisplayCount + TChart::SpareBars, force);
    }
    Repaint();
}

void TChartModel::Renew(const TQuoteCode& code) {
    const auto shown = indicators_.GetBars(code);
    if (code == Id().Code) isRenewing_ = !shown.empty();
    const auto renew = [&](TBarFeed& feed) {
        if (feed.Id().Code != code) return;
        feed.Load(feed.Id(), DisplayCount + TChart::SpareBars, true);
        if (!shown.empty()) feed.ReachBack(shown.front().Time);
    };
    renew(main_);
    renew(compared_);
    if (const auto source = sources_.find(code); source != sources_.end()) renew(*source->second);
}

void TChartModel::ClearSeries() {
    const auto clear = [](const TSubGraphic& pane) {
        for (const auto& series : pane.Series)
            series->Clear();
    };
    for (const auto& pane : chart_.Panes) {
        clear(*pane);
        if (pane->OverlayPane) clear(*pane->OverlayPane);
    }
}

void TChartModel::ShowNewest() {
    chart_.FirstBar = chart_.NewestFirstBar();
    const int bars = int(main_.Bars().size());
    const int shown = bars > 0 && bars < DisplayCount && !main_.HasOlder() ? bars + 1 : DisplayCount;
    chart_.BarCount = std::max(shown, chart_.MinBarCount) + chart_.RightGap - 1;
    Repaint();
}

void TChartModel::ShowBars(int count) {
    DisplayCount = count;
    const int firstBar = chart_.FirstBar;
    ShowNewest();
    chart_.FirstBar = firstBar;  // the user may have scrolled back, or practise there
    chart_.RequestForWindow();
}

void TChartModel::TakeMain() {
    if (isReplaying_) return;
    if (chart_.Practice.IsOn) return TakeOlderForPractice();
    SetBars(Id().Code, main_.Bars());
    ReachBackWithMain(compared_);
    for (const auto& [code, feed] : sources_)
        ReachBackWithMain(*feed);
    AlignCompared();
    Recalculate();
}

void TChartModel::ReachBackWithMain(TBarFeed& feed) {
    if (!main_.Bars().empty() && !feed.Id().Code.IsEmpty()) feed.ReachBack(main_.Bars().front().Time);
}

void TChartModel::TakeCompared() {
    if (!Compares()) return;
    SetBars(ComparedCode(), compared_.Bars());
    AlignCompared();
    Recalculate();
}

void TChartModel::AlignCompared() {
    if (Compares()) indicators_.AlignCompareCode(ComparedCode());
}

void TChartModel::TakeSource(const TBarFeed& feed) {
    SetBars(feed.Id().Code, feed.Bars());
    AlignCompared();  // the compared code may be the source
    Recalculate();
}

void TChartModel::RedrawLater() {
    if (isReplaying_ || redraw_.isActive()) return;
    const qint64 past = lastDraw_.isValid() ? lastDraw_.elapsed() : RedrawInterval;
    redraw_.start(int(std::max<qint64>(RedrawInterval - past, 0)));
}

void TChartModel::RedrawLive() {
    if (isReplaying_ || chart_.Practice.IsOn) return;
    lastDraw_.start();
    const quint32 newest = NewestTime();
    if (newest == 0) return TakeMain();
    const int before = int(indicators_.GetBars(Id().Code).size());
    indicators_.UpdateKLineData(Id().Code, main_.Bars());
    KeepAllInView(before);
    if (Compares()) indicators_.UpdateKLineData(ComparedCode(), compared_.Bars());
    AlignCompared();
    for (const auto& [code, feed] : sources_)
        indicators_.UpdateKLineData(code, feed->Bars());
    KeepView(newest);
    Recalculate();
}

/// If all bars of a code are visible, as it has only a few, new ones are shown in addition.
void TChartModel::KeepAllInView(int before) {
    const int shown = chart_.BarCount - chart_.RightGap + 1, bars = int(main_.Bars().size());
    if (shown <= before || shown >= DisplayCount || main_.HasOlder()) return;
    chart_.BarCount = std::max(shown, std::min(bars + 1, DisplayCount)) + chart_.RightGap - 1;
}

quint32 TChartModel::NewestTime() const {
    const auto bars = indicators_.GetBars(Id().Code);
    return bars.empty() ? 0 : bars.back().Time;
}

void TChartModel::KeepView(quint32 newest) {
    if (chart_.FirstBar > chart_.NewestFirstBar())
        chart_.FirstBar += std::max(indicators_.FindBarByTime(Id().Code, newest), 0);
}

void TChartModel::StartReplay(std::vector<TKLineBar> bars) {
    isReplaying_ = true;
    chart_.SetCrosshairOn(false);
    chart_.FirstBar = chart_.NewestFirstBar();
    Replay(std::move(bars));
}

void TChartModel::Replay(std::vector<TKLineBar> bars) {
    const quint32 newest = NewestTime();
    SetBars(Id().Code, bars);
    KeepView(newest);
    AlignCompared();
    Recalculate();
}

void TChartModel::EndReplay() {
    if (!std::exchange(isReplaying_, false)) return;
    TakeMain();
    ShowNewest();
}

void TChartModel::GoToDay(quint32 day) {
    wantedDay_ = day;
    // Also loads the bars to the left of that day, with twice their time for nights and weekends.
    const qint64 window = 2ll * chart_.BarCount * pages::PeriodSeconds(Id().Kind, Id().Multiplier);
    main_.ReachBack(quint32(std::max<qint64>(day - window - foundation::SecondsPerDay, 0)));
}

TChartBars TChartModel::GetBars(bool compared) const {
    const TQuoteCode& code = compared ? ComparedCode() : Id().Code;
    const bool hasTimes = Id().Kind < datacenter::EPeriodKind::Day;
    return {indicators_.GetBars(code), services_.Codes.GetPriceDecimals(code), hasTimes ? TimeShift : 0};
}

void TChartModel::SetPractice(bool on) {
    if (chart_.Practice.IsOn == on) return;
    const TPractice before = std::exchange(chart_.Practice, {.IsOn = on});
    if (on) {
        const auto bars = indicators_.GetBars(Id().Code);
        practiceBars_.assign(bars.begin(), bars.end());
        practiceBegin_ = NewestTime();
        return Repaint();
    }
    practiceBars_.clear();
    if (before.Bar.Time != 0) projected_.push_back(before.Position);
    // The bar at the right edge stays there, although projected ones are removed.
    chart_.FirstBar -= int(std::ranges::count_if(std::exchange(projected_, {}),
                                                 [at = chart_.FirstBar](int bar) { return bar < at; }));
    TakeMain();
    KeepView(practiceBegin_);
    Repaint();
}

void TChartModel::TakeOlderForPractice() {
    const auto& bars = main_.Bars();
    const auto end = practiceBars_.empty()
                         ? bars.end()
                         : std::ranges::lower_bound(bars, practiceBars_.front().Time, {}, &TKLineBar::Time);
    practiceBars_.insert(practiceBars_.begin(), bars.begin(), end);
    ProjectedBarChanged();
}

void TChartModel::ProjectedBarChanged() {
    TPractice& practice = chart_.Practice;
    std::vector<TKLineBar> bars = practiceBars_;
    if (practice.Bar.Time != 0) {
        const size_t later = std::min(bars.size(), size_t(std::max(practice.Position, 0)));
        const auto place = bars.end() - qsizetype(later);
        // Later bars are moved by the same time, so that times keep increasing.
        const quint32 length = place == bars.begin() ? 0 : practice.Bar.Time - (place - 1)->Time;
        for (auto bar = place; bar != bars.end(); ++bar)
            bar->Time += length;
        bars.insert(place, practice.Bar);
        if (!practice.EditingBar) {
            practiceBars_ = bars;
            for (int& bar : projected_)
                bar += bar >= int(later);
            projected_.push_back(int(later));
            practice.Bar = {};
        }
    }
    SetBars(Id().Code, bars);
    AlignCompared();
    Recalculate();
}

// The market.

void TChartModel::TakeHistory(const datacenter::THisEventParam& answer) {
    main_.TakeHistory(answer);
    compared_.TakeHistory(answer);
    for (const auto& [code, feed] : sources_)
        feed->TakeHistory(answer);
}

void TChartModel::TakeQuote(const datacenter::TDailyHQ& change) {
    main_.TakeQuote(change);
    compared_.TakeQuote(change);
    if (const auto source = sources_.find(change.Code); source != sources_.end())
        source->second->TakeQuote(change);
}

void TChartModel::QuotesUpdated() {
    main_.QuotesUpdated();
    compared_.QuotesUpdated();
    for (const auto& [code, feed] : sources_)
        feed->QuotesUpdated();
}

// Panes and their indicators.

void TChartModel::SetPanes(const TPaneLayout& panes) {
    chart_.SetCrosshairOn(false);
    chart_.ActivePaneIndex = chart_.SelectedPaneIndex = chart_.CursorPane = -1;
    chart_.Panes.clear();
    for (const TPaneTemplate& wanted : panes) {
        chart_.Panes.push_back(wanted.MakePane());
        if (wanted.HasIndicator) LoadOrReplace(*chart_.Panes.back(), wanted.Name);
    }
    if (Compares())
        for (const auto& pane : chart_.Panes)
            MakeOverlayPane(*pane);
    MarkSignalPanes();
    FollowSources();
    Recalculate();
}

TPaneLayout TChartModel::GetPanes() const {
    TPaneLayout panes;
    for (const auto& pane : chart_.Panes)
        panes.push_back(TPaneTemplate::Of(*pane));
    return panes;
}

/// `name` is a copy, as it may be the pane's own name, which changes here.
void TChartModel::LoadOrReplace(TSubGraphic& pane, QString name) {
    pane.ShowParams = true;
    if (indicators_.LoadIndicator(name, pane)) return;
    const QDomElement first = foundation::KLineIndicators().GetRoot().firstChildElement().firstChildElement();
    if (!first.isNull())
        indicators_.LoadIndicator(first.attribute(QStringLiteral("Name")), pane);
    else if (&pane == chart_.Panes.front().get())
        indicators_.LoadCandles(pane);  // without a catalogue; the layout keeps its indicators
    Q_EMIT IndicatorMissing(name);
}

void TChartModel::SetPaneIndicator(int index, const QString& name) {
    if (chart_.Panes.empty()) return;
    TSubGraphic& pane = *chart_.Panes[size_t(
        index >= 0 && index < int(chart_.Panes.size()) ? index : int(chart_.Panes.size()) - 1)];
    LoadOrReplace(pane, name);
    if (pane.OverlayPane) MakeOverlayPane(pane);
    MarkSignalPanes();
    FollowSources();
    CalculatePane(pane);
    Repaint();
}

void TChartModel::ReloadIndicators() {
    for (const auto& pane : chart_.Panes) {
        if (pane->ShowParams) LoadOrReplace(*pane, pane->IndicatorName);
        if (pane->OverlayPane) MakeOverlayPane(*pane);
    }
    MarkSignalPanes();
    FollowSources();
    Recalculate();
}

void TChartModel::MarkSignalPanes() {
    const QString signal = foundation::K("str10");
    chart_.RightGap = UsualGap;
    for (const auto& pane : chart_.Panes) {
        pane->SignalPane = pane->ShowParams && !signal.isEmpty() && pane->IndicatorName == signal;
        if (pane->SignalPane) chart_.RightGap = SignalGap;
    }
    if (chart_.BarCount <= chart_.RightGap)  // no bar would be visible
        chart_.BarCount = chart_.MinBarCount + chart_.RightGap - 1;
}

void TChartModel::FollowSources() {
    QSet<TQuoteCode> wanted;
    for (const auto& pane : chart_.Panes)
        for (const QString& source : pane->Sources) {
            const TQuoteCode code = datacenter::ParseCodeKey(source);
            if (!code.IsEmpty()) wanted.insert(code);
        }
    std::erase_if(sources_, [&](const auto& source) { return !wanted.contains(source.first); });
    for (const TQuoteCode& code : wanted) {
        std::unique_ptr<TBarFeed>& feed = sources_[code];
        if (feed) continue;
        feed = std::make_unique<TBarFeed>(services_);
        for (const auto change : {&TBarFeed::Loaded, &TBarFeed::Extended})
            connect(feed.get(), change, this, [this, source = feed.get()] { TakeSource(*source); });
        connect(feed.get(), &TBarFeed::Grown, this, &TChartModel::RedrawLater);
        if (Id().Code.IsEmpty()) continue;
        TDataID id = Id();
        id.Code = code;
        feed->Load(id, DisplayCount + TChart::SpareBars);
        ReachBackWithMain(*feed);
    }
}

void TChartModel::CalculatePane(TSubGraphic& pane) {
    if (!pane.ShowParams) return;
    indicators_.CalcIndicator(Id().Code, pane);
    if (pane.OverlayPane) indicators_.CalcIndicator(ComparedCode(), *pane.OverlayPane);
}

void TChartModel::RunTradeModels() {
    const auto areOn = [this] {
        const editors::TTradeModels* const models = editors::FindTradeModels();
        return models && models->FormulaModelSwitch && !isReplaying_ && !chart_.Practice.IsOn;
    };
    if (!areOn() || std::exchange(modelsWait_, true)) return;
    QMetaObject::invokeMethod(
        this,
        [this, areOn] {
            modelsWait_ = false;
            if (areOn()) editors::TradeModels().EvaluateModels(Id().Code, indicators_.GetInputs(Id().Code));
        },
        Qt::QueuedConnection);
}

void TChartModel::Recalculate() {
    for (const auto& pane : chart_.Panes)
        CalculatePane(*pane);
    RunTradeModels();
    Repaint();
}

// Comparison.

void TChartModel::MakeOverlayPane(TSubGraphic& pane) {
    auto overlay = std::make_unique<TSubGraphic>();
    overlay->Assign(pane);
    overlay->IsOverlay = true;
    pane.SharedOverlayRange = overlay->SharedOverlayRange = sharedScale_;
    overlay->ShowParams = pane.ShowParams && indicators_.LoadIndicator(pane.IndicatorName, *overlay);
    if (pane.ShowParams && !overlay->ShowParams && &pane == chart_.Panes.front().get()) {
        indicators_.LoadCandles(*overlay);  // like the pane itself, without a catalogue
        overlay->ShowParams = true;
    }
    pane.OverlayPane = std::move(overlay);
}

void TChartModel::StartCompare(const TQuoteCode& code) {
    if (Id().Code.IsEmpty() || code.IsEmpty() || chart_.Panes.empty()) return;
    if (!Compares()) axisSideBefore_ = chart_.AxisSide;
    StopCompare();
    chart_.AxisSide = 2;
    TDataID id = Id();
    id.Code = code;
    for (const auto& pane : chart_.Panes)
        MakeOverlayPane(*pane);
    compared_.Load(id, int(main_.Bars().size()), true);
    ReachBackWithMain(compared_);
    Q_EMIT ComparedChanged();
    Repaint();
}

void TChartModel::StopCompare() {
    if (!Compares()) return;
    chart_.SetCrosshairOn(false);
    for (const auto& pane : chart_.Panes)
        pane->OverlayPane.reset();
    if (!sources_.contains(ComparedCode())) indicators_.RemoveCode(ComparedCode());
    compared_.Clear();
    chart_.OverlayOnTop = false;
    chart_.AxisSide = axisSideBefore_;
    Q_EMIT ComparedChanged();
    Repaint();
}

const TQuoteCode& TChartModel::CodeInView() const {
    return Compares() && chart_.OverlayOnTop ? ComparedCode() : Id().Code;
}

void TChartModel::SetSharedScale(bool on) {
    sharedScale_ = on;
    for (const auto& pane : chart_.Panes) {
        pane->SharedOverlayRange = on;
        if (pane->OverlayPane) pane->OverlayPane->SharedOverlayRange = on;
    }
    Repaint();
}

}  // namespace kline
