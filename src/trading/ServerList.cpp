#include "trading/ServerList.h"

#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "platform/Secrets.h"
#include "trading/LineRequest.h"
#include "trading/Operations.h"

namespace trading {

namespace {

const QString ListSection = QStringLiteral("ServerList"), NamesKey = QStringLiteral("Names"),
              LastSection = QStringLiteral("Last"), ProxySection = QStringLiteral("Proxy");

QStringList ReadNames(const platform::TIniFile& file) {
    QStringList names = foundation::SplitListText(file.ReadString(ListSection, NamesKey));
    names.removeAll(QString());
    return names;
}

QString BoolText(bool on) {
    return on ? QStringLiteral("1") : QStringLiteral("0");
}

}  // namespace

platform::TSocksProxy TProxyParam::ToSocks() const {
    if (Version < 1 || Version > 3) return {};
    return {Version, Host, quint16(Port), UserId, Password};
}

void TServerList::Save(const platform::TIniFile& file) const {
    QString error;
    if (!file.Save(&error)) foundation::ReportUnsaved(error);
}

QStringList TServerList::GetNames() const {
    const platform::TIniFile file(path_);
    QStringList names = ReadNames(file);
    names.removeIf([&](const QString& name) {
        return file.ReadInteger(name, QStringLiteral("JK")) >= CounterTypeCount;
    });
    return names;
}

QString TServerList::GetLast() const {
    return platform::TIniFile(path_).ReadString(LastSection, lastKey_);
}

void TServerList::SaveLast(const QString& name) {
    platform::TIniFile file(path_);
    file.WriteString(LastSection, lastKey_, name);
    Save(file);
}

QString TServerList::GetNameError(const QString& name) {
    // Sections that the two trade clients use for other settings in this file.
    static const QStringList sections =
        QStringLiteral(
            "ServerList Last Proxy Config Size Info Name Font QueryParam Code Tls Waiting bs kp ZssServer "
            "ZyqServer")
            .split(u' ');
    for (const QString& section : sections)
        if (name.compare(section, Qt::CaseInsensitive) == 0)
            return QStringLiteral("“%1”不能用作服务器名").arg(name);
    for (const QChar character : name)
        if (character < u' ' || QStringView(u",;\"[]=|").contains(character))
            return QStringLiteral("服务器名不能含有 , ; \" [ ] = |");
    return IsFieldText(name) ? QString() : QStringLiteral("服务器名含有不能保存的字符");
}

void TServerList::Add(const QString& name) {
    platform::TIniFile file(path_);
    QStringList names = ReadNames(file);
    if (names.contains(name)) return;
    names += name;
    file.WriteString(ListSection, NamesKey, foundation::JoinListText(names));
    Save(file);
}

void TServerList::Delete(const QString& name) {
    platform::TIniFile file(path_);
    QStringList names = ReadNames(file);
    names.removeAll(name.trimmed());
    file.EraseSection(name);
    file.WriteString(ListSection, NamesKey, foundation::JoinListText(names));
    Save(file);
}

TServerParam TServerList::ReadServer(const QString& name) const {
    const platform::TIniFile file(path_);
    TServerParam server;
    server.Name = name;
    server.Host = file.ReadString(name, QStringLiteral("Host"));
    server.Broker = file.ReadString(name, QStringLiteral("Broker"));
    server.JK = file.ReadInteger(name, QStringLiteral("JK"), server.JK);
    server.TradePort = file.ReadInteger(name, QStringLiteral("TradePort"), server.TradePort);
    server.PricePort = file.ReadInteger(name, QStringLiteral("PricePort"), server.PricePort);
    server.Encrypt = file.ReadInteger(name, QStringLiteral("Encrypt")) != 0;
    return server;
}

void TServerList::WriteServer(const TServerParam& server) {
    platform::TIniFile file(path_);
    file.WriteString(server.Name, QStringLiteral("Host"), server.Host);
    file.WriteInteger(server.Name, QStringLiteral("JK"), server.JK);
    file.WriteInteger(server.Name, QStringLiteral("TradePort"), server.TradePort);
    file.WriteInteger(server.Name, QStringLiteral("PricePort"), server.PricePort);
    file.WriteString(server.Name, QStringLiteral("Encrypt"), BoolText(server.Encrypt));
    Save(file);
}

TProxyParam TServerList::ReadProxy() const {
    const platform::TIniFile file(path_);
    TProxyParam proxy;
    proxy.Version = file.ReadInteger(ProxySection, QStringLiteral("Version"));
    proxy.Host = file.ReadString(ProxySection, QStringLiteral("Host"));
    proxy.Port = file.ReadInteger(ProxySection, QStringLiteral("Port"), proxy.Port);
    proxy.UserId = file.ReadString(ProxySection, QStringLiteral("UserId"));
    proxy.Password = platform::UnprotectText(file.ReadString(ProxySection, QStringLiteral("Password")));
    proxy.Ntlm = file.ReadInteger(ProxySection, QStringLiteral("Ntlm")) != 0;
    proxy.Domain = file.ReadString(ProxySection, QStringLiteral("Domain"));
    return proxy;
}

void TServerList::WriteProxy(const TProxyParam& proxy) {
    platform::TIniFile file(path_);
    file.WriteInteger(ProxySection, QStringLiteral("Version"), proxy.Version);
    file.WriteString(ProxySection, QStringLiteral("Host"), proxy.Host);
    file.WriteInteger(ProxySection, QStringLiteral("Port"), proxy.Port);
    file.WriteString(ProxySection, QStringLiteral("UserId"), proxy.UserId);
    file.WriteString(ProxySection, QStringLiteral("Password"), platform::ProtectText(proxy.Password));
    file.WriteString(ProxySection, QStringLiteral("Ntlm"), BoolText(proxy.Ntlm));
    file.WriteString(ProxySection, QStringLiteral("Domain"), proxy.Domain);
    Save(file);
}

QString TServerList::ReadOption(const QString& server, const QString& key) const {
    return platform::TIniFile(path_).ReadString(server, key);
}

void TServerList::WriteOptions(const QString& server, const QList<std::pair<QString, QString>>& options) {
    platform::TIniFile file(path_);
    for (const auto& [key, value] : options)
        file.WriteString(server, key, value);
    Save(file);
}

}  // namespace trading
