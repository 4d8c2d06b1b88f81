#include "tradeprog/money/TransferPage.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QComboBox>
#include <QDateEdit>
#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollArea>
#include <QTabWidget>

#include "controls/DateEdit.h"
#include "controls/NumberLine.h"
#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "dialogs/ReachedFields.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "foundation/TypedNumber.h"
#include "platform/Gbk.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/windows/SoftKeyBoardForm.h"
#include "trading/LineRequest.h"
#include "trading/Money.h"
#include "trading/PasswordField.h"

namespace tradeprog::money {

namespace theme = controls::theme;

namespace {

constexpr qint64 MostFen = 1000000000;
constexpr int LongestMemo = 200, FieldWidth = 320;
const QString TransferTitles =
    QStringLiteral("流水号;客户号;状态;操作;金额;手续费;日期;时间;系统信息;银行信息");

std::optional<qint64> ReadAmount(const QString& text) {
    const std::optional<trading::TFen> amount = trading::ReadFen(foundation::PlainNumber(text));
    return amount && amount->Value >= 1 && amount->Value <= MostFen ? std::optional(amount->Value)
                                                                    : std::nullopt;
}

/// The amount as it is sent: only two decimals count.
QString YuanText(qint64 fen) {
    return QStringLiteral("%1.%2元").arg(fen / 100).arg(fen % 100, 2, 10, QChar(u'0'));
}

}  // namespace

TTransferPage::TTransferPage(TOrderDesk& desk) : TQueryPage(desk), PageControlBank(new QTabWidget) {
    PageControlBank->setDocumentMode(true);
    PageControlBank->setTabPosition(QTabWidget::South);
    PageControlBank->addTab(MakeApplyPage(), QStringLiteral("转帐申请"));
    PageControlBank->addTab(MakeHistoryPage(), QStringLiteral("转帐历史"));
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->addWidget(PageControlBank);
    connect(PageControlBank, &QTabWidget::currentChanged, this, &TTransferPage::Refresh);
    BankListChange();
}

QLineEdit* TTransferPage::MakeKeyboardField(QPushButton*& keyboard) {
    auto* edit = new QLineEdit;
    edit->setReadOnly(true);
    edit->setEchoMode(QLineEdit::Password);
    edit->setPlaceholderText(QStringLiteral("请用软键盘输入"));
    keyboard = new QPushButton(QStringLiteral("软键盘"));
    connect(keyboard, &QPushButton::clicked, this, [edit] { ShowSoftKeyboard(QCursor::pos(), *edit); });
    return edit;
}

QWidget* TTransferPage::MakeApplyPage() {
    BankList = new QComboBox;
    BankList->setEditable(true);
    BankList->setInsertPolicy(QComboBox::NoInsert);
    BankList->setInputMethodHints(Qt::ImhLatinOnly);
    BankList->addItem(QStringLiteral("1  结算银行"));
    EditBankMoney = new controls::TNumberLine;
    EditBankMoney->setObjectName(QStringLiteral("EditBankMoney"));
    PanelBankMoneyUpperCase = new QLabel;
    PanelBankMoneyUpperCase->setWordWrap(true);
    RadioGroupBankApplyMode = new QButtonGroup(this);
    auto* directions = new QVBoxLayout;
    for (const QString& caption :
         {QStringLiteral("从银行帐户转入保证金帐户"), QStringLiteral("从保证金帐户转出到银行帐户")}) {
        auto* choice = new QRadioButton(caption);
        RadioGroupBankApplyMode->addButton(choice, int(RadioGroupBankApplyMode->buttons().size()) + 1);
        directions->addWidget(choice);
    }
    RadioGroupBankApplyMode->button(1)->setChecked(true);
    EditBankUserMemo = new QLineEdit;
    EditBankUserMemo->setMaxLength(LongestMemo);
    QPushButton* fundKeyboard = nullptr;
    EditMovePassword = MakeKeyboardField(fundKeyboard);
    Edit3 = MakeKeyboardField(Button18);
    Label42 = new QLabel(QStringLiteral("银行密码:"));
    ButtonNewBankApply = new QPushButton(QStringLiteral("发出转帐申请"));
    controls::PreventDoublePress(*ButtonNewBankApply);

    const auto withKeyboard = [](QLineEdit* edit, QPushButton* keyboard) {
        auto* row = new QHBoxLayout;
        row->addWidget(edit, 1);
        row->addWidget(keyboard);
        return row;
    };
    auto* fields = new QFormLayout;
    fields->addRow(QStringLiteral("关联银行"), BankList);
    fields->addRow(QStringLiteral("金额(单位: 元)"), EditBankMoney);
    fields->addRow(QStringLiteral("(大写)"), PanelBankMoneyUpperCase);
    fields->addRow(QStringLiteral("转帐方向"), directions);
    fields->addRow(QStringLiteral("备注:"), EditBankUserMemo);
    fields->addRow(QStringLiteral("资金调拨人密码:"), withKeyboard(EditMovePassword, fundKeyboard));
    fields->addRow(Label42, withKeyboard(Edit3, Button18));
    fields->addRow({}, ButtonNewBankApply);
    auto* area = new QWidget;
    dialogs::KeepFreeOfNotes(*area);
    area->setLayout(fields);
    area->setFixedWidth(FieldWidth + 160);
    auto* page = new QScrollArea;  // scrolls, as a low window can't show all fields
    page->setFrameShape(QFrame::NoFrame);
    page->setWidget(area);
    page->setWidgetResizable(true);
    connect(BankList, &QComboBox::editTextChanged, this, &TTransferPage::BankListChange);
    connect(EditBankMoney, &QLineEdit::textChanged, this, &TTransferPage::EditBankMoneyChange);
    connect(ButtonNewBankApply, &QPushButton::clicked, this, &TTransferPage::ButtonNewBankApplyClick);
    return page;
}

QWidget* TTransferPage::MakeHistoryPage() {
    begin_ = controls::MakeDateEdit();
    end_ = controls::MakeDateEdit();
    auto* query = new QPushButton(QStringLiteral("查询"));
    ListViewBank = AddList(QStringLiteral("ListViewBank"), TransferTitles.split(u';'));
    auto* page = new QWidget;
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(theme::Spacing, 4, theme::Spacing, 4);
    bar->addWidget(new QLabel(QStringLiteral("开始日期：")));
    bar->addWidget(begin_);
    bar->addWidget(new QLabel(QStringLiteral("结束日期：")));
    bar->addWidget(end_);
    bar->addWidget(query);
    bar->addStretch();
    auto* column = new QVBoxLayout(page);
    column->setContentsMargins(0, 0, 0, 0);
    column->addLayout(bar);
    column->addWidget(ListViewBank, 1);
    for (QDateEdit* date : {begin_, end_})  // they also change by themselves, at midnight
        connect(date, &QDateEdit::dateChanged, this, [this] { ++historyChange_; });
    connect(query, &QPushButton::clicked, this, [this] {
        ++historyChange_;
        Refresh();
    });
    return page;
}

int TTransferPage::GetOperation() const {
    return PageControlBank->currentIndex() == 0 ? 0 : OpTransfers;
}

void TTransferPage::Query() {
    if (PageControlBank->currentIndex() == 0)
        EditBankMoney->setFocus();
    else if (begin_->date() > end_->date())
        dialogs::Warn(QStringLiteral("起止日期输入错误"), begin_);
    else if (shownChange_ != historyChange_)
        QueryBankTransfers();
}

void TTransferPage::EditBankMoneyChange() {
    const std::optional<qint64> fen = ReadAmount(EditBankMoney->text());
    PanelBankMoneyUpperCase->setText(fen ? trading::MoneyToCapitalText(*fen)
                                         : QStringLiteral("错误，金额超出范围, 最大一千万元。"));
}

void TTransferPage::BankListChange() {
    ++historyChange_;  // the history is that of one bank
    const bool on = BankList->currentText().startsWith(u'4');
    for (QWidget* widget : std::initializer_list<QWidget*>{Label42, Edit3, Button18})
        widget->setVisible(on);
}

void TTransferPage::ButtonNewBankApplyClick() {
    const std::optional<qint64> fen = ReadAmount(EditBankMoney->text());
    if (!fen) return dialogs::Warn(QStringLiteral("错误，金额超出范围"), EditBankMoney);
    const QString bank = BankList->currentText().trimmed().left(1);
    if (bank != u'1' && bank != u'4') return dialogs::Warn(QStringLiteral("没有选择关联银行"), BankList);
    if (bank == u'4' && desk_.Settings().PasswordC1 == 0)
        return dialogs::Warn(QStringLiteral("CONFIG.INI里没有这家银行的密码参数(C1, C2)，不能转帐"),
                             BankList);
    const QString memo = trading::EscapeProtocolText(EditBankUserMemo->text());
    if (platform::GbkLength(memo) > LongestMemo)
        return dialogs::Warn(QStringLiteral("错误，备注文本太长，最多100个字"), EditBankUserMemo);
    const int direction = RadioGroupBankApplyMode->checkedId();
    if (direction < 1)
        return dialogs::Warn(QStringLiteral("错误，没有选择转帐方向"), RadioGroupBankApplyMode->button(1));
    const QString password = trading::EscapeProtocolText(EditMovePassword->text());
    if (password.isEmpty())
        return dialogs::Warn(QStringLiteral("错误，没有输入资金调拨人密码"), EditMovePassword);

    const QString question = QStringLiteral("%1\r\n金额: %2\r\n%3\r\n银行: %4\r\n\r\n确定发出转帐申请?")
                                 .arg(RadioGroupBankApplyMode->button(direction)->text(), YuanText(*fen),
                                      trading::MoneyToCapitalText(*fen), BankList->currentText());
    const auto getChange = [this] {
        return desk_.IsAsking(OpTransfer) ? QStringLiteral("上一笔转帐申请还没有得到答复，这一笔没有发出。")
                                          : QString();
    };
    const QPointer<QLineEdit> first(EditBankMoney);
    if (desk_.Settings().NeedUserConfirmBeforeSendEntrust && !desk_.AskAndRecheck(question, getChange)) {
        if (first) dialogs::FocusAndSelect(*first);  // so that another Enter doesn't repeat the question
        return;
    }
    SendTransfer(*fen, direction, bank, password, memo);
}

void TTransferPage::SendTransfer(qint64 fen, int direction, const QString& bank, const QString& fundPassword,
                                 const QString& memo) {
    if (desk_.IsAsking(OpTransfer)) return;  // transfers never wait for each other
    const TClientSettings& settings = desk_.Settings();
    const QString bankPassword =
        bank == u'4' ? trading::ScramblePasswordField(Edit3->text(), settings.PasswordC1, settings.PasswordC2)
                     : QString();
    dialogs::FocusAndSelect(*EditBankMoney);  // the user may type the next transfer before the answer
    ButtonNewBankApply->setEnabled(false);
    const QList<QLineEdit*> inputs{EditBankMoney, EditBankUserMemo, EditMovePassword, Edit3};
    for (QLineEdit* edit : inputs)
        edit->setModified(false);
    ++historyChange_;
    const QString name = RadioGroupBankApplyMode->button(direction)->text() + u' ' + YuanText(fen);
    desk_.Query(
        this, OpTransfer,
        {fundPassword, QString::number(fen), QString::number(direction), bank, bankPassword, memo, {}},
        [this, inputs, name, page = QPointer(this)](const TServerAnswer& answer) {
            ButtonNewBankApply->setEnabled(true);
            ++historyChange_;
            const bool isAccepted = answer.IsSuccess();
            if (isAccepted)
                for (QLineEdit* edit : inputs)
                    if (!edit->isModified()) edit->clear();
            if (EditBankMoney->text().isEmpty()) PanelBankMoneyUpperCase->clear();
            const QString outcome = answer.Fate == trading::EFate::Unknown
                                        ? QStringLiteral(
                                              "转帐申请已经发出，但没有收到完整答复，不知道是否已经转帐。\r\n"
                                              "请在“转帐历史”里核对，不要马上重复申请。")
                                        : answer.Text;
            foundation::GetDialogs().Tell(
                QStringLiteral("%1\n\n%2").arg(name, outcome),
                isAccepted ? foundation::EMessageKind::Passing : foundation::EMessageKind::Urgent);
            if (page && PageControlBank->currentIndex() == 1) QueryBankTransfers();
        });
}

void TTransferPage::QueryBankTransfers() {
    const QString form = QStringLiteral("yyyyMMdd");
    desk_.Ask(this, OpTransfers,
              {desk_.Logon().User,
               begin_->date().toString(form),
               end_->date().toString(form),
               BankList->currentText().trimmed().left(1),
               {}},
              [this, change = historyChange_](const TServerAnswer& answer) {
                  if (Show(answer, *ListViewBank)) shownChange_ = change;
              });
}

}  // namespace tradeprog::money
