#include "tradewin/UsualTrans.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QKeyEvent>
#include <QLabel>
#include <QLineEdit>
#include <QListWidget>
#include <QPointer>
#include <QPushButton>
#include <QRegularExpression>
#include <QShortcut>
#include <QTimer>

#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "tradedesk/SendOrder.h"
#include "tradedesk/SideColors.h"

namespace tradewin {

namespace theme = controls::theme;
namespace SideColors = tradedesk::SideColors;
using trading::TTradeAnswer;

namespace {

constexpr int Buy = 1, Sell = 2, Open = 1, Close = 2;
/// Side and open or close, in the order in which their largest quantities are asked for.
constexpr int Sides[][2] = {{Buy, Open}, {Buy, Close}, {Sell, Open}, {Sell, Close}};
const QString NoPrice = QStringLiteral("0.0/0");

bool IsPriceText(const QString& text) {
    static const QRegularExpression form(QStringLiteral("^[0-9]+(\\.[0-9]+)?$"));
    return form.match(text).hasMatch();
}

QString PriceText(const datacenter::TQuoteLevel& level, int decimals) {
    return foundation::ScaledIntToText(level.Price, decimals);
}

void SetPrices(QPushButton& button, const datacenter::TQuoteLevel& level, int decimals) {
    button.setText(level.Price == 0
                       ? NoPrice
                       : QStringLiteral("%1/%2").arg(PriceText(level, decimals)).arg(level.Volume));
}

}  // namespace

TfrmUsualTrans::TfrmUsualTrans(tradedesk::ITradeDesk& desk, QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      cbbUserList(new QComboBox),
      cbbMarket(new QComboBox),
      cbbCode(new QComboBox),
      btnShowLstCode(new QPushButton(QStringLiteral("商品合约"))),
      lstCode(new QListWidget(pnlClient)),
      btnBuyPrice(new QPushButton(NoPrice)),
      btnSellPrice(new QPushButton(NoPrice)),
      edtPrice(new QLineEdit(QStringLiteral("0"))),
      cbbAmount(new QComboBox),
      lblBuyK(new QLabel(QStringLiteral("0"))),
      lblSellK(new QLabel(QStringLiteral("0"))),
      lblBuyP(new QLabel(QStringLiteral("0"))),
      lblSellP(new QLabel(QStringLiteral("0"))),
      btnBuyK(MakeOrderButton(QStringLiteral("买入开仓"), SideColors::Buy, Buy, Open)),
      btnBuyP(MakeOrderButton(QStringLiteral("买入平仓"), SideColors::Buy, Buy, Close)),
      btnSellK(MakeOrderButton(QStringLiteral("卖出开仓"), SideColors::Sell, Sell, Open)),
      btnSellP(MakeOrderButton(QStringLiteral("卖出平仓"), SideColors::Sell, Sell, Close)),
      chkNotClose(new controls::TColorCheckBox(QStringLiteral("下单后不关闭本窗口"))) {
    setWindowTitle(QStringLiteral("普通交易"));
    setAttribute(Qt::WA_DeleteOnClose);
    btnMin->hide();
    btnNormal->hide();
    for (int amount = 1; amount <= 10; ++amount)
        cbbAmount->addItem(QString::number(amount));
    for (const int amount : {15, 20, 25, 30, 50, 100})
        cbbAmount->addItem(QString::number(amount));
    cbbAmount->setEditable(true);
    cbbAmount->setInsertPolicy(QComboBox::NoInsert);
    cbbAmount->setCurrentIndex(-1);
    cbbUserList->addItems(desk_.GetSession().AccountNames());
    for (const trading::TCodeGroup& group : desk_.GetSession().CodeGroups())
        cbbMarket->addItem(group.Name);
    cbbMarket->setCurrentIndex(-1);
    Arrange();
    FollowKeys();

    connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Updated, this, &TfrmUsualTrans::ShowQuote);
    connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::Changed, this,
            [this](const datacenter::TDailyHQ& change) {
                if (change.Code == quoteCode_) ShowQuote();
            });
    connect(cbbMarket, &QComboBox::currentIndexChanged, this, &TfrmUsualTrans::cbbMarketChange);
    connect(cbbCode, &QComboBox::currentIndexChanged, this, &TfrmUsualTrans::cbbCodeChange);
    connect(btnShowLstCode, &QPushButton::clicked, this, &TfrmUsualTrans::btnShowLstCodeClick);
    connect(lstCode, &QListWidget::itemActivated, this, [this] {
        cbbCode->setCurrentIndex(lstCode->currentRow());
        lstCode->hide();
    });
    for (QPushButton* button : {btnBuyPrice, btnSellPrice})
        connect(button, &QPushButton::clicked, this,
                [this, button] { edtPrice->setText(button->text().section(u'/', 0, 0)); });
    connect(&desk_.GetSession(), &trading::TTradeSession::AccountAdded, this,
            [this] { cbbUserList->addItem(desk_.GetSession().AccountNames().last()); });
}

