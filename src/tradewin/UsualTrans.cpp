#include "tradewin/UsualTrans.h"

#include <QBoxLayout>
#include <QFocusEvent>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QRegularExpression>
#include <QTimer>

#include "controls/PressOnce.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradedesk/AccountBox.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/SendOrder.h"

namespace tradewin {

namespace theme = controls::theme;
using trading::EBuySell;
using trading::EOpenClose;
using trading::TTradeAnswer;

namespace {

constexpr int LargestQuantity = 65535;

bool IsPriceText(const QString& text) {
    static const QRegularExpression form(QStringLiteral("^[0-9]+(\\.[0-9]+)?$"));
    return form.match(text).hasMatch();
}

QPushButton* MakeOrderButton(const QString& caption, const QColor& color) {
    auto* button = new QPushButton(caption);
    button->setMinimumHeight(34);
    QPalette palette = button->palette();
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::ButtonText, color);
    button->setPalette(palette);
    return button;
}

}  // namespace

TfrmUsualTrans::TfrmUsualTrans(tradedesk::ITradeDesk& desk, QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      cbbUserList(new tradedesk::TAccountBox(desk.GetSession())),
      contract_(new tradedesk::TContractPicker),
      prices_(new tradedesk::TPriceButtons(desk, this)),
      edtPrice(new QLineEdit(QStringLiteral("0"))),
      cbbAmount(tradedesk::MakeAmountBox()),
      kinds_{{{EBuySell::Buy, EOpenClose::Open, MakeOrderButton(QStringLiteral("买入开仓"), theme::Buy),
               new QLabel},
              {EBuySell::Buy, EOpenClose::Close, MakeOrderButton(QStringLiteral("买入平仓"), theme::Buy),
               new QLabel},
              {EBuySell::Sell, EOpenClose::Open, MakeOrderButton(QStringLiteral("卖出开仓"), theme::Sell),
               new QLabel},
              {EBuySell::Sell, EOpenClose::Close, MakeOrderButton(QStringLiteral("卖出平仓"), theme::Sell),
               new QLabel}}},
      chkNotClose(new controls::TColorCheckBox(QStringLiteral("下单后不关闭本窗口"))) {
    setAttribute(Qt::WA_DeleteOnClose);
    btnMin->hide();
    btnNormal->hide();
    contract_->SetGroups(desk_.GetSession());
    ForgetMaxima();
    Arrange();
    FollowKeys();

    connect(cbbUserList, &QComboBox::currentIndexChanged, this, &TfrmUsualTrans::ForgetMaxima);
    connect(contract_, &tradedesk::TContractPicker::Changed, this, &TfrmUsualTrans::ContractChanged);
    connect(prices_, &tradedesk::TPriceButtons::PriceChosen, edtPrice, &QLineEdit::setText);
    connect(prices_, &tradedesk::TPriceButtons::FirstAsk, this, [this](const QString& price) {
        if (edtPrice->text() == u'0') edtPrice->setText(price);  // not over what the user has typed
    });
    for (const TKind& kind : kinds_)
        connect(kind.Button, &QPushButton::clicked, this, [this, &kind] { PlaceFromWindow(kind); });
}

void TfrmUsualTrans::Arrange() {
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
    column->addWidget(chkNotClose);
    setFixedSize(430, sizeHint().height());
}

QWidget* TfrmUsualTrans::MakeOrderArea() {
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

void TfrmUsualTrans::FollowKeys() {
    for (const TKind& kind : kinds_) {
        kind.Button->setAutoDefault(false);
        controls::PressOnce(*kind.Button);
    }
    // The price buttons are for the mouse first.
    QWidget* before = chkNotClose;
    for (QPushButton* button : {prices_->btnBuyPrice, prices_->btnSellPrice})
        setTabOrder(std::exchange(before, button), button);
    cbbAmount->installEventFilter(this);
    connect(edtPrice, &QLineEdit::returnPressed, cbbAmount, [this] { cbbAmount->setFocus(); });
    connect(cbbAmount->lineEdit(), &QLineEdit::returnPressed, this, [this] {
        for (const TKind& kind : kinds_)
            if (kind.Button->isEnabled()) return kind.Button->setFocus();
    });
}

void TfrmUsualTrans::EnableButtons() {
    setWindowTitle(isSending_ ? QStringLiteral("普通交易 - 正在等待柜台答复") : QStringLiteral("普通交易"));
    for (const TKind& kind : kinds_)
        kind.Button->setEnabled(!isSending_ && kind.IsOffered && !kind.HasNothing);
}

void TfrmUsualTrans::ContractChanged() {
    edtPrice->setText(QStringLiteral("0"));  // the price of another contract must not stay
    cbbAmount->setCurrentIndex(-1);
    ForgetMaxima();
    prices_->SetCode(desk_.QuoteCodeOfTradeCode(contract_->Code()));
}

void TfrmUsualTrans::ForgetMaxima() {
    maxima_.Cancel();
    for (TKind& kind : kinds_) {
        kind.Largest->setText(QStringLiteral("0"));
        kind.HasNothing = false;
    }
    EnableButtons();
}

void TfrmUsualTrans::Warn(const QString& text, QWidget* place) {
    foundation::GetDialogs().ShowMessage(text);
    if (!isPreset_) place->setFocus();
}

bool TfrmUsualTrans::CheckInput() {
    if (cbbUserList->currentIndex() < 0) return Warn(QStringLiteral("请选择交易帐户"), cbbUserList), false;
    if (contract_->Code().isEmpty()) return Warn(QStringLiteral("请选择合约"), contract_), false;
    if (!IsPriceText(edtPrice->text().trimmed())) return Warn(QStringLiteral("请填写价格"), edtPrice), false;
    return true;
}

void TfrmUsualTrans::RefreshMaxima() {
    if (!CheckInput()) return;
    // A copy, as the account's password may change meanwhile.
    const auto account = std::make_shared<trading::TCommon>(
        *desk_.GetSession().Accounts()[size_t(cbbUserList->currentIndex())].Common);
    std::array<std::pair<EBuySell, EOpenClose>, 4> sides;
    std::ranges::transform(kinds_, sides.begin(),
                           [](const TKind& kind) { return std::pair(kind.BuySell, kind.OpenClose); });
    maxima_.Cancel();
    maxima_ = platform::RunInBackground(
        this,
        [account, sides, code = contract_->Code(),
         price = edtPrice->text().trimmed()](const platform::TCancelFlag& cancel) {
            std::array<QString, 4> answers;
            for (size_t i = 0; i < answers.size() && !cancel; ++i) {
                const TTradeAnswer answer =
                    account->QueryMaxAmount(code, price, sides[i].first, sides[i].second);
                if (answer.Fate != trading::EFate::Answered) break;  // the others would wait as long
                if (answer.Ok) answers[i] = answer.Text.section(u';', 0, 0).trimmed();
            }
            return answers;
        },
        [this](const std::array<QString, 4>& answers) { ShowMaxima(answers); });
}

void TfrmUsualTrans::ShowMaxima(const std::array<QString, 4>& answers) {
    for (size_t i = 0; i < answers.size(); ++i) {
        TKind& kind = kinds_[i];
        kind.Largest->setText(answers[i].isEmpty() ? QStringLiteral("--") : answers[i]);
        // Without a number nothing is known, and a position must not become impossible to close.
        bool isNumber = false;
        const int largest = answers[i].toInt(&isNumber);
        kind.HasNothing = kind.OpenClose == EOpenClose::Close && isNumber && largest == 0;
    }
    EnableButtons();
}

bool TfrmUsualTrans::eventFilter(QObject* watched, QEvent* event) {
    if (watched == cbbAmount && event->type() == QEvent::FocusIn) {
        // Not when the focus only comes back, as after a message.
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
            QTimer::singleShot(0, this, &TfrmUsualTrans::RefreshMaxima);
    }
    return TFormVSkin::eventFilter(watched, event);
}

void TfrmUsualTrans::PlaceFromWindow(const TKind& kind) {
    if (!CheckInput()) return;
    // The box holds 0 until the first quote: some counters would sell at any price.
    if (edtPrice->text().toDouble() == 0) return Warn(QStringLiteral("请填写价格"), edtPrice);
    bool isNumber = false;
    trading::TPlacedOrder order;
    order.Account = cbbUserList->currentText();
    order.Code = contract_->Code();
    order.BuySell = kind.BuySell;
    order.OpenClose = kind.OpenClose;
    order.Price = edtPrice->text().trimmed();
    order.Quantity = cbbAmount->currentText().trimmed().toInt(&isNumber);
    if (!isNumber || order.Quantity <= 0 || order.Quantity > LargestQuantity)
        return Warn(QStringLiteral("商品数量不正确"), cbbAmount);
    // What was confirmed goes out, whatever the window shows by then.
    const int account = cbbUserList->currentIndex();
    const QPointer<TfrmUsualTrans> window(this);
    if (!foundation::GetDialogs().AskYesNo(tradedesk::ConfirmOrderText(order), QStringLiteral("提示"),
                                           QStringLiteral("确定"), QStringLiteral("取消")) ||
        !window)
        return;
    edtPrice->setFocus();  // or the next Enter would order again
    isSending_ = true;
    EnableButtons();
    tradedesk::SendOrder(desk_, account, order, [window](const tradedesk::TSentOrder& sent) {
        // The user learns the answer also when the window is closed by then.
        if (window)
            window->OrderSent(sent);
        else
            foundation::GetDialogs().ShowMessage(sent.Text);
    });
}

void TfrmUsualTrans::OrderSent(const tradedesk::TSentOrder& sent) {
    const QPointer<TfrmUsualTrans> window(this);  // the program may end while the message is open
    foundation::GetDialogs().ShowMessage(sent.Text);
    if (!window) return;
    isSending_ = false;
    EnableButtons();
    if (!chkNotClose->isChecked()) close();
}

void TfrmUsualTrans::PresetClose(int account, const QString& code, EBuySell side, const QString& amount) {
    isPreset_ = true;
    cbbUserList->setCurrentIndex(account);
    contract_->Choose(code);
    contract_->Lock();
    cbbAmount->setEditText(amount);
    cbbUserList->setEnabled(false);
    chkNotClose->setEnabled(false);
    for (TKind& kind : kinds_)
        kind.IsOffered = kind.OpenClose == EOpenClose::Close && kind.BuySell == trading::Opposite(side);
    EnableButtons();
    edtPrice->setFocus();
}

}  // namespace tradewin
