#include "quotetable/model/CodeLists.h"

#include <QSet>

#include <algorithm>

#include "foundation/Texts.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"

namespace quotetable {

using datacenter::TByteReader;
using datacenter::TByteWriter;
using datacenter::TQuoteCode;

namespace {

constexpr int CodeRecordSize = 20;
constexpr int MaxCodeListFile = 64 << 20;

QString NotShowCodesFile() {
    return platform::GetUserFolder() + QStringLiteral("NotShowCodes.ini");
}

void DropHiddenCodes(int market, TPriceCodes& codes, const TDataFacade& data) {
    const platform::TIniFile file(NotShowCodesFile());
    const QStringList keys = file.ReadSection(data.Codes().GetMarketName(market));
    if (keys.isEmpty()) return;
    QSet<QString> hidden;
    for (const QString& key : keys)
        hidden.insert(key.toUpper());
    std::erase_if(codes, [&](const TPriceCode& code) { return hidden.contains(code.Code.Code.toUpper()); });
}

/// Codes whose names contain the first text come first, then those of the second, and so on.
void ApplyReArrangeCodes(TPriceCodes& codes, const TDataFacade& data) {
    bool found = false;
    QStringList texts = ReadLines(platform::GetUserFolder() + QStringLiteral("ReArrangeCodeS.ini"), &found);
    if (!found) {
        texts = {QStringLiteral("乙二"), QStringLiteral("苯乙"), QStringLiteral("甲醇"),
                 QStringLiteral("二甘"), QStringLiteral("硫磺")};
    }
    texts.removeAll(QString());
    const auto placeOf = [&](const TPriceCode& code) {
        const QString name = data.Codes().GetCodeName(code.Code);
        return std::find_if(texts.cbegin(), texts.cend(),
                            [&](const QString& text) { return name.contains(text); }) -
               texts.cbegin();
    };
    std::vector<std::pair<qsizetype, TPriceCode>> placed;
    for (const TPriceCode& code : codes)
        placed.emplace_back(placeOf(code), code);
    std::stable_sort(placed.begin(), placed.end(),
                     [](const auto& a, const auto& b) { return a.first < b.first; });
    std::transform(placed.begin(), placed.end(), codes.begin(),
                   [](auto& item) { return std::move(item.second); });
}

/// Moves the codes that the file lists for this market to the first rows, in exchange for the codes there.
void ApplyArrangeMarCodes(int market, TPriceCodes& codes) {
    const QStringList lines = ReadLines(platform::GetUserFolder() + QStringLiteral("ArrangeMarCodes.txt"));
    const QString name = QString::number(market);
    const auto line = std::find_if(lines.cbegin(), lines.cend(), [&](const QString& candidate) {
        return candidate.section(QLatin1Char('='), 0, 0).trimmed() == name &&
               candidate.contains(QLatin1Char('='));
    });
    if (line == lines.cend()) return;
    const QStringList entries = foundation::SplitListText(line->section(QLatin1Char('='), 1));
    const size_t count = std::min<size_t>(entries.size(), codes.size());
    for (size_t row = 0; row < count; ++row) {
        const auto found = std::find_if(codes.begin(), codes.end(), [&](const TPriceCode& code) {
            return code.Code.Code.compare(entries[row], Qt::CaseInsensitive) == 0;
        });
        if (found != codes.end()) std::swap(codes[row], *found);
    }
}

}  // namespace

TPriceCode QuoteCodeToPriceCode(const TQuoteCode& code, const TDataFacade& data) {
    if (!data.Codes().IsValidCode(code)) return {};
    return {code, data.Codes().GetCodeKind(code)};
}

bool IsGoneForGood(const TPriceCode& code, const TDataFacade& data) {
    return code.Code.Market == datacenter::ArbitrageMarket ? data.IsCodeGone(code) : code.IsEmpty();
}

bool NormalizePriceCodes(TPriceCodes& codes, const TDataFacade& data) {
    const auto dropped =
        std::erase_if(codes, [&](const TPriceCode& code) { return IsGoneForGood(code, data); });
    for (TPriceCode& code : codes)
        code.SubMarket = data.Codes().GetCodeKind(code.Code);
    return dropped > 0;
}

TPriceCodes GetMarketPriceCodes(int market, const TDataFacade& data) {
    constexpr int commodityMarket = 55;
    TPriceCodes codes;
    for (const TQuoteCode& code : data.Codes().GetMarketCodes(market)) {
        if (data.Codes().IsValidCode(code)) codes.push_back({code, data.Codes().GetCodeKind(code)});
    }
    DropHiddenCodes(market, codes, data);
    if (market == commodityMarket) ApplyReArrangeCodes(codes, data);
    ApplyArrangeMarCodes(market, codes);
    return codes;
}

TPriceCodes GetSubMarketCodes(const TSubMarkets& subMarkets, const TDataFacade& data) {
    TPriceCodes codes;
    for (const TSubMarketRef& ref : subMarkets) {
        TPriceCodes added;
        for (const TQuoteCode& code : data.Codes().GetMarketCodes(ref.Market)) {
            const int subMarket = data.Codes().GetCodeKind(code);
            if (ref.SubMarket == AllSubMarkets || ref.SubMarket == subMarket)
                added.push_back({code, subMarket});
        }
        AddPriceCodes(added, codes);
    }
    return codes;
}

void EnsureNotShowCodesFile() {
    BeginUserFile(NotShowCodesFile(), platform::ToGbk(QStringLiteral(";请不要随意修改这里！\r\n")));
}

void WriteCodeList(TByteWriter& writer, const TPriceCodes& codes) {
    writer.I32(static_cast<qint32>(codes.size()));
    for (const TPriceCode& code : codes) {
        writer.U16(code.Code.Market);
        WriteShortField(writer, code.Text().toString(), MaxCodeText + 1);
        writer.U8(0);
    }
}

std::optional<TPriceCodes> ReadCodeList(TByteReader& reader) {
    const std::optional<int> count = ReadCount(reader, CodeRecordSize);
    if (!count) return std::nullopt;
    TPriceCodes codes;
    codes.reserve(*count);
    for (int i = 0; i < *count; ++i) {
        const quint16 market = reader.U16();
        codes.push_back({{market, ReadShortField(reader, MaxCodeText + 1)}, -1});
        reader.U8();
    }
    return codes;
}

bool ExportCodeListFile(const QString& file, const TPriceCodes& codes, const TDataFacade& data,
                        QString* error) {
    TPriceCodes known = codes;
    std::erase_if(known, [&](const TPriceCode& code) { return data.IsCodeGone(code); });
    TByteWriter writer;
    WriteCodeList(writer, known);
    return platform::WriteFileSafely(file, writer.Result(), error);
}

std::optional<TPriceCodes> ImportCodeListFile(const QString& file, const TDataFacade& data) {
    bool ok = false;
    const QByteArray bytes = platform::ReadWholeFile(file, &ok);
    if (!ok || bytes.size() > MaxCodeListFile) return std::nullopt;
    TByteReader reader(bytes);
    std::optional<TPriceCodes> codes = ReadCodeList(reader);
    if (!codes) return std::nullopt;
    std::erase_if(*codes, [&](const TPriceCode& code) { return data.IsCodeGone(code); });
    NormalizePriceCodes(*codes, data);
    return codes;
}

}  // namespace quotetable
