#include "tradesets/ZyqOrderForm.h"

#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QTimer>

#include "controls/InputText.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "foundation/Times.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/NumberBox.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/SendOrder.h"
#include "trading/MarketDay.h"
#include "trading/OrderTexts.h"

namespace tradesets {

namespace {
constexpr int TriggerDecimals = 4, MostTriggers = 100;
constexpr int DayCheck = 1000;  // ms; the computer may have slept over night
}  // namespace

TfrmZyqUT::TfrmZyqUT(TPageSetAccount& account, std::shared_ptr<TZyqStore> store)
    : TPageSetOrderForm(account),
      store_(std::move(store)),
      chkAddToPre(new controls::TColorCheckBox(QStringLiteral("加入预埋委托"))),
      chkAddtoAuto(new controls::TColorCheckBox(QStringLiteral("加入自动单"))) {
    MakeTrigger();
    auto* boxes = new QHBoxLayout;
    boxes->addWidget(chkAddToPre);
    boxes->addWidget(chkAddtoAuto);
    boxes->addStretch();
    extras_->addWidget(grpAuto);
    extras_->addLayout(boxes);
    connect(chkAddtoAuto, &QCheckBox::toggled, this, [this](bool on) {
        if (on) chkAddToPre->setChecked(false);
        grpAuto->setVisible(on);
        EnableFields();
    });
    connect(chkAddToPre, &QCheckBox::toggled, this, [this](bool on) {
        if (on) chkAddtoAuto->setChecked(false);
        EnableFields();
    });
    for (const QCheckBox* box : {chkAddToPre, chkAddtoAuto})
        connect(box, &QCheckBox::toggled, this,
                [this] { tickedOn_ = trading::NightDay(foundation::BeijingTime()); });
    auto* day = new QTimer(this);
    connect(day, &QTimer::timeout, this, &TfrmZyqUT::DropOldTicks);
    day->start(DayCheck);
    // Clears the price of the previous contract.
    connect(contract_, &tradedesk::TContractPicker::Changed, this,
            [this] { edtAutoTriggerPrice->setValue(0); });
    connect(prices_, &tradedesk::TPriceButtons::PriceChosen, this,
            [this](const QString& price) { controls::SetPriceIfZero(*edtAutoTriggerPrice, price); });
}

void TfrmZyqUT::MakeTrigger() {
    grpAuto = new QGroupBox(QStringLiteral("触发条件"));
    cbbAutoTriggerPriceType = new QComboBox;
    cbbAutoTriggerPriceType->addItems({trading::LastPriceText, trading::BidPriceText, trading::AskPriceText});
    cbbAutoTriggerPriceMark = new QComboBox;
    cbbAutoTriggerPriceMark->addItems({trading::AtLeastText, trading::AtMostText});
    edtAutoTriggerPrice = new tradedesk::TNumberBox(TriggerDecimals);
    edtAutoTriggerNum = new tradedesk::TNumberBox(0);
    edtAutoTriggerNum->setRange(1, MostTriggers);
    auto* grid = new QGridLayout(grpAuto);
    grid->setSpacing(controls::theme::Spacing);
    grid->addWidget(new QLabel(QStringLiteral("触发方式：")), 0, 0);
    grid->addWidget(cbbAutoTriggerPriceType, 0, 1);
    grid->addWidget(cbbAutoTriggerPriceMark, 0, 2);
    grid->addWidget(edtAutoTriggerPrice, 0, 3);
    grid->addWidget(new QLabel(QStringLiteral("触发次数：")), 1, 0);
    grid->addWidget(edtAutoTriggerNum, 1, 1);
    grid->addWidget(new QLabel(QStringLiteral("只记在本机，不会自动发出")), 2, 0, 1, 4);
    grid->setColumnStretch(3, 1);
    grpAuto->hide();
}

void TfrmZyqUT::PresetClose(const QString& account, const QString& code, trading::EBuySell side,
                            const QString& amount) {
    TPageSetOrderForm::PresetClose(account, code, side, amount);
    for (QCheckBox* box : {chkAddToPre, chkAddtoAuto}) {
        box->setChecked(false);
        box->hide();
    }
}

void TfrmZyqUT::showEvent(QShowEvent* event) {
    DropOldTicks();
    TPageSetOrderForm::showEvent(event);
}

void TfrmZyqUT::DropOldTicks() {
    if (tickedOn_ == trading::NightDay(foundation::BeijingTime())) return;
    for (QCheckBox* box : {chkAddToPre, chkAddtoAuto})
        box->setChecked(false);
}

bool TfrmZyqUT::PutsAway() const {
    return chkAddToPre->isChecked() || chkAddtoAuto->isChecked();
}

bool TfrmZyqUT::PutAway(const trading::TPlacedOrder& order) {
    using foundation::EMessageKind;
    QString text;
    if (chkAddtoAuto->isChecked()) {
        if (!tradedesk::CheckNumbers(*this)) return true;
        if (edtAutoTriggerPrice->value() == 0) {
            Warn(QStringLiteral("请填写触发价格"), edtAutoTriggerPrice);
            return true;
        }
        store_->AutoOrders.insert(
            store_->AutoOrders.begin(),
            {QStringLiteral("未报"), order.Code, trading::BuySellText(order.BuySell),
             trading::OpenCloseText(order.OpenClose), order.Price, QString::number(order.Quantity),
             cbbAutoTriggerPriceType->currentText(), cbbAutoTriggerPriceMark->currentText(),
             edtAutoTriggerPrice->GetText(), edtAutoTriggerNum->GetText(), QStringLiteral("0"),
             QStringLiteral("false"), QStringLiteral("--"), QStringLiteral("0")});
        Q_EMIT store_->Changed();
        text = QStringLiteral("自动单添加成功\r\n\r\n它只记在本机，不会自动发出。");
    } else if (chkAddToPre->isChecked()) {
        store_->AddPreOrder(order);
        text = QStringLiteral("设置预埋单成功");
    } else {
        return false;
    }
    // That an order is never sent is easily missed in a message that closes by itself.
    TellPutAway(tradedesk::OrderText(order) + QStringLiteral("\r\n\r\n") + text,
                chkAddtoAuto->isChecked() ? EMessageKind::UntilClosed : EMessageKind::Passing);
    return true;
}

}  // namespace tradesets