QPushButton* TfrmUsualTrans::MakeOrderButton(const QString& caption, const QColor& color, int buySell,
                                             int openClose) {
    auto* button = new QPushButton(caption);
    QPalette palette = button->palette();
    for (const auto group : {QPalette::Active, QPalette::Inactive})
        palette.setColor(group, QPalette::ButtonText, color);
    button->setPalette(palette);
    connect(button, &QPushButton::clicked, this,
            [this, buySell, openClose] { PlaceFromWindow(buySell, openClose); });
    return button;
}

void TfrmUsualTrans::Arrange() {
    auto* head = new QGridLayout;
    head->setSpacing(theme::Spacing);
    head->addWidget(new QLabel(QStringLiteral("帐户：")), 0, 0);
    head->addWidget(cbbUserList, 0, 1, 1, 3);
    head->addWidget(new QLabel(QStringLiteral("商品：")), 1, 0);
    head->addWidget(cbbMarket, 1, 1);
    head->addWidget(cbbCode, 1, 2);
    head->addWidget(btnShowLstCode, 1, 3);
    head->setColumnStretch(1, 1);
    head->setColumnStretch(2, 1);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addLayout(head);
    column->addWidget(MakeOrderArea());
    column->addWidget(chkNotClose);
    lstCode->hide();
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
    addRow(0, QStringLiteral("买价："), btnBuyPrice, QStringLiteral("卖价："), btnSellPrice);
    addRow(1, QStringLiteral("价格："), edtPrice, QStringLiteral("数量："), cbbAmount);
    addRow(2, QStringLiteral("买开量："), lblBuyK, QStringLiteral("卖开量："), lblSellK);
    addRow(3, QStringLiteral("买平量："), lblBuyP, QStringLiteral("卖平量："), lblSellP);
    grid->addWidget(btnBuyK, 4, 0, 1, 2);
    grid->addWidget(btnSellK, 4, 2, 1, 2);
    grid->addWidget(btnBuyP, 5, 0, 1, 2);
    grid->addWidget(btnSellP, 5, 2, 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    for (QPushButton* button : {btnBuyK, btnSellK, btnBuyP, btnSellP})
        button->setMinimumHeight(34);
    return group;
}

void TfrmUsualTrans::FollowKeys() {
    // No button is pressed by Enter unless it has the focus, and none by a key that is held down.
    for (QPushButton* button : findChildren<QPushButton*>()) {
        button->setAutoDefault(false);
        auto* enter = new QShortcut(QKeySequence(Qt::Key_Return), button, button, &QPushButton::click,
                                    Qt::WidgetShortcut);
        enter->setAutoRepeat(false);
    }
    QWidget* const order[] = {cbbUserList, cbbMarket, cbbCode, edtPrice, cbbAmount,
                              btnBuyK,     btnSellK,  btnBuyP, btnSellP};
    for (size_t i = 1; i < std::size(order); ++i)
        setTabOrder(order[i - 1], order[i]);
    for (QComboBox* box : {cbbUserList, cbbMarket, cbbCode, cbbAmount})
        box->installEventFilter(this);
    connect(edtPrice, &QLineEdit::returnPressed, cbbAmount, [this] { cbbAmount->setFocus(); });
    connect(cbbAmount->lineEdit(), &QLineEdit::returnPressed, this, [this] {
        for (QPushButton* button : {btnBuyK, btnSellK, btnBuyP, btnSellP})
            if (button->isEnabled()) return button->setFocus();
    });
}

void TfrmUsualTrans::cbbMarketChange() {
    const int group = cbbMarket->currentIndex();
    lstCode->hide();
    cbbCode->clear();
    if (group < 0) return;
    cbbCode->addItems(
        trading::GetGroupCodes(desk_.GetSession().CodeGroups()[group], desk_.GetSession().TradeCodes()));
}

void TfrmUsualTrans::cbbCodeChange() {
    if (cbbCode->currentText().isEmpty()) return;
    quoteCode_ = desk_.QuoteCodeOfTradeCode(cbbCode->currentText());
    edtPrice->setText(QStringLiteral("0"));  // the price of another contract must not stay
    cbbAmount->setCurrentIndex(-1);
    maxima_.Cancel();
    for (QLabel* label : {lblBuyK, lblSellK, lblBuyP, lblSellP})
        label->setText(QStringLiteral("0"));
    for (QPushButton* button : {btnBuyP, btnSellP})
        button->setEnabled(true);
    if (quoteCode_.IsEmpty()) {
        btnBuyPrice->setText(NoPrice);
        btnSellPrice->setText(NoPrice);
        return;
    }
    decimals_ = desk_.GetServices().Codes.GetPriceDecimals(quoteCode_);
    followsAsk_ = true;
    desk_.Watch(this, {quoteCode_});
    ShowQuote();
}

void TfrmUsualTrans::btnShowLstCodeClick() {
    if (cbbMarket->currentIndex() < 0) return;
    lstCode->clear();
    for (int i = 0; i < cbbCode->count(); ++i)
        lstCode->addItem(cbbCode->itemText(i));
    const QRect button = btnShowLstCode->geometry();
    lstCode->setGeometry(button.right() - 159, button.bottom() + 2, 160, 180);
    lstCode->setVisible(!lstCode->isVisible());
    lstCode->raise();
    lstCode->setFocus();
}

void TfrmUsualTrans::ShowQuote() {
    const datacenter::TQuoteRecord* const quote = desk_.GetServices().Prices.GetQuoteRecord(quoteCode_);
    if (!quote) return;
    SetPrices(*btnBuyPrice, quote->Bid[0], decimals_);
    SetPrices(*btnSellPrice, quote->Ask[0], decimals_);
    followsAsk_ = followsAsk_ && edtPrice->text() == u'0';  // not over what the user has typed
    if (!followsAsk_ || quote->Ask[0].Price == 0) return;
    edtPrice->setText(PriceText(quote->Ask[0], decimals_));
    followsAsk_ = false;
}

void TfrmUsualTrans::Warn(const QString& text, QWidget* place) {
    foundation::GetDialogs().ShowMessage(text);
    if (!isPreset_) place->setFocus();
}

bool TfrmUsualTrans::CheckInput() {
    if (cbbUserList->currentIndex() < 0) return Warn(QStringLiteral("请选择交易帐户"), cbbUserList), false;
    if (cbbCode->currentText().isEmpty()) return Warn(QStringLiteral("请选择合约"), cbbCode), false;
    if (!IsPriceText(edtPrice->text().trimmed())) return Warn(QStringLiteral("请填写价格"), edtPrice), false;
    return true;
}

void TfrmUsualTrans::RefreshMaxima() {
    if (!CheckInput()) return;
    // A copy, as the account's password may change meanwhile.
    const auto account = std::make_shared<trading::TCommon>(
        *desk_.GetSession().Accounts()[cbbUserList->currentIndex()].Common);
    const QString code = cbbCode->currentText(), price = edtPrice->text().trimmed();
    maxima_.Cancel();
    maxima_ = platform::RunInBackground(
        this,
        [account, code, price](const platform::TCancelFlag& cancel) {
            std::array<QString, 4> answers;
            answers.fill(QStringLiteral("--"));
            for (size_t i = 0; i < answers.size() && !cancel; ++i) {
                const TTradeAnswer answer = account->QueryMaxAmount(code, price, Sides[i][0], Sides[i][1]);
                if (answer.Fate != trading::EFate::Answered) break;  // the others would wait as long
                if (!answer.Ok) continue;
                answers[i] = Sides[i][1] == Close ? answer.Text.section(u';', 0, 0) : answer.Text;
            }
            return answers;
        },
        [this](const std::array<QString, 4>& answers) { ShowMaxima(answers); });
}

void TfrmUsualTrans::ShowMaxima(const std::array<QString, 4>& answers) {
    QLabel* const labels[] = {lblBuyK, lblBuyP, lblSellK, lblSellP};
    for (size_t i = 0; i < answers.size(); ++i)
        labels[i]->setText(answers[i]);
    if (!isPreset_ || btnBuyP->isEnabled()) btnBuyP->setEnabled(answers[1].toInt() != 0);
    if (!isPreset_ || btnSellP->isEnabled()) btnSellP->setEnabled(answers[3].toInt() != 0);
}

bool TfrmUsualTrans::eventFilter(QObject* watched, QEvent* event) {
    if (watched == cbbAmount && event->type() == QEvent::FocusIn) {
        // Not when the focus only comes back, as after a message.
        const Qt::FocusReason reason = static_cast<QFocusEvent*>(event)->reason();
        if (reason != Qt::ActiveWindowFocusReason && reason != Qt::PopupFocusReason)
            QTimer::singleShot(0, this, &TfrmUsualTrans::RefreshMaxima);
    }
    // Turning the wheel over a closed list must not change account or contract unseen.
    const auto* box = qobject_cast<QComboBox*>(watched);
    if (box && event->type() == QEvent::Wheel && !box->hasFocus()) return true;
    return TFormVSkin::eventFilter(watched, event);
}

void TfrmUsualTrans::PlaceFromWindow(int buySell, int openClose) {
    if (!CheckInput()) return;
    bool isNumber = false;
    trading::TPlacedOrder order;
    order.Code = cbbCode->currentText();
    order.BuySell = buySell;
    order.OpenClose = openClose;
    order.Price = edtPrice->text().trimmed();
    order.Quantity = cbbAmount->currentText().trimmed().toInt(&isNumber);
    if (!isNumber || order.Quantity <= 0) return Warn(QStringLiteral("商品数量不正确"), cbbAmount);
    // What was confirmed goes out, whatever the window shows by then.
    const int account = cbbUserList->currentIndex();
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    if (!dialogs.AskYesNo(tradedesk::ConfirmOrderText(order), QStringLiteral("提示"), QStringLiteral("确定"),
                          QStringLiteral("取消")))
        return;
    const QString result = tradedesk::SendOrder(desk_, account, order);
    const QPointer<TfrmUsualTrans> window(this);  // the program may end while the message is open
    dialogs.ShowMessage(result);
    if (window && !chkNotClose->isChecked()) close();
}

void TfrmUsualTrans::PresetClose(int account, const QString& code, int side, const QString& amount) {
    isPreset_ = true;
    cbbUserList->setCurrentIndex(account);
    cbbMarket->setCurrentIndex(trading::FindProductGroup(desk_.GetSession().CodeGroups(), code));
    cbbCode->setCurrentIndex(cbbCode->findText(code));
    cbbAmount->setEditText(amount);
    for (QWidget* fixed : std::initializer_list<QWidget*>{btnShowLstCode, cbbUserList, cbbMarket, cbbCode,
                                                          chkNotClose, btnBuyK, btnSellK})
        fixed->setEnabled(false);
    (side == Buy ? btnBuyP : btnSellP)->setEnabled(false);
    edtPrice->setFocus();
}

}  // namespace tradewin
