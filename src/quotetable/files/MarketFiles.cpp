#include "quotetable/files/MarketFiles.h"

#include <QFileInfo>
#include <QRegularExpression>

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "quotetable/files/UserFiles.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

using datacenter::TByteReader;
using datacenter::TByteWriter;

namespace {

constexpr int TextField = 256;
constexpr int FlagCount = 256;
constexpr int SubMarketSize = 4;
constexpr int RootMarketSize = 12;
constexpr int TitleModeSize = TextField + ColumnCount * 8;
constexpr quint8 FirstVersionMark = 0xDD;  // first byte of a version 1 file; each version adds one
constexpr int CurrentVersion = 5;          // of sectors
constexpr int MarketVersion = 4;           // exchange markets have no sub-market block
constexpr char FormulaMark[] = "CALC";
constexpr char MagicTail[] = "\x88\xCC\x77\xBB\x66\xAA\x55";

void WriteMagic(TByteWriter& writer, int version) {
    writer.U8(static_cast<quint8>(FirstVersionMark + version - 1)).Bytes(QByteArrayView(MagicTail, 7));
}

/// The version of a file, 1 to 5. An unknown one is read like the present version.
int ReadVersion(TByteReader& reader) {
    const QByteArrayView magic = reader.Bytes(8);
    if (magic.isEmpty()) return 0;
    const int version = static_cast<quint8>(magic[0]) - FirstVersionMark + 1;
    const bool known =
        magic.sliced(1) == QByteArrayView(MagicTail, 7) && version >= 1 && version <= CurrentVersion;
    return known ? version : CurrentVersion;
}

TSubMarketMask ReadFlags(TByteReader& reader) {
    const QByteArrayView bytes = reader.Bytes(FlagCount);
    TSubMarketMask mask;
    for (qsizetype i = 0; i < bytes.size(); ++i)
        mask.set(i, bytes[i] != 0);
    return mask;
}

void WriteFlags(TByteWriter& writer, const TSubMarketMask& mask) {
    QByteArray bytes(FlagCount, '\0');
    for (int i = 0; i < FlagCount; ++i)
        bytes[i] = mask.test(i) ? 1 : 0;
    writer.Bytes(bytes);
}

bool ReadSubMarkets(TByteReader& reader, TSubMarkets& subMarkets) {
    const std::optional<int> count = ReadCount(reader, SubMarketSize);
    if (!count) return false;
    subMarkets.clear();
    for (int i = 0; i < *count; ++i) {
        const quint16 market = reader.U16();
        subMarkets.push_back({market, reader.U8()});
        reader.U8();
    }
    return true;
}

void WriteSubMarkets(TByteWriter& writer, const TSubMarkets& subMarkets) {
    writer.I32(static_cast<qint32>(subMarkets.size()));
    for (const TSubMarketRef& ref : subMarkets)
        writer.U16(ref.Market).U8(ref.SubMarket).U8(0);
}

/// Reads the name of the layout in use, then the layouts. Returns false if there are none, or if the file is
/// too short for them.
bool ReadTitleModes(TByteReader& reader, TGridStore& store) {
    store.TitleModeName = ReadShortField(reader, TextField);
    const std::optional<int> count = ReadCount(reader, TitleModeSize);
    if (!count || *count < 1) return false;
    store.TitleModes.clear();
    for (int i = 0; i < *count; ++i) {
        TTitleMode mode;
        mode.Name = ReadShortField(reader, TextField);
        for (TTitleColumn& column : mode.Layout) {
            column.Position = reader.I32();
            column.Width = reader.I32();
        }
        NormalizeTitleLayout(mode.Layout);
        store.TitleModes.push_back(std::move(mode));
    }
    return reader.Ok();
}

void WriteTitleModes(TByteWriter& writer, const TGridStore& store) {
    WriteShortField(writer, store.TitleModeName, TextField);
    writer.I32(static_cast<qint32>(store.TitleModes.size()));
    for (const TTitleMode& mode : store.TitleModes) {
        WriteShortField(writer, mode.Name, TextField);
        for (const TTitleColumn& column : mode.Layout)
            writer.I32(column.Position).I32(column.Width);
    }
}

/// Formulas of calculated columns are at the end of the file, which older installations don't read.
void ReadFormulas(TByteReader& reader, TGridStore& store) {
    if (reader.Bytes(4) != QByteArrayView(FormulaMark, 4)) return;
    while (reader.Left() > 0) {
        const quint32 mode = reader.U32(), column = reader.U32(), size = reader.U32();
        const QString formula = platform::FromGbk(reader.Bytes(size).toByteArray());
        if (!reader.Ok() || mode >= store.TitleModes.size() || CalcColumnSlot(int(column)) < 0) return;
        store.TitleModes[mode].Layout[column].Formula = formula;
    }
}

void WriteFormulas(TByteWriter& writer, const TGridStore& store) {
    TByteWriter formulas;
    for (size_t mode = 0; mode < store.TitleModes.size(); ++mode)
        for (const int column : CalcColumnIds) {
            const QByteArray formula = platform::ToGbk(store.TitleModes[mode].Layout[size_t(column)].Formula);
            if (!formula.isEmpty())
                formulas.U32(quint32(mode)).U32(quint32(column)).U32(quint32(formula.size())).Bytes(formula);
        }
    if (!formulas.Result().isEmpty()) writer.Bytes(QByteArrayView(FormulaMark, 4)).Bytes(formulas.Result());
}

TMarketFileResult Failure(EPriceText text, const QString& path) {
    return {false, FormatPriceText(text, path), false};
}

}  // namespace

