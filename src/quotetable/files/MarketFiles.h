#pragma once

#include "quotetable/model/DataFacade.h"
#include "quotetable/model/MarketRecord.h"

/// Reads and writes the files of markets and sectors (.BK2), and of their categories (.Type).
namespace quotetable {

/// Whether a sector can have this name, which is also used for its files. If not, `error` gets a message for
/// the user.
bool IsValidSectorName(const QString& name, QString* error = nullptr);

struct TMarketFileResult {
    bool Ok = false;
    QString Error;
    bool OlderVersion = false;  // to be saved again in the present format
};

/// Reads all versions of the format. The codes aren't checked against the code tables yet.
TMarketFileResult ReadMarketFile(const QByteArray& bytes, const QString& path, TMarketInfo& market);
QByteArray WriteMarketFile(const TMarketInfo& market);

/// Loads a file, and updates its codes from the code tables. Returns nullptr if there is no file, or with a
/// message in `error` if it is damaged.
std::unique_ptr<TMarketInfo> LoadMarketFile(const QString& path, const TDataFacade& data,
                                            QString* error = nullptr);
/// Updates the codes from the code tables. Returns whether a sector had spreads that were deleted.
bool RefreshMarketCodes(TMarketInfo& market, const TDataFacade& data);

TMarketFileResult ReadMarketTypeFile(const QByteArray& bytes, const QString& path, TMarketTypeInfo& types);
/// The categories must have gone through VerifyCategories.
QByteArray WriteMarketTypeFile(const TMarketInfo& market);

}  // namespace quotetable
