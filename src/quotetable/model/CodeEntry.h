#pragma once

#include <QStringView>

#include <bitset>
#include <vector>

#include "datacenter/QuoteCode.h"

/// Entries of code lists, and the edits that lists of markets and sectors share. Nothing here asks the code
/// tables: that is CodeLists.h.
namespace quotetable {

/// Longest code text that files keep; what lies behind it plays no part in comparisons.
constexpr int MaxCodeText = 16;

/// One row of a quote table.
struct TPriceCode {
    datacenter::TQuoteCode Code;  // no market: the entry stands for nothing
    int SubMarket = 0;            // the code tables' kind of the code

    QStringView Text() const { return QStringView(Code.Code).left(MaxCodeText); }
    bool IsEmpty() const { return Code.IsEmpty(); }
    /// The same instrument; the sub-market plays no part.
    friend bool operator==(const TPriceCode& a, const TPriceCode& b) {
        return a.Code.Market == b.Code.Market && a.Text() == b.Text();
    }
};
inline size_t qHash(const TPriceCode& code, size_t seed = 0) {
    return ::qHash(code.Text(), seed ^ code.Code.Market);
}
using TPriceCodes = std::vector<TPriceCode>;

constexpr quint8 AllSubMarkets = 255;

/// A whole sub-market, or with AllSubMarkets a whole market, as part of a sector.
struct TSubMarketRef {
    quint16 Market = datacenter::NoMarket;
    quint8 SubMarket = AllSubMarkets;

    friend bool operator==(const TSubMarketRef&, const TSubMarketRef&) = default;
};
using TSubMarkets = std::vector<TSubMarketRef>;

/// The chosen sub-markets of a market, by sub-market id.
using TSubMarketMask = std::bitset<256>;

/// -1 when absent, like the next one.
int IndexOfPriceCode(const TPriceCode& code, const TPriceCodes& codes);
int IndexOfSubMarket(const TPriceCode& code, const TSubMarkets& subMarkets);

/// The codes whose sub-market is chosen; a code without one always passes.
TPriceCodes FilterCodesBySubMarketSet(const TSubMarketMask& mask, const TPriceCodes& codes);

/// These two take only codes that the list (and `except`) doesn't hold yet, and tell whether there was one.
bool AddPriceCodes(const TPriceCodes& source, TPriceCodes& codes);
/// As one block with the last source code first; a row outside the list appends.
bool InsertPriceCodes(const TPriceCodes& source, TPriceCodes& codes, int row, const TPriceCodes& except = {});
bool DeletePriceCode(const TPriceCode& code, TPriceCodes& codes);
bool DeletePriceCodes(const TPriceCodes& source, TPriceCodes& codes);

}  // namespace quotetable
