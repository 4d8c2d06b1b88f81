#include "tradesets/PreOrderPage.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QTimer>

#include "controls/PressOnce.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/SendOrder.h"
#include "trading/OrderTexts.h"

namespace tradesets {

namespace theme = controls::theme;
using trading::EFate;

namespace {

constexpr int SendPause = 100;
enum ECell : int { State, Number, Side = 4 };

}  // namespace

TPreOrderPage::TPreOrderPage(TSetAccount& account, std::shared_ptr<TZyqStore> store)
    : account_(account),
      store_(std::move(store)),
      rgZyqQueryPreMode(new QButtonGroup(this)),
      buttons_(new QWidget),
      lvZyqPre(new controls::TReportList) {
    auto* row = new QHBoxLayout(buttons_);
    row->setContentsMargins(0, 0, 0, 0);
    const auto add = [&](const QString& caption, void (TPreOrderPage::*click)()) {
        auto* button = new QPushButton(caption);
        button->setAutoDefault(false);
        button->setMinimumSize(76, theme::ButtonHeight);
        controls::PressOnce(*button);
        connect(button, &QPushButton::clicked, this, click);
        row->addWidget(button);
    };
    add(QStringLiteral("全部发出"), &TPreOrderPage::CommitAll);
    add(QStringLiteral("选择发出"), &TPreOrderPage::CommitSelected);
    add(QStringLiteral("选择删除"), &TPreOrderPage::DropSelected);
    add(QStringLiteral("全部删除"), &TPreOrderPage::DropAll);
    QList<std::pair<QString, QWidget*>> fields;
    for (const QString& mode : {QStringLiteral("全部"), QStringLiteral("未发出")}) {
        auto* button = new QRadioButton(mode);
        button->setChecked(fields.isEmpty());
        rgZyqQueryPreMode->addButton(button, int(fields.size()));
        fields.append({QString(), button});
    }
    fields.append({QString(), buttons_});

    lvZyqPre->SetTitles(
        QStringLiteral("状态,预备单号,合约号,转订,买卖,委托价格,委托数量,委托时间,发出时间,处理结果,委托方式")
            .split(u','));
    lvZyqPre->SetRowColor([](const QStringList& cells) {
        return cells.value(State) == QStringLiteral("已删除") ? QColor()
                                                              : theme::SideColor(cells.value(Side));
    });
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(tradedesk::MakeFieldBar(fields, {}));
    column->addWidget(lvZyqPre, 1);
    connect(rgZyqQueryPreMode, &QButtonGroup::idClicked, this, &TPreOrderPage::ShowRows);
    connect(store_.get(), &TZyqStore::Changed, this, &TPreOrderPage::ShowRows);
}

void TPreOrderPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const int number :
         store_->PreOrdersOf(account_.Session().GetUser(), rgZyqQueryPreMode->checkedId() == 1)) {
        const auto [request, line] = *store_->GetPreOrder(number);
        const trading::TPlacedOrder& order = request.Order;
        rows.insert(rows.begin(),
                    {{line.State, line.Number, order.Code, trading::OpenCloseText(order.OpenClose),
                      trading::BuySellText(order.BuySell), order.Price, QString::number(order.Quantity),
                      line.MadeAt, line.DoneAt, line.Result, trading::OrderModeText(request.Mode)}});
    }
    lvZyqPre->SetRows(std::move(rows), {Number});
}

int TPreOrderPage::SelectedNumber() const {
    const QStringList row = lvZyqPre->SelectedRow();
    return row.isEmpty() ? -1 : row[Number].toInt();
}

std::vector<int> TPreOrderPage::WaitingNumbers() const {
    return store_->PreOrdersOf(account_.Session().GetUser(), true);
}

void TPreOrderPage::CommitAll() {
    const std::vector<int> numbers = WaitingNumbers();
    if (numbers.empty()) return;
    const QPointer<TPreOrderPage> page(this);
    if (foundation::GetDialogs().AskYesNo(
            QStringLiteral("帐户%1有%2张预埋单，确定全部发出?")
                .arg(account_.Session().GetUser(), QString::number(numbers.size())),
            QStringLiteral("提示"), QStringLiteral("确定"), QStringLiteral("取消")) &&
        page)
        Send(numbers);
}

void TPreOrderPage::CommitSelected() {
    const int number = SelectedNumber();
    const auto order = store_->GetPreOrder(number);
    if (!order || order->Line.State != TZyqStore::Waiting) return;
    const QPointer<TPreOrderPage> page(this);
    if (foundation::GetDialogs().AskYesNo(tradedesk::ConfirmOrderText(order->Request.Order),
                                          QStringLiteral("提示"), QStringLiteral("确定"),
                                          QStringLiteral("取消")) &&
        page)
        Send({number});
}

void TPreOrderPage::Send(std::vector<int> numbers) {
    if (!sending_.empty()) return;
    sending_ = {numbers.rbegin(), numbers.rend()};
    buttons_->setEnabled(false);
    SendNext();
}

void TPreOrderPage::SendNext() {
    // One that was sent or deleted meanwhile doesn't go out.
    while (!sending_.empty() && !store_->PreOrders.MarkSubmitted(sending_.back()))
        sending_.pop_back();
    buttons_->setEnabled(sending_.empty());
    Q_EMIT store_->Changed();
    if (sending_.empty()) return;
    const int number = sending_.back();
    account_.PlaceOrder(
        store_->GetPreOrder(number)->Request.Order,
        [page = QPointer(this), store = store_, number](const TSetAccount::TResult& result) {
            const EFate fate = result.Answer.Fate;
            if (fate == EFate::NotSent)
                store->PreOrders.SetNotSent(number);
            else
                store->PreOrders.SetAnswer(number, result.Text);
            if (!page) return;
            page->sending_.pop_back();
            if (fate == EFate::Answered) {
                Q_EMIT store->Changed();
                return QTimer::singleShot(SendPause, page.data(), &TPreOrderPage::SendNext);
            }
            // The others would fare no better.
            const size_t left = page->sending_.size();
            page->sending_.clear();
            page->SendNext();
            foundation::GetDialogs().ShowMessage(
                left == 0 ? result.Message
                          : result.Message + QStringLiteral("\r\n\r\n其余%1张预埋单没有发出。").arg(left));
        });
}

void TPreOrderPage::DropSelected() {
    if (store_->PreOrders.MarkDeleted(SelectedNumber())) Q_EMIT store_->Changed();
}

void TPreOrderPage::DropAll() {
    const std::vector<int> numbers = WaitingNumbers();
    const QPointer<TPreOrderPage> page(this);
    if (numbers.empty() ||
        !foundation::GetDialogs().AskBeforeLoss(
            QStringLiteral("确定删除全部%1张没有发出的预埋单?").arg(numbers.size())) ||
        !page)
        return;
    for (const int number : numbers)
        store_->PreOrders.MarkDeleted(number);
    Q_EMIT store_->Changed();
}

}  // namespace tradesets
