#include "tradedesk/OrderForm.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QRegularExpression>

#include "controls/InputText.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "tradedesk/AmountBox.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/OrderButton.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/PriceEdit.h"
#include "tradedesk/SendOrder.h"

namespace tradedesk {

namespace theme = controls::theme;
using trading::EBuySell;
using trading::EOpenClose;

namespace {

constexpr int Width = 430;

/// Whether the text is a price, with at most 9 digits on each side of the point: a held key types more.
bool IsPriceText(const QString& text) {
    static const QRegularExpression form(QStringLiteral("^[0-9]{1,9}(\\.[0-9]{1,9})?$"));
    return form.match(text).hasMatch();
}

}  // namespace

TOrderForm::TOrderForm(ITradeDesk& desk, const QString& caption, QComboBox* accounts, int decimals,
                       QWidget* parent)
    : TOrderWindow(desk, caption, accounts, QStringLiteral("下单后不关闭本窗口"), decimals, parent),
      extras_(new QVBoxLayout),
      edtPrice(new TPriceEdit(decimals)),
      kinds_{{{EBuySell::Buy, EOpenClose::Open, new TOrderButton(QStringLiteral("买入开仓"), theme::Buy),
               MakeLargestLabel()},
              {EBuySell::Buy, EOpenClose::Close, new TOrderButton(QStringLiteral("买入平仓"), theme::Buy),
               MakeLargestLabel()},
              {EBuySell::Sell, EOpenClose::Open, new TOrderButton(QStringLiteral("卖出开仓"), theme::Sell),
               MakeLargestLabel()},
              {EBuySell::Sell, EOpenClose::Close, new TOrderButton(QStringLiteral("卖出平仓"), theme::Sell),
               MakeLargestLabel()}}} {
    EnableFields();
    Arrange();
    FollowKeys();
    ShowWaiting();

    connect(contract_, &TContractPicker::Changed, this, &TOrderForm::ContractChanged);
    connect(prices_, &TPriceButtons::PriceChosen, edtPrice, [this](const QString& price) {
        if (!marketPrice_.isEmpty()) return;
        controls::SetChosenPrice(*edtPrice, price);
        // With the focus on a check box or list, Enter wouldn't lead on to the quantity.
        if (focusWidget() != cbbAmount && !qobject_cast<QLineEdit*>(focusWidget())) edtPrice->setFocus();
    });
    connect(prices_, &TPriceButtons::FirstAsk, this, [this](const QString& price, const QString& former) {
        if (marketPrice_.isEmpty()) controls::SetPriceIfZero(*edtPrice, price, former);
    });
    for (const TKind& kind : kinds_)
        connect(kind.Button, &TOrderButton::Wanted, this, [this, &kind] { PlaceFromWindow(kind); });

    constexpr int ReportsTogether = 300;  // ms; an order may cause several reports at once
    askAgain_.setSingleShot(true);
    askAgain_.setInterval(ReportsTogether);
    connect(&askAgain_, &QTimer::timeout, this, [this] {
        const bool isAtAmount = isActiveWindow() && focusWidget() == cbbAmount;
        isAtAmount ? RefreshMaxima() : ForgetMaxima();
    });
    for (int type = 0; type < trading::CounterTypeCount; ++type)
        desk_.GetSession().Hub().RegisterCallback(trading::ECounterType(type), this,
                                                  [this](const trading::TCounterEvent& event) {
                                                      if (event.Cap == QStringLiteral("HB")) TakeReport();
                                                  });
}

void TOrderForm::TakeReport() {
    if (std::ranges::any_of(kinds_, &TKind::HasNothing) && !askAgain_.isActive()) askAgain_.start();
}

void TOrderForm::Arrange() {
    auto* head = new QGridLayout;
    head->setSpacing(theme::Spacing);
    head->addWidget(new QLabel(QStringLiteral("帐户：")), 0, 0);
    head->addWidget(cbbUserList, 0, 1);
    head->addWidget(new QLabel(QStringLiteral("商品：")), 1, 0);
    head->addWidget(contract_, 1, 1);
    head->setColumnStretch(1, 1);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addLayout(head);
    column->addWidget(MakeOrderArea());
    column->addLayout(extras_);
    column->addWidget(chkNotClose, 0, Qt::AlignLeft);
    pnlClient->setFixedWidth(Width);
    layout()->setSizeConstraint(QLayout::SetFixedSize);
}

QWidget* TOrderForm::MakeOrderArea() {
    auto* group = new QGroupBox(QStringLiteral("即时行情"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    const auto addRow = [grid](int row, const QString& left, QWidget* leftWidget, const QString& right,
                               QWidget* rightWidget) {
        grid->addWidget(new QLabel(left), row, 0);
        grid->addWidget(leftWidget, row, 1);
        grid->addWidget(new QLabel(right), row, 2);
        grid->addWidget(rightWidget, row, 3);
    };
    const auto& [buyOpen, buyClose, sellOpen, sellClose] = kinds_;
    addRow(0, QStringLiteral("买价："), prices_->btnBuyPrice, QStringLiteral("卖价："),
           prices_->btnSellPrice);
    addRow(1, QStringLiteral("价格："), edtPrice, QStringLiteral("数量："), cbbAmount);
    addRow(2, QStringLiteral("买开量："), buyOpen.Largest, QStringLiteral("卖开量："), sellOpen.Largest);
    addRow(3, QStringLiteral("买平量："), buyClose.Largest, QStringLiteral("卖平量："), sellClose.Largest);
    grid->addWidget(buyOpen.Button, 4, 0, 1, 2);
    grid->addWidget(sellOpen.Button, 4, 2, 1, 2);
    grid->addWidget(buyClose.Button, 5, 0, 1, 2);
    grid->addWidget(sellClose.Button, 5, 2, 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    return group;
}

void TOrderForm::FollowKeys() {
    prices_->MoveBehind(chkNotClose);
    connect(edtPrice, &QLineEdit::returnPressed, cbbAmount, [this] { cbbAmount->setFocus(); });
    connect(cbbAmount->lineEdit(), &QLineEdit::returnPressed, this, [this] {
        for (const TKind& kind : kinds_)
            if (kind.Button->isEnabled()) return kind.Button->setFocus();
    });
}

QWidget& TOrderForm::GetFirstField() const {
    return marketPrice_.isEmpty() ? static_cast<QWidget&>(*edtPrice) : *cbbAmount;
}

void TOrderForm::EnableFields() {
    for (const TKind& kind : kinds_) {
        kind.Button->setEnabled(kind.IsOffered);
        kind.Button->SetObstacle(IsSending()                      ? WaitingObstacle()
                                 : kind.HasNothing && !PutsAway() ? QStringLiteral("没有可以平仓的数量。")
                                                                  : QString());
    }
}

void TOrderForm::ContractChanged() {
    edtPrice->setText(QStringLiteral("0"));  // the price of another contract must not stay
    cbbAmount->setCurrentIndex(-1);
    ForgetMaxima();
    prices_->SetContract(contract_->Code());
}

void TOrderForm::ForgetMaxima() {
    maxima_.Cancel();
    for (TKind& kind : kinds_) {
        ShowLargest(*kind.Largest, {});
        kind.HasNothing = false;
    }
    EnableFields();
}

void TOrderForm::Warn(const QString& text, QWidget* place) {
    dialogs::Warn(text, place->isEnabled() ? place : nullptr);
}

void TOrderForm::SetMarketPrice(const QString& word) {
    marketPrice_ = word;
    edtPrice->setText(QStringLiteral("0"));
    edtPrice->setEnabled(word.isEmpty());
    ForgetMaxima();
}

std::optional<trading::TPlacedOrder> TOrderForm::ReadInput() {
    trading::TPlacedOrder order;
    order.Account = cbbUserList->currentText();
    order.Code = contract_->Code();
    order.Price = marketPrice_.isEmpty() ? edtPrice->text().trimmed() : marketPrice_;
    if (cbbUserList->currentIndex() < 0)
        Warn(QStringLiteral("请选择交易帐户"), cbbUserList);
    else if (order.Code.isEmpty())
        Warn(QStringLiteral("请选择合约"), contract_);
    else if (marketPrice_.isEmpty() && !IsPriceText(order.Price))
        Warn(order.Price.isEmpty() ? QStringLiteral("请填写价格")
                                   : QStringLiteral("价格“%1”不是正确的数字").arg(order.Price),
             edtPrice);
    else
        return order;
    return std::nullopt;
}

void TOrderForm::RefreshMaxima() {
    const std::optional<trading::TPlacedOrder> order = ReadInput();
    if (!order) return;
    TMaximumKinds kinds;
    for (const TKind& kind : kinds_)
        kinds.emplace_back(kind.BuySell, kind.OpenClose);
    maxima_.Cancel();
    maxima_ = AskMaxima(this, GetMaximumQuestion(*order), kinds,
                        [this](const QStringList& answers) { ShowMaxima(answers); });
}

void TOrderForm::ShowMaxima(const QStringList& answers) {
    for (size_t i = 0; i < kinds_.size(); ++i) {
        TKind& kind = kinds_[i];
        const QString answer = answers.value(qsizetype(i));
        ShowLargest(*kind.Largest, answer);
        // Only the answer 0 disables a closing button: else there may be a position to close.
        bool isNumber = false;
        kind.HasNothing = answer.toDouble(&isNumber) <= 0 && isNumber && kind.OpenClose == EOpenClose::Close;
    }
    EnableFields();
}

void TOrderForm::PlaceFromWindow(const TKind& kind) {
    std::optional<trading::TPlacedOrder> order = ReadInput();
    if (!order) return;
    // The price field shows 0 until the first quote, and some counters take that as any price.
    if (marketPrice_.isEmpty() && order->Price.toDouble() == 0)
        return Warn(QStringLiteral("请填写价格"), edtPrice);
    bool isNumber = false;
    order->BuySell = kind.BuySell;
    order->OpenClose = kind.OpenClose;
    order->Quantity = cbbAmount->currentText().trimmed().toInt(&isNumber);
    if (!isNumber || order->Quantity <= 0 || order->Quantity > GetLargestQuantity())
        return Warn(QStringLiteral("商品数量不正确"), cbbAmount);
    if (PutAway(*order)) return;
    // The confirmed order is sent, even if the fields have changed since.
    if (!Confirm(ConfirmOrderText(*order, GetServerName()), Follow(*order), foundation::EAnswers::OkCancel))
        return;
    SetSending(true);
    Send(*order, MakeTeller(*order));
}

void TOrderForm::PresetClose(const QString& account, const QString& code, EBuySell side,
                             const QString& amount) {
    isPreset_ = true;
    cbbUserList->setCurrentIndex(cbbUserList->findText(account));
    contract_->Lock(code);
    cbbAmount->setEditText(LotsText(amount));
    cbbUserList->setEnabled(false);
    chkNotClose->setChecked(false);
    chkNotClose->setEnabled(false);
    for (TKind& kind : kinds_)
        kind.IsOffered = kind.OpenClose == EOpenClose::Close && kind.BuySell == trading::Opposite(side);
    EnableFields();
    edtPrice->setFocus();
}

}  // namespace tradedesk
