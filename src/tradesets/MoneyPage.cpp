#include "tradesets/MoneyPage.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QComboBox>
#include <QDateEdit>
#include <QGridLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>

#include "controls/DateEdit.h"
#include "controls/NumberLine.h"
#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "dialogs/ReachedFields.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/SendOrder.h"
#include "tradesets/PageSetView.h"
#include "trading/Money.h"

namespace tradesets {

namespace theme = controls::theme;
using trading::EscapeProtocolText;

namespace {

constexpr qint64 LargestFen = 500'000'000;
constexpr int PasswordLength = 64, MemoLength = 200, FieldWidth = 150;

/// The only bank so far; the first character is sent.
QString Bank() {
    return QStringLiteral("1  工商银行");
}

QComboBox* MakeBankBox() {
    auto* box = new QComboBox;
    box->addItem(Bank());
    box->setEnabled(false);
    return box;
}

/// The amount in fen; nullopt if it can't be transferred.
std::optional<qint64> ReadAmount(const QString& yuan) {
    const std::optional<trading::TFen> fen = trading::ReadFen(yuan);
    if (!fen || !fen->IsExact || fen->Value < 1 || fen->Value > LargestFen) return std::nullopt;
    return fen->Value;
}

QString GetAmountFault(const QString& yuan) {
    const std::optional<trading::TFen> fen = trading::ReadFen(yuan);
    return fen && !fen->IsExact && fen->Value >= 1 && fen->Value < LargestFen
               ? QStringLiteral("错误，金额最多两位小数")
               : QStringLiteral("错误，金额超出范围");
}

QString DateText(const QDateEdit& edit) {
    return QString::number(tradedesk::DateNumber(edit.date()));
}

}  // namespace

TMoneyPage::TMoneyPage(TPageSetAccount& account, QWidget* parent)
    : QWidget(parent),
      account_(account),
      dtpTransferB(controls::MakeDateEdit(1)),
      dtpTransferE(controls::MakeDateEdit(0)),
      EditMovePassword(new QLineEdit),
      EditBankUserMemo(new QLineEdit),
      EditBankMoney(new controls::TNumberLine(QStringLiteral("0"))),
      PanelBankMoneyUpperCase(new QLabel),
      RadioGroupBankApplyMode(new QButtonGroup(this)),
      ButtonNewBankApply(new QPushButton(account.Set().TransferCaption)) {
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(0);
    row->addWidget(MakeScrolling(MakeTransfers()), 1);
    row->addWidget(MakePanel());
    controls::PreventDoublePress(*ButtonNewBankApply);
    connect(ButtonNewBankApply, &QPushButton::clicked, this, &TMoneyPage::Transfer);
    connect(EditBankMoney, &QLineEdit::textChanged, this, &TMoneyPage::ShowCapitals);
    FollowByEnter({EditBankMoney, EditMovePassword});
    FollowByEnter({EditBankUserMemo, ButtonNewBankApply});
    connect(EditMovePassword, &QLineEdit::returnPressed, this, [this] {
        if (isWhole_)
            Transfer();
        else
            EditBankUserMemo->setFocus();
    });
    for (const QLineEdit* edit : {EditBankMoney, EditBankUserMemo})
        connect(edit, &QLineEdit::textEdited, this, [this] { isWhole_ = false; });
}

QWidget* TMoneyPage::MakeTransfers() {
    auto* button = new QPushButton(QStringLiteral("查询"));
    auto* list =
        new TPageSetList(account_,
                         QStringLiteral("流水号,%1,状态,操作,金额,手续费,日期,时间,系统信息,银行信息")
                             .arg(account_.Set().TransferOwner)
                             .split(u','),
                         [this]() -> TPageSetAccount::TRequest {
                             return [begin = DateText(*dtpTransferB),
                                     end = DateText(*dtpTransferE)](const trading::TPageSetSession& session) {
                                 return session.QueryTransfers(Bank().left(1), begin, end);
                             };
                         });
    list->SetBar(tradedesk::MakeFieldBar({{QString(), new QLabel(QStringLiteral("转帐查询"))},
                                          {QStringLiteral("开始日期："), dtpTransferB},
                                          {QStringLiteral("结束日期："), dtpTransferE},
                                          {QStringLiteral("查询银行："), MakeBankBox()}},
                                         {button}));
    connect(button, &QPushButton::clicked, this, [this, list] {
        if (tradedesk::CheckDays(*dtpTransferB, *dtpTransferE)) list->RefreshForUser();
    });
    return list;
}

QWidget* TMoneyPage::MakePanel() {
    auto* panel = new QWidget;
    auto* grid = new QGridLayout(panel);
    grid->setContentsMargins(theme::Margin, 4, theme::Margin, 4);
    grid->setHorizontalSpacing(theme::Spacing);
    grid->setVerticalSpacing(4);
    EditMovePassword->setEchoMode(QLineEdit::Password);
    EditMovePassword->setMaxLength(PasswordLength);
    EditBankUserMemo->setMaxLength(MemoLength);
    ButtonNewBankApply->setMinimumHeight(theme::ButtonHeight);
    const std::pair<QString, QWidget*> fields[] = {{QStringLiteral("关联银行"), MakeBankBox()},
                                                   {QStringLiteral("金额(单位: 元)"), EditBankMoney},
                                                   {QStringLiteral("资金转账密码"), EditMovePassword},
                                                   {QStringLiteral("备注"), EditBankUserMemo}};
    for (int i = 0; i < int(std::size(fields)); ++i) {
        fields[i].second->setFixedWidth(FieldWidth);
        grid->addWidget(new QLabel(fields[i].first), i / 2 * 2, i % 2 * 2);
        grid->addWidget(fields[i].second, i / 2 * 2, i % 2 * 2 + 1);
    }
    grid->addWidget(PanelBankMoneyUpperCase, 1, 0, 1, 4, Qt::AlignRight);
    auto* ways = new QVBoxLayout;
    for (const QString& way : account_.Set().Directions) {
        auto* button = new QRadioButton(way);
        button->setChecked(ways->count() == 0);
        RadioGroupBankApplyMode->addButton(button, ways->count() + 1);
        ways->addWidget(button);
    }
    grid->addWidget(new QLabel(QStringLiteral("转帐方向")), 3, 0, Qt::AlignTop);
    grid->addLayout(ways, 3, 1, 1, 2);
    auto* order = new QVBoxLayout;
    order->addWidget(MakeAccountLabel(account_), 0, Qt::AlignRight);
    order->addWidget(ButtonNewBankApply, 0, Qt::AlignRight);
    grid->addLayout(order, 3, 3);
    grid->setRowStretch(4, 1);

    QScrollArea* const area = MakeScrolling(panel);
    dialogs::KeepFreeOfNotes(*area);
    area->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    area->setFixedWidth(panel->sizeHint().width() + theme::ScrollBarExtent);
    return area;
}

void TMoneyPage::ShowCapitals() {
    const std::optional<qint64> fen = ReadAmount(EditBankMoney->text());
    PanelBankMoneyUpperCase->setText(fen ? trading::MoneyToCapitalText(*fen)
                                         : GetAmountFault(EditBankMoney->text()) +
                                               QStringLiteral(", 最大伍佰万元。"));
    QPalette palette = PanelBankMoneyUpperCase->palette();
    palette.setColor(QPalette::WindowText, fen ? theme::Text : theme::ErrorText);
    PanelBankMoneyUpperCase->setPalette(palette);
}

std::pair<QString, QWidget*> TMoneyPage::FindFault() const {
    if (!ReadAmount(EditBankMoney->text())) return {GetAmountFault(EditBankMoney->text()), EditBankMoney};
    if (platform::GbkLength(EscapeProtocolText(EditBankUserMemo->text())) > MemoLength)
        return {QStringLiteral("错误，备注文本太长，最多100个字"), EditBankUserMemo};
    if (EditMovePassword->text().trimmed().isEmpty())
        return {QStringLiteral("错误，没有输入资金调拨人密码"), EditMovePassword};
    return {};
}

void TMoneyPage::Transfer() {
    if (isSending_) {
        foundation::GetDialogs().ShowMessage(
            QStringLiteral("上一笔转帐申请还没有得到答复，这一笔没有发出。"));
        return FocusPassword();
    }
    if (const auto [fault, place] = FindFault(); !fault.isEmpty()) {
        isWhole_ = place == EditMovePassword;
        return dialogs::Warn(fault, place);
    }
    trading::TMoneyTransfer transfer;
    transfer.Fen = *ReadAmount(EditBankMoney->text());
    transfer.Direction = RadioGroupBankApplyMode->checkedId();
    transfer.Bank = Bank().left(1);
    transfer.Memo = EscapeProtocolText(EditBankUserMemo->text());
    transfer.FundPassword = EscapeProtocolText(EditMovePassword->text().trimmed());
    const QString name = QStringLiteral("%1 %2元").arg(RadioGroupBankApplyMode->checkedButton()->text(),
                                                       EditBankMoney->text().trimmed());
    QString question =
        QStringLiteral("帐户%1\r\n%2\r\n%3")
            .arg(account_.Session().GetUser(), name, trading::MoneyToCapitalText(transfer.Fen));
    if (!transfer.Memo.isEmpty()) question += QStringLiteral("\r\n备注：") + transfer.Memo;
    question += QStringLiteral("\r\n\r\n确定转帐?");
    if (!dialogs::AskAndRecheck(question, account_.Follow(), foundation::EAnswers::OkCancel, *EditBankMoney))
        return;
    isSending_ = true;
    isWhole_ = true;
    EditMovePassword->setModified(false);
    account_.Act(
        QStringLiteral("转帐（%1）").arg(name),
        [transfer](const trading::TPageSetSession& session) { return session.BankTransfer(transfer); },
        [page = QPointer(this)](const TPageSetAccount::TResult& result) {
            tradedesk::TellResult(result.Answer.Ok, result.Message);
            if (page) page->TakeAnswer(result.Answer.Ok);
        },
        QStringLiteral("转帐查询"));
}

void TMoneyPage::TakeAnswer(bool isAccepted) {
    isSending_ = false;
    if (!EditMovePassword->isModified()) EditMovePassword->setText({});
    const QWidget* const place = window()->focusWidget();
    const bool isHere = place && place->parentWidget() == EditMovePassword->parentWidget();
    const bool hasBegunNext = !isWhole_ || EditMovePassword->isModified();
    if (isHere && !isAccepted && !hasBegunNext) FocusPassword();
}

void TMoneyPage::FocusPassword() {
    isWhole_ = true;
    dialogs::FocusAndSelect(*EditMovePassword);
}

}  // namespace tradesets
