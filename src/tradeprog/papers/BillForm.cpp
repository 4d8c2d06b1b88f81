#include "tradeprog/papers/BillForm.h"

#include <QBoxLayout>
#include <QFile>
#include <QLabel>
#include <QLineEdit>
#include <QPointer>
#include <QPushButton>
#include <QTextEdit>

#include <utility>

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/order/OrderDesk.h"
#include "tradeprog/papers/BillText.h"

namespace tradeprog::papers {

namespace theme = controls::theme;

namespace {
constexpr int Width = 820, Height = 560;
const QString Title = QStringLiteral("结算单");

/// The file for a bill that the user wants to save as `path`. Rich text gets a name of its own, as it would
/// open as markup in a file for plain text.
QString FileFor(const QByteArray& bill, const QString& path) {
    const QString plain = QStringLiteral(".txt"), rich = QStringLiteral(".rtf");
    if (!IsRichText(bill) || !path.endsWith(plain, Qt::CaseInsensitive)) return path;
    const QString name = path.chopped(plain.size());
    QString file = name + rich;
    for (int number = 2; QFile::exists(file); ++number)
        file = QStringLiteral("%1(%2)%3").arg(name).arg(number).arg(rich);
    return file;
}
}  // namespace

TFormBill::TFormBill(TOrderDesk& desk, QWidget* parent)
    : TFormVSkin(parent),
      desk_(desk),
      Panel5(new QWidget),
      ledtBegin(new controls::TNumberLine),
      ledtEnd(new controls::TNumberLine),
      RichEdit1(new QTextEdit) {
    setWindowTitle(Title);
    setAttribute(Qt::WA_DeleteOnClose);
    btnMin->hide();
    ClosesByEscape = true;
    const auto getDay = [this] {
        return GetTradingDay(foundation::BeijingTime(), desk_.Settings().WorkDayCheckPoint)
            .toString(QStringLiteral("yyyyMMdd"));
    };
    auto* row = new QHBoxLayout(Panel5);
    row->setSpacing(theme::Spacing);
    for (const auto& [caption, edit] :
         {std::pair(QStringLiteral("开始日期"), ledtBegin), std::pair(QStringLiteral("结束日期"), ledtEnd)}) {
        edit->setText(getDay());
        connect(&desk_, &TOrderDesk::DayBegun, edit, [edit, getDay, preset = getDay()]() mutable {
            if (edit->text() == std::exchange(preset, getDay())) edit->setText(preset);
        });
        edit->setMaximumWidth(110);
        row->addWidget(new QLabel(caption));
        row->addWidget(edit);
    }
    auto* show = new QPushButton(QStringLiteral("下载并显示..."));
    show->setToolTip(QStringLiteral("如果账单过大可能显示需要很长时间"));
    auto* save = new QPushButton(QStringLiteral("下载并保存成文件..."));
    row->addWidget(show);
    row->addWidget(save);
    row->addStretch();
    RichEdit1->setReadOnly(true);
    RichEdit1->setLineWrapMode(QTextEdit::NoWrap);
    RichEdit1->setFont(QFont(QStringLiteral("宋体"), 9));
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(Panel5);
    column->addWidget(RichEdit1, 1);
    resize(Width, Height);
    connect(show, &QPushButton::clicked, this, [this] {
        QueryBill([this](const QByteArray& bill) { ShowBill(bill, *RichEdit1->document()); });
    });
    connect(save, &QPushButton::clicked, this, &TFormBill::ButtonSaveBillClick);
    connect(&desk_, &TOrderDesk::Downloading, this, [this](const QString& caption, int percent) {
        if (!isQuerying_) return;
        setWindowTitle(percent < 0 || percent >= 100
                           ? Title
                           : QStringLiteral("%1  %2 %%3").arg(Title, caption).arg(percent));
    });
}

void TFormBill::QueryBill(const std::function<void(const QByteArray&)>& take) {
    if (isQuerying_) return;
    const auto readDate = [](const QLineEdit& edit) {
        bool isNumber = false;
        const int date = edit.text().trimmed().toInt(&isNumber);
        return isNumber ? date : -1;
    };
    const int begin = readDate(*ledtBegin), end = readDate(*ledtEnd);
    if (begin < 0 || end < begin) return dialogs::Warn(QStringLiteral("起止日期输入错误"), ledtBegin);
    const bool mayBePacked = desk_.Settings().TransferCompressModeEnabled;
    const auto deliver = [this, take, mayBePacked](const TServerAnswer& answer) {
        isQuerying_ = false;
        Panel5->setEnabled(true);
        // A bill may be empty; a refusal has a text.
        const bool isBill = answer.IsAnswered() && (!answer.Body.isEmpty() || answer.Text.isEmpty());
        if (!isBill) return foundation::GetDialogs().Tell(Title + u'：' + answer.Text);
        const std::optional<QByteArray> bill = UnpackBill(answer.Body, mayBePacked);
        if (!bill) return foundation::GetDialogs().Tell(QStringLiteral("帐单数据已损坏，请重新下载。"));
        if (IsMessage(*bill)) return foundation::GetDialogs().Tell(platform::FromGbk(*bill).trimmed());
        if (bill->isEmpty()) return foundation::GetDialogs().Tell(QStringLiteral("没有这些日期的帐单"));
        take(*bill);
    };
    isQuerying_ = desk_.Download(this, QStringLiteral("正在下载交易帐单..."), OpBill,
                                 {desk_.Logon().User,
                                  desk_.Logon().Password,
                                  ledtBegin->text().trimmed(),
                                  ledtEnd->text().trimmed(),
                                  QString::number(int(mayBePacked)),
                                  {}},
                                 deliver);
    Panel5->setEnabled(!isQuerying_);
}

void TFormBill::ButtonSaveBillClick() {
    const QString begin = ledtBegin->text().trimmed(), end = ledtEnd->text().trimmed();
    const QString name = begin == end ? begin : begin + u'-' + end;
    const QPointer<TFormBill> window(this);
    const QString path = foundation::GetDialogs().AskSaveFile(QStringLiteral("保存帐单"),
                                                              QStringLiteral("帐单%1.Txt").arg(name), {});
    if (path.isEmpty() || !window) return;
    QueryBill([path](const QByteArray& bill) {
        foundation::IDialogs& dialogs = foundation::GetDialogs();
        const QString file = FileFor(bill, path);
        QString error;
        if (!platform::WriteFileSafely(file, bill, &error)) return dialogs.Tell(error);
        if (!dialogs.OpenDocument(file)) dialogs.Tell(QStringLiteral("帐单已保存到 %1").arg(file));
    });
}

void TFormBill::reject() {
    if (isQuerying_) foundation::GetDialogs().ShowMessage(QStringLiteral("请等候，正在查询帐单...."));
    if (!isQuerying_) TFormVSkin::reject();
}

}  // namespace tradeprog::papers
