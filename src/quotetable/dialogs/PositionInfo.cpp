#include "quotetable/dialogs/PositionInfo.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QTimeEdit>

#include <limits>

#include "controls/DateEdit.h"
#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "controls/WholeNumberBox.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Times.h"
#include "quotetable/dialogs/CodePicker.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

QHBoxLayout* InARow(QWidget* left, QWidget* right) {
    auto* row = new QHBoxLayout;
    row->addWidget(left, 1);
    row->addWidget(right);
    return row;
}

class TFrmSetJYInfo : public dialogs::TOkCancelForm {
public:
    TFrmSetJYInfo(TPriceGlobalData& model, const datacenter::TQuoteCode& code, QWidget* parent,
                  bool choosesContract)
        : TOkCancelForm(PriceText(cTradeHoldInfoCaption), parent) {
        auto* rows = new QFormLayout;
        const auto nameOf = [&model](const datacenter::TQuoteCode& one) {
            return model.Data().Prices().GetNameText(one);
        };
        if (choosesContract) {
            auto* name = new QLineEdit(nameOf(code));
            auto* choose = new QPushButton(QStringLiteral("选择"));
            choose->setAutoDefault(false);  // Enter confirms the dialog
            connect(choose, &QPushButton::clicked, this, [this, &model, name, nameOf] {
                const TPriceCode chosen = SelectPriceCode(model, this);
                if (model.Data().IsValidCode(chosen)) name->setText(nameOf(chosen.Code));
            });
            rows->addRow(QStringLiteral("和约名称"), InARow(name, choose));
        } else {
            auto* title = new QLabel(nameOf(code));
            title->setFont(controls::UiFont(9));
            Contents->addWidget(title, 0, Qt::AlignHCenter);
        }
        auto* time = new QTimeEdit(foundation::BeijingTime().time());
        time->setDisplayFormat(QStringLiteral("HH:mm:ss"));
        auto* side = new QComboBox;
        side->addItems({QStringLiteral("买入"), QStringLiteral("卖出")});
        auto* lots = new controls::TWholeNumberBox;
        lots->setMaximum(std::numeric_limits<int>::max());
        connect(side, &QComboBox::currentIndexChanged, lots, [lots] { lots->setValue(0); });
        rows->addRow(QStringLiteral("建仓时间"), InARow(controls::MakeDateEdit(), time));
        rows->addRow(QStringLiteral("买卖方向"), side);
        rows->addRow(QStringLiteral("持仓均价"), new controls::TNumberLine(QStringLiteral("0")));
        rows->addRow(QStringLiteral("持仓量"), lots);
        Contents->addLayout(rows);
    }
};

}  // namespace

void ShowPositionInfo(TPriceGlobalData& model, const datacenter::TQuoteCode& code, QWidget* parent,
                      bool choosesContract) {
    TFrmSetJYInfo(model, code, parent, choosesContract).exec();
}

}  // namespace quotetable
