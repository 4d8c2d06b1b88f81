#pragma once

#include <memory>
#include <vector>

#include "pages/PageInterfaces.h"

class QAction;

/// What a feature brings beside its pages: services that listen, a panel below the desktops, commands.
namespace pages {

/// The main window as a part of the program sees it. What a part adds stays the part's own and leaves the
/// window when the part destroys it.
class IPartHost {
public:
    virtual ~IPartHost() = default;
    virtual IMainFormV3& GetMainForm() = 0;
    virtual datacenter::TMarketServices& GetServices() = 0;

    /// The object hears of market data and notifications like a page, by the interfaces that it implements
    /// (IPageComponent, INotification, ICodeReset, IPriceManagerPage).
    virtual void AddListener(QObject* listener) = 0;
    /// All of them, for a part that has quotes or codes of its own to announce.
    virtual datacenter::IMarketDataListener& GetListeners() = 0;
    /// Below the desktops, behind a splitter. The part shows and hides the panel; hidden, it takes no room.
    virtual void AddBottomPanel(QWidget* panel) = 0;
    /// Text, shortcut, check mark, visible and enabled state follow the action.
    virtual void AddMenuCommand(QAction* command) = 0;
    virtual void AddCaptionButton(QAction* command) = 0;
};

/// Lives from the login to the program's end. Its constructor finds codes and quotes loaded and adds what it
/// has to the host; its destructor runs after the desktops were saved, while the servers are still connected.
class IProgramPart {
public:
    virtual ~IProgramPart() = default;
    /// Why the program must not end now, as a sentence for the user; empty when it may.
    virtual QString GetReasonToStay() { return {}; }
    /// What the user should know before he ends the program, as sentences; joins the question.
    virtual QString GetEndWarning() { return {}; }
};

/// The parts in the order in which they begin; they end in reverse. Each library adds its own in one function
/// (RegisterParts), called once at the program's start.
class TPartRegistry {
public:
    using TCreate = std::function<std::unique_ptr<IProgramPart>(IPartHost&)>;

    void Add(TCreate create) { parts_.push_back(std::move(create)); }
    const std::vector<TCreate>& GetAll() const { return parts_; }

private:
    std::vector<TCreate> parts_;
};

}  // namespace pages
