#pragma once

#include <QString>

#include "datacenter/LoginClient.h"

namespace datacenter {

/// Where news come from over HTTP: the exchange's server as the login named it, and one of the user's own
/// from NewsDataset.ini. Category 255 is the user's own source.
class TDataCenter_V3HttpNews {
public:
    /// Switches the exchange's source on in the file.
    explicit TDataCenter_V3HttpNews(const std::vector<TServerEntry>& servers);

    bool IsSourceEnabled(int category) const;
    QString GetHost(bool main) const;
    int GetPort(bool main) const;
    /// "http://host:port/?"; empty without a host.
    QString GetUrl(bool main) const;

    /// The server of the single items; empty when the login named none.
    const QString& GetDetailHost() const { return detail_.Host; }
    int GetDetailPort() const { return detail_.Port; }

private:
    TServerEntry main_, detail_;
};

}  // namespace datacenter
