#include "kline/indicators/DataCA.h"

#include "datacenter/TradingTimes.h"
#include "formula/ParseScript.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "kline/BarStream.h"
#include "kline/ChartHost.h"
#include "kline/indicators/SeriesFilling.h"
#include "kline/indicators/TradingSignals.h"

#include <QRegularExpression>
#include <QSet>

#include <array>
#include <cstring>

#include <algorithm>

namespace kline {

using datacenter::TKLineBar;
using datacenter::TQuoteCode;
using script::TSeries;

namespace {

enum class EScale { None, Price, Volume };

/// A field of the bars, with its names in formulas.
struct TInput {
    const char* Names[2];
    EScale Scale;  // whose decimals the stored whole number has
    double (*Value)(const TKLineBar& bar);
};
constexpr TInput Inputs[]{
    {{"time", ""}, EScale::None, [](const TKLineBar& bar) { return double(bar.Time); }},
    {{"open", "o"}, EScale::Price, [](const TKLineBar& bar) { return double(bar.Open); }},
    {{"high", "h"}, EScale::Price, [](const TKLineBar& bar) { return double(bar.High); }},
    {{"low", "l"}, EScale::Price, [](const TKLineBar& bar) { return double(bar.Low); }},
    {{"close", "c"}, EScale::Price, [](const TKLineBar& bar) { return double(bar.Close); }},
    {{"vol", "accept"}, EScale::Volume, [](const TKLineBar& bar) { return double(bar.Volume); }},
    {{"hold", ""}, EScale::Volume, [](const TKLineBar& bar) { return double(bar.OpenInterest); }},
    {{"acceptmoney", ""},
     EScale::Volume,
     [](const TKLineBar& bar) { return double(datacenter::ReadAmount(bar.Amount)); }},
    {{"avprice", "avg"}, EScale::Price, [](const TKLineBar& bar) { return double(bar.Average); }},
};

const TInput* FindInput(const QString& name) {
    for (const TInput& input : Inputs)
        for (const char* inputName : input.Names)
            if (name == QLatin1StringView(inputName)) return &input;
    return nullptr;
}

TSeries ReadInput(const TInput& input, std::span<const TKLineBar> bars, double unit) {
    TSeries series = TSeries::Uninitialized(qsizetype(bars.size()));
    std::ranges::transform(bars, series.Edit().begin(),
                           [&](const TKLineBar& bar) { return input.Value(bar) / unit; });
    return series;
}

bool AreSame(const TKLineBar& a, const TKLineBar& b) {
    return std::memcmp(&a, &b, sizeof a) == 0;
}

}  // namespace

struct TDataCA::TBarStream {
    TQuoteCode Code;
    int Decimals = 0, VolumeDecimals = 0;
    std::vector<TKLineBar> Received;
    std::optional<std::vector<TKLineBar>> Aligned;  // to the main code; used in place of `Received`

    int Load = 0;                                   // counts full loads, after which any bar may differ
    int Version = 0;                                // counts all changes
    std::array<TSeries, std::size(Inputs)> Series;  // inputs of formulas; made when needed

    const std::vector<TKLineBar>& Bars() const { return Aligned ? *Aligned : Received; }
    double Divisor() const { return foundation::PowerOf10(Decimals); }
    double DivisorOf(const TInput& input) const {
        if (input.Scale == EScale::None) return 1;
        return foundation::PowerOf10(input.Scale == EScale::Price ? Decimals : VolumeDecimals);
    }

    void BarsLoaded() {
        ++Load;
        ++Version;
        Series = {};
    }
    void NewestChanged() {
        ++Version;
        Series = {};
    }
    /// The values of an input. All indicators share them.
    const TSeries& SeriesOf(size_t input) {
        if (Series[input].IsEmpty())
            Series[input] = ReadInput(Inputs[input], Bars(), DivisorOf(Inputs[input]));
        return Series[input];
    }
};

/// An indicator over the bars of one code.
struct TDataCA::TCalculation {
    formula::TParseScript Script;
    int Load = 0;
    int Version = 0;
    std::vector<int> SourceVersions;
    int FullRun = 0;   // number of the last full run
    size_t Count = 0;  // bars in the last run; 0: the next one is a full run
    bool HasFailed = false;
};

struct TDataCA::TIndicatorEngine {
    struct TSource {
        QString Name;
        TQuoteCode Code;
        const TInput* Input;  // null for a field that bars don't have
    };

