#include "datacenter/HttpNews.h"

#include <algorithm>

#include "foundation/Log.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

constexpr int NewsServer = 11, NewsDetailServer = 12;

platform::TIniFile Settings() {
    return platform::TIniFile(platform::AppPath(QStringLiteral("NewsDataset.ini")));
}

TServerEntry FirstOfType(const std::vector<TServerEntry>& servers, int type) {
    const auto at = std::find_if(servers.begin(), servers.end(),
                                 [type](const TServerEntry& server) { return server.Type == type; });
    return at == servers.end() ? TServerEntry() : *at;
}

}  // namespace

TDataCenter_V3HttpNews::TDataCenter_V3HttpNews(const std::vector<TServerEntry>& servers)
    : main_(FirstOfType(servers, NewsServer)), detail_(FirstOfType(servers, NewsDetailServer)) {
    if (IsSourceEnabled(0)) return;
    platform::TIniFile settings = Settings();
    settings.WriteString(QStringLiteral("WhichShow"), QStringLiteral("MainZv"), QStringLiteral("1"));
    QString error;
    if (!settings.Save(&error)) foundation::WriteLog(error);
}

bool TDataCenter_V3HttpNews::IsSourceEnabled(int category) const {
    const QString key = category == 255 ? QStringLiteral("Custom") : QStringLiteral("MainZv");
    return Settings().ReadString(QStringLiteral("WhichShow"), key) == u'1';
}

QString TDataCenter_V3HttpNews::GetHost(bool main) const {
    if (main && !main_.Host.isEmpty()) return main_.Host;
    return Settings().ReadString(QStringLiteral("IpSet"),
                                 main ? QStringLiteral("Mainip") : QStringLiteral("customip"));
}

int TDataCenter_V3HttpNews::GetPort(bool main) const {
    if (main && !main_.Host.isEmpty()) return main_.Port;
    return Settings().ReadInteger(QStringLiteral("IpSet"),
                                  main ? QStringLiteral("Mainport") : QStringLiteral("customport"));
}

QString TDataCenter_V3HttpNews::GetUrl(bool main) const {
    const QString host = GetHost(main);
    return host.isEmpty() ? QString() : QStringLiteral("http://%1:%2/?").arg(host).arg(GetPort(main));
}

}  // namespace datacenter
