// Changes that the user makes to the rows of a quote table.

#include <algorithm>

#include "foundation/Dialogs.h"
#include "quotetable/dialogs/CodeDisplay.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/model/Categories.h"

namespace quotetable {

namespace {

/// Adjusts the nodes after rows were inserted or deleted at `index`.
void ShiftNodes(std::vector<TTreeNode>& nodes, int index, int count) {
    for (TTreeNode& node : nodes)
        if (node.Row >= index) node.Row += count;
}

}  // namespace

const TTreeNode* TPriceGrid::NodeAt(int row) const {
    const auto node = std::find_if(rows_.Nodes.begin(), rows_.Nodes.end(),
                                   [row](const TTreeNode& candidate) { return candidate.Row == row - 1; });
    return node == rows_.Nodes.end() ? nullptr : &*node;
}

void TPriceGrid::ToggleNode(const TTreeNode& node) {
    TMarketInfo* market = GetMarket();
    if (!market || size_t(node.Category) >= market->Types.RootMarkets.size()) return;
    market->Types.RootMarkets[size_t(node.Category)].Expanded = !node.Expanded;
    isStandIn_ = false;  // the user has clicked this row
    RememberPosition();
    LoadMarket();
}

void TPriceGrid::LeaveTree(TMarketInfo& market) {
    market.Types.Grouped = false;
    market.Types.Modified = true;
    Q_EMIT DisplayModeChanged();
}

void TPriceGrid::OpenCategories(const TPriceCodes& codes) {
    TMarketTypeInfo& types = GetMarket()->Types;
    bool isOpened = false;
    for (const TPriceCode& code : codes) {
        const int index = RowOfCode(code) > 0 ? -1 : IndexOfPriceCode(code, types.Codes);
        for (TRootMarket& root : types.RootMarkets)
            if (index >= root.First && index < root.First + root.Count) isOpened = root.Expanded = true;
    }
    if (!isOpened) return;
    RememberPosition();
    LoadMarket();
}

bool TPriceGrid::InsertCode(const TPriceCode& code, int beforeRow) {
    const bool isNew = InsertCodes({code}, beforeRow);
    if (const int row = RowOfCode(code); row > 0) ChooseRow(row);
    return isNew;
}

bool TPriceGrid::InsertCodes(const TPriceCodes& codes, int beforeRow) {
    const TPriceCode before = GetPriceCode(beforeRow);
    if (isTree_ && GetMarket()) OpenCategories(codes);
    const int index = before.IsEmpty() ? CodeCount() : RowOfCode(before) - 1;
    const int oldCount = CodeCount();
    const TPriceCode selected = GetPriceCode(Row());
    if (!InsertPriceCodes(codes, rows_.Codes, index)) return false;
    ShiftNodes(rows_.Nodes, index, CodeCount() - oldCount);
    TMarketInfo* market = GetMarket();
    const bool isEdited = market && InsertSectorCodes(*market, codes, before);
    if (isEdited && isTree_)
        LoadMarket();
    else
        RowsChanged();
    if (const int row = RowOfCode(selected); row > 0) MoveCurrentCell({Col(), row}, true, true);
    if (isEdited) Q_EMIT MarketEdited(EPriceNotice::Codes);
    return true;
}

bool TPriceGrid::CanDeleteRows() const {
    const TMarketInfo* market = GetMarket();
    return market && market->IsSector() && market->Id != ArbitrageSector && CodeCount() > 0;
}

void TPriceGrid::DeleteRow(int row) {
    TMarketInfo* market = GetMarket();
    if (isTree_) {
        // The codes of a tree are edited together with its categories.
        if (market && market->IsSector()) ShowCodeDisplayDialog(model_, market_, this);
        return;
    }
    const TPriceCode code = GetPriceCode(row);
    if (code.IsEmpty()) return;
    rows_.Codes.erase(rows_.Codes.begin() + row - 1);
    const bool isEdited = market && DeleteSectorCode(*market, code);
    RowsChanged();
    ChooseRow(Row());  // the row has another code now
    if (isEdited) Q_EMIT MarketEdited(EPriceNotice::Codes);
}

void TPriceGrid::ClearRows() {
    TMarketInfo* market = GetMarket();
    if (!market || CodeCount() == 0 || isTree_) return;
    rows_ = {};
    const bool isEdited = ClearSector(*market, model_.Data());
    RowsChanged();
    if (isEdited) Q_EMIT MarketEdited(EPriceNotice::Codes);
}

void TPriceGrid::SwapWithNeighbour(int step) {
    const int row = Row();
    const TPriceCode code = GetPriceCode(row);
    const TPriceCode neighbour = GetPriceCode(row + step);
    TMarketInfo* market = GetMarket();
    if (!market || code.IsEmpty() || neighbour.IsEmpty() || IsSorted()) return;
    // Codes of whole sub-markets come first and can't be moved.
    const TPriceCodes& fixed = isTree_ ? market->Types.SubMarketCodes : market->SubMarketCodes;
    if (IndexOfPriceCode(code, fixed) >= 0 || IndexOfPriceCode(neighbour, fixed) >= 0) return;
    if (isTree_) {
        // Whole categories may have been exchanged, so all rows are made again.
        if (!SwapRootMarketCodes(market->Types, code, neighbour)) return;
        market->Types.SelectedCode = code;
        LoadMarket();
        return;
    }
    std::swap(rows_.Codes[size_t(row) - 1], rows_.Codes[size_t(row + step) - 1]);
    const bool isEdited = SwapSectorCodes(*market, code, neighbour);
    shown_.Clear();
    MoveCurrentCell({Col(), row + step}, true, true);
    RequestRefresh(true, true);
    if (isEdited) Q_EMIT MarketEdited(EPriceNotice::Codes);
}

void TPriceGrid::StoreSectorOrder() {
    TMarketInfo* market = GetMarket();
    if (!market || isTree_) return;
    if (!market->SubMarkets.empty() &&
        !foundation::GetDialogs().AskYesNo(
            QStringLiteral("“%1”里有整个市场。按现在的顺序保存以后，它们变成单个的品种，市场的新品种不再自动"
                           "加入。\n继续吗？")
                .arg(market->Name)))
        return;
    if (!quotetable::StoreSectorOrder(*market, rows_.Codes)) return;
    sortColumn_ = -1;  // it is the sector's own order now
    InvalidateRow(0);
    model_.SaveModified();
    Q_EMIT MarketEdited(EPriceNotice::Codes);
}

}  // namespace quotetable
