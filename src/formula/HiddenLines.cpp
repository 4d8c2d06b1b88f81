#include "formula/HiddenLines.h"

#include "formula/IndicatorEntry.h"
#include "formula/ParseScript.h"

namespace formula {

namespace {

template <typename TVisit>
void ForEachLine(const QDomElement& entry, TVisit&& visit) {
    const TIndicator indicator = ReadIndicator(entry);
    TParseScript script;
    script.ResetIfChanged(indicator.Formula);
    if (!script.Compile(indicator.Formula, NumberParams(indicator), SeriesParams(indicator)) ||
        !script.Execute())
        return;
    for (int i = 0; i < script.GetOutputCount(); ++i)
        visit(*script.GetOutputLine(i));
}

}  // namespace

QStringList HiddenLines(const QDomElement& entry) {
    QStringList hidden;
    if (entry.firstChildElement(QStringLiteral("Series")).isNull()) return hidden;
    ForEachLine(entry, [&](const IOutputLine& line) {
        if (!IsLineVisible(entry, line.GetDisplayName())) hidden += line.GetName();
    });
    return hidden;
}

void HideLines(QDomElement entry, const QStringList& names) {
    if (names.isEmpty()) return;
    ForEachLine(entry, [&](const IOutputLine& line) {
        if (names.contains(line.GetName())) SetLineVisible(entry, line.GetDisplayName(), false);
    });
}

}  // namespace formula
