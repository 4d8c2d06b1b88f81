#include "tradedesk/BillPage.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>

#include <algorithm>

#include "controls/DateEdit.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradedesk/FieldBar.h"
#include "trading/LineRequest.h"

namespace tradedesk {

namespace {

const QString QueryCaption = QStringLiteral("查询");

/// Whether the answer is a bill, and not a line that says why there is none.
bool IsBill(const trading::TTradeAnswer& answer) {
    return answer.Fate == trading::EFate::Answered &&
           (answer.Text.trimmed().contains(u'\n') || !trading::NamesFault(answer.Text));
}

}  // namespace

TBillPage::TBillPage(QComboBox* accounts, std::function<TAsk(int account)> question, QWidget* parent)
    : QWidget(parent),
      question_(std::move(question)),
      dtpBillB(controls::MakeDateEdit(1)),
      dtpBillE(controls::MakeDateEdit(0)),
      cbbBillUserList(accounts),
      btnQueryBill(new QPushButton(QueryCaption)),
      btnBillSave(new QPushButton(QStringLiteral("保存文件"))),
      AdvMemoBill(new QPlainTextEdit) {
    AdvMemoBill->setLineWrapMode(QPlainTextEdit::NoWrap);
    btnQueryBill->setToolTip(QStringLiteral("柜台很久没有答复时，再按一次重新查询"));

    QLayout* const bar = MakeFieldBar({{QStringLiteral("开始日期："), dtpBillB},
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
    const int account = cbbBillUserList->currentIndex();
    if (account < 0) return dialogs::Warn(QStringLiteral("请选择交易帐户"), cbbBillUserList);
    if (!CheckDays(*dtpBillB, *dtpBillE)) return;
    query_.Cancel();
    btnQueryBill->setText(QStringLiteral("正在查询"));
    const int first = DateNumber(dtpBillB->date()), last = DateNumber(dtpBillE->date());
    query_ = platform::RunInBackground(
        this,
        [first, last, ask = question_(account)](const platform::TCancelFlag& cancel) {
            return ask(first, last, &cancel);
        },
        [=, this, name = cbbBillUserList->currentText()](const trading::TTradeAnswer& answer) {
            btnQueryBill->setText(QueryCaption);
            const bool isFirst = AdvMemoBill->document()->isEmpty();
            const int line = isFirst ? 0 : AdvMemoBill->blockCount();
            AdvMemoBill->appendPlainText(answer.Fate == trading::EFate::Unknown
                                             ? QStringLiteral("没有收到柜台的完整答复，请重新查询")
                                         : answer.Text.isEmpty() ? QStringLiteral("没有这些日期的帐单")
                                                                 : answer.Text);
            AdvMemoBill->verticalScrollBar()->setValue(line);  // scrolls to the first line of the new bill
            if (isFirst) {
                accounts_.clear();
                days_.clear();
            }
            if (!IsBill(answer)) return;
            if (!accounts_.contains(name)) accounts_ += name;
            days_ += {first, last};
        });
}

void TBillPage::SaveFile() {
    if (days_.isEmpty() || AdvMemoBill->document()->isEmpty())
        return dialogs::Warn(QStringLiteral("还没有帐单，请先查询"), btnQueryBill);
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    const auto [first, last] = std::ranges::minmax(days_);
    const QString name = QStringLiteral("[帐单]%1-%2-%3.txt")
                             .arg(foundation::SafeFileName(accounts_.join(u'、')), QString::number(first),
                                  QString::number(last));
    QString text = AdvMemoBill->toPlainText();  // read now, as another bill may arrive during the question
    const QString path =
        dialogs.AskSaveFile(QStringLiteral("保存帐单"), name, QStringLiteral("文本文件 (*.txt)"));
    if (path.isEmpty()) return;
    QString error;
    const bool saved =
        platform::WriteFileSafely(path, platform::ToGbk(text.replace(u'\n', QStringLiteral("\r\n"))), &error);
    dialogs.ShowMessage(saved ? QStringLiteral("保存成功！") : error);
}

}  // namespace tradedesk
