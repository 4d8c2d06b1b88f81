#include "quotetable/menus/GroupMenus.h"

#include "dialogs/ColorBox.h"
#include "quotetable/grid/TotalsRow.h"
#include "quotetable/menus/GridMenu.h"
#include "quotetable/menus/MarketMenu.h"
#include "quotetable/menus/TitleMenu.h"
#include "quotetable/menus/TitleModeMenu.h"
#include "quotetable/menus/TotalsMenu.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

void ShowOnRightClick(QWidget& widget, const std::function<void(const QPoint& point)>& show) {
    widget.setContextMenuPolicy(Qt::CustomContextMenu);
    QObject::connect(&widget, &QWidget::customContextMenuRequested, &widget, show);
}

/// Adds the menu of the caption above the tabs, which changes its font.
void AttachTitleMenu(TPriceGroup& group) {
    auto* menu = new QMenu(&group);
    menu->addAction(PriceText(cLoadDefaultColorOption), &group, [&group] {
        controls::TColorFont font = group.GetMarketTitleFont();
        LoadTitlePanelFont(platform::TIniFile(group.Model().GetSettingsFile()), font);
        group.SetMarketTitleFont(font);
    });
    menu->addAction(PriceText(cSaveDefaultColorOption), &group, [&group] {
        group.Model().SaveDefaults(
            [&group](platform::TIniFile& file) { SaveTitlePanelFont(file, group.GetMarketTitleFont()); });
    });
    menu->addAction(PriceText(cSetOption), &group, [&group] {
        controls::TColorFont font = group.GetMarketTitleFont();
        if (dialogs::AskColorFont(font, &group)) group.SetMarketTitleFont(font);
    });
    QLabel& panel = group.MarketTitlePanel();
    ShowOnRightClick(panel, [menu, &panel](const QPoint& point) { menu->popup(panel.mapToGlobal(point)); });
}

}  // namespace

void AttachMenus(TZorvanPriceGroup& group) {
    auto* rows = new TGridMenu(group);
    auto* titles = new TTitleMenu(group);
    QObject::connect(&group.Grid(), &TPriceGrid::MenuWanted, &group,
                     [rows, titles](controls::TGridCell cell, const QPoint& position) {
                         if (cell.Row == 0 && cell.Col > 0) {
                             titles->PreparePopup(cell.Col);
                             titles->popup(position);
                         } else {
                             rows->PreparePopup(cell);
                             rows->popup(position);
                         }
                     });

    auto* totals = new TCalcMenu(group);
    QObject::connect(&group.TotalsRow(), &TTotalGrid::MenuWanted, &group,
                     [totals](int column, const QPoint& position) {
                         totals->PreparePopup(column);
                         totals->popup(position);
                     });

    auto* markets = new TMarketMenu(group);
    const auto showMarkets = [&group, markets](const QPoint& point) {
        markets->PreparePopup(group.MarketTabs().TabIndexAtPoint(point));
        markets->popup(group.MarketTabs().mapToGlobal(point));
    };
    ShowOnRightClick(group.MarketTabs(), showMarkets);
    QObject::connect(&group, &TPriceGroup::MarketMenuWanted, &group, showMarkets);

    auto* modes = new TTitleModeMenu(group);
    ShowOnRightClick(group.TitleTabs(), [&group, modes](const QPoint& point) {
        modes->PreparePopup(group.TitleTabs().TabIndexAtPoint(point));
        modes->popup(group.TitleTabs().mapToGlobal(point));
    });
    AttachTitleMenu(group);
}

}  // namespace quotetable
