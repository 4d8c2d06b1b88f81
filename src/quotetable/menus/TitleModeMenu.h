#pragma once

#include "quotetable/group/PriceGroup.h"
#include "quotetable/menus/MenuTable.h"

namespace quotetable {

/// The menu of the tabs above the grid, which are the layouts of the shown market.
class TTitleModeMenu : public QMenu {
public:
    enum ECommand : int {
        AddCommand = 3025,
        DeleteCommand = 3026,
        RenameCommand = 3027,
        ChooseCommand = 3028,
        TabLookCommand = 3029,
    };

    explicit TTitleModeMenu(TPriceGroup& group);

    /// Prepares the menu for the tab under the mouse; -1: none.
    void PreparePopup(int tab);
    QAction& Item(ECommand command) const { return *items_.value(command); }

private:
    void Run(int command);
    void AddMode();
    void DeleteMode();
    void RenameMode();
    void ChooseModes();
    /// Display settings of the shown market; nullptr if there is none.
    TGridStore* GetStore() const;
    void ModesChanged(TGridStore& store);

    TPriceGroup& group_;
    TCommandItems items_;
    QString mode_;  // layout of the clicked tab
};

}  // namespace quotetable
