#pragma once

#include "quotetable/model/DataFacade.h"

namespace quotetable {

/// The sector that the user associated with a code.
struct TCodeLink {
    TPriceCode Code;
    QString SectorName;
    int SectorId = -1;

    bool IsEmpty() const { return SectorName.isEmpty() || Code.IsEmpty(); }
};

/// All links between codes and sectors (商品关联.dat).
class TCodeLinkBook {
public:
    /// Reads the links. A damaged file is kept as *.bak, and there are no links then.
    void Load(const QString& file, const TDataFacade& data);
    /// Writes only after a change.
    bool Save(const QString& file, QString* error = nullptr);

    const TCodeLink* Find(const TPriceCode& code) const;
    void Set(const TPriceCode& code, const QString& sectorName, int sectorId);
    /// An empty new name removes the links to the sector.
    void RenameSectorInLinks(const QString& oldName, int oldId, const QString& newName, int newId);
    void RefreshCodes(const TDataFacade& data);

private:
    std::vector<TCodeLink> links_;
    bool modified_ = false;
};

}  // namespace quotetable
