#include "quotetable/dialogs/MarketTree.h"

#include <QDir>

#include "foundation/Texts.h"
#include "platform/Paths.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

TMarketNode MarketNode(int id, const TMarketRegistry& registry, const TDataFacade& data) {
    const TMarketInfo* market = registry.FindMarketById(id);
    TMarketNode node;
    node.Text = market ? registry.GetMarketDisplayName(*market) : data.Codes().GetMarketName(id);
    node.Data.Name = node.Text;
    node.Data.MarketId = id;
    node.Data.Codes = market ? market->Codes : GetMarketPriceCodes(id, data);
    return node;
}

/// The node of the user's spreads. The first code of their market is left out, as it never has quotes.
TMarketNode SpreadsNode(const TDataFacade& data) {
    TMarketNode node;
    node.Text = node.Data.Name = PriceText(cDefaultTLMarketName);
    node.Data.MarketId = datacenter::ArbitrageMarket;
    node.Data.Codes = GetMarketPriceCodes(datacenter::ArbitrageMarket, data);
    std::erase_if(node.Data.Codes,
                  [](const TPriceCode& code) { return code.SubMarket == datacenter::HiddenKind; });
    return node;
}

std::vector<TMarketNode> SubMarketNodes(const TMarketProperty& market, const TDataFacade& data) {
    std::vector<TMarketNode> nodes;
    for (const int id : data.GetSubMarketIds(market.MarketId)) {
        TMarketNode node;
        node.Text = data.Codes().GetSubMarketName(market.MarketId, id);
        node.Data.Name = node.Text;
        node.Data.MarketId = market.MarketId;
        node.Data.SubMarketId = id;
        node.Data.Codes = FilterCodesBySubMarketSet(TSubMarketMask().set(id), market.Codes);
        nodes.push_back(std::move(node));
    }
    return nodes;
}

TMarketNode CodeNode(const TPriceCode& code, const TDataFacade& data) {
    TMarketNode node;
    node.Text = data.Prices().GetNameText(code.Code);
    node.Data.Name = node.Text;
    node.Data.MarketId = code.Code.Market;
    node.Data.Codes = {code};
    node.Data.IsCode = true;
    return node;
}

std::vector<TMarketNode> CodeNodes(const TPriceCodes& codes, const TDataFacade& data) {
    std::vector<TMarketNode> nodes;
    nodes.reserve(codes.size());
    for (const TPriceCode& code : codes)
        nodes.push_back(CodeNode(code, data));
    return nodes;
}

QFileInfoList SubFolders(const QString& folder) {
    return QDir(platform::ResolvePath(folder))
        .entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks, QDir::Name);
}

std::vector<TMarketNode> FolderNodes(const QString& folder) {
    std::vector<TMarketNode> nodes;
    const QFileInfoList folders = SubFolders(folder);
    for (const QFileInfo& child : folders)
        nodes.push_back({child.fileName(), EMarketNode::Folder, {}, FolderNodes(child.filePath())});
    return nodes;
}

}  // namespace

std::vector<TMarketNode> BuildMarketTree(const TMarketRegistry& registry, const TDataFacade& data) {
    std::vector<TMarketNode> markets;
    for (const int id : data.GetListedMarkets()) {
        TMarketNode market = MarketNode(id, registry, data);
        market.Children = SubMarketNodes(market.Data, data);
        for (TMarketNode& subMarket : market.Children)
            subMarket.Children = CodeNodes(subMarket.Data.Codes, data);
        if (market.Children.empty()) market.Children = CodeNodes(market.Data.Codes, data);
        markets.push_back(std::move(market));
    }
    return markets;
}

