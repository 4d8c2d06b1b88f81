#pragma once

#include <QList>
#include <QObject>

#include <vector>

#include "pages/PageInterfaces.h"

namespace shell {

/// Passes market data and notifications on to the pages of all desktops, and to the services that listen like
/// pages, starting with the one added last. `Add` looks up once which interfaces an object has.
class TComponentList : public QObject, public datacenter::IMarketDataListener {
    Q_OBJECT
public:
    using QObject::QObject;

    /// Adds an object, which is removed when it is destroyed.
    void Add(QObject* component);
    QList<QObject*> GetComponents() const;
    std::vector<pages::IPageComponent*> GetPages() const;

    /// Notifies the target and returns its answer. Without a target, notifies all components.
    qintptr Broadcast(QObject* sender, QObject* target, int code, quintptr data, quintptr param);
    template <typename TData, typename TParam>
    void Announce(const pages::TNotice<TData, TParam>& notice, std::type_identity_t<TData> data = {},
                  std::type_identity_t<TParam> param = {}) {
        Broadcast(this, nullptr, notice, notice.Pack(data), notice.Pack(param));
    }

    /// Whether quotes and history are passed on by direct calls of `IPageComponent`, or else as
    /// notifications.
    void SetDirectDelivery(bool on) { direct_ = on; }

    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void CodeReset(const datacenter::TQuoteCode& code) override;
    void CodeTablesReloaded() override;

Q_SIGNALS:
    /// The code tables were loaded again. Emitted before the pages reload their markets.
    void TablesReloaded();

private:
    struct TEntry {
        QObject* Object = nullptr;  // null once destroyed; the entry is removed when no `ForEach` is running
        pages::IPageComponent* Page = nullptr;
        pages::INotification* Notification = nullptr;
        pages::ICodeReset* Reset = nullptr;
        pages::IPriceManagerPage* Prices = nullptr;
    };

    void Remove(const QObject* component);
    void CloseGaps();
    template <typename TInterface, typename TCall>
    void ForEach(TInterface* TEntry::*which, const char* what, TCall&& call);

    std::vector<TEntry> entries_;
    int running_ = 0;
    bool hasGaps_ = false;
    bool direct_ = true;
};

}  // namespace shell
