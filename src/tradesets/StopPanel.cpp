#include "tradesets/StopPanel.h"

#include <QComboBox>
#include <QLabel>
#include <QLayout>
#include <QLineEdit>
#include <QPushButton>

#include <cmath>

#include "controls/NumberLine.h"
#include "controls/PreventDoublePress.h"
#include "dialogs/Warn.h"
#include "tradedesk/AmountBox.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/NumberBox.h"
#include "tradesets/PageSetView.h"
#include "trading/OrderTexts.h"

namespace tradesets {

using dialogs::Warn;
using trading::EBuySell;

namespace {

constexpr int Decimals = 2, FieldWidth = 76;
constexpr double LargestPrice = 1000000;

tradedesk::TNumberBox* MakePriceBox() {
    auto* box = new tradedesk::TNumberBox(Decimals);
    box->setRange(0, LargestPrice);
    box->setFixedWidth(FieldWidth);
    return box;
}

}  // namespace

QString TStopPanel::TOrder::Name() const {
    return QStringLiteral("止盈止损 %1 %2 止盈价%3 止损价%4 数量%5")
        .arg(Code, trading::BuySellText(BuySell), GainPrice, LossPrice, QString::number(Amount));
}

TStopPanel::TStopPanel(const QString& hint, QObject* parent)
    : QObject(parent),
      code_(new QLineEdit),
      side_(new QComboBox),
      gain_(MakePriceBox()),
      loss_(MakePriceBox()),
      amount_(new controls::TNumberLine),
      button_(new QPushButton(QStringLiteral("止盈止损"))),
      bar_(tradedesk::MakeFieldBar({{QStringLiteral("品种"), code_},
                                    {QStringLiteral("买卖"), side_},
                                    {QStringLiteral("止盈价"), gain_},
                                    {QStringLiteral("止损价"), loss_},
                                    {QStringLiteral("数量"), amount_}},
                                   {button_})) {
    code_->setFixedWidth(FieldWidth);
    code_->setInputMethodHints(Qt::ImhLatinOnly);
    amount_->setFixedWidth(FieldWidth);
    for (const EBuySell side : {EBuySell::Buy, EBuySell::Sell})
        side_->addItem(trading::BuySellText(side), int(side));
    side_->setCurrentIndex(-1);
    side_->setEnabled(false);
    side_->setToolTip(QStringLiteral("点击一个持仓来选择"));
    if (!hint.isEmpty()) bar_->addWidget(new QLabel(hint));
    FollowByEnter({code_, gain_, loss_, amount_, button_});
    controls::PreventDoublePress(*button_);
    connect(button_, &QPushButton::clicked, this, &TStopPanel::Check);
    connect(code_, &QLineEdit::textEdited, this,
            [this](const QString& code) { Q_EMIT CodeTyped(code.trimmed()); });
    connect(code_, &QLineEdit::textChanged, this, &TStopPanel::CodeChanged);
}

QWidget& TStopPanel::GetFirstField() const {
    return *gain_;
}

void TStopPanel::Fill(const QString& code, const QString& side, const QString& price, const QString& amount) {
    if (code_->text() != code) code_->setText(code);  // it would move the cursor while the user is typing
    const EBuySell closing = trading::ParseBuySell(side) == EBuySell::Buy ? EBuySell::Sell : EBuySell::Buy;
    side_->setCurrentIndex(side.isEmpty() ? -1 : side_->findData(int(closing)));
    const double average = std::round(trading::ReadPrice(price) * 100) / 100;  // the fields take two decimals
    gain_->setValue(average);
    loss_->setValue(average);
    amount_->setText(tradedesk::LotsText(amount));
}

void TStopPanel::Check() {
    if (isSending_) return Warn(QStringLiteral("上一笔止盈止损还没有得到答复，这一笔没有发出。"), gain_);
    TOrder order;
    bool isNumber = false;
    order.Code = code_->text().trimmed();
    order.Amount = amount_->text().trimmed().toInt(&isNumber);
    order.BuySell = EBuySell(side_->currentData().toInt());
    order.GainPrice = gain_->GetText();
    order.LossPrice = loss_->GetText();
    if (order.Code.isEmpty()) return Warn(QStringLiteral("请选择合约"), code_);
    if (order.BuySell == EBuySell::None) return Warn(QStringLiteral("请点击要止盈止损的持仓"), code_);
    if (!tradedesk::CheckNumbers(*bar_->parentWidget())) return;
    if (gain_->value() <= 0) return Warn(QStringLiteral("请填写止盈价"), gain_);
    if (loss_->value() <= 0) return Warn(QStringLiteral("请填写止损价"), loss_);
    // If these prices were swapped, one of them would always be reached.
    if (gain_->value() == loss_->value()) return Warn(QStringLiteral("止盈价和止损价不能相同"), gain_);
    if ((gain_->value() > loss_->value()) != (order.BuySell == EBuySell::Sell))
        return Warn(order.BuySell == EBuySell::Sell ? QStringLiteral("卖出时止盈价应高于止损价")
                                                    : QStringLiteral("买入时止盈价应低于止损价"),
                    gain_);
    if (!isNumber || order.Amount <= 0) return Warn(QStringLiteral("商品数量不正确"), amount_);
    Q_EMIT Wanted(order);
}

}  // namespace tradesets
