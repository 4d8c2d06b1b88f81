#pragma once

#include <memory>
#include <vector>

#include "pages/PageInterfaces.h"

class QAction;

/// The parts of the program that aren't pages: services, panels below the desktops, and commands.
namespace pages {

/// The functions of the main window for parts. A part owns everything that it adds here. What it deletes
/// disappears from the window.
class IPartHost {
public:
    virtual ~IPartHost() = default;
    virtual IMainFormV3& GetMainForm() = 0;
    virtual datacenter::TMarketServices& GetServices() = 0;

    /// Sends market data and notifications to the object, as to a page. It gets those for which it has an
    /// interface (IPageComponent, INotification, ICodeReset, IPriceManagerPage).
    virtual void AddListener(QObject* listener) = 0;
    /// Passes each call on to all listeners. For a part that has quotes or codes of its own to announce.
    virtual datacenter::IMarketDataListener& GetListeners() = 0;
    /// Adds a panel below the desktops, behind a splitter. The part shows and hides it. A hidden panel takes
    /// no space.
    virtual void AddBottomPanel(QWidget* panel) = 0;
    /// Adds a menu item. Its text, shortcut, check mark, visibility and enabled state are those of the
    /// action.
    virtual void AddMenuCommand(QAction* command) = 0;
    virtual void AddCaptionButton(QAction* command) = 0;
};

/// A part exists from the login to the end of the program. When it is created, codes and quotes are already
/// loaded. It is destroyed after the desktops were saved, while the servers are still connected.
class IProgramPart {
public:
    virtual ~IProgramPart() = default;
    /// Why the program can't be closed now, as a sentence for the user; otherwise empty.
    virtual QString GetReasonToStay() { return {}; }
    /// What the user should know before he closes the program, as sentences. They are added to the question.
    virtual QString GetEndWarning() { return {}; }
};

/// The parts in the order in which they are created; they are destroyed in reverse. Each library adds its own
/// in a function RegisterParts, which is called once when the program starts.
class TPartRegistry {
public:
    using TCreate = std::function<std::unique_ptr<IProgramPart>(IPartHost&)>;

    void Add(TCreate create) { parts_.push_back(std::move(create)); }
    const std::vector<TCreate>& GetAll() const { return parts_; }

private:
    std::vector<TCreate> parts_;
};

}  // namespace pages
