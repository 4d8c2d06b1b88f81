#include "quotetable/model/Totals.h"

#include <QStringList>

#include <algorithm>
#include <numeric>

#include "platform/Gbk.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

struct TMethod {
    const char* Name;
    EPriceText Caption;
};
constexpr std::array<TMethod, TotalMethodCount> TotalMethods{{{"SUM", cSumCaptionId},
                                                              {"AVERAGE", cAverageCaptionId},
                                                              {"MAX", cMaxCaptionId},
                                                              {"MIN", cMinCaptionId},
                                                              {"AVERAGE2", cAverage2CaptionId}}};

ETotalMethod ToMethod(int number) {
    return number >= 0 && number < TotalMethodCount ? ETotalMethod(number) : ETotalMethod::None;
}

ETotalMethod DefaultColumnTotal(int column) {
    if (column < 4 || column > 85) return ETotalMethod::None;
    const bool isSum = column == 10 || (column >= 15 && column <= 17) || column >= 34;
    return isSum ? ETotalMethod::Sum : ETotalMethod::Average;
}

}  // namespace

QString TotalMethodName(ETotalMethod method) {
    return method == ETotalMethod::None ? QString() : QString::fromLatin1(TotalMethods[int(method)].Name);
}

QString TotalMethodCaption(ETotalMethod method) {
    return PriceText(method == ETotalMethod::None ? cNoSetTotal : TotalMethods[int(method)].Caption);
}

double CalculateTotal(ETotalMethod method, std::span<const double> values) {
    if (values.empty()) return 0;
    const double sum = std::accumulate(values.begin(), values.end(), 0.0);
    switch (method) {
        case ETotalMethod::None:
            return 0;
        case ETotalMethod::Sum:
            return sum;
        case ETotalMethod::Max:
            return *std::max_element(values.begin(), values.end());
        case ETotalMethod::Min:
            return *std::min_element(values.begin(), values.end());
        case ETotalMethod::Average:
        case ETotalMethod::Average2:
            return sum / static_cast<double>(values.size());
    }
    return 0;
}

TColumnTotals::TColumnTotals() {
    for (int column = 0; column < ColumnCount; ++column)
        Methods[column] = DefaultColumnTotal(column);
    LastMethods = Methods;
}

void TColumnTotals::Load(const QString& file, std::span<const QString> captions) {
    const QString source = FindUserFile(file);
    if (source.isEmpty()) return;
    QStringList lines = ReadLines(source);
    if (lines.last().isEmpty()) lines.removeLast();
    if (lines.size() < 2) return;

    const QStringList last = lines[1].split(QLatin1Char(','));
    if (last.size() == ColumnCount) {
        for (int column = 0; column < ColumnCount; ++column)
            LastMethods[column] = ToMethod(TextToInt(last[column], int(ETotalMethod::None)));
    }
    for (int column = 1; column < ColumnCount && column + 1 < lines.size(); ++column) {
        Methods[column] = ETotalMethod::None;
        if (captions[column].isEmpty() || LastMethods[column] == ETotalMethod::None) continue;
        for (int method = 0; method < TotalMethodCount; ++method) {
            if (lines[column + 1] == TotalMethodName(ToMethod(method))) Methods[column] = ToMethod(method);
        }
    }
}

bool TColumnTotals::Save(const QString& file, std::span<const QString> captions, QString* error) const {
    QStringList last;
    for (const ETotalMethod method : LastMethods)
        last += QString::number(int(method));
    QStringList lines{PriceText(cFileNoChangeWarnInfo), last.join(QLatin1Char(','))};
    for (int column = 1; column < ColumnCount; ++column) {
        const bool isShown = !captions[column].isEmpty() && LastMethods[column] != ETotalMethod::None &&
                             Methods[column] != ETotalMethod::None;
        lines += isShown ? TotalMethodName(Methods[column]) : PriceText(cNoSetTotal);
    }
    lines += QString();
    return UpdateUserFile(file, platform::ToGbk(lines.join(QStringLiteral("\r\n"))), error);
}

}  // namespace quotetable
