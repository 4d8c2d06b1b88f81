#include "quotetable/menus/TitleModeMenu.h"

#include "foundation/Dialogs.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/dialogs/TabSetOptionForm.h"
#include "quotetable/dialogs/TitleModeChooser.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

TTitleModeMenu::TTitleModeMenu(TPriceGroup& group) : QMenu(&group), group_(group) {
    const TPriceMenuItemDef line;
    const std::vector<TPriceMenuItemDef> defs{
        {0, AddCommand, PriceText(cpriceTitleModeAdd)},
        {0, DeleteCommand, PriceText(cpriceTitlModeDel)},
        {0, RenameCommand, PriceText(cpriceTitleModeRename)},
        line,
        {0, ChooseCommand, PriceText(cpriceTitleChoose)},
        line,
        {0, TabLookCommand, PriceText(cpriceindividuation)},
    };
    items_ = BuildMenuFromDefs(*this, defs, [this](int command) { Run(command); });
}

void TTitleModeMenu::PreparePopup(int tab) {
    const controls::TTabList& tabs = group_.TitleTabs().GetTabs();
    const bool isTab = tab >= 0 && tab < tabs.Count();
    mode_ = isTab ? tabs[tab] : QString();
    const QString name = QStringLiteral("[%1]").arg(mode_);
    Item(DeleteCommand).setVisible(isTab && tabs.Count() > 1);
    Item(DeleteCommand).setText(MenuText(PriceText(cpriceTitlModeDel) + name));
    Item(RenameCommand).setVisible(isTab);
    Item(RenameCommand).setText(MenuText(PriceText(cpriceTitleModeRename) + name));
}

TGridStore* TTitleModeMenu::GetStore() const {
    TMarketInfo* market = group_.Grid().GetMarket();
    return market ? &market->CurrentLayoutStore() : nullptr;
}

void TTitleModeMenu::ModesChanged(TGridStore& store) {
    store.TitleModeName = store.TitleModes[size_t(store.CurrentModeIndex())].Name;
    store.Modified = true;
    group_.Model().NotifyViewers(nullptr, group_.Grid().GetMarket()->Handle, EPriceNotice::TitleModes);
}

void TTitleModeMenu::Run(int command) {
    if (!GetStore()) return;
    switch (command) {
        case AddCommand:
            return AddMode();
        case DeleteCommand:
            return DeleteMode();
        case RenameCommand:
            return RenameMode();
        case ChooseCommand:
            return ChooseModes();
        case TabLookCommand:
            return ShowTabSetOptionForm(group_.Model(), group_.TitleTabs(), &group_);
        default:
            return;
    }
}

void TTitleModeMenu::AddMode() {
    TTitleMode mode = group_.Model().Titles.GetBuiltInTitleModes().back();
    const std::optional<QString> name = AskForTitleModeName(mode.Name, &group_);
    TGridStore* store = GetStore();
    if (!name || !store) return;
    if (FindTitleMode(*name, store->TitleModes) >= 0) {
        foundation::GetDialogs().ShowMessage(PriceText(cTitleModeNameExistsError));
        return;
    }
    mode.Name = store->TitleModeName = *name;
    store->TitleModes.push_back(std::move(mode));
    ModesChanged(*store);
}

void TTitleModeMenu::DeleteMode() {
    const auto find = [this] {
        const TGridStore* store = GetStore();
        return store && store->TitleModes.size() > 1 ? FindTitleMode(mode_, store->TitleModes) : -1;
    };
    const auto getChange = [&find] {
        return find() >= 0 ? QString() : QStringLiteral("没有删除：抬头已经有了变化，请重新操作");
    };
    if (find() < 0 || !foundation::AskAndRecheck(DeleteModesQuestion(mode_), getChange,
                                                 foundation::EAnswers::NoByDefault, this))
        return;
    TGridStore& store = *GetStore();
    store.TitleModes.erase(store.TitleModes.begin() + find());
    ModesChanged(store);
}

void TTitleModeMenu::RenameMode() {
    const std::optional<QString> name = AskForTitleModeName(mode_, &group_, cpriceTitleModeRename);
    TGridStore* store = GetStore();
    const int at = store ? FindTitleMode(mode_, store->TitleModes) : -1;
    if (!name || at < 0 || *name == mode_) return;
    const int taken = FindTitleMode(*name, store->TitleModes);
    if (taken >= 0 && taken != at) {
        foundation::GetDialogs().ShowMessage(PriceText(cTitleModeNameExistsError));
        return;
    }
    if (store->CurrentModeIndex() == at) store->TitleModeName = *name;
    store->TitleModes[size_t(at)].Name = *name;
    ModesChanged(*store);
}

void TTitleModeMenu::ChooseModes() {
    TTitleModes modes = GetStore()->TitleModes;
    if (!ShowTitleModeChooser(group_.Model(), modes, &group_)) return;
    TGridStore* store = GetStore();
    if (!store) return;
    store->TitleModes = std::move(modes);
    ModesChanged(*store);
}

}  // namespace quotetable
