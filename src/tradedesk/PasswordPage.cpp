#include "tradedesk/PasswordPage.h"

#include <QButtonGroup>
#include <QComboBox>
#include <QGridLayout>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QRadioButton>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "platform/Gbk.h"

namespace tradedesk {

namespace theme = controls::theme;

namespace {

QLineEdit* MakePasswordEdit() {
    auto* edit = new QLineEdit;
    edit->setEchoMode(QLineEdit::Password);
    return edit;
}

}  // namespace

TPasswordPage::TPasswordPage(QComboBox* accounts, TServer server, QWidget* parent)
    : QWidget(parent),
      server_(std::move(server)),
      cbbMDUserList(accounts),
      EditPasOld(MakePasswordEdit()),
      EditPasNew(MakePasswordEdit()),
      EditPasNewT(MakePasswordEdit()),
      kinds_(new QButtonGroup(this)),
      btnModiPas(new QPushButton(QStringLiteral("修改密码"))) {
    // Two fields in a row, so that they fit into a low panel.
    auto* group =
        new QGroupBox(server_.Kinds.isEmpty() ? QStringLiteral("修改交易密码") : QStringLiteral("修改密码"));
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
    AddKinds(*grid);
    grid->addWidget(btnModiPas, 2, 3, Qt::AlignRight);
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(theme::Spacing, 4, theme::Spacing, 4);
    column->addWidget(group, 0, Qt::AlignLeft | Qt::AlignTop);
    column->addStretch();
    controls::PreventDoublePress(*btnModiPas);
    connect(btnModiPas, &QPushButton::clicked, this, &TPasswordPage::Change);
    connect(EditPasOld, &QLineEdit::returnPressed, EditPasNew, [this] { EditPasNew->setFocus(); });
    connect(EditPasNew, &QLineEdit::returnPressed, EditPasNewT, [this] { EditPasNewT->setFocus(); });
    connect(EditPasNewT, &QLineEdit::returnPressed, btnModiPas, &QPushButton::click);
}

void TPasswordPage::AddKinds(QGridLayout& grid) {
    auto* row = new QHBoxLayout;
    for (const QString& kind : server_.Kinds) {
        auto* button = new QRadioButton(kind);
        button->setChecked(row->count() == 0);
        kinds_->addButton(button, row->count());
        row->addWidget(button);
    }
    grid.addLayout(row, 2, 0, 1, 3);
}

int TPasswordPage::Kind() const {
    return std::max(kinds_->checkedId(), 0);
}

std::pair<QString, QWidget*> TPasswordPage::FindFault() const {
    const int account = cbbMDUserList->currentIndex();
    if (account < 0) return {QStringLiteral("请选择交易帐户"), cbbMDUserList};
    if (EditPasOld->text().trimmed().isEmpty()) return {QStringLiteral("原始密码不允许为空"), EditPasOld};
    const QString password = EditPasNew->text().trimmed();
    if (password.isEmpty() || EditPasNewT->text().trimmed().isEmpty())
        return {QStringLiteral("新密码不允许为空"), EditPasNew};
    if (platform::GbkLength(password) < 2) return {QStringLiteral("新密码长度过短"), EditPasNew};
    if (EditPasNew->text() != EditPasNewT->text()) return {QStringLiteral("两次输入密码不相同"), EditPasNewT};
    if (trading::EscapeProtocolText(password) != password)
        return {QStringLiteral("密码不能含有“|”和“;”"), EditPasNew};
    const QString known = server_.GetPassword(account, Kind());
    if (!known.isNull() && EditPasOld->text().trimmed() != known)
        return {QStringLiteral("原始密码不正确"), EditPasOld};
    return {};
}

void TPasswordPage::Change() {
    if (const auto [fault, place] = FindFault(); !fault.isEmpty()) return dialogs::Warn(fault, place);
    // Trimmed as in the login window: with a blank at its end, the new password could never log in.
    const QString password = EditPasNew->text().trimmed();
    const int account = cbbMDUserList->currentIndex();
    btnModiPas->setEnabled(false);
    const trading::TTradeAnswer answer =
        server_.Change(account, Kind(), EditPasOld->text().trimmed(), password);
    btnModiPas->setEnabled(true);
    if (trading::SaysSuccess(answer.Text))
        for (QLineEdit* edit : {EditPasOld, EditPasNew, EditPasNewT})
            edit->clear();
    dialogs::Warn(answer.Fate == trading::EFate::Unknown
                      ? QStringLiteral("没有收到柜台的完整答复，不知道密码是否已经修改。\r\n"
                                       "下次请先试新密码，再试原密码。")
                      : answer.Text,
                  EditPasOld);  // disabling the button has moved the focus to some other field
}

}  // namespace tradedesk
