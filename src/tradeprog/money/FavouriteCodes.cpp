#include "tradeprog/money/FavouriteCodes.h"

#include <QGridLayout>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QSet>

#include "controls/skin/ColorCheckBox.h"
#include "foundation/Dialogs.h"
#include "platform/IniFile.h"
#include "tradeprog/order/OrderDesk.h"

namespace tradeprog::money {

namespace {

constexpr int ListWidth = 110, ListHeight = 180;
const QString Section = QStringLiteral("Config"), CodesKey = QStringLiteral("Codes"),
              SwitchKey = QStringLiteral("CodesCheck");

QListWidget* MakeList() {
    auto* list = new QListWidget;
    list->setSelectionMode(QAbstractItemView::ExtendedSelection);
    list->setMinimumSize(ListWidth, ListHeight);
    return list;
}

}  // namespace

TFavouriteCodes::TFavouriteCodes(TOrderDesk& desk)
    : QGroupBox(QStringLiteral("自选品种")),
      desk_(desk),
      CheckBoxacceptcodes(new controls::TColorCheckBox(QStringLiteral("开启自选品种"))),
      ButtonListbox1(MakeList()),
      ButtonListbox2(MakeList()) {
    CheckBoxacceptcodes->setToolTip(QStringLiteral("委托面板只列出选择的合约；行情表的“自选”另外设置"));
    auto* grid = new QGridLayout(this);
    grid->addWidget(CheckBoxacceptcodes, 0, 0, 1, 3);
    grid->addWidget(new QLabel(QStringLiteral("所有合约")), 1, 0);
    grid->addWidget(new QLabel(QStringLiteral("选择的合约")), 1, 2);
    auto* column = new QVBoxLayout;
    const auto add = [&](const QString& caption, auto act) {
        auto* button = new QPushButton(caption);
        connect(button, &QPushButton::clicked, this, act);
        column->addWidget(button);
        buttons_ += button;
    };
    add(QStringLiteral(">"), [this] { Add(true); });
    add(QStringLiteral("<"), [this] { qDeleteAll(ButtonListbox2->selectedItems()); });
    add(QStringLiteral(">>"), [this] {
        ButtonListbox2->clear();
        Add(false);
    });
    add(QStringLiteral("<<"), [this] { ButtonListbox2->clear(); });
    add(QStringLiteral("保存"), [this] {
        Save();
        Apply(true);
    });
    column->addStretch();
    grid->addWidget(ButtonListbox1, 2, 0);
    grid->addLayout(column, 2, 1);
    grid->addWidget(ButtonListbox2, 2, 2);

    const platform::TIniFile file(ConfigIniPath());
    storedCodes_ = file.ReadString(Section, CodesKey).split(u',', Qt::SkipEmptyParts);
    storedSwitch_ = file.ReadInteger(Section, SwitchKey) == 1;
    ButtonListbox2->addItems(storedCodes_);
    CheckBoxacceptcodes->setChecked(storedSwitch_);
    connect(CheckBoxacceptcodes, &QCheckBox::toggled, this, [this] {
        Save();
        Apply();
    });
    connect(&desk_, &TOrderDesk::CodesLoaded, this, &TFavouriteCodes::FillAll);
    FillAll();
    Apply();
}

void TFavouriteCodes::FillAll() {
    ButtonListbox1->clear();
    ButtonListbox1->addItems(desk_.Codes().Listed());
}

QStringList TFavouriteCodes::Chosen() const {
    QStringList codes;
    for (int row = 0; row < ButtonListbox2->count(); ++row)
        codes += ButtonListbox2->item(row)->text();
    return codes;
}

void TFavouriteCodes::Add(bool onlySelected) {
    const QStringList chosen = Chosen();
    QSet<QString> known(chosen.begin(), chosen.end());
    for (int row = 0; row < ButtonListbox1->count(); ++row) {
        const QListWidgetItem& item = *ButtonListbox1->item(row);
        if (onlySelected && !item.isSelected()) continue;
        const QString code = item.text();
        if (known.contains(code)) continue;
        known += code;
        ButtonListbox2->addItem(code);
    }
}

void TFavouriteCodes::Save() {
    platform::TIniFile file(ConfigIniPath());
    const bool on = CheckBoxacceptcodes->isChecked();
    const QStringList codes = Chosen();
    if (on != storedSwitch_) file.WriteInteger(Section, SwitchKey, on);
    if (codes != storedCodes_) file.WriteString(Section, CodesKey, codes.join(u','));
    QString error;
    if (!file.Save(&error)) return foundation::ReportUnsaved(error);
    storedSwitch_ = on;
    storedCodes_ = codes;
}

void TFavouriteCodes::Apply(bool clear) {
    const bool on = CheckBoxacceptcodes->isChecked();
    for (QPushButton* button : buttons_)
        button->setEnabled(on);
    desk_.OfferCodes(on ? std::optional(Chosen()) : std::nullopt, clear);
}

}  // namespace tradeprog::money