    QString Formula;
    QStringList Numbers, Series;
    QStringList SourceCodes;
    std::vector<TSource> Sources;
    QSet<QString> Words;  // of the formula; only inputs that it names are passed on
    std::unordered_map<TQuoteCode, std::unique_ptr<TCalculation>> Calculations;
    bool IsBroken = false;  // the formula fails even without bars

    explicit TIndicatorEngine(const formula::TIndicator& indicator)
        : Formula(indicator.Formula),
          Numbers(formula::NumberParams(indicator)),
          Series(formula::SeriesParams(indicator)) {
        for (const formula::TIndicatorParam& param : indicator.Params) {
            if (formula::ParamKindOf(param.Kind) != formula::EParamKind::Code) continue;
            SourceCodes += param.SourceCode();
            Sources.push_back({param.Name.trimmed().toLower(), datacenter::ParseCodeKey(param.SourceCode()),
                               FindInput(param.SourceField())});
        }
        static const QRegularExpression gaps(QStringLiteral("\\W+"));
        const QStringList words = Formula.toLower().split(gaps);
        Words = QSet(words.begin(), words.end());
        // Built-in functions read these, even if the formula doesn't name them.
        for (const char* name : {"time", "h", "l", "c"})
            Words += QString::fromLatin1(name);
    }

