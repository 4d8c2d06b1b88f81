#pragma once

#include <QPointer>
#include <QSet>
#include <QWidget>

#include <optional>
#include <vector>

#include "pages/PageRegistry.h"
#include "shell/DeskFiles.h"

/// Decides which code each page component of a desktop gets, and which codes are subscribed at the quote
/// servers.
namespace shell {

/// A page component on a desktop, with what the desktop has to know about it.
struct TPageSlot {
    TPlacedClass Placed;
    QPointer<QWidget> Widget;
    pages::IPageComponent* Component = nullptr;  // null: a placeholder for a class that doesn't exist
    bool ReloadOnCode = true;
    bool ReloadOnRefresh = false;
    QString SettingsFile;
    datacenter::TQuoteCode HandedCode;  // the last code given to the component
};

/// Whether the component takes this code from the desktop. Not if it has a code of its own, or takes only
/// those of another market.
bool TakesDeskCode(const TPageSlot& slot, const datacenter::TQuoteCode& code);

/// Gives a component a code, and reloads it if its class needs that.
void GivePageCode(TPageSlot& slot, const datacenter::TQuoteCode& code);

/// Gives the desktop's code to all components that take it. The others get their own code again.
void DistributePageCode(const std::vector<TPageSlot*>& slots, const datacenter::TQuoteCode& code);

/// Runs the command 刷新: gives out the code like `DistributePageCode`, and also reloads the components whose
/// class asks for it (`ReloadOnRefresh`).
void RefreshPageCode(const std::vector<TPageSlot*>& slots, const datacenter::TQuoteCode& code);

/// Collects the codes whose quotes are needed. The main window calls it every 500 ms.
class TCodeSweep {
public:
    explicit TCodeSweep(const datacenter::TCodeHandler& codes) : codes_(codes) {}

    /// Returns all codes to subscribe if there is a new one among them, else nothing. Spreads are replaced by
    /// their members.
    std::optional<std::vector<datacenter::TQuoteCode>> Sweep(
        const std::vector<pages::IPageComponent*>& components,
        const std::vector<datacenter::TQuoteCode>& handedOut);
    /// Makes the next sweep return all codes again.
    void Forget() { subscribed_.clear(); }

private:
    const datacenter::TCodeHandler& codes_;
    QSet<datacenter::TQuoteCode> subscribed_;
};

}  // namespace shell
