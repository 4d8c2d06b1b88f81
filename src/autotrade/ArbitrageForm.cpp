#include "autotrade/ArbitrageForm.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QPushButton>
#include <QShowEvent>

#include <algorithm>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "dialogs/ReachedFields.h"
#include "dialogs/Warn.h"
#include "tradedesk/AccountBox.h"
#include "tradedesk/AmountBox.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/NumberBox.h"
#include "tradedesk/OrderQuestions.h"
#include "tradedesk/SendOrder.h"
#include "trading/auto/DataReceive.h"
#include "trading/OrderTexts.h"

namespace autotrade {

namespace theme = controls::theme;
using dialogs::Warn;
using trading::ESpreadKind;

namespace {

constexpr int RefreshTime = 500, SpreadDecimals = 6;
constexpr double LargestSpread = 99999999;
constexpr int UsualAmount = 9;  // the index of "10"

const QString Letters = QStringLiteral("ABC");

QPushButton* MakeKindButton(const QString& caption, const QString& hint) {
    auto* button = new QPushButton(caption);
    button->setCheckable(true);
    button->setAutoDefault(false);
    button->setToolTip(hint);
    return button;
}

QString Text(double value) {
    return trading::ShortPriceText(trading::ToUnits(value));
}

}  // namespace

TfrmArbitrage::TfrmArbitrage(tradedesk::ITradeDesk& desk, trading::TDataReceive& autoTrading, QWidget* parent)
    : TFormVSkin(parent), desk_(desk), autoTrading_(autoTrading) {
    dialogs::KeepFreeOfNotes(*this);
    setWindowTitle(QStringLiteral("套利宝"));
    ClosesByEscape = true;
    btnMin->hide();
    btnNormal->hide();
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(MakeKindRow());
    column->addWidget(MakeLegs());
    column->addWidget(MakeThresholds());
    btnStart = new QPushButton(QStringLiteral("   添 加"));
    controls::PreventDoublePress(*btnStart);
    column->addWidget(btnStart, 0, Qt::AlignRight);
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    connect(btnStart, &QPushButton::clicked, this, &TfrmArbitrage::btnStartClick);
    connect(&tmrRefQuotedSpread, &QTimer::timeout, this, &TfrmArbitrage::ShowSpread);
    connect(&desk_.Quotes(), &tradedesk::TDeskQuotes::TablesReloaded, this, [this] {
        if (isVisible()) WatchLegs();
    });
    ShowKind();
}

QWidget* TfrmArbitrage::MakeKindRow() {
    btnOx = MakeKindButton(QStringLiteral("牛市"), QStringLiteral("牛市套利"));
    btnBear = MakeKindButton(QStringLiteral("熊市"), QStringLiteral("熊市套利"));
    btnButterfly = MakeKindButton(QStringLiteral("蝶式"), QStringLiteral("蝶式套利"));
    btnOx->setChecked(true);
    lblShowBearOx = new QLabel;
    lblShowBuf = new QLabel(QStringLiteral("+ 蝶式"));
    auto* bar = new QWidget;
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(theme::Spacing);
    for (QWidget* button : {btnOx, btnBear, btnButterfly})
        row->addWidget(button);
    row->addSpacing(theme::Margin);
    row->addWidget(new QLabel(QStringLiteral("套利方式：")));
    row->addWidget(lblShowBearOx);
    row->addWidget(lblShowBuf);
    row->addStretch();
    // Exactly one of these two buttons is always pressed.
    connect(btnOx, &QPushButton::clicked, this, [this](bool down) {
        btnBear->setChecked(!down);
        ShowKind();
    });
    connect(btnBear, &QPushButton::clicked, this, [this](bool down) {
        btnOx->setChecked(!down);
        ShowKind();
    });
    connect(btnButterfly, &QPushButton::clicked, this, &TfrmArbitrage::ShowKind);
    return bar;
}

QWidget* TfrmArbitrage::MakeLegs() {
    auto* group = new QGroupBox(QStringLiteral("参数设置"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    for (int i = 0; i < 3; ++i) {
        TLeg& leg = legs_[size_t(i)];
        leg = {new tradedesk::TAccountBox(desk_.GetSession()), new tradedesk::TContractPicker,
               tradedesk::MakeAmountBox()};
        leg.Contract->SetGroups(desk_.GetSession());
        leg.Amount->setCurrentIndex(UsualAmount);
        // Else the first digit of a large number would be out of sight.
        leg.Amount->setMinimumContentsLength(6);
        int column = 0;
        for (const auto& [caption, field] :
             {std::pair<QString, QWidget*>(QStringLiteral("帐户%1："), leg.Account),
              std::pair<QString, QWidget*>(QStringLiteral("商品%1："), leg.Contract),
              std::pair<QString, QWidget*>(QStringLiteral("数量："), leg.Amount)}) {
            grid->addWidget(new QLabel(caption.contains(u'%') ? caption.arg(Letters[i]) : caption), i,
                            column++);
            grid->addWidget(field, i, column++);
        }
        connect(leg.Contract, &tradedesk::TContractPicker::Changed, this, [this] {
            // Clears the spreads of the previous contracts.
            for (const TThresholds* fields : {&long_, &short_})
                for (tradedesk::TNumberBox* box : {fields->Open, fields->Close})
                    box->clear();
            WatchLegs();
        });
    }
    return group;
}

TfrmArbitrage::TThresholds TfrmArbitrage::MakeThresholdFields(QGridLayout* grid, int row,
                                                              const QString& name) {
    const TThresholds fields{new tradedesk::TNumberBox(SpreadDecimals),
                             new tradedesk::TNumberBox(SpreadDecimals)};
    int column = 0;
    for (const auto& [caption, box] : {std::pair(QStringLiteral("开仓："), fields.Open),
                                       std::pair(QStringLiteral("平仓："), fields.Close)}) {
        box->setRange(-LargestSpread, LargestSpread);
        box->clear();  // not 0, as a spread may open at 0, or below
        grid->addWidget(new QLabel(name + caption), row, column++);
        grid->addWidget(box, row, column++);
    }
    return fields;
}

QWidget* TfrmArbitrage::MakeThresholds() {
    auto* group = new QGroupBox(QStringLiteral("价差设置"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    edtShowQuotedSpread = new QLabel(QStringLiteral("N/A"));
    edtShowQuotedSpread->setToolTip(QStringLiteral("和开仓、平仓价差比较的就是这个数"));
    grid->addWidget(new QLabel(QStringLiteral("最新价差：")), 0, 0);
    grid->addWidget(edtShowQuotedSpread, 0, 1, 1, 3);
    long_ = MakeThresholdFields(grid, 1, QStringLiteral("多头"));
    short_ = MakeThresholdFields(grid, 2, QStringLiteral("空头"));
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    return group;
}

bool TfrmArbitrage::IsButterfly() const {
    return btnButterfly->isChecked();
}

ESpreadKind TfrmArbitrage::Kind() const {
    return btnOx->isChecked() ? ESpreadKind::Bull : ESpreadKind::Bear;
}

void TfrmArbitrage::ShowKind() {
    const bool isBull = Kind() == ESpreadKind::Bull;
    lblShowBearOx->setText(trading::ArbitrageKindText(int(Kind())));
    lblShowBuf->setVisible(IsButterfly());
    for (QWidget* field : {static_cast<QWidget*>(legs_[2].Account), static_cast<QWidget*>(legs_[2].Contract),
                           static_cast<QWidget*>(legs_[2].Amount)})
        field->setEnabled(IsButterfly());
    for (const auto& [fields, on] : {std::pair(&long_, isBull), std::pair(&short_, !isBull)})
        for (tradedesk::TNumberBox* box : {fields->Open, fields->Close}) {
            box->setEnabled(on);
            if (!on) box->clear();
        }
    WatchLegs();
}

void TfrmArbitrage::WatchLegs() {
    QList<datacenter::TQuoteCode> codes;
    for (size_t i = 0; i < LegCount(); ++i)
        if (const auto code = desk_.QuoteCodeOfTradeCode(legs_[i].Contract->Code()); !code.IsEmpty())
            codes += code;
    desk_.Watch(this, codes);
    ShowSpread();
}

std::optional<double> TfrmArbitrage::SpreadValue() const {
    QList<datacenter::TQuoteCode> codes;
    for (size_t i = 0; i < LegCount(); ++i)
        codes += desk_.QuoteCodeOfTradeCode(legs_[i].Contract->Code());
    return autoTrading_.GetSpreadValue(Kind(), codes);
}

void TfrmArbitrage::ShowSpread() {
    const std::optional<double> value = SpreadValue();
    const int decimals = value ? std::max(2, int(Text(*value).section(u'.', 1).size())) : 0;
    edtShowQuotedSpread->setText(value ? QString::number(*value, 'f', decimals) : QStringLiteral("N/A"));
}

void TfrmArbitrage::showEvent(QShowEvent* event) {
    TFormVSkin::showEvent(event);
    tmrRefQuotedSpread.start(RefreshTime);
    WatchLegs();
    // Hiding the window has moved the focus. If the contracts of the last spread are still there, the input
    // goes on with the amount.
    if (!event->spontaneous() && !legs_[0].Contract->Code().isEmpty())
        dialogs::FocusAndSelect(*legs_[0].Amount);
}

void TfrmArbitrage::hideEvent(QHideEvent* event) {
    TFormVSkin::hideEvent(event);
    tmrRefQuotedSpread.stop();
    desk_.Watch(this, {});
}

bool TfrmArbitrage::CheckInput() {
    for (size_t i = 0; i < LegCount(); ++i) {
        const TLeg& leg = legs_[i];
        const QChar letter = Letters[qsizetype(i)];
        if (leg.Account->currentIndex() < 0)
            return Warn(QStringLiteral("请选择帐户%1！").arg(letter), leg.Account), false;
        if (leg.Contract->Group().isEmpty())
            return Warn(QStringLiteral("请选择交易所%1！").arg(letter), leg.Contract), false;
        if (leg.Contract->Code().isEmpty())
            return Warn(QStringLiteral("请选择商品%1！").arg(letter), leg.Contract), false;
        if (leg.Amount->currentText().trimmed().toInt() <= 0)
            return Warn(QStringLiteral("商品%1数量设置不正确！").arg(letter), leg.Amount), false;
        if (i > 0 && leg.Contract->Code() == legs_[i - 1].Contract->Code())
            return Warn(QStringLiteral("商品%1和商品%2不能是同一个合约！").arg(Letters[i - 1], letter),
                        leg.Contract),
                   false;
    }
    const bool isBull = Kind() == ESpreadKind::Bull;
    const TThresholds& fields = isBull ? long_ : short_;
    const QString kind = isBull ? QStringLiteral("多头") : QStringLiteral("空头");
    if (fields.Open->text().trimmed().isEmpty())
        return Warn(kind + QStringLiteral("开仓价差不正确！"), fields.Open), false;
    if (fields.Close->text().trimmed().isEmpty())
        return Warn(kind + QStringLiteral("平仓价差不正确！"), fields.Close), false;
    return tradedesk::CheckNumbers(*this);
}

trading::TAutoEntry TfrmArbitrage::MakeEntry() const {
    trading::TAutoEntry entry;
    entry.Kind = trading::EAutoKind::Spread;
    for (size_t i = 0; i < LegCount(); ++i) {
        trading::TAutoOrderRecord leg;
        leg.Account = legs_[i].Account->currentText();
        leg.Market = legs_[i].Contract->Group();
        leg.TradeCode = legs_[i].Contract->Code();
        leg.QuoteCode = desk_.QuoteCodeOfTradeCode(leg.TradeCode);
        leg.Amount = legs_[i].Amount->currentText().trimmed().toInt();
        leg.BuySell = i == 1 ? trading::EBuySell::Sell : trading::EBuySell::Buy;
        entry.Legs.push_back(leg);
    }
    entry.Spread = {Kind(), long_.Open->value(), long_.Close->value(), short_.Open->value(),
                    short_.Close->value()};
    return entry;
}

QString TfrmArbitrage::GetAtOnceText(const trading::TAutoEntry& entry) const {
    QList<datacenter::TQuoteCode> codes;
    for (const trading::TAutoOrderRecord& leg : entry.Legs)
        codes += leg.QuoteCode;
    const std::optional<double> value = autoTrading_.GetSpreadValue(entry.Spread.Kind, codes);
    if (!value || !trading::IsSpreadReached(entry.Spread.Kind, trading::ToUnits(*value), entry.Spread.Open()))
        return {};
    const bool isTrading = std::ranges::all_of(
        codes, [this](const datacenter::TQuoteCode& code) { return autoTrading_.GetPrices(code).IsTrading; });
    return QStringLiteral("现在的价差是 %1，已经满足开仓条件，%2会马上下单！")
        .arg(Text(*value), isTrading ? QStringLiteral("确定后") : QStringLiteral("开市后"));
}

QString TfrmArbitrage::QuestionText(const trading::TAutoEntry& entry) const {
    const bool isBull = Kind() == ESpreadKind::Bull;
    const double open = entry.Spread.Open(), close = entry.Spread.Close();
    const QString compare = isBull ? QStringLiteral("达到或超过") : QStringLiteral("达到或低于");
    QStringList lines{trading::ArbitrageKindText(int(Kind())) +
                      (IsButterfly() ? QStringLiteral(" + 蝶式") : QString())};
    for (size_t i = 0; i < entry.Legs.size(); ++i) {
        const trading::TAutoOrderRecord& leg = entry.Legs[i];
        lines += QStringLiteral("%1: 帐户%2 %3 %4%5手")
                     .arg(Letters[qsizetype(i)])
                     .arg(leg.Account, trading::BuySellText(leg.BuySell), leg.TradeCode + u' ')
                     .arg(leg.Amount);
    }
    lines += QStringLiteral("价差%1 %2 时开仓，%1 %3 时平仓").arg(compare, Text(open), Text(close));
    if (const QString now = GetAtOnceText(entry); !now.isEmpty()) lines += QStringLiteral("\r\n") + now;
    lines += QStringLiteral("\r\n添加后由本机监控并自动下单，除退出程序外不能撤回。\r\n确定添加吗?");
    return lines.join(QStringLiteral("\r\n"));
}

QWidget* TfrmArbitrage::FieldOf(const trading::TAutoRefusal& refusal) const {
    const TThresholds& fields = Kind() == ESpreadKind::Bull ? long_ : short_;
    const TLeg& leg = legs_[size_t(refusal.Leg)];
    switch (refusal.Field) {
        case trading::EAutoField::CloseSpread:
            return fields.Close;
        case trading::EAutoField::Account:
            return leg.Account;
        case trading::EAutoField::Contract:
            return leg.Contract;
        default:
            return leg.Amount;
    }
}

void TfrmArbitrage::btnStartClick() {
    if (!CheckInput()) return;
    const trading::TAutoEntry entry = MakeEntry();
    if (const auto refusal = autoTrading_.GetRefusal(entry)) return Warn(refusal->Text, FieldOf(*refusal));
    QStringList accounts;
    for (const trading::TAutoOrderRecord& leg : entry.Legs)
        accounts += leg.Account;
    const auto getChange =
        tradedesk::MakeOrderCheck(desk_, accounts, [this, &entry] { return GetAtOnceText(entry); });
    if (!dialogs::AskAndRecheck(QuestionText(entry), getChange, foundation::EAnswers::YesNo,
                                *legs_[0].Amount))
        return;
    if (const auto refusal = autoTrading_.Arm(entry)) return Warn(refusal->Text, FieldOf(*refusal));
    tradedesk::TellResult(true, QStringLiteral("套利合约添加成功！"));
    hide();
}

}  // namespace autotrade
