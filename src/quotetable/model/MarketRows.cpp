#include "quotetable/model/MarketRows.h"

#include <algorithm>

namespace quotetable {

namespace {

void AppendValid(const TPriceCodes& source, TPriceCodes& rows, const TDataFacade& data) {
    std::copy_if(source.begin(), source.end(), std::back_inserter(rows),
                 [&](const TPriceCode& code) { return data.IsValidCode(code); });
}

TMarketRows BuildTreeRows(const TMarketTypeInfo& types, const TDataFacade& data) {
    TMarketRows rows;
    AppendValid(types.SubMarketCodes, rows.Codes, data);
    const int held = static_cast<int>(types.Codes.size());
    for (size_t category = 0; category < types.RootMarkets.size(); ++category) {
        const TRootMarket& root = types.RootMarkets[category];
        const int first = std::clamp(root.First, 0, held);
        const int last = std::clamp(first + root.Count, first, held);
        TPriceCodes codes;
        AppendValid({types.Codes.begin() + first, types.Codes.begin() + last}, codes, data);
        if (codes.empty()) continue;
        rows.Nodes.push_back({static_cast<int>(rows.Codes.size()), root.Expanded,
                              static_cast<int>(codes.size()), static_cast<int>(category)});
        if (!root.Expanded) codes.resize(1);
        rows.Codes.insert(rows.Codes.end(), codes.begin(), codes.end());
    }
    return rows;
}

/// Replaces whole sub-markets that have the code by their present codes.
void SplitSubMarkets(TMarketInfo& sector, const TPriceCode& wanted) {
    const int held = IndexOfPriceCode(wanted, sector.SubMarketCodes);
    if (held < 0) return;
    const TPriceCode code = sector.SubMarketCodes[size_t(held)];
    for (int at = IndexOfSubMarket(code, sector.SubMarkets); at >= 0;
         at = IndexOfSubMarket(code, sector.SubMarkets)) {
        const TSubMarkets split{sector.SubMarkets[size_t(at)]};
        sector.SubMarkets.erase(sector.SubMarkets.begin() + at);
        const auto isSingle = [&](const TPriceCode& candidate) {
            return IndexOfSubMarket(candidate, split) >= 0 &&
                   IndexOfSubMarket(candidate, sector.SubMarkets) < 0;
        };
        TPriceCodes single;
        std::copy_if(sector.SubMarketCodes.begin(), sector.SubMarketCodes.end(), std::back_inserter(single),
                     isSingle);
        std::erase_if(sector.SubMarketCodes, isSingle);
        DeletePriceCodes(single, sector.Codes);
        sector.Codes.insert(sector.Codes.begin(), single.begin(), single.end());
    }
}

/// Deletes a code from the tree, and its category if that has no other codes.
void DeleteCategoryCode(TMarketTypeInfo& types, const TPriceCode& code) {
    for (int at = IndexOfPriceCode(code, types.Codes); at >= 0; at = IndexOfPriceCode(code, types.Codes)) {
        types.Codes.erase(types.Codes.begin() + at);
        for (TRootMarket& root : types.RootMarkets) {
            if (at < root.First)
                --root.First;
            else if (at < root.First + root.Count)
                --root.Count;
        }
        std::erase_if(types.RootMarkets, [](const TRootMarket& root) { return root.Count == 0; });
        types.Modified = true;
    }
}

/// Gives each code that the tree lacks a category of its own, at the end. Returns whether there were any.
bool AddCategoryCodes(TMarketTypeInfo& types, const TPriceCodes& codes) {
    const size_t before = types.Codes.size();
    for (const TPriceCode& code : codes) {
        if (!types.Grouped || IndexOfPriceCode(code, types.Codes) >= 0) continue;
        types.RootMarkets.push_back({static_cast<int>(types.Codes.size()), false, 1});
        types.Codes.push_back(code);
        types.Modified = true;
    }
    return types.Codes.size() > before;
}

bool MarkModified(TMarketInfo& sector, bool changed) {
    sector.Modified |= changed;
    return changed;
}

}  // namespace

TMarketRows BuildMarketRows(const TMarketInfo& market, const TDataFacade& data) {
    if (market.Types.Grouped) return BuildTreeRows(market.Types, data);
    TMarketRows rows;
    rows.Codes.reserve(market.SubMarketCodes.size() + market.Codes.size());
    if (market.IsSector()) AppendValid(market.SubMarketCodes, rows.Codes, data);
    AppendValid(market.Codes, rows.Codes, data);
    // A single sub-market has no box in which the user could tick it again.
    if (!market.IsSector() && data.GetSubMarketIds(market.Id).size() > 1)
        rows.Codes = FilterCodesBySubMarketSet(market.SubMarketFlags, rows.Codes);
    return rows;
}

bool AcceptsCode(const TMarketInfo& market, const TPriceCode& code) {
    return market.Id != ArbitrageSector || code.Code.Market == datacenter::ArbitrageMarket;
}

bool InsertSectorCodes(TMarketInfo& sector, const TPriceCodes& source, const TPriceCode& before) {
    if (!sector.IsSector()) return false;
    TPriceCodes codes = source;
    std::erase_if(codes, [&sector](const TPriceCode& code) { return !AcceptsCode(sector, code); });
    int row = IndexOfPriceCode(before, sector.Codes);
    // The codes of whole sub-markets come first. In front of them means in front of all single codes.
    if (row < 0 && IndexOfPriceCode(before, sector.SubMarketCodes) >= 0) row = 0;
    const bool isInTree = AddCategoryCodes(sector.Types, codes);
    return MarkModified(sector, InsertPriceCodes(codes, sector.Codes, row, sector.SubMarketCodes)) ||
           isInTree;
}

bool DeleteSectorCode(TMarketInfo& sector, const TPriceCode& code) {
    if (!sector.IsSector()) return false;
    SplitSubMarkets(sector, code);
    DeleteCategoryCode(sector.Types, code);
    return MarkModified(sector, DeletePriceCode(code, sector.Codes));
}

bool ClearSector(TMarketInfo& sector, const TDataFacade& data) {
    if (!sector.IsSector()) return false;
    const auto removed = std::erase_if(sector.Codes, [&](const TPriceCode& code) {
        if (!data.IsValidCode(code)) return false;
        DeleteCategoryCode(sector.Types, code);
        return true;
    });
    for (const TPriceCode& code : sector.SubMarketCodes)
        DeleteCategoryCode(sector.Types, code);
    const bool changed = removed > 0 || !sector.SubMarkets.empty();
    sector.SubMarkets.clear();
    sector.SubMarketCodes.clear();
    return MarkModified(sector, changed);
}

bool SwapSectorCodes(TMarketInfo& sector, const TPriceCode& a, const TPriceCode& b) {
    const int first = IndexOfPriceCode(a, sector.Codes);
    const int second = IndexOfPriceCode(b, sector.Codes);
    if (!sector.IsSector() || first < 0 || second < 0 || first == second) return false;
    std::swap(sector.Codes[first], sector.Codes[second]);
    return MarkModified(sector, true);
}

bool StoreSectorOrder(TMarketInfo& sector, const TPriceCodes& rows) {
    if (!sector.IsSector()) return false;
    TPriceCodes ordered = rows;
    AddPriceCodes(sector.Codes, ordered);
    sector.SubMarkets.clear();
    sector.SubMarketCodes.clear();
    sector.Codes = std::move(ordered);
    return MarkModified(sector, true);
}

void SetSectorCodes(TMarketInfo& sector, const TSubMarkets& subMarkets, const TPriceCodes& subMarketCodes,
                    const TPriceCodes& codes) {
    TPriceCodes deleted = sector.SubMarketCodes;
    AddPriceCodes(sector.Codes, deleted);
    TPriceCodes added = subMarketCodes;
    AddPriceCodes(codes, added);
    const TPriceCodes present = added;
    DeletePriceCodes(deleted, added);
    DeletePriceCodes(present, deleted);
    for (const TPriceCode& code : deleted)
        DeleteCategoryCode(sector.Types, code);
    AddCategoryCodes(sector.Types, added);
    sector.SubMarkets = subMarkets;
    sector.SubMarketCodes = subMarketCodes;
    sector.Codes = codes;
    sector.Modified = true;
}

bool ImportSectorCodes(TMarketInfo& sector, const TPriceCodes& codes, bool replace) {
    if (!sector.IsSector()) return false;
    if (replace) {
        SetSectorCodes(sector, {}, {}, codes);
        return true;
    }
    TPriceCodes added = codes;
    std::erase_if(added,
                  [&](const TPriceCode& code) { return IndexOfSubMarket(code, sector.SubMarkets) >= 0; });
    DeletePriceCodes(sector.SubMarketCodes, added);
    const bool isInTree = AddCategoryCodes(sector.Types, added);
    return MarkModified(sector, AddPriceCodes(added, sector.Codes)) || isInTree;
}

}  // namespace quotetable
