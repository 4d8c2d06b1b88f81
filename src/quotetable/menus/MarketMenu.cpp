#include "quotetable/menus/MarketMenu.h"

#include <QFile>

#include "platform/Paths.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/dialogs/VisibleMarketsForm.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

/// Whether common sectors can be turned into ordinary ones, for which support staff create this file.
bool CanChangeSectorKind() {
    return QFile::exists(platform::AppPath(QStringLiteral("MarketIdCanExchanged.Zorvan.Debug.Dat")));
}

}  // namespace

TMarketMenu::TMarketMenu(TZorvanPriceGroup& group) : QMenu(&group), group_(group) {
    const TPriceMenuItemDef line;
    const std::vector<TPriceMenuItemDef> defs{
        {0, AddSectorCommand, PriceText(cpriceBkadd)},
        {0, HideCommand, PriceText(cpriceBkHide)},
        {0, RenameCommand, PriceText(cpriceBKrename)},
        {0, DeleteCommand, PriceText(cpriceBkDel)},
        {0, CommonCommand, PriceText(cpriceBKusual)},
        {0, PanelTitleCommand, PriceText(cpriceBkTitlchang)},
        line,
        {0, VisibleMarketsCommand, PriceText(cpriceBkSetForSeeing)},
        line,
        {0, TabLookCommand, PriceText(cpriceindividuation)},
    };
    items_ = BuildMenuFromDefs(*this, defs, [this](int command) { Run(command); });
    for (const ECommand command : {RenameCommand, TabLookCommand})
        Item(command).setVisible(false);
}

void TMarketMenu::PreparePopup(int tab) {
    const controls::TTabList& tabs = group_.MarketTabs().GetTabs();
    const bool isTab = tab >= 0 && tab < tabs.Count();
    const TMarketInfo* market =
        isTab ? group_.Model().Markets().Find(TMarketHandle(tabs.GetObject(tab))) : nullptr;
    if (market && HasFixedTab({tabs[tab], market->Id})) market = nullptr;
    market_ = market ? market->Handle : TMarketHandle::None;
    ShowSubMarkets(market);
    for (const ECommand command : {HideCommand, DeleteCommand, CommonCommand, PanelTitleCommand})
        Item(command).setVisible(market != nullptr);
    if (!market) return;
    const QString name = group_.Model().Markets().GetMarketDisplayName(*market);
    Item(HideCommand).setText(MenuText(FormatPriceText(cHideMarketCaption, name)));
    Item(DeleteCommand).setText(MenuText(FormatPriceText(cDeleteMarketCaption, name)));
    Item(DeleteCommand).setVisible(IsUserSector(*market));
    Item(CommonCommand).setVisible(market->IsSector() && CanChangeSectorKind());
    Item(CommonCommand)
        .setText(market->Id == OrdinarySector ? PriceText(cpriceBKusual) : QStringLiteral("设置为普通板块"));
    Item(PanelTitleCommand).setText(MenuText(FormatPriceText(cOverWriteMarketTitleCaption, name)));
}

/// Adds the sub-markets at the top of the menu, if the settings file says so.
void TMarketMenu::ShowSubMarkets(const TMarketInfo* market) {
    qDeleteAll(subMarkets_);
    subMarkets_.clear();
    if (!market || market->IsSector() || !group_.Model().Reminders.SubMarketMenu) return;
    QAction* first = &Item(AddSectorCommand);
    const auto add = [&](const QString& caption, const QString& subMarket) {
        auto* item = new QAction(MenuText(caption), this);
        connect(item, &QAction::triggered, this,
                [this, id = market->Id, subMarket] { group_.ShowMarket(id, subMarket); });
        insertAction(first, item);
        subMarkets_ += item;
    };
    add(QStringLiteral("全部"), QString());
    subMarkets_ += insertSeparator(first);
    for (const QString& name : group_.Model().Data().GetSubMarketNames(market->Id))
        add(name, name);
    subMarkets_ += insertSeparator(first);
}

void TMarketMenu::Run(int command) {
    if (command == AddSectorCommand) return AddSector();
    if (command == VisibleMarketsCommand) {
        QString markets = group_.GetVisibleMarketsText();
        if (ShowVisibleMarketsDialog(group_.Model(), markets, &group_)) group_.SetVisibleMarketsText(markets);
        return;
    }
    TMarketInfo* market = group_.Model().Markets().Find(market_);
    if (!market) return;
    switch (command) {
        case HideCommand:
            return group_.HideMarket(market_);
        case DeleteCommand:
            return DeleteSector(*market);
        case CommonCommand:
            market->Id = market->Id == CommonSector ? OrdinarySector : CommonSector;
            market->Modified = true;
            return group_.Model().SaveSoon();
        case PanelTitleCommand:
            return EditPanelTitle(*market);
        default:
            return;
    }
}

void TMarketMenu::AddSector() {
    const TMarketHandle added = ShowNewMarketDialog(group_.Model(), &group_);
    const TMarketInfo* market = group_.Model().Markets().Find(added);
    if (!market) return;
    group_.OpenMarket({market->Name, market->Id});
    group_.Model().SaveMarketsAndNotify();
}

void TMarketMenu::DeleteSector(const TMarketInfo& market) {
    if (ConfirmSectorDelete(group_.Model(), {market.Name}, &group_)) group_.Model().DeleteUserSector(market_);
}

void TMarketMenu::EditPanelTitle(const TMarketInfo& market) {
    const QString name = group_.Model().Markets().GetMarketDisplayName(market);
    const std::optional<QString> title =
        InputQuery2(FormatPriceText(cReMarketTitleFormCaption, name), PriceText(cQueryNewMarketTitleCaption),
                    market.PanelTitle, &group_);
    TMarketInfo* changed = group_.Model().Markets().Find(market_);
    if (!title || !changed || *title == changed->PanelTitle) return;
    changed->PanelTitle = *title;
    changed->Modified = true;
    group_.Model().NotifyViewers(nullptr, market_, EPriceNotice::PanelTitle);
    group_.SetMarketTitleVisible(true);
}

}  // namespace quotetable
