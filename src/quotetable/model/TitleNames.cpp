#include "quotetable/model/TitleNames.h"

#include <algorithm>

#include "foundation/Files.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

constexpr int OpenInterestColumn = 11;
constexpr int OpenInterestChangeColumn = 40;
constexpr int OrderQuantityKind = 2;
constexpr int LineSize = 256;

/// "订货量" or "订货差", the captions in markets that trade by order quantity. Empty for all other columns.
QString OrderCaption(int column) {
    if (column == OpenInterestColumn) return PriceText(cHoldColTitleName);
    return column == OpenInterestChangeColumn ? PriceText(cHoldDiffColTitleName) : QString();
}

QStringList BuiltInArbitrageTitles() {
    return QStringLiteral(
               "套利-3,0= 套利模型|套利-3,4=|套利-3,5=|套利-3,6=结算价差|套利-3,7=最高价差|套利-3,8=最低价差|"
               "套利-3,9=最新价差|套利-3,10=|套利-3,11=|套利-3,13=|套利-3,14=买价价差|套利-3,16=卖价价差|"
               "套利-3,18=|套利-3,20=|套利-3,22=|套利-3,24=|套利-3,26=|套利-2,28=|套利-3,30=|套利-3,32=")
        .split(QLatin1Char('|'));
}

QByteArray WriteLines(const QStringList& lines) {
    datacenter::TByteWriter writer;
    if (!lines.isEmpty()) writer.I32(static_cast<qint32>(lines.size()));
    for (const QString& line : lines)
        WriteShortField(writer, line, LineSize);
    return writer.Result();
}

QString ArbitrageKey(const TMarketInfo& market, int column) {
    return QStringLiteral("%1%2,%3=").arg(market.Name).arg(market.Id).arg(column);
}

qsizetype IndexOfKey(const QStringList& lines, const QString& key) {
    const auto line =
        std::find_if(lines.begin(), lines.end(), [&](const QString& text) { return text.startsWith(key); });
    return line == lines.end() ? -1 : line - lines.begin();
}

}  // namespace

void TTitleNames::InitTitleNames(const TDataFacade& data) {
    for (int column = 0; column < ColumnCount; ++column)
        titles_[column] = data.Prices().GetFieldTitle(column);
    titles_[datacenter::FieldChangePercent] += QStringLiteral("(%)");
    for (int i = 0; i < 5; ++i)
        titles_[MemoColumnIds[i]] = PriceText(cConvertKindName) + QString::number(i + 1);
    for (int i = 0; i < 3; ++i)
        titles_[CalcColumnIds[i]] = PriceText(cCalcKindName) + QString::number(i + 1);
    std::transform(titles_.begin(), titles_.end(), listNames_.begin(),
                   [](QString title) { return title.replace(QLatin1Char(' '), QLatin1Char('_')); });
}

void TTitleNames::LoadArbitrageTitles(const QString& file) {
    arbitrageTitles_ = BuiltInArbitrageTitles();
    arbitrageModified_ = false;
    bool ok = false;
    const QByteArray bytes = platform::ReadWholeFile(file, &ok);
    if (!ok) {
        BeginUserFile(file, WriteLines(arbitrageTitles_));
        return;
    }
    datacenter::TByteReader reader(bytes);
    const std::optional<int> count = ReadCount(reader, LineSize);
    if (!count && bytes.size() >= 4) {
        foundation::KeepDamagedFile(file, QStringLiteral("文件 %1 已损坏。").arg(file));
        return;
    }
    arbitrageTitles_.clear();
    for (int i = 0; i < count.value_or(0); ++i)
        arbitrageTitles_ += ReadShortField(reader, LineSize);
}

bool TTitleNames::SaveArbitrageTitles(const QString& file, QString* error) {
    if (!arbitrageModified_) return true;
    arbitrageModified_ = !platform::WriteFileSafely(file, WriteLines(arbitrageTitles_), error);
    return !arbitrageModified_;
}

