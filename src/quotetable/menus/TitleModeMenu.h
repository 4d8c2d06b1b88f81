#pragma once

#include "quotetable/group/PriceGroup.h"
#include "quotetable/menus/MenuTable.h"

namespace quotetable {

/// The menu of the tabs above the grid, which stand for the layouts of the shown market.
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

    /// For the tab under the mouse; -1: none.
    void PreparePopup(int tab);
    QAction& Item(ECommand command) const { return *items_.value(command); }

private:
    void Run(int command);
    void AddMode();
    void DeleteMode();
    void RenameMode();
    void ChooseModes();
    /// Of the shown market; nullptr without one.
    TGridStore* GetStore() const;
    void ModesChanged(TGridStore& store);

    TPriceGroup& group_;
    TCommandItems items_;
    QString mode_;  // of the tab
};

}  // namespace quotetable