TMarketNode BuildStandardMarketTree(const TMarketRegistry& registry, const TDataFacade& data) {
    TMarketNode root;
    root.Text = PriceText(cFixedMarketNameId);
    root.Data.Name = PriceText(cMarketRoot);
    root.Data.MarketId = AllMarkets;
    const auto add = [&root](TMarketNode market) {
        root.Data.Codes.insert(root.Data.Codes.end(), market.Data.Codes.begin(), market.Data.Codes.end());
        if (!market.Text.isEmpty()) root.Children.push_back(std::move(market));
    };
    for (const int id : data.GetListedMarkets()) {
        TMarketNode market = MarketNode(id, registry, data);
        market.Children = SubMarketNodes(market.Data, data);
        add(std::move(market));
    }
    if (TMarketNode spreads = SpreadsNode(data); !spreads.Data.Codes.empty()) add(std::move(spreads));
    return root;
}

std::vector<TMarketNode> ListSectorFolder(const QString& folder, const TDataFacade& data) {
    std::vector<TMarketNode> nodes;
    const QFileInfoList files = QDir(platform::ResolvePath(folder)).entryInfoList(QDir::Files, QDir::Name);
    for (const QFileInfo& file : files) {
        if (file.suffix().compare(QLatin1String("BK2"), Qt::CaseInsensitive) != 0) continue;
        const std::unique_ptr<TMarketInfo> sector = LoadMarketFile(file.filePath(), data);
        if (!sector || !sector->IsSector()) continue;
        TMarketNode node;
        node.Text = sector->Name;
        node.Data = {sector->Name,           sector->Id,    AllSubMarkets, sector->SubMarkets,
                     sector->SubMarketCodes, sector->Codes, false};
        nodes.push_back(std::move(node));
    }
    const QFileInfoList folders = SubFolders(folder);
    for (const QFileInfo& child : folders)
        nodes.push_back(
            {child.fileName(), EMarketNode::Folder, {}, ListSectorFolder(child.filePath(), data)});
    return nodes;
}

std::vector<TMarketNode> BuildSectorFolderTree(const QString& folder, bool withStandardMarkets) {
    std::vector<TMarketNode> nodes;
    if (withStandardMarkets)
        nodes.push_back({PriceText(cFixedMarketNameId), EMarketNode::StandardMarkets, {}, {}});
    nodes.push_back({PriceText(cCustomMarketNameId), EMarketNode::Sectors, {}, FolderNodes(folder)});
    nodes.push_back({PriceText(cUserCustomMarketNameId), EMarketNode::CommonSectors, {}, {}});
    return nodes;
}

std::vector<TMarketNode> BuildTypeMarketTree(const TMarketTypeInfo& types, const TDataFacade& data) {
    std::vector<TMarketNode> heads;
    for (const TRootMarket& root : types.RootMarkets) {
        const auto first = types.Codes.begin() + root.First;
        heads.push_back(CodeNode(*first, data));
        heads.back().Children = CodeNodes({first + 1, first + root.Count}, data);
    }
    return heads;
}

std::vector<TCodeLine> ListCodesOfProperty(const TMarketProperty& property, const QString& filter,
                                           const TDataFacade& data) {
    const QString wanted = filter.trimmed().toUpper();
    std::vector<TCodeLine> lines;
    lines.reserve(property.SubMarketCodes.size() + property.Codes.size());
    const auto add = [&](const TPriceCode& code) {
        const QString name = data.Codes().GetCodeName(code.Code);
        const datacenter::TCodeItem* item = data.Codes().GetTables().Find(code.Code);
        const bool isWanted = wanted.isEmpty() || code.Code.Code.contains(wanted, Qt::CaseInsensitive) ||
                              (item && item->Record.TradingCode.contains(wanted, Qt::CaseInsensitive)) ||
                              name.contains(wanted, Qt::CaseInsensitive) ||
                              foundation::TextToInitials(name).contains(wanted);
        if (isWanted) lines.push_back({TDataFacade::FormatCodeName(code.Text(), name), code});
    };
    for (const TPriceCode& code : property.SubMarketCodes) {
        if (data.IsValidCode(code)) {
            add(code);
        } else {
            lines.push_back({QStringLiteral("???"), {}});
        }
    }
    for (const TPriceCode& code : property.Codes) {
        if (data.IsValidCode(code)) add(code);
    }
    return lines;
}

}  // namespace quotetable
