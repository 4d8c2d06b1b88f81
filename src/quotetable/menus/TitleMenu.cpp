#include "quotetable/menus/TitleMenu.h"

#include "quotetable/dialogs/TitleColumnPicker.h"
#include "quotetable/dialogs/TitleOption.h"
#include "quotetable/menus/MenuTable.h"
#include "quotetable/model/ColumnCategories.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

TTitleMenu::TTitleMenu(TPriceGroup& group) : QMenu(&group), group_(group) {}

void TTitleMenu::PreparePopup(int position) {
    qDeleteAll(findChildren<QMenu*>());
    clear();
    position_ = position;
    TPriceGrid& grid = group_.Grid();
    const TMarketInfo* market = grid.GetMarket();
    if (!market) return;
    const QString caption = group_.Model().GetColumnCaption(grid.ColumnIdAt(position), market);

    addAction(PriceText(cUnitPriceTitleModeShowTitleModeOption), this,
              [this, handle = market->Handle] { EditTitleModes(group_.Model(), handle, &group_); });
    addSeparator();
    if (market->Id != ArbitrageSector) {
        addAction(QStringLiteral("替换为："))->setEnabled(false);
        AddColumns(PriceText(cUnitPriceTitleModeTabSheet1Caption), [](int) { return true; });
        for (int category = 0; category < ColumnCategoryCount; ++category)
            AddColumns(ColumnCategoryName(category),
                       [category](int column) { return ColumnCategory(column) == category; });
        addSeparator();
        addAction(MenuText(FormatPriceText(cUnitPriceTitleModeReplaceColumnId, caption)), this, [this] {
            const int column = ShowTitleColumnPicker(group_.Grid(), position_, &group_);
            if (column >= 0) group_.Grid().SetColumnAt(position_, column, true);
        });
        addSeparator();
    }
    addAction(MenuText(FormatPriceText(cUnitPriceTitleModeDeleteColumnId, caption)), this,
              [this] { group_.Grid().DeleteColumn(position_); });
}

/// Adds a submenu with the wanted columns, but only those that aren't shown yet.
void TTitleMenu::AddColumns(const QString& caption, const std::function<bool(int)>& isWanted) {
    const TPriceGrid& grid = group_.Grid();
    const TPriceGlobalData& model = group_.Model();
    const bool notesStayLast = model.Reminders.MemoColumnLast && position_ != grid.ColCount() - 1;
    QMenu* menu = addMenu(caption);
    for (int column = 1; column < ColumnCount; ++column) {
        const QString title = model.GetColumnCaption(column, grid.GetMarket());
        if (title.isEmpty() || !isWanted(column) || grid.PositionOfColumn(column) >= 0 ||
            (column == NoteColumn && notesStayLast))
            continue;
        menu->addAction(MenuText(title), this,
                        [this, column] { group_.Grid().SetColumnAt(position_, column, false); });
    }
    menu->setEnabled(!menu->isEmpty());
}

}  // namespace quotetable
