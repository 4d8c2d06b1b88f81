#pragma once

#include <QString>

#include "datacenter/LoginClient.h"

namespace datacenter {

/// Addresses of the HTTP news servers: the exchange's, from the login answer, and the user's own, from
/// NewsDataset.ini. Category 255 is the user's own source.
class TDataCenter_V3HttpNews {
public:
    /// Also enables the exchange's source in the file.
    explicit TDataCenter_V3HttpNews(const std::vector<TServerEntry>& servers);

    bool IsSourceEnabled(int category) const;
    QString GetHost(bool main) const;
    int GetPort(bool main) const;
    /// "http://host:port/?"; empty without a host.
    QString GetUrl(bool main) const;

    /// The server with the full news items; empty if the login answer has none.
    const QString& GetDetailHost() const { return detail_.Host; }
    int GetDetailPort() const { return detail_.Port; }

private:
    TServerEntry main_, detail_;
};

}  // namespace datacenter
