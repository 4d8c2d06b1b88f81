#include "tradewin/AccountPages.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPlainTextEdit>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradedesk/AccountBox.h"
#include "tradedesk/FieldBar.h"

namespace tradewin {

namespace theme = controls::theme;

namespace {

QLineEdit* MakePasswordEdit() {
    auto* edit = new QLineEdit;
    edit->setEchoMode(QLineEdit::Password);
    return edit;
}

}  // namespace

TPasswordPage::TPasswordPage(tradedesk::ITradeDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      cbbMDUserList(new tradedesk::TAccountBox(desk.GetSession())),
      EditPasOld(MakePasswordEdit()),
      EditPasNew(MakePasswordEdit()),
      EditPasNewT(MakePasswordEdit()),
      btnModiPas(new QPushButton(QStringLiteral("修改密码"))) {
    // Two by two, so that they fit into a low panel.
    auto* group = new QGroupBox(QStringLiteral("修改交易密码"));
    auto* grid = new QGridLayout(group);
    grid->setContentsMargins(theme::Margin, theme::Spacing, theme::Margin, theme::Spacing);
    grid->setSpacing(theme::Spacing);
    const std::pair<QString, QWidget*> fields[] = {{QStringLiteral("交易帐号："), cbbMDUserList},
                                                   {QStringLiteral("原始密码："), EditPasOld},
                                                   {QStringLiteral("新的密码："), EditPasNew},
                                                   {QStringLiteral("确认新密码："), EditPasNewT}};
    for (int i = 0; i < int(std::size(fields)); ++i) {
        fields[i].second->setFixedWidth(170);
        grid->addWidget(new QLabel(fields[i].first), i / 2, i % 2 * 2);
        grid->addWidget(fields[i].second, i / 2, i % 2 * 2 + 1);
    }
    grid->addWidget(btnModiPas, 2, 3, Qt::AlignRight);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(theme::Spacing, 4, theme::Spacing, 4);
    column->addWidget(group, 0, Qt::AlignLeft | Qt::AlignTop);
    column->addStretch();
    btnModiPas->setAutoDefault(false);
    connect(btnModiPas, &QPushButton::clicked, this, &TPasswordPage::Change);
    connect(EditPasNewT, &QLineEdit::returnPressed, btnModiPas, &QPushButton::click);
}

std::pair<QString, QWidget*> TPasswordPage::FindFault() const {
    const int account = cbbMDUserList->currentIndex();
    if (account < 0) return {QStringLiteral("请选择交易帐户"), cbbMDUserList};
    if (EditPasOld->text().trimmed().isEmpty()) return {QStringLiteral("原始密码不允许为空"), EditPasOld};
    const QString password = EditPasNew->text().trimmed();
    if (password.isEmpty() || EditPasNewT->text().trimmed().isEmpty())
        return {QStringLiteral("新密码不允许为空"), EditPasNew};
    if (password.size() <= 1) return {QStringLiteral("新密码长度过短"), EditPasNew};
    if (EditPasNew->text() != EditPasNewT->text()) return {QStringLiteral("两次输入密码不相同"), EditPasNewT};
    if (EditPasOld->text() != desk_.GetSession().Accounts()[account].Password)
        return {QStringLiteral("原始密码不正确"), EditPasOld};
    return {};
}

void TPasswordPage::Change() {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    if (const auto [fault, place] = FindFault(); !fault.isEmpty()) {
        dialogs.ShowMessage(fault);
        return place->setFocus();
    }
    // Trimmed like at the login, or the new password could never log in.
    const QString password = EditPasNew->text().trimmed();
    const int account = cbbMDUserList->currentIndex();
    btnModiPas->setEnabled(false);
    const trading::TTradeAnswer answer = desk_.GetSession().ChangePassword(account, password);
    btnModiPas->setEnabled(true);
    if (answer.Text.contains(QStringLiteral("成功"))) {
        for (QLineEdit* edit : {EditPasOld, EditPasNew, EditPasNewT})
            edit->clear();
        EditPasOld->setFocus();
    }
    dialogs.ShowMessage(answer.Fate == trading::EFate::Unknown
                            ? QStringLiteral("没有收到柜台的完整答复，不知道密码是否已经修改。\r\n"
                                             "下次登录时请先试新密码，再试原密码。")
                            : answer.Text);
}

TBillPage::TBillPage(tradedesk::ITradeDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      dtpBillB(tradedesk::MakeDateEdit(1)),
      dtpBillE(tradedesk::MakeDateEdit(0)),
      cbbBillUserList(new tradedesk::TAccountBox(desk.GetSession())),
      btnQueryBill(new QPushButton(QStringLiteral("查询"))),
      btnBillSave(new QPushButton(QStringLiteral("保存文件"))),
      AdvMemoBill(new QPlainTextEdit) {
    AdvMemoBill->setLineWrapMode(QPlainTextEdit::NoWrap);

    QHBoxLayout* const bar = tradedesk::MakeFieldBar({{QStringLiteral("开始日期："), dtpBillB},
                                                      {QStringLiteral("结束日期："), dtpBillE},
                                                      {QStringLiteral("交易帐号："), cbbBillUserList}},
                                                     {btnQueryBill, btnBillSave});
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(bar);
    column->addWidget(AdvMemoBill, 1);
    connect(btnQueryBill, &QPushButton::clicked, this, &TBillPage::Query);
    connect(btnBillSave, &QPushButton::clicked, this, &TBillPage::SaveFile);
}

void TBillPage::Query() {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    const int account = cbbBillUserList->currentIndex();
    if (account < 0) return dialogs.ShowMessage(QStringLiteral("请选择交易帐户"));
    if (dtpBillE->date() < dtpBillB->date()) return dialogs.ShowMessage(QStringLiteral("起止日期输入错误"));
    btnQueryBill->setEnabled(false);
    platform::RunInBackground(
        this,
        // A copy: the account's password may change meanwhile.
        [common = std::make_shared<trading::TCommon>(*desk_.GetSession().Accounts()[account].Common),
         begin = tradedesk::DateNumber(dtpBillB->date()), end = tradedesk::DateNumber(dtpBillE->date())](
            const platform::TCancelFlag& cancel) { return common->GetBill(begin, end, &cancel); },
        [this](const trading::TTradeAnswer& answer) {
            btnQueryBill->setEnabled(true);
            AdvMemoBill->appendPlainText(answer.Text);
        });
}

void TBillPage::SaveFile() {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    const QString name = QStringLiteral("[帐单]%1-%2-%3.txt")
                             .arg(foundation::SafeFileName(cbbBillUserList->currentText()))
                             .arg(tradedesk::DateNumber(dtpBillB->date()))
                             .arg(tradedesk::DateNumber(dtpBillE->date()));
    const QString path =
        dialogs.AskSaveFile(QStringLiteral("保存帐单"), name, QStringLiteral("文本文件 (*.txt)"));
    if (path.isEmpty()) return;
    QString text = AdvMemoBill->toPlainText();
    QString error;
    const bool saved =
        platform::WriteFileSafely(path, platform::ToGbk(text.replace(u'\n', QStringLiteral("\r\n"))), &error);
    dialogs.ShowMessage(saved ? QStringLiteral("保存成功！") : error);
}

}  // namespace tradewin
