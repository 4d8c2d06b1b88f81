#include "quotetable/model/Categories.h"

#include <QRegularExpression>

#include <algorithm>

#include "quotetable/model/CodeLists.h"

namespace quotetable {

namespace {

/// Stores the codes of all categories one after the other. Categories without codes are left out.
void SetCategories(TMarketTypeInfo& types, const std::vector<TPriceCodes>& categories) {
    types.RootMarkets.clear();
    types.Codes.clear();
    for (const TPriceCodes& codes : categories) {
        if (codes.empty()) continue;
        types.RootMarkets.push_back(
            {static_cast<int>(types.Codes.size()), false, static_cast<int>(codes.size())});
        types.Codes.insert(types.Codes.end(), codes.begin(), codes.end());
    }
}

}  // namespace

bool BuildSubMarketCategories(TMarketInfo& market, const TDataFacade& data) {
    const std::vector<int> ids = data.GetSubMarketIds(market.Id);
    if (ids.empty()) return false;
    std::vector<TPriceCodes> categories(AllSubMarkets);
    for (const TPriceCode& code : market.Codes) {
        if (code.SubMarket >= 0 && code.SubMarket < AllSubMarkets) categories[code.SubMarket].push_back(code);
    }
    std::vector<TPriceCodes> ordered;
    for (const int id : ids)
        ordered.push_back(std::move(categories[id]));
    SetCategories(market.Types, ordered);
    return true;
}

bool BuildOptionCategories(TMarketInfo& market) {
    TPriceCodes codes = market.Codes;
    std::stable_sort(codes.begin(), codes.end(), [](const TPriceCode& a, const TPriceCode& b) {
        return a.Code.Code.compare(b.Code.Code, Qt::CaseInsensitive) < 0;
    });
    // The letter follows the month: the C in "cu2603P70000" belongs to copper.
    const auto keyOf = [](const TPriceCode& code) {
        static const QRegularExpression behindMonth(QStringLiteral("\\d-?([CP])"),
                                                    QRegularExpression::CaseInsensitiveOption);
        return behindMonth.match(code.Code.Code).captured(1).toUpper();
    };
    std::vector<TPriceCodes> categories;
    QString key;
    for (const TPriceCode& code : codes) {
        if (const QString own = keyOf(code); categories.empty() || own != key) {
            key = own;
            categories.emplace_back();
        }
        categories.back().push_back(code);
    }
    SetCategories(market.Types, categories);
    market.Types.Grouped = !categories.empty();
    return market.Types.Grouped;
}

bool VerifyCategories(TMarketTypeInfo& types, const TDataFacade& data) {
    const int held = static_cast<int>(types.Codes.size());
    std::vector<TPriceCodes> categories;
    std::vector<bool> expanded;
    int last = 0;
    for (const TRootMarket& root : types.RootMarkets) {
        TPriceCodes& codes = categories.emplace_back();
        // `root.First` isn't used, as it may be wrong in a file. There are no gaps between categories.
        const int first = last;
        last += std::clamp(root.Count, 0, held - first);
        std::copy_if(types.Codes.begin() + first, types.Codes.begin() + last, std::back_inserter(codes),
                     [&](const TPriceCode& code) { return !IsGoneForGood(code, data); });
        if (!codes.empty()) expanded.push_back(root.Expanded);
    }
    const size_t before = types.RootMarkets.size();
    SetCategories(types, categories);
    for (size_t i = 0; i < expanded.size(); ++i)
        types.RootMarkets[i].Expanded = expanded[i];
    for (TPriceCode& code : types.Codes)
        code.SubMarket = data.Codes().GetCodeKind(code.Code);
    if (types.RootMarkets.empty()) types.Grouped = false;
    const bool changed = types.RootMarkets.size() != before || static_cast<int>(types.Codes.size()) != held;
    types.Modified |= changed;
    return changed;
}

bool SwapRootMarketCodes(TMarketTypeInfo& types, const TPriceCode& a, const TPriceCode& b) {
    const auto categoryOfHead = [&](const TPriceCode& code) {
        return std::find_if(types.RootMarkets.begin(), types.RootMarkets.end(), [&](const TRootMarket& root) {
            return root.First < static_cast<int>(types.Codes.size()) && types.Codes[root.First] == code;
        });
    };
    const int x = IndexOfPriceCode(a, types.Codes);
    const int y = IndexOfPriceCode(b, types.Codes);
    if (x < 0 || y < 0 || x == y) return false;
    auto first = categoryOfHead(x < y ? a : b);
    const auto second = categoryOfHead(x < y ? b : a);
    const auto none = types.RootMarkets.end();
    if (first != none && second != none) {
        if (first + 1 != second) return false;
        const auto codes = types.Codes.begin() + first->First;
        std::rotate(codes, codes + first->Count, codes + first->Count + second->Count);
        std::iter_swap(first, second);
        first->First = second->First;
        second->First = first->First + first->Count;
    } else if (first != none || second != none) {
        // The first code of a category can only be exchanged with others of the same category.
        const TRootMarket& root = first != none ? *first : *second;
        const int other = root.First == x ? y : x;
        if (other < root.First || other >= root.First + root.Count) return false;
        std::swap(types.Codes[x], types.Codes[y]);
    } else {
        std::swap(types.Codes[x], types.Codes[y]);
    }
    types.Modified = true;
    return true;
}

}  // namespace quotetable
