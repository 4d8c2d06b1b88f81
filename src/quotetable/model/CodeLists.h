#pragma once

#include <optional>

#include "datacenter/Frames.h"
#include "quotetable/model/DataFacade.h"

/// Functions for code lists that need the code tables: the rows of a market in the user's order, and reading
/// and writing lists.
namespace quotetable {

/// Makes the entry of a code. It is empty if the code tables don't have the code.
TPriceCode QuoteCodeToPriceCode(const datacenter::TQuoteCode& code, const TDataFacade& data);

/// Whether the code is a spread that the user has deleted. Other unknown codes may return, as a code table
/// may lack a code for a day only.
bool IsGoneForGood(const TPriceCode& code, const TDataFacade& data);

/// Updates the sub-markets from the code tables, and removes what `IsGoneForGood`. Returns whether there was
/// any.
bool NormalizePriceCodes(TPriceCodes& codes, const TDataFacade& data);

/// Rows of an exchange market: without the codes that NotShowCodes.ini hides, ordered by ReArrangeCodeS.ini
/// and ArrangeMarCodes.txt. The three files are read each time.
TPriceCodes GetMarketPriceCodes(int market, const TDataFacade& data);

/// All codes of the sub-markets, each once.
TPriceCodes GetSubMarketCodes(const TSubMarkets& subMarkets, const TDataFacade& data);

/// Creates NotShowCodes.ini with its comment when it is missing.
void EnsureNotShowCodesFile();

/// Writes the number of codes, then 20 bytes for each.
void WriteCodeList(datacenter::TByteWriter& writer, const TPriceCodes& codes);
/// Reads a list; `std::nullopt` if it is incomplete. The codes still have to go through
/// `NormalizePriceCodes`.
std::optional<TPriceCodes> ReadCodeList(datacenter::TByteReader& reader);

/// Write and read files that have a single code list (*.CDS), without codes that no longer exist.
bool ExportCodeListFile(const QString& file, const TPriceCodes& codes, const TDataFacade& data,
                        QString* error = nullptr);
std::optional<TPriceCodes> ImportCodeListFile(const QString& file, const TDataFacade& data);

}  // namespace quotetable
