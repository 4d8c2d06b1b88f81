#include "quotetable/dialogs/MemoOptions.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QRadioButton>

#include "controls/skin/ColorCheckBox.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

template <typename TUnits>
void FillUnits(QComboBox& box, const TUnits& units, int own, int chosen) {
    box.clear();
    for (size_t i = 0; i < units.size(); ++i)
        box.addItem(int(i) == own ? units[i].Name + QStringLiteral("(*)") : units[i].Name, units[i].Id);
    box.setCurrentIndex(chosen);
}

int ChosenId(const QComboBox& box) {
    return box.currentIndex() < 0 ? -1 : box.currentData().toInt();
}

}  // namespace

TMemoOptions::TMemoOptions(const TPriceGlobalData& model, QWidget* parent)
    : QWidget(parent),
      model_(model),
      conversion_(new QGroupBox(PriceText(cCodeMemoEditorGroupBox3CaptionId))),
      ComboBox5(new QComboBox),
      ComboBox6(new QComboBox),
      CheckBox1(new controls::TCheckBox(PriceText(cUnitMemoCodeSelectCheckBox1CaptionId))),
      CheckBox2(new controls::TCheckBox(PriceText(cUnitMemoCodeSelectCheckBox2CaptionId))) {
    const QStringList kinds = PriceText(cUnitMemoCodeSelectRadioGroup1TextId).split(QStringLiteral("\r\n"));
    change_ = new QRadioButton(kinds.value(0));
    percent_ = new QRadioButton(kinds.value(1));

    auto* units = new QHBoxLayout(conversion_);
    units->addWidget(new QLabel(PriceText(cUnitMemoCodeSelectLabel5CaptionId)));
    units->addWidget(ComboBox5, 1);
    units->addWidget(new QLabel(PriceText(cUnitMemoCodeSelectLabel6CaptionId)));
    units->addWidget(ComboBox6, 1);
    units->addWidget(CheckBox1);
    auto* others = new QHBoxLayout;
    others->addWidget(CheckBox2);
    others->addStretch();
    others->addWidget(change_);
    others->addWidget(percent_);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->addWidget(conversion_);
    column->addLayout(others);
}

void TMemoOptions::Show(const TPriceCode& code, const TMemoUnits& units) {
    const TPriceUnitDB& database = model_.PriceUnits;
    const TPriceCodeUnit* unit = database.Enabled ? database.FindPriceCodeUnit(code, model_.Data()) : nullptr;
    conversion_->setEnabled(unit != nullptr);
    ComboBox5->clear();
    ComboBox6->clear();
    if (unit) {
        FillUnits(*ComboBox5, database.GetCurrencies(), unit->Currency,
                  database.CurrencyIndex(units.Currency, *unit));
        FillUnits(*ComboBox6, unit->Weights, unit->Weight, TPriceUnitDB::WeightIndex(units.Weight, *unit));
    }
    CheckBox1->setChecked(units.ShowUnits);
    CheckBox2->setChecked(units.ShowName);
    (units.ShowPercent ? percent_ : change_)->setChecked(true);
}

TMemoUnits TMemoOptions::GetUnits() const {
    return {ChosenId(*ComboBox5), ChosenId(*ComboBox6), CheckBox1->isChecked(), CheckBox2->isChecked(),
            percent_->isChecked()};
}

}  // namespace quotetable
