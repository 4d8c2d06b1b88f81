#include "trading/PreOrderSender.h"

#include <QPointer>

#include <algorithm>

#include "foundation/Times.h"
#include "trading/MarketDay.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

const QString LineEnd = QStringLiteral("\r\n"), NotSent = QStringLiteral("没有发出");

}  // namespace

TPreOrderSender::TPreOrderSender(std::shared_ptr<TPreOrderList> orders, TUse use)
    : orders_(std::move(orders)), use_(std::move(use)) {}

QStringList TPreOrderSender::TakeOver() {
    orders_->ReadAgain();
    QStringList names;
    for (const QStringList& row : GetRows(false)) {
        const int number = row[Number].toInt();
        if (row[State] != TPreOrderList::Submitted || row[Result] != TPreOrderList::None) continue;
        orders_->SetAnswer(number, TPreOrderList::UnknownText);
        names.prepend(Name(number));
    }
    return names;
}

TStoredOrders::TOrder TPreOrderSender::Get(int number) const {
    TStoredOrders::TOrder order = *orders_->Get(number);
    if (unwritten_.contains(number)) order.State = TPreOrderList::Submitted;
    order.Result = notes_.value(number, order.Result);
    return order;
}

QList<QStringList> TPreOrderSender::GetRows(bool onlyOpen) const {
    QList<QStringList> rows;
    for (int number = int(orders_->Lines().size()) - 1; number >= 0; --number) {
        const TStoredOrders::TOrder line = Get(number);
        const auto [order, mode] = TOrderLine::Read(line.Text);
        if (order.Account != use_.GetAccount()) continue;
        if (onlyOpen && !IsWaiting(number) && !TPreOrderList::HasFailed(line)) continue;
        rows.append({line.State, QString::number(number), order.Code, use_.KindText(order.OpenClose),
                     BuySellText(order.BuySell), order.Price, QString::number(order.Quantity), line.MadeAt,
                     line.DoneAt, line.Result, OrderModeText(mode)});
    }
    return rows;
}

QList<int> TPreOrderSender::GetWaiting(const QList<QStringList>& rows) const {
    QList<int> numbers;
    for (const QStringList& row : rows)
        if (const int number = row[Number].toInt(); IsWaiting(number)) numbers.append(number);
    std::ranges::sort(numbers);
    return numbers;
}

qsizetype TPreOrderSender::CountOld(const QList<int>& numbers) const {
    const QDate today = NightDay(foundation::BeijingTime());
    return std::ranges::count_if(numbers, [&](int number) {
        return NightDay(QDateTime::fromString(orders_->Get(number)->MadeAt, TPreOrderList::TimeForm)) !=
               today;
    });
}

TPlacedOrder TPreOrderSender::GetOrder(int number) const {
    return TOrderLine::Read(orders_->Get(number)->Text).Order;
}

QString TPreOrderSender::Name(int number) const {
    return QStringLiteral("预备单 %1：%2").arg(QString::number(number), use_.Describe(GetOrder(number)));
}

QString TPreOrderSender::Names(const QList<int>& numbers) const {
    QStringList names;
    for (const int number : numbers)
        names.append(Name(number));
    return names.join(LineEnd);
}

void TPreOrderSender::Send(const QList<int>& numbers) {
    next_ += numbers;
    SendNext();
}

void TPreOrderSender::SendNext() {
    next_.removeIf([this](int number) { return !IsWaiting(number); });
    Q_EMIT Changed();
    if (isUnderWay_) return;
    if (next_.isEmpty()) return Finish();
    if (isAsking_) return;  // `Delete` goes on
    isUnderWay_ = true;
    const int number = next_.front();
    const QPointer sender(this);
    use_.Place(
        GetOrder(number), [sender, number] { return sender && sender->Begin(number); },
        [sender, number, orders = orders_](const TTradeAnswer& answer) {
            // The page may have been closed, but the list is still there.
            if (FateOfOrder(answer) == EFate::NotSent)
                orders->SetNotSent(number);
            else
                orders->SetAnswer(number, answer.Text);
            if (sender) sender->TakeAnswer(number, answer);
        });
}

bool TPreOrderSender::Begin(int number) {
    // Other requests may have been sent first, and the user may be deleting the order, or have deleted it.
    if (isAsking_ || !IsWaiting(number) || !next_.removeOne(number)) {
        isUnderWay_ = false;
        SendNext();
        return false;
    }
    notes_.remove(number);
    // The order is sent even if the file can't be written. `Finish` tells the user.
    if (!orders_->MarkSubmitted(number)) unwritten_.insert(number);
    Q_EMIT Changed();
    return true;
}

void TPreOrderSender::TakeAnswer(int number, const TTradeAnswer& answer) {
    next_.removeOne(number);  // `Begin` isn't called for an order that has waited too long
    const EFate fate = FateOfOrder(answer);
    QString text = answer.Text;
    if (fate == EFate::NotSent) {
        unwritten_.remove(number);
        if (!text.contains(NotSent)) text.prepend(NotSent + u'：');
    }
    if (!answer.Ok) untold_ += Name(number) + LineEnd + text;
    notes_[number] = text.simplified();  // for one line of the list
    isUnderWay_ = false;
    if (fate != EFate::Answered)
        // The others are not tried, as they would fail as well.
        for (const int other : std::exchange(next_, {}))
            if (IsWaiting(other)) untold_ += Name(other) + LineEnd + NotSent;
    SendNext();
}

void TPreOrderSender::Finish() {
    QStringList texts = std::exchange(untold_, {});
    if (!texts.isEmpty())
        texts.prepend(QStringLiteral("有%1张预埋单没有成功，或者不知道结果：").arg(texts.size()));
    if (const QString unwritten = WriteSent(); !unwritten.isEmpty()) texts += unwritten;
    if (!texts.isEmpty()) Q_EMIT Failed(texts.join(LineEnd + LineEnd));
}

bool TPreOrderSender::Delete(const QList<QStringList>& rows,
                             const std::function<bool(const QString& question)>& ask) {
    const QList<int> waiting = GetWaiting(rows);
    QList<int> failed;
    for (const QStringList& row : rows)
        if (const int number = row[Number].toInt(); TPreOrderList::HasFailed(Get(number))) failed += number;
    QString question = QStringLiteral("确定删除%1张没有发出的预埋单？").arg(waiting.size());
    if (!failed.isEmpty()) question += QStringLiteral("另外%1张没有成功的也会删除。").arg(failed.size());
    const QPointer sender(this);
    isAsking_ = true;
    const bool isYes = waiting.isEmpty() || ask(question + LineEnd + Names(waiting));
    if (!sender) return true;
    isAsking_ = false;
    for (const int number : isYes ? waiting + failed : QList<int>()) {
        next_.removeAll(number);  // also if the file can't be written, and the order goes on waiting
        notes_.remove(number);
        if (orders_->MarkDeleted(number)) unwritten_.remove(number);
    }
    SendNext();
    return !failed.isEmpty() || !waiting.isEmpty();
}

QString TPreOrderSender::WriteSent() {
    for (const int number : unwritten_.values()) {
        if (!orders_->MarkSubmitted(number)) continue;
        unwritten_.remove(number);
        if (notes_.contains(number)) orders_->SetAnswer(number, notes_[number]);
    }
    if (unwritten_.isEmpty()) return {};
    return QStringLiteral("以下预埋单已经发出，但文件不能写入：下次启动后它们仍显示“未发出”，不要再发。") +
           LineEnd + Names(unwritten_.values());
}

}  // namespace trading
