#pragma once

#include <QObject>

#include <memory>
#include <vector>

#include "datacenter/DataCenter.h"
#include "datacenter/LoginClient.h"
#include "datacenter/SessionStatus.h"

namespace datacenter {

class TGDataCenter;
struct TSessionTimings;

/// Creates and destroys all market-data services of a program together. How to use it: create one, pass on
/// `Services()`, log in, start. User-interface thread.
class TMarketData : public QObject {
    Q_OBJECT
public:
    /// Reads the code tables, markets and titles that the last run saved in the program folder.
    explicit TMarketData(QObject* parent = nullptr);
    ~TMarketData() override;

    TMarketServices& Services() { return services_; }
    /// Sets the object that receives all changes, answers and reloads. The caller must set nullptr before
    /// destroying it.
    void SetListener(IMarketDataListener* listener);
    /// For tests, which need shorter times. Takes effect with the next `Start`.
    void SetTimings(const TSessionTimings& timings);

    /// Calls `callback` exactly once, from the event loop, unless the login is cancelled.
    void Login(const TLoginServer& server, const QString& user, const QString& password,
               TLoginClient::TCallback callback);
    void CancelLogin();
    /// The last accepted login answer.
    const TLoginAnswer& LoginInfo() const { return login_; }

    /// Connects to the quote servers of the last accepted login. After a loss they are reconnected
    /// automatically.
    void Start();
    /// Closes all connections. The listener isn't called any more.
    void Shutdown();
    /// Whether the quotes of at least one server are stored, so that pages show prices when they open.
    bool IsConnected() const;
    std::vector<TSessionStatus> GetStatus() const;

Q_SIGNALS:
    /// Emitted once after each `Start`, when `IsConnected` becomes true.
    void Connected();
    void StatusChanged();

private:
    TCodeTables tables_;
    TMarketList markets_;
    TCodeHandler codes_;
    TQuotePrices prices_;
    std::unique_ptr<TGDataCenter> center_;
    TMarketServices services_;
    TLoginClient loginClient_;
    TLoginAnswer login_;
};

}  // namespace datacenter
