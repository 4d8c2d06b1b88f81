#include "formula/FormulaLibrary.h"
#include "formula/FormulaRun.h"

#include <algorithm>

namespace formula {

using script::HasValue;
using script::NoValue;
using script::TCall;
using script::TSeries;
using script::TValue;

namespace {

TFormulaRun& Run(TCall& call) {
    return call.Context.Host<TFormulaRun>();
}

TArrayVariable* DrawNamed(TCall& call, const QString& name, int type, int width, const TValue& color) {
    TArrayVariable* line = Run(call).MakeOutput(name);
    if (!line) return nullptr;
    if (const int value = color.ToInt32(); value >= 0) line->SetColor(value);
    line->SetLineType(type);
    line->SetLineWidth(width);
    return line;
}

/// Makes a line without a name. It is numbered, so that the same call finds the same line in every run.
TArrayVariable* DrawNumbered(TCall& call, const char* suffix, int type, int width, const TValue& color) {
    const QString name = QString::number(Run(call).NextDrawingNumber()) + QLatin1StringView(suffix);
    TArrayVariable* line = DrawNamed(call, name, type, width, color);
    if (line) line->SetFlag(0);
    return line;
}

double At(const TValue& value, qsizetype bar) {
    return value.IsSeries() ? value.Series()[bar] : value.ToBarValue();
}

bool Holds(const TValue& condition, qsizetype bar) {
    const double value = At(condition, bar);
    return HasValue(value) && value >= 1;
}

/// Returns the price at the bars where the condition holds, and no value elsewhere. For two single values,
/// the price or, if the condition doesn't hold, std::nullopt. Null if an argument is null, like the average
/// of more bars than there are.
std::optional<TValue> PricesWhere(const TValue& condition, const TValue& price) {
    if (condition.IsNull() || price.IsNull()) return TValue();
    if (!condition.IsSeries() && !price.IsSeries()) {
        if (Holds(condition, 0)) return price;
        return std::nullopt;
    }
    TSeries result((condition.IsSeries() ? condition : price).Series().Size(), NoValue);
    qsizetype size = result.Size();
    if (price.IsSeries()) size = std::min(size, price.Series().Size());
    const std::span<double> out = result.Edit();
    for (qsizetype bar = 0; bar < size; ++bar)
        if (Holds(condition, bar)) out[size_t(bar)] = At(price, bar);
    return result;
}

TValue DrawLine(TCall& call) {
    TArrayVariable* line = DrawNamed(call, call[1].ToText(), call[4].ToInt32(), call[3].ToInt32(), call[2]);
    if (line) line->SetValue(call[0]);
    return {};
}

/// Only sets the look: the chart draws the code's own bars for this line.
TValue DrawKLine(TCall& call) {
    const int type = call[1].ToInt32();
    if (type != LineTypeKLine && type != LineTypeBarKLine) return {};
    TArrayVariable* line = DrawNamed(call, call[0].ToText(), type, 0, 0);
    if (line) line->SetFlag(0);
    return {};
}

/// Makes a line of icons or texts at the price in the second argument, on the bars where the first one holds.
/// Returns null if there is nothing to draw.
TArrayVariable* DrawWhere(TCall& call, const char* suffix, int type, const TValue& color) {
    const auto prices = PricesWhere(call[0], call[1]);
    if (!prices) {
        Run(call).NextDrawingNumber();
        return nullptr;
    }
    TArrayVariable* line = DrawNumbered(call, suffix, type, 0, color);
    if (line) line->SetValue(*prices);
    return line;
}

TValue DrawIcon(TCall& call) {
    const int icon = call[2].ToInt32();
    if (TArrayVariable* line = DrawWhere(call, "11", LineTypeIcon, call[3])) line->SetIconIndex(icon);
    return {};
}

TValue DrawText(TCall& call) {
    const int size = call[4].ToInt32();
    if (TArrayVariable* line = DrawWhere(call, "9", LineTypeText, call[3])) {
        line->SetText(call[2].ToText());
        line->SetTextSize(size);
        line->SetParam(1, float(size));
    }
    return {};
}

TValue DrawStickLine(TCall& call) {
    TValue first, second;
    if (!call[0].IsNull() && !call[1].IsNull() && !call[2].IsNull()) {
        const qsizetype bars = call[0].Series().Size();
        TSeries lower(bars, NoValue);
        TSeries upper = lower;
        qsizetype size = bars;
        for (const TValue* price : {&call[1], &call[2]})
            if (price->IsSeries()) size = std::min(size, price->Series().Size());
        const std::span<double> lowerBars = lower.Edit();
        const std::span<double> upperBars = upper.Edit();
        for (qsizetype bar = 0; bar < size; ++bar) {
            const double a = At(call[1], bar);
            const double b = At(call[2], bar);
            if (!Holds(call[0], bar) || !HasValue(a) || !HasValue(b)) continue;
            lowerBars[size_t(bar)] = a;
            upperBars[size_t(bar)] = b;
        }
        first = lower;
        second = upper;
    }
    const auto width = float(call[3].ToDouble());
    const auto isHollow = float(call[4].ToInt32());
    if (TArrayVariable* line = DrawNumbered(call, "11", LineTypeStickLine, 0, call[5])) {
        line->SetValue(first);
        line->SetSecondValues(second);
        line->SetParam(0, width > 0 && width <= 10 ? width : 10);
        line->SetParam(1, isHollow);
    }
    return {};
}

/// Every bar where the condition holds stores the line segment that leads to it from the previous bar.
TValue DrawPartLine(TCall& call) {
    const TValue &condition = call[0], &price = call[1];
    TValue to, from;
    if (price.IsSeries() && !condition.IsNull()) {
        const TSeries& prices = price.Series();
        const qsizetype size =
            condition.IsSeries() ? std::min(condition.Series().Size(), prices.Size()) : prices.Size();
        TSeries ends(size, NoValue);
        TSeries starts = ends;
        const std::span<double> endBars = ends.Edit();
        const std::span<double> startBars = starts.Edit();
        for (qsizetype bar = 1; bar < size; ++bar) {
            if (!Holds(condition, bar)) continue;
            endBars[size_t(bar)] = prices[bar];
            startBars[size_t(bar)] = prices[bar - 1];
        }
        to = ends;
        from = starts;
    }
    if (TArrayVariable* line = DrawNumbered(call, "13", LineTypePartLine, call[3].ToInt32(), call[2])) {
        line->SetValue(to);
        line->SetSecondValues(from);
    }
    return {};
}

}  // namespace

void AddDrawingRoutines(script::TLibrary& library) {
    const std::pair<const char*, TValue (*)(TCall&)> routines[]{
        {"procedure DrawLine(Index: array of Double; Name: String; Color: TColor; penSize: Byte; iType: "
         "WORD);",
         DrawLine},
        {"procedure DrawKLine(Name: String; iType: Integer);", DrawKLine},
        // White, as the charts are black.
        {"procedure DrawIcon(Cond, Price: array of Double; iType: WORD; Color: Integer = 16777215);",
         DrawIcon},
        {"procedure STICKLINE(Cond: array of Double; pData1, pData2: Variant;iWidth: Single; isEmpth: "
         "Integer; "
         "iColor: Integer);",
         DrawStickLine},
        {"procedure DRAWTEXT(Cond: array of Double; pData1: Variant;text: String; iColor, iSize: Integer);",
         DrawText},
        {"procedure PARTLINE(pData, pData2: Variant; iColor: Integer; pensize: Integer = 1);", DrawPartLine},
    };
    for (const auto& [declaration, routine] : routines)
        library.AddFunction(QString::fromLatin1(declaration), routine);
}

}  // namespace formula
