#include "tradesets/PreOrderPage.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QPushButton>
#include <QRadioButton>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "foundation/Dialogs.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/SendOrder.h"
#include "trading/OrderTexts.h"

namespace tradesets {

namespace theme = controls::theme;
using trading::TPreOrderSender;

namespace {

TPreOrderSender::TUse UseOf(TPageSetAccount& account) {
    const auto place = [&account](const trading::TPlacedOrder& order, const std::function<bool()>& begin,
                                  const TPreOrderSender::TDone& done) {
        account.PlaceOrder(
            order,
            [name = tradedesk::OrderText(order), done](const TPageSetAccount::TResult& result) {
                trading::TTradeAnswer answer = result.Answer;
                answer.Text = result.Text.sliced(result.Text.startsWith(name) ? name.size() : 0);
                done(answer);
            },
            begin);
    };
    return {[&account] { return account.Session().GetUser(); }, place, tradedesk::OrderText,
            trading::OpenCloseText};
}

}  // namespace

TPreOrderPage::TPreOrderPage(TPageSetAccount& account, std::shared_ptr<TZyqStore> store)
    : account_(account),
      store_(std::move(store)),
      sender_({store_, &store_->PreOrders}, UseOf(account)),
      rgZyqQueryPreMode(new QButtonGroup(this)),
      lvZyqPre(new controls::TReportList) {
    auto* buttons = new QWidget;
    dialogs::KeepFreeOfNotes(*buttons);
    auto* row = new QHBoxLayout(buttons);
    row->setContentsMargins(0, 0, 0, 0);
    const auto add = [&](const QString& caption, void (TPreOrderPage::*act)(const QList<QStringList>&),
                         bool onlySelected) {
        auto* button = new QPushButton(caption);
        button->setMinimumSize(76, theme::ButtonHeight);
        controls::PreventDoublePress(*button);
        connect(button, &QPushButton::clicked, this,
                [=, this] { (this->*act)(onlySelected ? lvZyqPre->SelectedRows() : sender_.GetRows(true)); });
        row->addWidget(button);
        return button;
    };
    commits_ = {add(QStringLiteral("全部发出"), &TPreOrderPage::Send, false),
                add(QStringLiteral("选择发出"), &TPreOrderPage::Send, true)};
    add(QStringLiteral("选择删除"), &TPreOrderPage::Delete, true);
    add(QStringLiteral("全部删除"), &TPreOrderPage::Delete, false);
    QList<std::pair<QString, QWidget*>> fields;
    for (const QString& mode : {QStringLiteral("全部"), QStringLiteral("未发出")}) {
        auto* button = new QRadioButton(mode);
        button->setChecked(fields.isEmpty());
        rgZyqQueryPreMode->addButton(button, int(fields.size()));
        fields.append({QString(), button});
    }
    fields.append({QString(), buttons});

    lvZyqPre->SetTitles(
        QStringLiteral("状态,预备单号,合约号,转订,买卖,委托价格,委托数量,委托时间,发出时间,处理结果,委托方式")
            .split(u','));
    lvZyqPre->SetRowColor([](const QStringList& cells) {
        return cells.value(TPreOrderSender::State) == QStringLiteral("已删除")
                   ? QColor()
                   : theme::SideColor(cells.value(TPreOrderSender::Side));
    });
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(tradedesk::MakeFieldBar(fields, {}));
    column->addWidget(lvZyqPre, 1);
    connect(rgZyqQueryPreMode, &QButtonGroup::idClicked, this, &TPreOrderPage::ShowRows);
    connect(store_.get(), &TZyqStore::Changed, this, &TPreOrderPage::ShowRows);
    connect(&sender_, &TPreOrderSender::Changed, this, &TPreOrderPage::ShowRows);
    connect(&sender_, &TPreOrderSender::Failed, this,
            [](const QString& text) { tradedesk::TellResult(false, text); });
}

void TPreOrderPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const QStringList& row : sender_.GetRows(rgZyqQueryPreMode->checkedId() == 1))
        rows.push_back({row});
    lvZyqPre->SetRows(std::move(rows), {TPreOrderSender::Number});
    for (QPushButton* const button : commits_)
        controls::EnableButton(*button, !sender_.IsSending(), *lvZyqPre);
}

void TPreOrderPage::Send(const QList<QStringList>& rows) {
    const QList<int> numbers = sender_.GetWaiting(rows);
    if (numbers.isEmpty())
        return foundation::GetDialogs().Tell(QStringLiteral("没有可以发出的预埋单。"),
                                             foundation::EMessageKind::Passing);
    QString question =
        numbers.size() == 1
            ? tradedesk::ConfirmOrderText(sender_.GetOrder(numbers[0]), account_.Set().Caption)
            : QStringLiteral("帐户%1有%2张预埋单，确定全部发出?\r\n%3")
                  .arg(account_.Session().GetUser(), QString::number(numbers.size()), sender_.Names(numbers));
    if (const auto old = sender_.CountOld(numbers); old > 0)
        question += QStringLiteral("\r\n\r\n其中%1张是以前的交易日准备的。").arg(old);
    if (foundation::AskAndRecheck(question, account_.Follow(), foundation::EAnswers::OkCancel, this))
        sender_.Send(numbers);
}

void TPreOrderPage::Delete(const QList<QStringList>& rows) {
    sender_.Delete(rows, [this](const QString& question) {
        return foundation::AskAndRecheck(
            question, [] { return QString(); }, foundation::EAnswers::NoByDefault, this);
    });
}

}  // namespace tradesets
