#include "shell/ComponentList.h"

#include "shell/Guard.h"

namespace shell {

using namespace pages;

void TComponentList::Add(QObject* component) {
    TEntry entry;
    entry.Object = component;
    entry.Page = dynamic_cast<IPageComponent*>(component);
    entry.Notification = dynamic_cast<INotification*>(component);
    entry.Reset = dynamic_cast<ICodeReset*>(component);
    entry.Prices = dynamic_cast<IPriceManagerPage*>(component);
    entries_.push_back(entry);
    connect(component, &QObject::destroyed, this, &TComponentList::Remove);
}

void TComponentList::Remove(const QObject* component) {
    for (TEntry& entry : entries_)
        if (entry.Object == component) entry = {};
    hasGaps_ = true;
    if (running_ == 0) CloseGaps();
}

void TComponentList::CloseGaps() {
    if (hasGaps_) std::erase_if(entries_, [](const TEntry& entry) { return entry.Object == nullptr; });
    hasGaps_ = false;
}

QList<QObject*> TComponentList::GetComponents() const {
    QList<QObject*> components;
    for (const TEntry& entry : entries_)
        if (entry.Object != nullptr) components.append(entry.Object);
    return components;
}

std::vector<IPageComponent*> TComponentList::GetPages() const {
    std::vector<IPageComponent*> found;
    for (const TEntry& entry : entries_)
        if (entry.Page != nullptr) found.push_back(entry.Page);
    return found;
}

/// Calls all components that have the interface. A call may create components, which aren't called this time,
/// and destroy others, which are skipped.
template <typename TInterface, typename TCall>
void TComponentList::ForEach(TInterface* TEntry::*which, const char* what, TCall&& call) {
    ++running_;
    for (size_t i = entries_.size(); i-- > 0;)
        if (TInterface* target = entries_[i].*which) RunGuarded(what, [&] { call(*target); });
    if (--running_ == 0) CloseGaps();
}

qintptr TComponentList::Broadcast(QObject* sender, QObject* target, int code, quintptr data, quintptr param) {
    qintptr answer = 0;
    if (target != nullptr) {
        if (auto* notification = dynamic_cast<INotification*>(target))
            RunGuarded("Notify", [&] { answer = notification->Notify(sender, code, data, param); });
        return answer;
    }
    ForEach(&TEntry::Notification, "Notify",
            [&](INotification& notification) { notification.Notify(sender, code, data, param); });
    return answer;
}

void TComponentList::OnRealHQ(const datacenter::TDailyHQ& change) {
    if (direct_)
        ForEach(&TEntry::Page, "OnRealHQ", [&](IPageComponent& page) { page.OnRealHQ(change); });
    else
        Announce(NC_REALTIME, &change);
}

void TComponentList::OnQuotesUpdated() {
    if (direct_)
        ForEach(&TEntry::Page, "OnQuotesUpdated", [](IPageComponent& page) { page.OnQuotesUpdated(); });
    else
        Announce(NC_QUOTES_UPDATED);
}

void TComponentList::OnHisData(const datacenter::THisEventParam& answer) {
    const bool news = answer.Id.Kind == datacenter::EPeriodKind::News;
    if (direct_) ForEach(&TEntry::Page, "OnHisData", [&](IPageComponent& page) { page.OnHisData(answer); });
    if (!direct_ || news)  // news pages listen to notifications only
        Announce(NC_HISDATA, answer.Id.Kind, &answer);
}

void TComponentList::CodeReset(const datacenter::TQuoteCode& code) {
    ForEach(&TEntry::Reset, "CodeReset", [&](ICodeReset& page) { page.CodeReset(code); });
}

void TComponentList::CodeTablesReloaded() {
    Q_EMIT TablesReloaded();
    ForEach(&TEntry::Prices, "ReloadMarkets", [](IPriceManagerPage& page) { page.ReloadMarkets(); });
}

}  // namespace shell
