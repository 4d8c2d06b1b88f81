#pragma once

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

/// Files of markets and sectors (.BK2) and of their categories (.Type).
namespace quotetable {

/// Whether a sector may have the name, which also names its files. `error` gets a sentence for the user.
bool IsValidSectorName(const QString& name, QString* error = nullptr);

struct TMarketFileResult {
    bool Ok = false;
    QString Error;
    bool OlderVersion = false;  // to be written again in today's form
};

/// Every version since the first. The codes are not yet checked against the code tables.
TMarketFileResult ReadMarketFile(const QByteArray& bytes, const QString& path, TMarketInfo& market);
/// Without the codes that are gone.
QByteArray WriteMarketFile(const TMarketInfo& market, const TDataFacade& data);

/// The record in a file, with its codes as the code tables know them; nullptr with a sentence when the file
/// is damaged, and without one when there is nothing to read.
std::unique_ptr<TMarketInfo> LoadMarketFile(const QString& path, const TDataFacade& data,
                                            QString* error = nullptr);
/// Takes the codes from the code tables anew. True when a sector lost one that is gone.
bool RefreshMarketCodes(TMarketInfo& market, const TDataFacade& data);

TMarketFileResult ReadMarketTypeFile(const QByteArray& bytes, const QString& path, TMarketTypeInfo& types);
/// The categories must have gone through VerifyCategories.
QByteArray WriteMarketTypeFile(const TMarketInfo& market, const TDataFacade& data);

}  // namespace quotetable