QString TTitleNames::GetColumnCaption(int column, const TMarketInfo* market, const TDataFacade& data) const {
    if (column < 0 || column >= ColumnCount) return {};
    const QString& title = titles_[column];
    if (!market) return title;
    if (!market->IsSector()) {
        const QString order = OrderCaption(column);
        return !order.isEmpty() && data.GetMarketKind(market->Id) == OrderQuantityKind ? order : title;
    }
    // If the arbitrage sector has whole sub-markets, its codes are ordinary ones, for which its captions
    // would be wrong.
    if (market->Id != ArbitrageSector || !market->SubMarkets.empty()) return title;
    const QString own = GetArbitrageCaption(*market, column);
    return own.isEmpty() ? title : own;
}

std::vector<QString> TTitleNames::GetMarketTitleNames(int marketId, const TDataFacade& data) const {
    std::vector<QString> names(listNames_.begin(), listNames_.end());
    if (marketId >= 0 && data.GetMarketKind(marketId) == OrderQuantityKind) {
        for (const int column : {OpenInterestColumn, OpenInterestChangeColumn})
            names[column] = OrderCaption(column);
    }
    return names;
}

QString TTitleNames::GetTitleLayoutCaptions(const TTitleLayout& layout) const {
    QStringList shown;
    for (const int column : GetTitleColumnOrder(layout)) {
        const QString order = OrderCaption(column);
        shown +=
            order.isEmpty() ? listNames_[column] : QStringLiteral("%1[%2]").arg(listNames_[column], order);
    }
    return shown.join(QLatin1Char(','));
}

TTitleModes TTitleNames::GetBuiltInTitleModes() const {
    constexpr std::array<std::pair<EPriceText, const char*>, 5> modes{{
        {cDefaultTitleModeName, "0,37,9,14,15,17,16,10,11,13,5,7,8,6,4,38"},
        {cDefaultStockTitleModeName, "0,5,38,9,37,14,16,10,36,39,4,81,7,8,12,13,200"},
        {cDefaultForexTitleModeName, "0,5,7,8,9,37,14,16,4,200"},
        {cDefaultwpTitleModeName, "0,5,7,8,9,37,14,15,16,17,10,11,4,200"},
        {cCustomTitleModeName, "0,9,14,16,37,10,200"},
    }};
    TTitleModes result;
    for (const auto& [name, columns] : modes)
        result.push_back({PriceText(name), *TextToTitleLayout(QString::fromLatin1(columns), listNames_)});
    return result;
}

QString TTitleNames::GetArbitrageCaption(const TMarketInfo& market, int column) const {
    const QString key = ArbitrageKey(market, column);
    const qsizetype line = IndexOfKey(arbitrageTitles_, key);
    return line < 0 ? QString() : arbitrageTitles_[line].mid(key.size());
}

void TTitleNames::SetArbitrageCaption(const TMarketInfo& market, int column, const QString& caption) {
    const QString key = ArbitrageKey(market, column);
    const qsizetype line = IndexOfKey(arbitrageTitles_, key);
    if (line >= 0) arbitrageTitles_.removeAt(line);
    arbitrageTitles_.insert(line >= 0 ? line : arbitrageTitles_.size(), key + caption);
    arbitrageModified_ = true;
}

std::vector<int> GetNotNeedTitles(int marketId) {
    const QString path = platform::GetUserFolder() + QStringLiteral("NotNeedTitle.ini");
    BeginUserFile(path, ";[MarId]\r\n;TitleNum=Num1/Num2/Num3/....\r\n");
    const platform::TIniFile file(path);
    const QString section = QString::number(marketId);
    const QStringList keys = file.ReadSection(section);
    if (keys.isEmpty()) return {};
    return TextToInts(file.ReadString(section, keys.first()), QLatin1Char('/'));
}

}  // namespace quotetable
