#include "autotrade/TraderForm.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QTimeEdit>

#include "controls/DateEdit.h"
#include "controls/InputText.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "tradedesk/AccountBox.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/Maxima.h"
#include "tradedesk/NumberBox.h"
#include "tradedesk/OrderButton.h"
#include "tradedesk/OrderQuestions.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/SendOrder.h"
#include "trading/auto/DataReceive.h"
#include "trading/MarketDay.h"
#include "trading/OrderTexts.h"

namespace autotrade {

namespace theme = controls::theme;
using controls::TColorCheckBox;
using dialogs::Warn;
using trading::EAutoKind;
using trading::EBuySell;
using trading::EOpenClose;
using trading::ETriggerKind;

namespace {

constexpr int PriceDecimals = trading::UnitDecimals;
const QString TimeForm = QStringLiteral("yyyy-MM-dd HH:mm:ss");
const QString OffsetHint = QStringLiteral("加在%1上的整数，不是最小变动价位：20.50 偏移 -1 就是 19.50");

QComboBox* MakeBox(const QStringList& items) {
    auto* box = new QComboBox;
    box->addItems(items);
    return box;
}

void AddField(QGridLayout* grid, int row, int column, const QString& caption, QWidget* field) {
    grid->addWidget(new QLabel(caption), row, column);
    grid->addWidget(field, row, column + 1);
}

}  // namespace

TfrmTrader::TfrmTrader(tradedesk::ITradeDesk& desk, trading::TDataReceive& autoTrading, QWidget* parent)
    : TOrderWindow(desk, QStringLiteral("交易师"), new tradedesk::TAccountBox(desk.GetSession()),
                   QStringLiteral("下单后不关闭"), 0, parent),
      autoTrading_(autoTrading),
      cbbKP(MakeBox({QStringLiteral("开仓"), QStringLiteral("平仓")})),
      cbbRunOpt(MakeBox({QStringLiteral("即时执行"), QStringLiteral("触发单交易")})),
      lblCanK(tradedesk::MakeLargestLabel()),
      lblSellClose(tradedesk::MakeLargestLabel()),
      lblBuyClose(tradedesk::MakeLargestLabel()),
      stop_(MakeLevelFields(QStringLiteral("止损"))),
      profit_(MakeLevelFields(QStringLiteral("获利"))) {
    contract_->SetGroups(desk_.GetSession());
    cbbAmount->setCurrentIndex(0);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(MakeHead());
    column->addWidget(MakeLevels());
    column->addWidget(grpImmediately = MakeImmediateGroup());
    column->addWidget(grpTouch = MakeTriggerGroup());
    column->addWidget(chkNotClose, 0, Qt::AlignLeft);
    prices_->MoveBehind(chkNotClose);
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    connect(contract_, &tradedesk::TContractPicker::Changed, this, &TfrmTrader::ContractChanged);
    connect(cbbRunOpt, &QComboBox::currentIndexChanged, this, &TfrmTrader::ShowMode);
    connect(cbbKP, &QComboBox::currentIndexChanged, this, &TfrmTrader::EnableFields);
    connect(cbbBuyOrSell, &QComboBox::currentIndexChanged, this, &TfrmTrader::FillTrackTypes);
    connect(prices_, &tradedesk::TPriceButtons::PriceChosen, this,
            [this](const QString& price) { controls::SetChosenPrice(*edtPrice, price); });
    connect(prices_, &tradedesk::TPriceButtons::FirstAsk, this,
            [this](const QString& price, const QString& former) {
                if (!preset_.isEmpty())
                    controls::SetPriceIfZero(*edtPrice, price, std::exchange(preset_, {}));
                for (tradedesk::TNumberBox* box :
                     {edtPrice, stop_.Price, profit_.Price, edtTriggerPrice, edtExecutionPrice})
                    controls::SetPriceIfZero(*box, price, former);
                if (chkIsAskBid->isChecked()) edtPrice->setValue(0);  // not used
            });
    FillTrackTypes();
    ShowMode();
    ShowWaiting();
}

QWidget* TfrmTrader::MakeHead() {
    auto* head = new QWidget;
    auto* grid = new QGridLayout(head);
    grid->setContentsMargins(0, 0, 0, 0);
    grid->setSpacing(theme::Spacing);
    grid->addWidget(new QLabel(QStringLiteral("帐户：")), 0, 0);
    grid->addWidget(cbbUserList, 0, 1, 1, 3);
    grid->addWidget(new QLabel(QStringLiteral("商品：")), 1, 0);
    grid->addWidget(contract_, 1, 1, 1, 3);
    AddField(grid, 2, 0, QStringLiteral("操作："), cbbRunOpt);
    AddField(grid, 2, 2, QStringLiteral("开平："), cbbKP);
    AddField(grid, 3, 0, QStringLiteral("数量："), cbbAmount);
    AddField(grid, 3, 2, QStringLiteral("可开："), lblCanK);
    AddField(grid, 4, 0, QStringLiteral("卖平量："), lblSellClose);
    AddField(grid, 4, 2, QStringLiteral("买平量："), lblBuyClose);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    return head;
}

TfrmTrader::TLevelFields TfrmTrader::MakeLevelFields(const QString& caption) {
    const TLevelFields fields{new TColorCheckBox(caption), new tradedesk::TNumberBox(PriceDecimals),
                              new TColorCheckBox(QStringLiteral("偏移点数：")), new tradedesk::TNumberBox(0)};
    fields.OffsetSwitch->setToolTip(OffsetHint.arg(QStringLiteral("左边的价格")));
    connect(fields.Switch, &QCheckBox::toggled, this, [this, fields](bool on) {
        if (!on) fields.OffsetSwitch->setChecked(false);
        EnableFields();
    });
    connect(fields.OffsetSwitch, &QCheckBox::toggled, this, [this, fields](bool on) {
        // An offset disables the price field, but the price still counts. So it is checked before.
        if (on && !tradedesk::CheckNumbers(*this)) return fields.OffsetSwitch->setChecked(false);
        if (!on) fields.Offset->setValue(0);
        EnableFields();
    });
    return fields;
}

QWidget* TfrmTrader::MakeLevels() {
    auto* group = new QGroupBox(QStringLiteral("自动平仓"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    int row = 0;
    for (const TLevelFields* fields : {&stop_, &profit_}) {
        grid->addWidget(fields->Switch, row, 0);
        grid->addWidget(fields->Price, row, 1);
        grid->addWidget(fields->OffsetSwitch, row, 2);
        grid->addWidget(fields->Offset, row++, 3);
    }
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    return group;
}

QWidget* TfrmTrader::MakeImmediateGroup() {
    auto* group = new QGroupBox(QStringLiteral("即时执行"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    edtPrice = new tradedesk::TNumberBox(PriceDecimals);
    chkIsAskBid = new TColorCheckBox(QStringLiteral("使用叫买/卖价"));
    chkIsAskBid->setToolTip(QStringLiteral("下单时买入按叫卖价、卖出按叫买价"));
    chkIsOffset = new TColorCheckBox(QStringLiteral("偏移点数："));
    chkIsOffset->setToolTip(OffsetHint.arg(QStringLiteral("叫买/卖价")));
    edtPriceOffset = new tradedesk::TNumberBox(0);
    btnBuy = new tradedesk::TOrderButton(QStringLiteral("   买 入"), theme::Buy);
    btnSell = new tradedesk::TOrderButton(QStringLiteral("   卖 出"), theme::Sell);
    AddField(grid, 0, 0, QStringLiteral("买价："), prices_->btnBuyPrice);
    AddField(grid, 0, 2, QStringLiteral("卖价："), prices_->btnSellPrice);
    AddField(grid, 1, 0, QStringLiteral("最高："), prices_->MakeHighButton());
    AddField(grid, 1, 2, QStringLiteral("最低："), prices_->MakeLowButton());
    AddField(grid, 2, 0, QStringLiteral("价格："), edtPrice);
    grid->addWidget(chkIsAskBid, 2, 2, 1, 2);
    grid->addWidget(chkIsOffset, 3, 0);
    grid->addWidget(edtPriceOffset, 3, 1);
    grid->addWidget(btnBuy, 4, 0, 1, 2);
    grid->addWidget(btnSell, 4, 2, 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    connect(chkIsAskBid, &QCheckBox::toggled, this, [this](bool on) {
        edtPrice->setValue(on ? 0 : BestPrice(EBuySell::Buy).toDouble());
        preset_ = edtPrice->text();
        if (!on) chkIsOffset->setChecked(false);
        EnableFields();
    });
    connect(chkIsOffset, &QCheckBox::toggled, this, [this](bool on) {
        if (!on) edtPriceOffset->setValue(0);
        EnableFields();
    });
    connect(btnBuy, &tradedesk::TOrderButton::Wanted, this, [this] { Place(EBuySell::Buy); });
    connect(btnSell, &tradedesk::TOrderButton::Wanted, this, [this] { Place(EBuySell::Sell); });
    return group;
}

QWidget* TfrmTrader::MakeTriggerGroup() {
    auto* group = new QGroupBox(QStringLiteral("触发单交易"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    const QDateTime now = autoTrading_.Now();
    cbbBuyOrSell = MakeBox({QStringLiteral("买入"), QStringLiteral("卖出")});
    cbbTrackType = MakeBox({});
    edtTriggerPrice = new tradedesk::TNumberBox(PriceDecimals);
    edtExecutionPrice = new tradedesk::TNumberBox(PriceDecimals);
    edtExecutionPrice->setToolTip(QStringLiteral("只作记录：触发后按当时的最新价下单"));
    chkSeleExpired = new TColorCheckBox(QStringLiteral("过期限制："));
    dtpExpiredDate = controls::MakeDateEdit();
    dtpExpiredTime = new QTimeEdit(now.time());
    chkSeleStartTime = new TColorCheckBox(QStringLiteral("触发时间："));
    dtpStratTime = new QTimeEdit(now.time());
    for (QTimeEdit* edit : {dtpExpiredTime, dtpStratTime})
        edit->setDisplayFormat(QStringLiteral("HH:mm:ss"));
    // Always checked, as the counters don't watch triggers.
    chkIsLocalTrigger = new TColorCheckBox(QStringLiteral("本地触发"));
    chkIsLocalTrigger->setChecked(true);
    chkIsLocalTrigger->setEnabled(false);
    chkIsLocalTrigger->setToolTip(QStringLiteral("触发条件由本机监控，程序必须开着"));
    btnTrigger = new tradedesk::TOrderButton(QStringLiteral("   挂 单"), theme::Text);
    AddField(grid, 0, 0, QStringLiteral("类型："), cbbBuyOrSell);
    grid->addWidget(cbbTrackType, 0, 2, 1, 2);
    AddField(grid, 1, 0, QStringLiteral("触发价格："), edtTriggerPrice);
    AddField(grid, 1, 2, QStringLiteral("执行价格："), edtExecutionPrice);
    grid->addWidget(chkSeleExpired, 2, 0);
    grid->addWidget(dtpExpiredDate, 2, 1);
    grid->addWidget(dtpExpiredTime, 2, 2, 1, 2);
    grid->addWidget(chkSeleStartTime, 3, 0);
    grid->addWidget(dtpStratTime, 3, 1);
    grid->addWidget(chkIsLocalTrigger, 3, 2, 1, 2);
    grid->addWidget(btnTrigger, 4, 0, 1, 4);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    connect(cbbTrackType, &QComboBox::currentIndexChanged, this, &TfrmTrader::EnableFields);
    for (QCheckBox* box : {chkSeleExpired, chkSeleStartTime})
        connect(box, &QCheckBox::toggled, this, &TfrmTrader::EnableFields);
    connect(btnTrigger, &tradedesk::TOrderButton::Wanted, this,
            [this] { Place(cbbBuyOrSell->currentIndex() == 0 ? EBuySell::Buy : EBuySell::Sell); });
    return group;
}

bool TfrmTrader::IsTrigger() const {
    return cbbRunOpt->currentIndex() == 1;
}

void TfrmTrader::ShowMode() {
    grpImmediately->setVisible(!IsTrigger());
    grpTouch->setVisible(IsTrigger());
    EnableFields();
}

void TfrmTrader::FillTrackTypes() {
    const bool isAuto = cbbTrackType->count() == 0 || cbbTrackType->currentIndex() == 0;
    cbbTrackType->clear();
    cbbTrackType->addItem(QStringLiteral("自动"), int(ETriggerKind::Auto));
    if (cbbBuyOrSell->currentIndex() == 0) {
        cbbTrackType->addItem(QStringLiteral("吊买"), int(ETriggerKind::BuyLow));
        cbbTrackType->addItem(QStringLiteral("追买"), int(ETriggerKind::BuyHigh));
    } else {
        cbbTrackType->addItem(QStringLiteral("吊卖"), int(ETriggerKind::SellHigh));
        cbbTrackType->addItem(QStringLiteral("追卖"), int(ETriggerKind::SellLow));
    }
    // The user has to choose again, as 自动 would ignore the trigger price and order at once.
    if (!isAuto) cbbTrackType->setCurrentIndex(-1);
}

QWidget& TfrmTrader::GetFirstField() const {
    return *cbbAmount;
}

void TfrmTrader::EnableFields() {
    const bool opens = cbbKP->currentIndex() == 0;
    for (const TLevelFields* fields : {&stop_, &profit_}) {
        if (!opens) fields->Switch->setChecked(false);
        const bool on = fields->Switch->isChecked(), hasOffset = fields->OffsetSwitch->isChecked();
        fields->Switch->setEnabled(opens);
        fields->OffsetSwitch->setEnabled(on);
        fields->Price->setEnabled(on && !hasOffset);
        fields->Offset->setEnabled(hasOffset);
    }
    edtPrice->setEnabled(!chkIsAskBid->isChecked());
    chkIsOffset->setEnabled(chkIsAskBid->isChecked());
    edtPriceOffset->setEnabled(chkIsOffset->isChecked());
    edtTriggerPrice->setEnabled(cbbTrackType->currentIndex() != 0);  // 自动 needs no price
    dtpExpiredDate->setEnabled(chkSeleExpired->isChecked());
    dtpExpiredTime->setEnabled(chkSeleExpired->isChecked());
    dtpStratTime->setEnabled(chkSeleStartTime->isChecked());
    for (tradedesk::TOrderButton* button : {btnBuy, btnSell, btnTrigger})
        button->SetObstacle(IsSending() ? tradedesk::WaitingObstacle() : QString());
}

void TfrmTrader::ContractChanged() {
    // Clears the prices and offsets of the previous contract.
    for (tradedesk::TNumberBox* box : {stop_.Offset, profit_.Offset, edtPriceOffset})
        box->setValue(0);
    const datacenter::TQuoteCode code = desk_.QuoteCodeOfTradeCode(contract_->Code());
    const bool isWhole = !code.IsEmpty() && desk_.GetServices().Codes.GetPriceDecimals(code) == 0;
    for (tradedesk::TNumberBox* box :
         {edtPrice, stop_.Price, profit_.Price, edtTriggerPrice, edtExecutionPrice}) {
        box->setValue(0);
        box->setSingleStep(isWhole ? 1 : 0.1);
    }
    ForgetMaxima();
    prices_->SetContract(contract_->Code());
}

void TfrmTrader::ForgetMaxima() {
    maxima_.Cancel();
    for (QLabel* label : {lblCanK, lblSellClose, lblBuyClose})
        tradedesk::ShowLargest(*label, {});
}

QString TfrmTrader::BestPrice(EBuySell side) const {
    const datacenter::TQuoteRecord* const quote = prices_->LiveQuote();
    const qint32 price = !quote ? 0 : side == EBuySell::Buy ? quote->Ask[0].Price : quote->Bid[0].Price;
    return price == 0 ? QString() : prices_->PriceText(price);
}

void TfrmTrader::RefreshMaxima() {
    const QString price = chkIsAskBid->isChecked() ? BestPrice(EBuySell::Buy) : edtPrice->GetText();
    if (cbbUserList->currentIndex() < 0 || contract_->Code().isEmpty() || price.isEmpty()) return;
    maxima_.Cancel();
    maxima_ = tradedesk::AskMaxima(
        this,
        tradedesk::MaximumQuestion(*desk_.GetSession().Accounts()[size_t(cbbUserList->currentIndex())].Common,
                                   contract_->Code(), price),
        {{EBuySell::Buy, EOpenClose::Open},
         {EBuySell::Sell, EOpenClose::Close},
         {EBuySell::Buy, EOpenClose::Close}},
        [this](const QStringList& answers) {
            tradedesk::ShowLargest(*lblCanK, answers.value(0));
            tradedesk::ShowLargest(*lblSellClose, answers.value(1));
            tradedesk::ShowLargest(*lblBuyClose, answers.value(2));
        });
}

QWidget* TfrmTrader::FieldOf(trading::EAutoField field) const {
    switch (field) {
        case trading::EAutoField::Account:
            return cbbUserList;
        case trading::EAutoField::Contract:
            return contract_;
        case trading::EAutoField::Amount:
            return cbbAmount;
        case trading::EAutoField::StopPrice:
            return stop_.Price;
        case trading::EAutoField::ProfitPrice:
            return profit_.Price;
        case trading::EAutoField::Expiry:
            return dtpExpiredTime;
        case trading::EAutoField::Side:
            return cbbTrackType;
        default:
            return IsTrigger() ? edtTriggerPrice : edtPrice;
    }
}

trading::TAutoEntry TfrmTrader::MakeEntry(EBuySell side) const {
    trading::TAutoEntry entry;
    entry.Kind = IsTrigger() ? EAutoKind::Trigger : EAutoKind::Order;
    trading::TAutoOrderRecord order;
    order.Account = cbbUserList->currentText();
    order.Market = contract_->Group();
    order.QuoteCode = prices_->Code();
    order.TradeCode = contract_->Code();
    order.BuySell = side;
    order.OpenClose = cbbKP->currentIndex() == 0 ? EOpenClose::Open : EOpenClose::Close;
    order.Amount = cbbAmount->currentText().trimmed().toInt();
    entry.Legs = {order};
    entry.Stop = {stop_.Switch->isChecked(), profit_.Switch->isChecked(), stop_.Price->value(),
                  profit_.Price->value(),    int(stop_.Offset->value()),  int(profit_.Offset->value())};
    if (!IsTrigger()) {
        const bool best = chkIsAskBid->isChecked();
        entry.Price = {best, chkIsOffset->isChecked(), best ? BestPrice(side).toDouble() : edtPrice->value(),
                       int(edtPriceOffset->value())};
        return entry;
    }
    const QDateTime now = autoTrading_.Now();
    datacenter::TProductTradeTime times;
    desk_.GetServices().Codes.GetProductTradeTime(order.QuoteCode, times);
    entry.Trigger = {ETriggerKind(cbbTrackType->currentData().toInt()),
                     edtTriggerPrice->value(),
                     edtExecutionPrice->value(),
                     true,
                     chkSeleExpired->isChecked(),
                     chkSeleStartTime->isChecked(),
                     QDateTime(dtpExpiredDate->date(), dtpExpiredTime->time(), Qt::UTC),
                     trading::MomentMeant(times, dtpStratTime->time(), now)};
    return entry;
}

QString TfrmTrader::GetAtOnceText(const trading::TAutoEntry& entry) const {
    const trading::TMarketPrices prices = autoTrading_.GetPrices(entry.Legs[0].QuoteCode);
    if (entry.Kind != EAutoKind::Trigger || !trading::IsTriggered(entry.Trigger, prices.Last.Last) ||
        (entry.Trigger.HasStart && entry.Trigger.Start > autoTrading_.Now()))
        return {};
    return QStringLiteral("现在的最新价是 %1，已经满足触发条件，%2会马上下单！")
        .arg(trading::ShortPriceText(prices.Last.Last),
             prices.IsTrading ? QStringLiteral("确定后") : QStringLiteral("开市后"));
}

QString TfrmTrader::QuestionText(const trading::TAutoEntry& entry) const {
    const trading::TAutoOrderRecord& order = entry.Legs[0];
    const trading::TAutoStopRecord& stop = entry.Stop;
    const auto level = [](bool on, double price) {
        return on ? trading::ShortPriceText(trading::ToUnits(price)) : trading::YesNoText(false);
    };
    QStringList lines{
        QStringLiteral("你要提交的%1合约: ").arg(cbbRunOpt->currentText()),
        QStringLiteral("帐户: ") + order.Account,
        QStringLiteral("代码: ") + order.TradeCode,
        QStringLiteral("买卖: ") + trading::BuySellText(order.BuySell),
        QStringLiteral("开平: ") + trading::OpenCloseText(order.OpenClose),
        QStringLiteral("止损: ") + level(stop.IsStop, stop.StopLevel()),
        QStringLiteral("获利: ") + level(stop.IsProfit, stop.ProfitLevel()),
    };
    if (entry.Kind == EAutoKind::Order) {
        lines += QStringLiteral("价格: ") + level(true, entry.Price.OrderPrice());
    } else {
        const trading::TTriggerRecord& trigger = entry.Trigger;
        lines += QStringLiteral("类型: ") + cbbTrackType->currentText();
        if (trigger.Kind != ETriggerKind::Auto)
            lines += QStringLiteral("触发价格: ") + level(true, trigger.TriggerPrice);
        lines += QStringLiteral("价格: 触发时的最新价") +
                 (trigger.ExecutionPrice > 0 ? QStringLiteral("（执行价格%1只作记录，不限制成交）")
                                                   .arg(level(true, trigger.ExecutionPrice))
                                             : QString());
        if (trigger.HasStart)
            lines += QStringLiteral("触发时间: ") + trigger.Start.toString(TimeForm) +
                     (trigger.Start > autoTrading_.Now() ? QString()
                                                         : QStringLiteral("（已经过去，条件一满足就下单）"));
        if (trigger.HasExpiry) lines += QStringLiteral("过期时间: ") + trigger.Expiry.toString(TimeForm);
    }
    lines += QStringLiteral("数量: ") + QString::number(order.Amount);
    if (const QString now = GetAtOnceText(entry); !now.isEmpty()) lines += QStringLiteral("\r\n") + now;
    if (entry.Kind == EAutoKind::Trigger)
        lines += QStringLiteral(
            "\r\n提交后由本机监控并自动下单。触发以前只有退出程序才能撤回，触发以后请在“委托查询”撤单。");
    else if (stop.IsStop || stop.IsProfit)
        lines += QStringLiteral("\r\n委托马上发出。止损和获利由本机监控，退出程序后不再执行。");
    lines += QStringLiteral("确定进行操作吗?");
    return lines.join(QStringLiteral("\r\n"));
}

void TfrmTrader::Place(EBuySell side) {
    if (cbbUserList->currentIndex() < 0) return Warn(QStringLiteral("请选择交易帐户"), cbbUserList);
    if (contract_->Code().isEmpty()) return Warn(QStringLiteral("请选择合约"), contract_);
    if (IsTrigger() && cbbTrackType->currentIndex() < 0)
        return Warn(QStringLiteral("请选择触发类型"), cbbTrackType);
    if (!tradedesk::CheckNumbers(*this)) return;
    const trading::TAutoEntry entry = MakeEntry(side);
    if (const auto refusal = autoTrading_.GetRefusal(entry))
        return Warn(refusal->Text, FieldOf(refusal->Field));

    const trading::TAutoOrderRecord& leg = entry.Legs[0];
    const trading::TPlacedOrder order{
        .OrderNo = {},
        .Account = leg.Account,
        .Code = leg.TradeCode,
        .BuySell = leg.BuySell,
        .OpenClose = leg.OpenClose,
        .Price = trading::ShortPriceText(trading::ToUnits(entry.Price.OrderPrice())),
        .Quantity = leg.Amount};
    const auto getChange =
        entry.Kind == EAutoKind::Trigger
            ? tradedesk::MakeOrderCheck(desk_, {leg.Account}, [this, &entry] { return GetAtOnceText(entry); })
            : tradedesk::MakeClosingCheck(desk_, order);
    if (!Confirm(QuestionText(entry), getChange, foundation::EAnswers::YesNo)) return;
    // The confirmed order is armed, even if the fields have changed since.
    const auto refusal = autoTrading_.Arm(
        entry, [tell = MakeTeller(order), &desk = desk_, order](const trading::TTradeAnswer& answer) {
            if (!answer.Ok && answer.Fate != trading::EFate::NotSent) desk.AskOrders();
            tell(answer.Ok, tradedesk::GetResultText(answer, tradedesk::OrderText(order)));
        });
    if (refusal) return Warn(refusal->Text, FieldOf(refusal->Field));
    if (entry.Kind == EAutoKind::Trigger)
        return TellPutAway(QStringLiteral("触发单已经挂好，可以在“交易师”页的“本地触发”里查看。"));
    SetSending(true);
}

}  // namespace autotrade