    bool Compile(formula::TParseScript& script) const {
        script.ResetIfChanged(Formula);
        return script.Compile(Formula, Numbers, Series);
    }
};

TDataCA::TDataCA(foundation::TZBManager& catalogue) : catalogue_(catalogue) {}
TDataCA::~TDataCA() = default;

TDataCA::TBarStream* TDataCA::FindStream(const TQuoteCode& code) const {
    const auto found = streams_.find(code);
    return found == streams_.end() ? nullptr : found->second.get();
}

TDataCA::TIndicatorEngine* TDataCA::FindEngine(const TSubGraphic& pane) const {
    const auto found = engines_.find(pane.IndicatorName);
    return found == engines_.end() ? nullptr : found->second.get();
}

void TDataCA::SetKLineData(const TQuoteCode& code, std::span<const TKLineBar> bars, int priceDecimals,
                           int volumeDecimals) {
    std::unique_ptr<TBarStream>& stream = streams_[code];
    if (!stream) stream = std::make_unique<TBarStream>();
    stream->Code = code;
    stream->Decimals = priceDecimals;
    stream->VolumeDecimals = volumeDecimals;
    stream->Received.assign(bars.begin(), bars.end());
    stream->Aligned.reset();
    stream->BarsLoaded();
}

int TDataCA::UpdateKLineData(const TQuoteCode& code, std::span<const TKLineBar> bars) {
    TBarStream* stream = FindStream(code);
    if (!stream || stream->Received.empty()) return 0;
    std::vector<TKLineBar>& own = stream->Received;
    const auto first = std::ranges::lower_bound(bars, own.back().Time, {}, &TKLineBar::Time);
    const auto changed = int(bars.end() - first);
    if (changed == 0 || (changed == 1 && AreSame(*first, own.back()))) return 0;
    if (first->Time == own.back().Time) own.pop_back();
    own.insert(own.end(), first, bars.end());
    stream->NewestChanged();
    return changed;
}

void TDataCA::RemoveCode(const TQuoteCode& code) {
    streams_.erase(code);
    for (const auto& [name, engine] : engines_)
        engine->Calculations.erase(code);
}

void TDataCA::ClearCodes() {
    streams_.clear();
    for (const auto& [name, engine] : engines_)
        engine->Calculations.clear();
}

void TDataCA::AlignCompareCode(const TQuoteCode& otherCode) {
    const TBarStream* main = FindStream(MainId.Code);
    TBarStream* other = FindStream(otherCode);
    if (!main || !other || main == other) return;
    std::vector<TKLineBar> aligned;
    if (!other->Received.empty()) {
        const quint32 begin = other->Received.front().Time;
        // If the other code began on a Tuesday, its first week belongs to the main code's bar with the time
        // of the Monday.
        const auto first = std::ranges::partition_point(main->Received, [&](const TKLineBar& bar) {
            return bar.Time < begin && !datacenter::IsSameKLinePeriod(MainId, bar.Time, begin);
        });
        aligned = AlignKLineStream(MainId, {first, main->Received.end()}, other->Received);
    }
    const std::vector<TKLineBar>& before = other->Bars();
    const auto change = std::ranges::mismatch(aligned, before, AreSame);
    const bool isUnchanged = change.in1 == aligned.end() && change.in2 == before.end();
    const bool isNewest =
        !before.empty() && change.in2 >= before.end() - 1 && aligned.size() >= before.size();
    other->Aligned = std::move(aligned);
    if (isUnchanged) return;
    if (isNewest)
        other->NewestChanged();
    else
        other->BarsLoaded();
}

std::span<const TKLineBar> TDataCA::GetBars(const TQuoteCode& code) const {
    const TBarStream* stream = FindStream(code);
    return stream ? std::span<const TKLineBar>(stream->Bars()) : std::span<const TKLineBar>();
}

int TDataCA::FindBarByTime(const TQuoteCode& code, quint32 time) const {
    return TChartBars{GetBars(code)}.FindBarByTime(time);
}

TBoardBarValues TDataCA::GetBarValues(const TQuoteCode& code, int bar) const {
    const std::span<const TKLineBar> bars = GetBars(code);
    if (bar < 0 || bar >= int(bars.size())) return {};
    const TKLineBar& values = bars[bars.size() - 1 - size_t(bar)];
    const double divisor = FindStream(code)->Divisor();
    return {.Time = values.Time,
            .Open = values.Open / divisor,
            .High = values.High / divisor,
            .Low = values.Low / divisor,
            .Close = values.Close / divisor,
            .OpenInterest = values.OpenInterest,
            .Volume = values.Volume,
            .Amount = values.Amount,
            .Average = values.Average / divisor,
            .Settlement = values.Settlement / divisor};
}

bool TDataCA::LoadIndicator(const QString& name, TSubGraphic& pane) {
    const QDomElement entry = catalogue_.FindByName(name);
    if (name.trimmed().isEmpty() || entry.isNull()) return false;
    Load(formula::ReadIndicator(entry), pane);
    for (const auto& series : pane.Series)
        series->Visible = dynamic_cast<const controls::TKLineSeries*>(series.get()) ||
                          formula::IsLineVisible(entry, series->Name);
    return true;
}

void TDataCA::LoadCandles(TSubGraphic& pane) {
    formula::TIndicator candles;
    candles.Name = pane.IndicatorName;
    candles.Formula = QStringLiteral("drawkline('K线', KLINE);");
    Load(candles, pane);
}

void TDataCA::Load(const formula::TIndicator& indicator, TSubGraphic& pane) {
    auto engine = std::make_unique<TIndicatorEngine>(indicator);
    // A run without bars tells which lines the formula has.
    formula::TParseScript script;
    pane.Series.clear();
    engine->IsBroken = !engine->Compile(script) || !script.Execute();
    if (!engine->IsBroken) pane.Series = MakeSeries(script);
    pane.IndicatorName = indicator.Name.trimmed();
    pane.ParamTexts = engine->Numbers;
    pane.Sources = engine->SourceCodes;
    pane.Signals = {};
    pane.FilledFrom = 0;
    pane.HasFailed = engine->IsBroken;
    engines_[pane.IndicatorName] = std::move(engine);
}

void TDataCA::BindSources(const TIndicatorEngine& engine, const TBarStream& stream, TCalculation& calculation,
                          size_t from) {
    const std::span<const TKLineBar> bars = std::span(stream.Bars()).subspan(from);
    for (const TIndicatorEngine::TSource& source : engine.Sources) {
        TSeries series(qsizetype(bars.size()), script::NoValue);
        const TBarStream* other = FindStream(source.Code);
        if (other && source.Input && !other->Received.empty()) {
            // For each bar, the value of the other code in the same period, or the last one before.
            const std::span<const TKLineBar> known = other->Received;
            const double unit = other->DivisorOf(*source.Input);
            size_t next = size_t(std::ranges::upper_bound(known, bars.front().Time, {}, &TKLineBar::Time) -
                                 known.begin());
            const std::span<double> out = series.Edit();
            for (size_t bar = 0; bar < bars.size(); ++bar) {
                while (next < known.size() && IsKnownAt(MainId, bars[bar].Time, known[next]))
                    ++next;
                if (next > 0) out[bar] = source.Input->Value(known[next - 1]) / unit;
            }
        }
        calculation.Script.SetInputArray(source.Name, series, from > 0);
    }
}

TDataCA::TCalculation* TDataCA::Calculate(TIndicatorEngine& engine, TBarStream& stream) {
    std::unique_ptr<TCalculation>& place = engine.Calculations[stream.Code];
    if (!place) {
        place = std::make_unique<TCalculation>();
        engine.Compile(place->Script);
    }
    TCalculation& calculation = *place;
    // Doesn't repeat a failed formula at every trade: one that never ends takes its whole time limit.
    if (calculation.HasFailed && calculation.Load == stream.Load) return nullptr;
    std::vector<int> sourceVersions;
    for (const TIndicatorEngine::TSource& source : engine.Sources) {
        const TBarStream* other = FindStream(source.Code);
        sourceVersions.push_back(other ? other->Version : -1);
    }
    const bool isLive = calculation.Count > 0 && calculation.Load == stream.Load &&
                        calculation.SourceVersions == sourceVersions;
    if (isLive && calculation.Version == stream.Version) return &calculation;

    const std::vector<TKLineBar>& bars = stream.Bars();
    const size_t from = isLive ? calculation.Count - 1 : 0;
    for (size_t i = 0; i < std::size(Inputs); ++i)
        for (const char* inputName : Inputs[i].Names) {
            const QString name = QString::fromLatin1(inputName);
            if (!engine.Words.contains(name)) continue;
            calculation.Script.SetInputArray(
                name,
                isLive ? ReadInput(Inputs[i], std::span(bars).subspan(from), stream.DivisorOf(Inputs[i]))
                       : stream.SeriesOf(i),
                isLive);
        }
    BindSources(engine, stream, calculation, from);
    const bool isDone = calculation.Script.Execute();
    calculation.Load = stream.Load;
    calculation.Version = stream.Version;
    calculation.SourceVersions = std::move(sourceVersions);
    if (calculation.Script.RanInFull()) calculation.FullRun = ++fullRuns_;
    calculation.Count = isDone ? bars.size() : 0;
    calculation.HasFailed = !isDone;
    return isDone ? &calculation : nullptr;
}

bool TDataCA::CalcIndicator(const TQuoteCode& code, TSubGraphic& pane) {
    TBarStream* stream = FindStream(code);
    TIndicatorEngine* engine = FindEngine(pane);
    pane.VolumeDecimals = stream ? stream->VolumeDecimals : 0;
    const bool canRun = stream && engine && !engine->IsBroken && !stream->Bars().empty();
    const TCalculation* calculation = canRun ? Calculate(*engine, *stream) : nullptr;
    if (canRun) pane.HasFailed = !calculation;
    if (!calculation) {
        for (const auto& series : pane.Series)
            series->Clear();
        return false;
    }
    const bool isExtended = std::exchange(pane.FilledFrom, calculation->FullRun) == calculation->FullRun;
    FillSeries(pane, calculation->Script, stream->Bars(), stream->Divisor(), isExtended);
    return true;
}

std::vector<std::pair<QString, TSeries>> TDataCA::GetInputs(const TQuoteCode& code) const {
    std::vector<std::pair<QString, TSeries>> inputs;
    TBarStream* stream = FindStream(code);
    if (!stream || stream->Bars().empty()) return inputs;
    for (size_t i = 0; i < std::size(Inputs); ++i)
        for (const char* name : Inputs[i].Names)
            if (*name) inputs.emplace_back(QString::fromLatin1(name), stream->SeriesOf(i));
    return inputs;
}

void TDataCA::SaveSeriesVisibility(const TSubGraphic& pane) {
    const QDomElement entry = catalogue_.FindByName(pane.IndicatorName);
    if (entry.isNull()) return;
    for (const auto& series : pane.Series)
        formula::SetLineVisible(entry, series->Name, series->Visible);
    QString error;
    if (!catalogue_.Save(&error)) foundation::ReportUnsaved(error);
}

}  // namespace kline
