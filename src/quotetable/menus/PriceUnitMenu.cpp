#include "quotetable/menus/PriceUnitMenu.h"

#include <QActionGroup>

#include "quotetable/menus/MenuTable.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

bool FillPriceUnitItems(QMenu& menu, TPriceGlobalData& model, int note) {
    menu.clear();
    if (!model.PriceUnits.Enabled || note < 0) return false;
    const TCodeMemo& memo = model.CodeMemos.GetNotes()[size_t(note)];
    const TPriceCodeUnit* unit = model.PriceUnits.FindPriceCodeUnit(memo.LinkedCode, model.Data());
    if (!unit) return false;

    const auto fill = [&](EPriceText title, const auto& list, int own, int chosen, int TMemoUnits::*field) {
        if (list.empty()) return;
        if (!menu.isEmpty()) menu.addSeparator();
        QAction* head = menu.addAction(PriceText(title));
        head->setEnabled(false);
        auto* group = new QActionGroup(head);
        for (size_t i = 0; i < list.size(); ++i) {
            const QString mark = int(i) == own ? QStringLiteral("(*)") : QString();
            QAction* item = menu.addAction(MenuText(list[i].Name) + mark);
            item->setCheckable(true);
            item->setChecked(int(i) == chosen);
            group->addAction(item);
            QObject::connect(item, &QAction::triggered, &menu, [&model, note, field, id = list[i].Id] {
                const TCodeMemo& changed = model.CodeMemos.GetNotes()[size_t(note)];
                TMemoUnits units = changed.Units;
                units.*field = id;
                model.CodeMemos.SetUnits(note, units);
                model.RefreshViewersCode(&changed.Code);
            });
        }
    };
    fill(cPriceUnitCurrencyId, model.PriceUnits.GetCurrencies(), unit->Currency,
         model.PriceUnits.CurrencyIndex(memo.Units.Currency, *unit), &TMemoUnits::Currency);
    fill(cPriceUnitWeightId, unit->Weights, unit->Weight, TPriceUnitDB::WeightIndex(memo.Units.Weight, *unit),
         &TMemoUnits::Weight);
    return !menu.isEmpty();
}

}  // namespace quotetable
