#pragma once

#include <QStringView>

#include <bitset>
#include <vector>

#include "datacenter/QuoteCode.h"

/// Entries of code lists, and changes to lists of markets and sectors. What needs the code tables is in
/// CodeLists.h.
namespace quotetable {

/// Longest code that files can store. Further characters are ignored in comparisons.
constexpr int MaxCodeText = 16;

/// One row of a quote table.
struct TPriceCode {
    datacenter::TQuoteCode Code;  // without a market the entry is empty
    int SubMarket = 0;            // the code's kind in the code tables

    QStringView Text() const { return QStringView(Code.Code).left(MaxCodeText); }
    bool IsEmpty() const { return Code.IsEmpty(); }
    /// Whether both are the same instrument. The sub-market is ignored.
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

/// Index in the list, or -1. The same for the next function.
int IndexOfPriceCode(const TPriceCode& code, const TPriceCodes& codes);
int IndexOfSubMarket(const TPriceCode& code, const TSubMarkets& subMarkets);

/// The codes whose sub-market is chosen, and all codes without a sub-market.
TPriceCodes FilterCodesBySubMarketSet(const TSubMarketMask& mask, const TPriceCodes& codes);

/// Appends the codes that the list doesn't have yet. Returns whether there were any.
bool AddPriceCodes(const TPriceCodes& source, TPriceCodes& codes);
/// Inserts the codes that neither the list nor `except` has, as one block in reverse order. If `row` isn't in
/// the list, they are appended.
bool InsertPriceCodes(const TPriceCodes& source, TPriceCodes& codes, int row, const TPriceCodes& except = {});
bool DeletePriceCode(const TPriceCode& code, TPriceCodes& codes);
bool DeletePriceCodes(const TPriceCodes& source, TPriceCodes& codes);

}  // namespace quotetable
