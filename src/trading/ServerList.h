#pragma once

#include <QString>
#include <QStringList>

#include "platform/IniFile.h"
#include "platform/TcpConnection.h"

namespace trading {

constexpr quint16 DefaultTradePort = 3698, DefaultPushPort = 2002;

struct TServerParam {
    QString Name = {};  // its section in the file
    QString Host = {};
    QString Broker = {};
    int JK = 0;  // kind of counter; see ECounterType
    int TradePort = DefaultTradePort;
    int PricePort = DefaultPushPort;
    bool Encrypt = false;
};

struct TProxyParam {
    QString Host = {};
    int Port = 1080;
    QString UserId;
    QString Password;
    QString Domain;
    bool Ntlm = false;
    int Version = 0;  // 0 none, 1 SOCKS 4, 2 SOCKS 4A, 3 SOCKS 5, 4 HTTP

    /// The proxy for trade connections. They only support SOCKS, and connect directly if an HTTP proxy is
    /// chosen.
    platform::TSocksProxy ToSocks() const;
};

/// The user's list of trade servers, the last one chosen, and the proxy, in an INI file. Every operation
/// reads the file again, and changes are written at once; the user is told if that fails.
class TServerList {
public:
    /// `lastKey` is the key of the last server in the section [Last]. `hasKinds`: the servers are counters of
    /// several kinds.
    explicit TServerList(QString path, QString lastKey = QStringLiteral("Host"), bool hasKinds = true)
        : path_(std::move(path)), lastKey_(std::move(lastKey)), hasKinds_(hasKinds) {}
    bool HasKinds() const { return hasKinds_; }

    /// The servers' names in the file's order, without those of an unknown kind.
    QStringList GetNames() const;
    QString GetLast() const;
    void SaveLast(const QString& name);

    /// Why a server can't have this name: it would damage the list or a section of the file. Empty if it can.
    static QString GetNameError(const QString& name);
    /// Adds a server, unless it is in the list already.
    void Add(const QString& name);
    void Delete(const QString& name);

    TServerParam ReadServer(const QString& name) const;
    void WriteServer(const TServerParam& server);

    /// The password is stored in a protected form.
    TProxyParam ReadProxy() const;
    void WriteProxy(const TProxyParam& proxy);

    /// Further keys of a server's section.
    QString ReadOption(const QString& server, const QString& key) const;
    void WriteOptions(const QString& server, const QList<std::pair<QString, QString>>& options);

private:
    void Save(const platform::TIniFile& file) const;

    QString path_, lastKey_;
    bool hasKinds_;
};

}  // namespace trading
