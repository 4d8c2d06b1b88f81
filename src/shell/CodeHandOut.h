#pragma once

#include <QPointer>
#include <QSet>
#include <QWidget>

#include <optional>
#include <vector>

#include "pages/PageRegistry.h"
#include "shell/DeskFiles.h"

/// Which codes the pages of a desktop get, and which ones the quote servers are asked for.
namespace shell {

/// A page component on a desktop, with what the desktop has to know about it.
struct TPageSlot {
    TPlacedClass Placed;
    QPointer<QWidget> Widget;
    pages::IPageComponent* Component = nullptr;  // null: a class that does not exist yet
    bool ReloadOnCode = true;
    bool ReloadOnRefresh = false;
    QString SettingsFile;
    datacenter::TQuoteCode HandedCode;  // last one given to it
};

/// Whether the page follows the desk to this code.
bool TakesDeskCode(const TPageSlot& slot, const datacenter::TQuoteCode& code);

/// Gives one page a code and lets it load.
void HandCode(TPageSlot& slot, const datacenter::TQuoteCode& code);

/// The desk's code goes to every page that follows the desk; the others get their own one again.
void DistributePageCode(const std::vector<TPageSlot*>& slots, const datacenter::TQuoteCode& code);

/// The same when the user wants everything loaded anew.
void RefreshPageCode(const std::vector<TPageSlot*>& slots, const datacenter::TQuoteCode& code);

/// The 500 ms sweep over the codes on screen.
class TCodeSweep {
public:
    explicit TCodeSweep(const datacenter::TCodeHandler& codes) : codes_(codes) {}

    /// The whole list to subscribe when it holds a code that the last one lacked. Spreads stand for their
    /// members.
    std::optional<std::vector<datacenter::TQuoteCode>> Sweep(
        const std::vector<pages::IPageComponent*>& components,
        const std::vector<datacenter::TQuoteCode>& handedOut);
    /// The next sweep subscribes again.
    void Forget() { subscribed_.clear(); }

private:
    const datacenter::TCodeHandler& codes_;
    QSet<datacenter::TQuoteCode> subscribed_;
};

}  // namespace shell
