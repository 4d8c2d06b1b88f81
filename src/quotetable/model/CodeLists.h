#pragma once

#include <optional>

#include "datacenter/Frames.h"
#include "quotetable/model/DataFacade.h"

/// Code lists that need the code tables: the rows of a market in the user's order, and the lists' stored
/// form.
namespace quotetable {

/// The entry of a code, empty when the code tables don't hold it.
TPriceCode QuoteCodeToPriceCode(const datacenter::TQuoteCode& code, const TDataFacade& data);

/// Takes the sub-markets from the code tables and drops codes that are gone; codes whose table isn't loaded
/// stay. True when one was dropped.
bool NormalizePriceCodes(TPriceCodes& codes, const TDataFacade& data);

/// Rows of an exchange market: without the codes that NotShowCodes.ini hides, ordered by ReArrangeCodeS.ini
/// and ArrangeMarCodes.txt. The three files are read each time.
TPriceCodes GetMarketPriceCodes(int market, const TDataFacade& data);

/// All codes of the sub-markets, each once.
TPriceCodes GetSubMarketCodes(const TSubMarkets& subMarkets, const TDataFacade& data);

/// Creates NotShowCodes.ini with its comment when it is missing.
void EnsureNotShowCodesFile();

/// Stored form: count, then 20 bytes for each code. Codes that are gone are not written.
void WriteCodeList(datacenter::TByteWriter& writer, const TPriceCodes& codes, const TDataFacade& data);
/// std::nullopt when the bytes end before the list does. The codes still have to go through
/// NormalizePriceCodes.
std::optional<TPriceCodes> ReadCodeList(datacenter::TByteReader& reader);

/// Files of one code list (*.CDS).
bool ExportCodeListFile(const QString& file, const TPriceCodes& codes, const TDataFacade& data,
                        QString* error = nullptr);
std::optional<TPriceCodes> ImportCodeListFile(const QString& file, const TDataFacade& data);

}  // namespace quotetable
