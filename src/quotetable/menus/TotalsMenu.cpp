#include "quotetable/menus/TotalsMenu.h"

#include <QActionGroup>

#include "quotetable/menus/MenuTable.h"

namespace quotetable {

TCalcMenu::TCalcMenu(TPriceGroup& group) : QMenu(&group), group_(group) {}

void TCalcMenu::PreparePopup(int column) {
    clear();
    const TPriceGlobalData& model = group_.Model();
    QAction* title = addAction(MenuText(model.GetColumnCaption(column, group_.Grid().GetMarket())));
    title->setEnabled(false);
    addSeparator();
    auto* methods = new QActionGroup(title);
    for (int i = int(ETotalMethod::None); i < TotalMethodCount; ++i) {
        const auto method = ETotalMethod(i);
        QAction* item =
            addAction(TotalMethodCaption(method), this, [this, column, method] { Choose(column, method); });
        item->setCheckable(true);
        item->setChecked(model.Totals.Methods[size_t(column)] == method);
        methods->addAction(item);
    }
}

void TCalcMenu::Choose(int column, ETotalMethod method) {
    TColumnTotals& totals = group_.Model().Totals;
    totals.Methods[size_t(column)] = method;
    if (method != ETotalMethod::None) totals.LastMethods[size_t(column)] = method;
    group_.Model().NotifyViewers(nullptr, TMarketHandle::None, EPriceNotice::Totals);
}

}  // namespace quotetable