bool IsValidSectorName(const QString& name, QString* error) {
    constexpr int longestName = 200;  // bytes of a file name, with room for the extension
    static const QRegularExpression refused(QStringLiteral(R"([=,$/\\:*?"<>|\x{0}-\x{1F}\x{7F}])"));
    QString problem;
    if (name.trimmed().isEmpty()) {
        problem = PriceText(cErrorMarketNameIsNull);
    } else if (name.contains(refused)) {
        problem = QStringLiteral("板块名称不能包含 = , $ / \\ : * ? \" < > | 等字符");
    } else if (name == QLatin1String(".") || name == QLatin1String("..") || name != name.trimmed() ||
               platform::FromGbk(platform::ToGbk(name)) != name) {
        problem = QStringLiteral("板块名称[%1]不能使用").arg(name);
    } else if (name.toUtf8().size() > longestName) {
        problem = QStringLiteral("板块名称太长");
    }
    if (error) *error = problem;
    return problem.isEmpty();
}

TMarketFileResult ReadMarketFile(const QByteArray& bytes, const QString& path, TMarketInfo& market) {
    TByteReader reader(bytes);
    const int version = ReadVersion(reader);
    market.Name = ReadShortField(reader, TextField);
    market.Id = reader.I32();
    market.Visible = reader.U8() != 0;
    market.SubMarketFlags = version == 1 ? TSubMarketMask(reader.U32()) : ReadFlags(reader);
    if (version == CurrentVersion && market.IsSector() && !ReadSubMarkets(reader, market.SubMarkets))
        return Failure(cMarketFileContentError, path);
    std::optional<TPriceCodes> codes = ReadCodeList(reader);
    if (!codes) return Failure(cMarketFileContentError, path);
    market.Codes = std::move(*codes);
    if (!ReadTitleModes(reader, market)) return Failure(cNotFoundTitleMode, path);
    market.PanelTitle.clear();
    if (version >= 3 && reader.Left() >= TextField) market.PanelTitle = ReadShortField(reader, TextField);
    ReadFormulas(reader, market);
    if (version == 3 && !market.IsSector()) market.Name = QStringLiteral("M%1").arg(market.Id);
    return {true, {}, version < (market.IsSector() ? CurrentVersion : MarketVersion)};
}

QByteArray WriteMarketFile(const TMarketInfo& market) {
    TByteWriter writer;
    WriteMagic(writer, market.IsSector() ? CurrentVersion : MarketVersion);
    WriteShortField(writer, market.Name, TextField);
    writer.I32(market.Id).U8(market.Visible ? 1 : 0);
    WriteFlags(writer, market.SubMarketFlags);
    if (market.IsSector()) WriteSubMarkets(writer, market.SubMarkets);
    WriteCodeList(writer, market.IsSector() ? market.Codes : TPriceCodes());
    WriteTitleModes(writer, market);
    WriteShortField(writer, market.PanelTitle, TextField);
    WriteFormulas(writer, market);
    return writer.Result();
}

