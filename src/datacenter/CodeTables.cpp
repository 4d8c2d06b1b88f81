#include "datacenter/CodeTables.h"

#include "datacenter/Frames.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

constexpr qsizetype FileHeaderSize = 6;
constexpr int FirstArbitrageIndex = 8800;
constexpr int LastArbitrageIndex = 9999;

}  // namespace

int LocalIndexCount(EServerKind server) {
    const auto kind = static_cast<size_t>(server);
    return server == EServerKind::Futures ? FirstArbitrageIndex
                                          : GlobalIndexOffsets[kind + 1] - GlobalIndexOffsets[kind];
}

TCodeTables::TLoadResult TCodeTables::SetTable(EServerKind server, const QByteArray& fileBytes) {
    TByteReader reader(fileBytes);
    const quint32 stamp = reader.U32();
    const quint16 count = reader.U16();
    if (fileBytes.size() != FileHeaderSize + count * qsizetype(TCodeFileRecord::WireSize))
        return {false, QStringLiteral("代码表长度不对：%1 字节，%2 条记录").arg(fileBytes.size()).arg(count)};

    std::vector<TCodeFileRecord> records = *ReadRecords<TCodeFileRecord>(reader.Rest());
    for (const TCodeFileRecord& record : records) {
        if (record.LocalIndex >= LocalIndexCount(server))
            return {false, QStringLiteral("代码表中 %1 的序号 %2 超出范围")
                               .arg(record.NumericCode)
                               .arg(record.LocalIndex)};
    }
    const auto kind = static_cast<size_t>(server);
    stamps_[kind] = records.empty() ? 0 : stamp;  // an empty table is asked for again at each connection
    TLoadResult result;
    result.IsNew = records != tables_[kind];
    if (!result.IsNew) return result;
    for (const TCodeFileRecord& record : records) {
        const TQuoteCode code{record.Market, record.NumericCode};
        const TCodeItem* const old = Find(code);
        if (!record.InUse) continue;
        if (!old || old->Record.TradingCode != record.TradingCode || old->Record.Decimals != record.Decimals)
            result.Changed.push_back(code);
        else if (old->Record.LocalIndex != record.LocalIndex)
            result.Moved.push_back(code);
    }
    tables_[kind] = std::move(records);
    Rebuild();
    return result;
}

TCodeTables::TLoadResult TCodeTables::LoadTableFile(EServerKind server) {
    bool found = false;
    const QByteArray bytes = platform::ReadWholeFile(platform::AppPath(TableFileName(server)), &found);
    return found ? SetTable(server, bytes) : TLoadResult{};
}

QString TCodeTables::TableFileName(EServerKind server) {
    switch (server) {
        case EServerKind::Futures:
            return QStringLiteral("FutureTable.dat");
        case EServerKind::Stock:
            return QStringLiteral("StockTable.dat");
        case EServerKind::Spot:
            return QStringLiteral("SpotTable.dat");
        case EServerKind::Options:
            return QStringLiteral("OptionTable.dat");
    }
    return {};
}

quint32 TCodeTables::GetStamp(EServerKind server) const {
    return stamps_[static_cast<size_t>(server)];
}

int TCodeTables::SetArbitrageCodes(const std::vector<TCodeFileRecord>& codes) {
    arbitrage_.clear();
    return AddArbitrageCodes(codes);
}

int TCodeTables::AddArbitrageCodes(const std::vector<TCodeFileRecord>& codes) {
    int added = 0;
    for (const TCodeFileRecord& code : codes) {
        if (code.LocalIndex < FirstArbitrageIndex || code.LocalIndex > LastArbitrageIndex) continue;
        arbitrage_.push_back(code);
        arbitrage_.back().InUse = true;
        ++added;
    }
    Rebuild();
    return added;
}

const TCodeItem* TCodeTables::Find(const TQuoteCode& code) const {
    const auto at = byCode_.constFind(code);
    return at == byCode_.cend() ? nullptr : &items_[*at];
}

const TCodeItem* TCodeTables::FindByIndex(int globalIndex) const {
    if (globalIndex < 0 || globalIndex >= static_cast<int>(byIndex_.size())) return nullptr;
    const int at = byIndex_[globalIndex];
    return at < 0 ? nullptr : &items_[at];
}

const TCodeItem* TCodeTables::FindServerCode(EServerKind server, int localIndex) const {
    return localIndex < LocalIndexCount(server)
               ? FindByIndex(GlobalIndexOffsets[static_cast<size_t>(server)] + localIndex)
               : nullptr;
}

const std::vector<int>& TCodeTables::GetMarketItems(int market) const {
    static const std::vector<int> none;
    const auto at = byMarket_.constFind(market);
    return at == byMarket_.cend() ? none : *at;
}

void TCodeTables::Rebuild() {
    items_.clear();
    byCode_.clear();
    byMarket_.clear();
    byIndex_.assign(GlobalIndexCount, -1);

    const auto add = [this](EServerKind server, const TCodeFileRecord& record) {
        if (!record.InUse) return;
        const int position = static_cast<int>(items_.size());
        const int index = GlobalIndexOffsets[static_cast<size_t>(server)] + record.LocalIndex;
        items_.push_back({{record.Market, record.NumericCode}, record, server, index});
        // If several entries have the same code, the first one counts.
        if (!byCode_.contains(items_.back().Code)) {
            byCode_.insert(items_.back().Code, position);
            decimals_.insert(items_.back().Code, record.Decimals);
        }
        byMarket_[record.Market].push_back(position);
        byIndex_[index] = position;
    };
    for (int kind = 0; kind < ServerKindCount; ++kind) {
        const auto server = static_cast<EServerKind>(kind);
        for (const TCodeFileRecord& record : tables_[kind])
            add(server, record);
        if (server != EServerKind::Futures) continue;
        for (const TCodeFileRecord& record : arbitrage_)
            add(server, record);
    }
    ++generation_;
}

}  // namespace datacenter
