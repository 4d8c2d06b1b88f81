#include "tradesets/PreOrderPage.h"

#include <QBoxLayout>
#include <QButtonGroup>
#include <QPointer>
#include <QPushButton>
#include <QRadioButton>
#include <QTimer>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "tradedesk/FieldBar.h"
#include "tradedesk/SendOrder.h"
#include "trading/LineRequest.h"
#include "trading/OrderTexts.h"

namespace tradesets {

namespace theme = controls::theme;
using trading::EFate;

namespace {

constexpr int SendPause = 100;
enum ECell : int { State, Number, Side = 4 };

}  // namespace

TPreOrderPage::TPreOrderPage(TPageSetAccount& account, std::shared_ptr<TZyqStore> store)
    : account_(account),
      store_(std::move(store)),
      rgZyqQueryPreMode(new QButtonGroup(this)),
      buttons_(new QWidget),
      lvZyqPre(new controls::TReportList) {
    dialogs::KeepFreeOfNotes(*buttons_);
    auto* row = new QHBoxLayout(buttons_);
    row->setContentsMargins(0, 0, 0, 0);
    const auto add = [&](const QString& caption, void (TPreOrderPage::*click)()) {
        auto* button = new QPushButton(caption);
        button->setMinimumSize(76, theme::ButtonHeight);
        controls::PreventDoublePress(*button);
        connect(button, &QPushButton::clicked, this, click);
        row->addWidget(button);
        return button;
    };
    commits_ = {add(QStringLiteral("全部发出"), &TPreOrderPage::CommitAll),
                add(QStringLiteral("选择发出"), &TPreOrderPage::CommitSelected)};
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
    const bool onlyWaiting = rgZyqQueryPreMode->checkedId() == 1;
    for (const int number : store_->PreOrdersOf(account_.Session().GetUser(), false)) {
        const auto [request, line] = *store_->GetPreOrder(number);
        if (onlyWaiting && line.State != TZyqStore::Waiting && !failed_.contains(number)) continue;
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
    if (!numbers.empty())
        Send(QStringLiteral("帐户%1有%2张预埋单，确定全部发出?\r\n%3")
                 .arg(account_.Session().GetUser(), QString::number(numbers.size()), Names(numbers)),
             numbers);
}

void TPreOrderPage::CommitSelected() {
    const int number = SelectedNumber();
    const auto order = store_->GetPreOrder(number);
    if (order && order->Line.State == TZyqStore::Waiting)
        Send(tradedesk::ConfirmOrderText(order->Request.Order, account_.Set().Caption), {number});
}

void TPreOrderPage::Send(const QString& question, const std::vector<int>& numbers) {
    if (!sending_.empty()) return;
    // Warns of orders from earlier days, whose prices may be outdated. A program that is left running keeps
    // them.
    const QString today = foundation::BeijingTime().toString(QStringLiteral("yyyyMMdd"));
    const auto old = std::ranges::count_if(
        numbers, [&](int number) { return !store_->GetPreOrder(number)->Line.MadeAt.startsWith(today); });
    const QString warning =
        old == 0 ? QString() : QStringLiteral("\r\n\r\n其中%1张是以前的交易日准备的。").arg(old);
    const auto getChange = [this, &numbers, follow = account_.Follow()] {
        const bool isWaiting = std::ranges::all_of(numbers, [this](int number) {
            return store_->GetPreOrder(number)->Line.State == TZyqStore::Waiting;
        });
        return isWaiting ? follow() : QStringLiteral("没有发出：预埋单已经有了变化，请重新操作");
    };
    if (!foundation::AskAndRecheck(question + warning, getChange, foundation::EAnswers::OkCancel, this))
        return;
    sending_ = {numbers.rbegin(), numbers.rend()};
    EnableCommits(false);
    SendNext();
}

void TPreOrderPage::EnableCommits(bool on) {
    for (QPushButton* const button : commits_)
        button->setEnabled(on);
}

QString TPreOrderPage::Name(int number) const {
    return QStringLiteral("预备单%1 ").arg(number) +
           tradedesk::OrderText(store_->GetPreOrder(number)->Request.Order);
}

QString TPreOrderPage::Names(const std::vector<int>& numbers) const {
    QString lines;
    for (const int number : numbers)
        lines += QStringLiteral("\r\n") + Name(number);
    return lines;
}

bool TPreOrderPage::AskToDelete(const QString& question, const std::function<QString()>& getChange) {
    const QPointer<TPreOrderPage> page(this);
    isAsking_ = true;
    const bool isYes =
        foundation::AskAndRecheck(question, getChange, foundation::EAnswers::NoByDefault, this);
    if (!page) return false;
    isAsking_ = false;
    // Queued, as the caller deletes the orders first.
    if (std::exchange(isHeldUp_, false))
        QMetaObject::invokeMethod(this, &TPreOrderPage::SendNext, Qt::QueuedConnection);
    return isYes;
}

void TPreOrderPage::SendNext() {
    isHeldUp_ = isAsking_;
    if (isHeldUp_) return;
    // Skips orders that were sent or deleted meanwhile.
    while (!sending_.empty() && !store_->PreOrders.MarkSubmitted(sending_.back()))
        sending_.pop_back();
    Q_EMIT store_->Changed();
    if (sending_.empty()) return Finish();
    const int number = sending_.back();
    account_.PlaceOrder(
        store_->GetPreOrder(number)->Request.Order,
        [page = QPointer(this), store = store_, number](const TPageSetAccount::TResult& result) {
            if (trading::FateOfOrder(result.Answer) == EFate::NotSent)
                store->PreOrders.SetNotSent(number);
            else
                store->PreOrders.SetAnswer(number, result.Text);
            if (page) page->TakeResult(number, result);
        });
}

void TPreOrderPage::TakeResult(int number, const TPageSetAccount::TResult& result) {
    sending_.pop_back();
    const EFate fate = trading::FateOfOrder(result.Answer);
    if (!result.Answer.Ok) {
        const QString order = tradedesk::OrderText(store_->GetPreOrder(number)->Request.Order);
        untold_ += Name(number) + (result.Text.startsWith(order) ? result.Text.sliced(order.size())
                                                                 : QStringLiteral("\r\n") + result.Text);
        if (fate != EFate::NotSent) failed_ += number;
    }
    Q_EMIT store_->Changed();
    if (fate == EFate::Answered) return QTimer::singleShot(SendPause, this, &TPreOrderPage::SendNext);
    // The remaining orders are not tried, as they would fail as well.
    for (; !sending_.empty(); sending_.pop_back())
        untold_ += Name(sending_.back()) + QStringLiteral("\r\n没有发出");
    Finish();
}

void TPreOrderPage::Finish() {
    EnableCommits(true);
    const QStringList failures = std::exchange(untold_, {});
    if (failures.isEmpty()) return;
    tradedesk::TellResult(
        false, QStringLiteral("有%1张预埋单没有成功，或者不知道结果：\r\n\r\n%2")
                   .arg(QString::number(failures.size()), failures.join(QStringLiteral("\r\n\r\n"))));
}

void TPreOrderPage::DropSelected() {
    const int number = SelectedNumber();
    if (failed_.remove(number)) return Q_EMIT store_->Changed();
    const auto isWaiting = [&] { return std::ranges::count(WaitingNumbers(), number) > 0; };
    const auto getChange = [&] { return isWaiting() ? QString() : QStringLiteral("没有删除：它已经发出"); };
    if (isWaiting() &&
        AskToDelete(QStringLiteral("确定删除这张预埋单?\r\n%1").arg(Name(number)), getChange) &&
        store_->PreOrders.MarkDeleted(number))
        Q_EMIT store_->Changed();
}

void TPreOrderPage::DropAll() {
    const std::vector<int> numbers = WaitingNumbers();
    const auto getChange = [&] {
        return WaitingNumbers() == numbers ? QString()
                                           : QStringLiteral("没有删除：预埋单已经有了变化，请重新操作");
    };
    if (numbers.empty() || !AskToDelete(QStringLiteral("确定删除全部%1张没有发出的预埋单?\r\n%2")
                                            .arg(QString::number(numbers.size()), Names(numbers)),
                                        getChange))
        return;
    for (const int number : numbers)
        store_->PreOrders.MarkDeleted(number);
    Q_EMIT store_->Changed();
}

}  // namespace tradesets
