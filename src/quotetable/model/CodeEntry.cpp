#include "quotetable/model/CodeEntry.h"

#include <QSet>

#include <algorithm>

namespace quotetable {

namespace {

QSet<TPriceCode> ToSet(const TPriceCodes& codes) {
    return QSet<TPriceCode>(codes.begin(), codes.end());
}

}  // namespace

int IndexOfPriceCode(const TPriceCode& code, const TPriceCodes& codes) {
    const auto found = std::find(codes.begin(), codes.end(), code);
    return found == codes.end() ? -1 : static_cast<int>(found - codes.begin());
}

int IndexOfSubMarket(const TPriceCode& code, const TSubMarkets& subMarkets) {
    const auto found = std::find_if(subMarkets.begin(), subMarkets.end(), [&](const TSubMarketRef& ref) {
        return ref.Market == code.Code.Market &&
               (ref.SubMarket == AllSubMarkets || ref.SubMarket == code.SubMarket);
    });
    return found == subMarkets.end() ? -1 : static_cast<int>(found - subMarkets.begin());
}

TPriceCodes FilterCodesBySubMarketSet(const TSubMarketMask& mask, const TPriceCodes& codes) {
    TPriceCodes chosen;
    chosen.reserve(codes.size());
    std::copy_if(codes.begin(), codes.end(), std::back_inserter(chosen), [&](const TPriceCode& code) {
        return code.SubMarket < 0 || code.SubMarket >= AllSubMarkets || mask.test(code.SubMarket);
    });
    return chosen;
}

bool AddPriceCodes(const TPriceCodes& source, TPriceCodes& codes) {
    QSet<TPriceCode> held = ToSet(codes);
    const size_t before = codes.size();
    for (const TPriceCode& code : source) {
        if (held.contains(code)) continue;
        held.insert(code);
        codes.push_back(code);
    }
    return codes.size() != before;
}

bool InsertPriceCodes(const TPriceCodes& source, TPriceCodes& codes, int row, const TPriceCodes& except) {
    QSet<TPriceCode> held = ToSet(codes) + ToSet(except);
    TPriceCodes block;
    for (auto code = source.rbegin(); code != source.rend(); ++code) {
        if (held.contains(*code)) continue;
        held.insert(*code);
        block.push_back(*code);
    }
    const bool isRow = row >= 0 && row < static_cast<int>(codes.size());
    codes.insert(isRow ? codes.begin() + row : codes.end(), block.begin(), block.end());
    return !block.empty();
}

bool DeletePriceCode(const TPriceCode& code, TPriceCodes& codes) {
    const int present = IndexOfPriceCode(code, codes);
    if (present >= 0) codes.erase(codes.begin() + present);
    return present >= 0;
}

bool DeletePriceCodes(const TPriceCodes& source, TPriceCodes& codes) {
    const QSet<TPriceCode> unwanted = ToSet(source);
    return std::erase_if(codes, [&](const TPriceCode& code) { return unwanted.contains(code); }) > 0;
}

}  // namespace quotetable
