#include "autotrade/BankerForm.h"

#include <QBoxLayout>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QTreeWidget>

#include "controls/PressOnce.h"
#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "tradedesk/ContractPicker.h"
#include "tradedesk/NumberBox.h"
#include "tradedesk/PriceButtons.h"
#include "trading/auto/PriceRules.h"

namespace autotrade {

namespace theme = controls::theme;
using controls::TColorCheckBox;
using dialogs::Warn;
using trading::ERuleKind;

namespace {
constexpr int AccountsHeight = 110, WholeShare = 100;
}

TfrmClientBanker::TfrmClientBanker(tradedesk::ITradeDesk& desk, trading::TPriceRules& rules, QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      rules_(rules),
      contract_(new tradedesk::TContractPicker),
      prices_(new tradedesk::TPriceButtons(desk, this)),
      btnSave(new QPushButton(QStringLiteral("添加设置"))) {
    setWindowTitle(QStringLiteral("庄家控价"));
    setAttribute(Qt::WA_DeleteOnClose);
    btnMin->hide();
    btnNormal->hide();
    contract_->SetGroups(desk_.GetSession());
    btnSave->setAutoDefault(false);
    controls::PressOnce(*btnSave);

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
    layout()->setSizeConstraint(QLayout::SetFixedSize);

    connect(contract_, &tradedesk::TContractPicker::Changed, this, [this] {
        edtPrice->setText(QStringLiteral("0"));
        prices_->SetCode(desk_.QuoteCodeOfTradeCode(contract_->Code()));
    });
    connect(prices_, &tradedesk::TPriceButtons::PriceChosen, edtPrice, &QLineEdit::setText);
    connect(prices_, &tradedesk::TPriceButtons::FirstAsk, this, [this](const QString& price) {
        if (edtPrice->text() == u'0') edtPrice->setText(price);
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
    edtPrice = new QLineEdit(QStringLiteral("0"));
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
    // A rule holds the price from one side.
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
    edtper_Hand->setSuffix(QStringLiteral("%"));
    btnSaveHandCfg = new QPushButton(QStringLiteral("修改"));
    btnSaveHandCfg->setAutoDefault(false);
    btnSaveHandCfg->setEnabled(false);
    row->addWidget(new QLabel(QStringLiteral("帐户：")));
    row->addWidget(edtMdifyUser, 1);
    row->addWidget(new QLabel(QStringLiteral("手数：")));
    row->addWidget(edtper_Hand);
    row->addWidget(btnSaveHandCfg);
    connect(btnSaveHandCfg, &QPushButton::clicked, this, &TfrmClientBanker::btnSaveHandCfgClick);
    return bar;
}

void TfrmClientBanker::FillAccounts() {
    const QStringList accounts = desk_.GetSession().AccountNames();
    for (int i = lvUserList->topLevelItemCount(); i < accounts.size(); ++i) {
        auto* row = new QTreeWidgetItem({accounts[i], QString::number(rules_.GetShare(accounts[i]))});
        row->setCheckState(0, Qt::Unchecked);
        lvUserList->addTopLevelItem(row);
    }
}

void TfrmClientBanker::PickAccount(const QTreeWidgetItem& row) {
    edtMdifyUser->setText(row.text(0));
    edtper_Hand->setValue(rules_.GetShare(row.text(0)));
    btnSaveHandCfg->setEnabled(true);
}

void TfrmClientBanker::btnSaveHandCfgClick() {
    const QString account = edtMdifyUser->text();
    rules_.SetShare(account, int(edtper_Hand->value()));
    for (QTreeWidgetItem* row : lvUserList->findItems(account, Qt::MatchExactly))
        row->setText(1, QString::number(rules_.GetShare(account)));
    edtMdifyUser->clear();
    edtper_Hand->setValue(WholeShare);
    btnSaveHandCfg->setEnabled(false);
    foundation::GetDialogs().ShowMessage(QStringLiteral("成功修改"));
}

void TfrmClientBanker::btnSaveClick() {
    if (contract_->Code().isEmpty()) return Warn(QStringLiteral("请选择代码"), contract_);
    QStringList accounts;
    for (int i = 0; i < lvUserList->topLevelItemCount(); ++i)
        if (const QTreeWidgetItem* row = lvUserList->topLevelItem(i); row->checkState(0) == Qt::Checked)
            accounts += row->text(0);
    if (accounts.isEmpty()) return Warn(QStringLiteral("请选择帐号"), lvUserList);
    if (edtPrice->text().trimmed().isEmpty()) return Warn(QStringLiteral("请填写开仓触发价格"), edtPrice);
    const ERuleKind kind = chkZD->isChecked()   ? ERuleKind::BuyBelow
                           : chkZK->isChecked() ? ERuleKind::SellAbove
                                                : ERuleKind::None;
    const QString refusal = rules_.Add(accounts, contract_->Group(), prices_->Code(), contract_->Code(), kind,
                                       edtPrice->text().trimmed());
    if (!refusal.isEmpty()) return Warn(refusal, edtPrice);
    const QPointer<TfrmClientBanker> window(this);
    foundation::GetDialogs().ShowMessage(QStringLiteral("添加成功"));
    if (window) close();
}

}  // namespace autotrade