std::unique_ptr<TMarketInfo> LoadMarketFile(const QString& path, const TDataFacade& data, QString* error) {
    bool ok = false;
    const QString file = platform::ResolvePath(path);
    const QByteArray bytes = platform::ReadWholeFile(file, &ok);
    if (!ok) {
        if (error && QFileInfo::exists(file)) *error = FormatPriceText(cMarketFileContentError, file);
        return nullptr;
    }
    auto market = std::make_unique<TMarketInfo>();
    const TMarketFileResult result = ReadMarketFile(bytes, file, *market);
    if (!result.Ok) {
        if (error) *error = result.Error;
        return nullptr;
    }
    market->FileName = file;
    market->Modified = result.OlderVersion;
    // The name will be used for a file again.
    if (!IsValidSectorName(market->Name)) market->Name = QFileInfo(file).completeBaseName();
    if (market->Id < ArbitrageSector) market->Id = CommonSector;
    // If no sub-market is chosen, the market was never shown.
    if (market->SubMarketFlags.none()) market->SubMarketFlags.set();
    RefreshMarketCodes(*market, data);
    return market;
}

bool RefreshMarketCodes(TMarketInfo& market, const TDataFacade& data) {
    market.CodeStamp = data.Codes().GetTables().GetGeneration();
    if (!market.IsSector()) {
        market.Codes = GetMarketPriceCodes(market.Id, data);
        return false;
    }
    market.SubMarketCodes = GetSubMarketCodes(market.SubMarkets, data);
    return NormalizePriceCodes(market.Codes, data);
}

TMarketFileResult ReadMarketTypeFile(const QByteArray& bytes, const QString& path, TMarketTypeInfo& types) {
    TByteReader reader(bytes);
    TByteWriter magic;
    WriteMagic(magic, CurrentVersion);
    if (reader.Bytes(8) != magic.Result()) return Failure(cMarketFileContentError, path);
    ReadShortField(reader, TextField);  // name and id are taken from the market
    reader.I32();
    types.Grouped = reader.U8() != 0;
    types.SubMarketFlags = ReadFlags(reader);
    if (!ReadSubMarkets(reader, types.SubMarkets)) return Failure(cMarketFileContentError, path);
    const std::optional<int> count = ReadCount(reader, RootMarketSize);
    if (!count) return Failure(cMarketFileContentError, path);
    types.RootMarkets.clear();
    for (int i = 0; i < *count; ++i) {
        const int first = reader.I32();
        reader.I32();
        types.RootMarkets.push_back({first, false, reader.I32()});
    }
    std::optional<TPriceCodes> codes = ReadCodeList(reader);
    if (!codes) return Failure(cMarketFileContentError, path);
    types.Codes = std::move(*codes);
    if (!ReadTitleModes(reader, types)) return Failure(cNotFoundTitleMode, path);
    reader.Bytes(TextField);
    ReadFormulas(reader, types);
    return {true, {}, false};
}

QByteArray WriteMarketTypeFile(const TMarketInfo& market) {
    const TMarketTypeInfo& types = market.Types;
    TByteWriter writer;
    WriteMagic(writer, CurrentVersion);
    WriteShortField(writer, market.Name, TextField);
    writer.I32(market.Id).U8(types.Grouped ? 1 : 0);
    WriteFlags(writer, types.SubMarketFlags);
    WriteSubMarkets(writer, types.SubMarkets);
    writer.I32(static_cast<qint32>(types.RootMarkets.size()));
    for (const TRootMarket& root : types.RootMarkets)
        writer.I32(root.First).I32(0).I32(root.Count);
    WriteCodeList(writer, types.Codes);
    WriteTitleModes(writer, types);
    writer.Bytes(QByteArray(TextField, '\0'));
    WriteFormulas(writer, types);
    return writer.Result();
}

}  // namespace quotetable
