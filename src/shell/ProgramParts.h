#pragma once

#include <QAction>
#include <QBoxLayout>
#include <QMenu>
#include <QSplitter>

#include "pages/ProgramParts.h"
#include "shell/ComponentList.h"

namespace shell {

/// Owns the parts of the program. Starts them in the order of the registry and ends them in reverse.
class TProgramParts : public pages::IPartHost {
public:
    /// What the main window offers to the parts.
    struct TPlaces {
        pages::IMainFormV3& MainForm;
        datacenter::TMarketServices& Services;
        TComponentList& Components;
        QSplitter& Panels;  // holds the desktops
        QMenu& Menu;
        QAction* MenuEnd;  // commands are inserted before this entry
        QBoxLayout& CaptionBar;
        int ButtonsAt;  // where the next button is inserted
    };

    TProgramParts(const pages::TPartRegistry& registry, const TPlaces& places)
        : registry_(registry), places_(places) {}
    ~TProgramParts() override { End(); }

    void Begin();
    void End();
    /// Why the program must not end now, from the first part that has a reason. Empty if it may end.
    QString GetReasonToStay() const;
    QString GetEndWarning() const;

    pages::IMainFormV3& GetMainForm() override { return places_.MainForm; }
    datacenter::TMarketServices& GetServices() override { return places_.Services; }
    void AddListener(QObject* listener) override { places_.Components.Add(listener); }
    datacenter::IMarketDataListener& GetListeners() override { return places_.Components; }
    void AddBottomPanel(QWidget* panel) override;
    void AddMenuCommand(QAction* command) override;
    void AddCaptionButton(QAction* command) override;

private:
    const pages::TPartRegistry& registry_;
    TPlaces places_;
    std::vector<std::unique_ptr<pages::IProgramPart>> parts_;
};

}  // namespace shell
