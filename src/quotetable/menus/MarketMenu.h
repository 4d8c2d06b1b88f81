#pragma once

#include "quotetable/group/ZorvanPriceGroup.h"
#include "quotetable/menus/MenuTable.h"

namespace quotetable {

/// The menu of the market tabs. It adds, hides and deletes sectors, and changes their captions.
class TMarketMenu : public QMenu {
public:
    enum ECommand : int {
        AddSectorCommand = 3025,
        HideCommand = 3026,
        RenameCommand = 3027,
        DeleteCommand = 3028,
        CommonCommand = 3029,
        VisibleMarketsCommand = 3030,
        TabLookCommand = 3031,
        PanelTitleCommand = 3032,
    };

    explicit TMarketMenu(TZorvanPriceGroup& group);

    /// Prepares the menu for the tab under the mouse; -1: none.
    void PreparePopup(int tab);
    QAction& Item(ECommand command) const { return *items_.value(command); }

private:
    void ShowSubMarkets(const TMarketInfo* market);

    void Run(int command);
    void AddSector();
    void DeleteSector(const TMarketInfo& market);
    void EditPanelTitle(const TMarketInfo& market);

    TZorvanPriceGroup& group_;
    TCommandItems items_;
    QList<QAction*> subMarkets_;
    TMarketHandle market_ = TMarketHandle::None;  // of the clicked tab
};

}  // namespace quotetable
