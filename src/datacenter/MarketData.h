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

/// All market-data services of a program, made and ended together: create one, hand out `Services()`, log in,
/// start. User-interface thread.
class TMarketData : public QObject {
    Q_OBJECT
public:
    /// Reads the code tables, markets and titles that the last run left in the program folder.
    explicit TMarketData(QObject* parent = nullptr);
    ~TMarketData() override;

    TMarketServices& Services() { return services_; }
    /// Gets every change, answer and reload; the caller keeps it alive and sets nullptr before it goes.
    void SetListener(IMarketDataListener* listener);
    /// For tests that can't wait as long as a user can; counts from the next Start.
    void SetTimings(const TSessionTimings& timings);

    /// Exactly one answer follows, from the event loop, unless the login is cancelled.
    void Login(const TLoginServer& server, const QString& user, const QString& password,
               TLoginClient::TCallback callback);
    void CancelLogin();
    /// The last accepted answer.
    const TLoginAnswer& LoginInfo() const { return login_; }

    /// Connects to the quote servers of the last accepted login; they reconnect by themselves from then on.
    void Start();
    /// Closes every connection; nothing reaches the listener afterwards.
    void Shutdown();
    /// At least one server's quotes have been stored, so pages find prices when they open.
    bool IsConnected() const;
    std::vector<TSessionStatus> GetStatus() const;

Q_SIGNALS:
    /// Once after each Start, when IsConnected becomes true.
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
