#include "shell/CodeHandOut.h"

#include <algorithm>

#include "datacenter/SpreadData.h"
#include "shell/Guard.h"

namespace shell {

using datacenter::TQuoteCode;

bool TakesDeskCode(const TPageSlot& slot, const TQuoteCode& code) {
    if (slot.Component == nullptr || slot.Component->GetUseSelfCode() || slot.Placed.OnlyCode) return false;
    return !code.IsEmpty() && (slot.Placed.Market < 0 || slot.Placed.Market == code.Market);
}

void GivePageCode(TPageSlot& slot, const TQuoteCode& code) {
    if (slot.Component == nullptr) return;
    slot.HandedCode = code;
    RunGuarded("SetCode", [&] {
        slot.Component->SetCode(code);
        if (slot.ReloadOnCode) slot.Component->Reload();
    });
}

void DistributePageCode(const std::vector<TPageSlot*>& slots, const TQuoteCode& code) {
    for (TPageSlot* slot : slots) {
        if (slot->Component == nullptr) continue;
        RunGuarded("DistributePageCode", [&] {
            if (TakesDeskCode(*slot, code)) return GivePageCode(*slot, code);
            // `GetCode` is called only once, because a page may clear its code in it.
            const TQuoteCode own =
                slot->Component->GetUseSelfCode() ? slot->Component->GetCode() : TQuoteCode();
            if (!own.IsEmpty())
                GivePageCode(*slot, own);
            else if (slot->ReloadOnCode)
                slot->Component->Reload();
        });
    }
}

void RefreshPageCode(const std::vector<TPageSlot*>& slots, const TQuoteCode& code) {
    DistributePageCode(slots, code);
    for (const TPageSlot* slot : slots)
        if (slot->Component != nullptr && slot->ReloadOnRefresh)
            RunGuarded("Reload", [&] { slot->Component->Reload(); });
}

std::optional<std::vector<TQuoteCode>> TCodeSweep::Sweep(
    const std::vector<pages::IPageComponent*>& components, const std::vector<TQuoteCode>& handedOut) {
    QSet<TQuoteCode> seen;
    std::vector<TQuoteCode> wanted;
    bool isNew = false;
    const auto add = [&](const TQuoteCode& code) {
        if (seen.contains(code) || !codes_.IsValidCode(code)) return;
        seen.insert(code);
        wanted.push_back(code);
        isNew = isNew || !subscribed_.contains(code);
    };
    const auto addWithMembers = [&](const TQuoteCode& code) {
        if (code.Market != datacenter::ArbitrageMarket) return add(code);
        if (codes_.TLDataIntf == nullptr) return;
        for (const TQuoteCode& member : codes_.TLDataIntf->GetMembers(code))
            add(member);
    };

    for (pages::IPageComponent* component : components)
        RunGuarded("GetCodes", [&] {
            for (const TQuoteCode& code : component->GetCodes())
                addWithMembers(code);
        });
    for (const TQuoteCode& code : handedOut)
        addWithMembers(code);
    // The members of all spreads are subscribed, also of those that no page shows: no server knows a spread's
    // past prices, so the program records them itself.
    for (const TQuoteCode& spread : codes_.GetMarketCodes(datacenter::ArbitrageMarket))
        addWithMembers(spread);

    if (!isNew) return std::nullopt;
    subscribed_ = std::move(seen);
    return wanted;
}

}  // namespace shell
