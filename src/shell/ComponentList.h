#pragma once

#include <QList>
#include <QObject>

#include <vector>

#include "pages/PageInterfaces.h"

namespace shell {

/// Everything that listens to market data: the pages of all desktops and the services that act like pages.
/// Hands out what the data centre announces, last to first; the interfaces are asked for once, at Add.
class TComponentList : public QObject, public datacenter::IMarketDataListener {
    Q_OBJECT
public:
    using QObject::QObject;

    /// Stays until the object is destroyed.
    void Add(QObject* component);
    QList<QObject*> GetComponents() const;
    std::vector<pages::IPageComponent*> GetPages() const;

    /// To the target alone, else to everyone who takes notifications. The answer is the target's.
    qintptr Broadcast(QObject* sender, QObject* target, int code, quintptr data, quintptr param);
    template <typename TData, typename TParam>
    void Announce(const pages::TNotice<TData, TParam>& notice, std::type_identity_t<TData> data = {},
                  std::type_identity_t<TParam> param = {}) {
        Broadcast(this, nullptr, notice, notice.Pack(data), notice.Pack(param));
    }

    /// Off: field changes, snapshots and history go out as notifications.
    void SetDirectDelivery(bool on) { direct_ = on; }

    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override;
    void CodeReset(const datacenter::TQuoteCode& code) override;
    void CodeTablesReloaded() override;

Q_SIGNALS:
    /// Before the pages reload their markets.
    void TablesReloaded();

private:
    struct TEntry {
        QObject* Object = nullptr;  // null once it is gone; such entries leave when no hand-out is under way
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
