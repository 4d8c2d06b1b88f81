#include "autotrade/BankerForm.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QHideEvent>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QTreeWidget>

#include "controls/InputText.h"
#include "controls/NumberLine.h"
#include "controls/PreventDoublePress.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "dialogs/ReachedFields.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/NumberBox.h"
#include "tradedesk/PriceButtons.h"
#include "tradedesk/SendOrder.h"
#include "trading/auto/DataReceive.h"

namespace autotrade {

namespace theme = controls::theme;
using controls::TColorCheckBox;
using dialogs::Warn;
using trading::ERuleKind;

namespace {

constexpr int AccountsHeight = 110, WholeShare = 100;
const QString DayForm = QStringLiteral("yyyy-MM-dd");

/// What the question about a rule depends on.
struct TRuleFacts {
    bool IsThere = true;  // false if a rule that isn't new was changed or deleted
    QDate Day;            // the trading day until whose end the rule holds
    QStringList Shares;   // percentages of the volume on offer, for each account
    bool IsReached = false;
    qint64 AtOnce = 0;  // lots that it would order as soon as it is armed
};

TRuleFacts GetFacts(trading::TDataReceive& autoTrading, const QStringList& accounts,
                    const datacenter::TQuoteCode& quoteCode, const trading::TPriceRule& rule) {
    const trading::TPriceRules& rules = autoTrading.Rules();
    const trading::TLivePrices prices = autoTrading.GetPrices(quoteCode).Last;
    const bool isBuy = rule.Kind == ERuleKind::BuyBelow;
    const qint64 best = isBuy ? prices.Ask : prices.Bid, limit = trading::ToUnits(rule.Price.toDouble()),
                 volume = isBuy ? prices.AskVolume : prices.BidVolume;
    TRuleFacts facts;
    facts.Day = rules.GetDay(quoteCode);
    facts.IsThere =
        rule.Id.isEmpty() || std::ranges::any_of(rules.Rules(), [&rule](const trading::TPriceRule& other) {
            return other.Key() == rule.Key() && other.State == rule.State && other.Code == rule.Code &&
                   other.Kind == rule.Kind && other.Price == rule.Price;
        });
    facts.IsReached = best > 0 && volume > 0 && (isBuy ? best < limit : best > limit);
    for (const QString& account : accounts) {
        const int share = rules.GetShare(account);
        facts.Shares += QStringLiteral("%1（盘口的%2%）").arg(account).arg(share);
        if (facts.IsReached) facts.AtOnce += volume * share / WholeShare;
    }
    facts.AtOnce = std::min(facts.AtOnce, volume);
    return facts;
}

}  // namespace

bool AskToArm(trading::TDataReceive& autoTrading, const QStringList& accounts,
              const datacenter::TQuoteCode& quoteCode, const trading::TPriceRule& rule,
              const QObject* asker) {
    const trading::TPriceRules& rules = autoTrading.Rules();
    const bool isBuy = rule.Kind == ERuleKind::BuyBelow;
    const trading::TMarketPrices prices = autoTrading.GetPrices(quoteCode);
    const qint64 best = isBuy ? prices.Last.Ask : prices.Last.Bid;
    const quint32 volume = isBuy ? prices.Last.AskVolume : prices.Last.BidVolume;
    const QString side = isBuy ? QStringLiteral("卖价") : QStringLiteral("买价");
    const TRuleFacts asked = GetFacts(autoTrading, accounts, quoteCode, rule);
    QStringList opposed;
    QStringList lines{
        QStringLiteral("将要生效的控价规则: "),
        QStringLiteral("代码: ") + rule.Code,
        isBuy ? QStringLiteral("做多: 有人低于 %1 卖出时，自动买入开仓").arg(rule.Price)
              : QStringLiteral("做空: 有人高于 %1 买入时，自动卖出开仓").arg(rule.Price),
        QStringLiteral("帐户: ") + asked.Shares.join(u'、') +
            (asked.Shares.size() > 1 ? QStringLiteral("，合计不超过盘口") : QString()),
        best > 0 ? QStringLiteral("现在的%1: %2，%3手").arg(side, trading::ShortPriceText(best)).arg(volume)
                 : QStringLiteral("现在没有%1").arg(side),
    };
    for (const trading::TPriceRule& other : rules.FindOpposed(rule.Code, rule.Kind, rule.Price.toDouble()))
        opposed += QStringLiteral("%1（帐户%2，触发价%3）").arg(other.Id, other.Account, other.Price);
    if (!opposed.isEmpty())
        lines += QStringLiteral("\r\n注意：它会和这些规则对着交易，来回开仓: ") + opposed.join(u'、');
    if (asked.IsReached && asked.AtOnce == 0)
        lines += QStringLiteral("\r\n现在的%1已经满足条件，但按比例不到1手，所以不会下单。").arg(side);
    else if (asked.IsReached)
        lines +=
            QStringLiteral("\r\n现在的%1已经满足条件，%2会马上下单！")
                .arg(side, prices.IsTrading ? QStringLiteral("确定后") : QStringLiteral("开市时如果不变，"));
    lines +=
        QStringLiteral("\r\n只要有满足条件的%1就继续下单，总手数没有上限，重新登录以后也一样。").arg(side);
    lines += QStringLiteral("由本机监控并自动下单，到 %1 的交易（包括夜盘）结束为止。\r\n确定吗?")
                 .arg(asked.Day.toString(DayForm));
    const auto getChange = [&] {
        const TRuleFacts now = GetFacts(autoTrading, accounts, quoteCode, rule);
        const QString change =
            !now.IsThere ? QStringLiteral("这条规则已经改变或者删除。")
            : now.Day != asked.Day ? QStringLiteral("规则现在会到 %1 的交易结束为止有效，不再是 %2。")
                                         .arg(now.Day.toString(DayForm), asked.Day.toString(DayForm))
            : now.Shares != asked.Shares ? QStringLiteral("帐户的手数比例已经改变。")
            : now.AtOnce > 0 && asked.AtOnce == 0
                ? QStringLiteral("%1已经改变，现在会马上下单%2手。").arg(side).arg(now.AtOnce)
                : QString();
        return change.isEmpty() ? change : QStringLiteral("规则没有生效，请重新操作。\r\n\r\n") + change;
    };
    return foundation::AskAndRecheck(lines.join(QStringLiteral("\r\n")), getChange,
                                     foundation::EAnswers::YesNo, asker);
}

TfrmClientBanker::TfrmClientBanker(tradedesk::ITradeDesk& desk, trading::TDataReceive& autoTrading,
                                   QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      autoTrading_(autoTrading),
      rules_(autoTrading.Rules()),
      contract_(new tradedesk::TContractPicker),
      prices_(new tradedesk::TPriceButtons(desk, this)),
      btnSave(new QPushButton(QStringLiteral("添加设置"))) {
    dialogs::KeepFreeOfNotes(*this);
    setWindowTitle(QStringLiteral("庄家控价"));
    setAttribute(Qt::WA_DeleteOnClose);
    ClosesByEscape = true;
    btnMin->hide();
    btnNormal->hide();
    contract_->SetGroups(desk_.GetSession());
    controls::PreventDoublePress(*btnSave);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    auto* head = new QHBoxLayout;
    head->addWidget(new QLabel(QStringLiteral("商品：")));
    head->addWidget(contract_, 1);
    column->addLayout(head);
    column->addWidget(MakeQuotes());
    column->addWidget(MakeAccounts());
    column->addWidget(MakeShareBar());
    column->addWidget(btnSave, 0, Qt::AlignRight);
    prices_->MoveBehind(btnSave);
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    connect(contract_, &tradedesk::TContractPicker::Changed, this, [this] {
        edtPrice->setText(QStringLiteral("0"));
        prices_->SetContract(contract_->Code());
    });
    connect(prices_, &tradedesk::TPriceButtons::PriceChosen, edtPrice,
            [this](const QString& price) { controls::SetChosenPrice(*edtPrice, price); });
    connect(prices_, &tradedesk::TPriceButtons::FirstAsk, edtPrice,
            [this](const QString& price, const QString& former) {
                controls::SetPriceIfZero(*edtPrice, price, former);
            });
    connect(btnSave, &QPushButton::clicked, this, &TfrmClientBanker::btnSaveClick);
    connect(&desk_.GetSession(), &trading::TTradeSession::AccountAdded, this,
            &TfrmClientBanker::FillAccounts);
    FillAccounts();
}

QWidget* TfrmClientBanker::MakeQuotes() {
    auto* group = new QGroupBox(QStringLiteral("即时行情"));
    auto* grid = new QGridLayout(group);
    grid->setSpacing(theme::Spacing);
    edtPrice = new controls::TNumberLine(QStringLiteral("0"));
    chkZD = new TColorCheckBox(QStringLiteral("我要做多，限制卖价高于"));
    chkZK = new TColorCheckBox(QStringLiteral("我要做空，限制买价低于"));
    chkZD->setToolTip(QStringLiteral("有人低于触发价格卖出时，自动买入开仓"));
    chkZK->setToolTip(QStringLiteral("有人高于触发价格买入时，自动卖出开仓"));
    grid->addWidget(new QLabel(QStringLiteral("买价：")), 0, 0);
    grid->addWidget(prices_->btnBuyPrice, 0, 1);
    grid->addWidget(new QLabel(QStringLiteral("卖价：")), 0, 2);
    grid->addWidget(prices_->btnSellPrice, 0, 3);
    grid->addWidget(new QLabel(QStringLiteral("触发价格：")), 1, 0);
    grid->addWidget(edtPrice, 1, 1);
    grid->addWidget(chkZD, 2, 0, 1, 2);
    grid->addWidget(chkZK, 2, 2, 1, 2);
    grid->setColumnStretch(1, 1);
    grid->setColumnStretch(3, 1);
    // A rule works in one direction only.
    connect(chkZD, &QCheckBox::toggled, chkZK, [this](bool on) {
        if (on) chkZK->setChecked(false);
    });
    connect(chkZK, &QCheckBox::toggled, chkZD, [this](bool on) {
        if (on) chkZD->setChecked(false);
    });
    return group;
}

QWidget* TfrmClientBanker::MakeAccounts() {
    auto* area = new QWidget;
    auto* column = new QVBoxLayout(area);
    column->setContentsMargins(0, 0, 0, 0);
    lvUserList = new QTreeWidget;
    lvUserList->setRootIsDecorated(false);
    lvUserList->setHeaderLabels({QStringLiteral("帐户"), QStringLiteral("手数")});
    lvUserList->headerItem()->setToolTip(1, QStringLiteral("下单数量占盘口挂单量的百分比"));
    lvUserList->setFixedHeight(AccountsHeight);
    lvUserList->setToolTip(QStringLiteral("双击帐户可以修改手数比例"));
    chkSelectALL = new TColorCheckBox(QStringLiteral("选择列表所有帐户"));
    column->addWidget(lvUserList);
    column->addWidget(chkSelectALL);
    connect(chkSelectALL, &QCheckBox::toggled, this, [this](bool on) {
        for (int i = 0; i < lvUserList->topLevelItemCount(); ++i)
            lvUserList->topLevelItem(i)->setCheckState(0, on ? Qt::Checked : Qt::Unchecked);
    });
    connect(lvUserList, &QTreeWidget::itemDoubleClicked, this,
            [this](QTreeWidgetItem* row) { PickAccount(*row); });
    return area;
}

QWidget* TfrmClientBanker::MakeShareBar() {
    auto* bar = new QWidget;
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(theme::Spacing);
    edtMdifyUser = new QLineEdit;
    edtMdifyUser->setReadOnly(true);
    edtMdifyUser->setFocusPolicy(Qt::NoFocus);
    edtper_Hand = new tradedesk::TNumberBox(0);
    edtper_Hand->setRange(1, WholeShare);
    edtper_Hand->setValue(WholeShare);
    edtper_Hand->setEnabled(false);  // until an account is chosen
    btnSaveHandCfg = new QPushButton(QStringLiteral("修改"));
    controls::PressByEnter(*btnSaveHandCfg);
    btnSaveHandCfg->setEnabled(false);
    row->addWidget(new QLabel(QStringLiteral("帐户：")));
    row->addWidget(edtMdifyUser, 1);
    row->addWidget(new QLabel(QStringLiteral("手数：")));
    row->addWidget(edtper_Hand);
    row->addWidget(new QLabel(QStringLiteral("%")));
    row->addWidget(btnSaveHandCfg);
    connect(btnSaveHandCfg, &QPushButton::clicked, this, &TfrmClientBanker::btnSaveHandCfgClick);
    return bar;
}

void TfrmClientBanker::FillAccounts() {
    const QStringList accounts = desk_.GetSession().AccountNames();
    for (int i = lvUserList->topLevelItemCount(); i < accounts.size(); ++i) {
        auto* row =
            new QTreeWidgetItem({accounts[i], QStringLiteral("%1%").arg(rules_.GetShare(accounts[i]))});
        row->setCheckState(0, Qt::Unchecked);
        lvUserList->addTopLevelItem(row);
    }
}

void TfrmClientBanker::PickAccount(const QTreeWidgetItem& row) {
    edtMdifyUser->setText(row.text(0));
    edtper_Hand->setValue(rules_.GetShare(row.text(0)));
    edtper_Hand->setEnabled(true);
    btnSaveHandCfg->setEnabled(true);
}

void TfrmClientBanker::btnSaveHandCfgClick() {
    if (!tradedesk::CheckNumbers(*this)) return;
    const QString account = edtMdifyUser->text();
    if (!rules_.SetShare(account, int(edtper_Hand->value())))
        return Warn(QStringLiteral("没有修改：设置不能写入文件。请检查程序文件夹的写入权限和磁盘空间。"),
                    edtper_Hand);
    for (QTreeWidgetItem* row : lvUserList->findItems(account, Qt::MatchExactly))
        row->setText(1, QStringLiteral("%1%").arg(rules_.GetShare(account)));
    edtMdifyUser->clear();
    edtper_Hand->setValue(WholeShare);
    edtper_Hand->setEnabled(false);
    btnSaveHandCfg->setEnabled(false);
    foundation::GetDialogs().ShowMessage(QStringLiteral("成功修改"));
}

void TfrmClientBanker::btnSaveClick() {
    QStringList accounts;
    for (int i = 0; i < lvUserList->topLevelItemCount(); ++i)
        if (const QTreeWidgetItem* row = lvUserList->topLevelItem(i); row->checkState(0) == Qt::Checked)
            accounts += row->text(0);
    const ERuleKind kind = chkZD->isChecked()   ? ERuleKind::BuyBelow
                           : chkZK->isChecked() ? ERuleKind::SellAbove
                                                : ERuleKind::None;
    // The confirmed rule is armed, even if the fields change while the question is open.
    const QString group = contract_->Group(), code = contract_->Code(), price = edtPrice->text().trimmed();
    const datacenter::TQuoteCode quoteCode = prices_->Code();
    const QString refusal = trading::TPriceRules::GetRefusal(accounts, quoteCode, code, kind, price);
    if (!refusal.isEmpty())
        return Warn(refusal, quoteCode.IsEmpty()  ? static_cast<QWidget*>(contract_)
                             : accounts.isEmpty() ? static_cast<QWidget*>(lvUserList)
                                                  : edtPrice);
    // A percentage that isn't saved yet is refused, as the rule would use the old one.
    const QString changed = edtMdifyUser->text();
    if (!changed.isEmpty() && int(edtper_Hand->value()) != rules_.GetShare(changed))
        return Warn(QStringLiteral("帐户%1的手数比例还没有修改，请先按“修改”。").arg(changed), edtper_Hand);
    const trading::TPriceRule rule{.Account = {}, .Id = {}, .Code = code, .Kind = kind, .Price = price};
    const QPointer<TfrmClientBanker> window(this);
    const bool isYes = AskToArm(autoTrading_, accounts, quoteCode, rule, this);
    if (window) dialogs::FocusAndSelect(*edtPrice);  // off the button, where Enter would ask again
    if (!isYes) return;
    const QString failure = rules_.Add(accounts, group, desk_.QuoteCodeOfTradeCode(code), code, kind, price);
    if (!failure.isEmpty()) return Warn(failure, edtPrice);
    tradedesk::TellResult(true, QStringLiteral("添加成功"));
    close();
}

}  // namespace autotrade
