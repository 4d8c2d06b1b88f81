#include "trading/PreOrders.h"

#include <QFileInfo>

#include <algorithm>

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Overwrite.h"
#include "platform/Paths.h"
#include "trading/LineRequest.h"

namespace trading {

namespace {

const QString &None = TPreOrderList::None, &Submitted = TPreOrderList::Submitted;
const QString Deleted = QStringLiteral("已删除");

QString Now() {
    return foundation::BeijingTime().toString(TStoredOrders::TimeForm);
}

QStringList ReadLines(const QString& path, bool& isReadable) {
    QString text = platform::FromGbk(platform::ReadWholeFile(path, &isReadable));
    QStringList lines = text.remove(u'\r').split(u'\n');
    while (!lines.isEmpty() && lines.last().isEmpty())
        lines.removeLast();
    return lines;
}

QString ToText(const QStringList& lines) {
    return lines.isEmpty() ? QString() : lines.join(QStringLiteral("\r\n")) + QStringLiteral("\r\n");
}

}  // namespace

TStoredOrders::TStoredOrders(QString waiting, QString path)
    : waiting_(std::move(waiting)), path_(std::move(path)) {
    if (path_.isEmpty()) return;
    if (!QFileInfo::exists(path_)) {
        Save({});
        return;
    }
    lines_ = ReadLines(path_, isReadable_);
    if (!isReadable_) {
        foundation::ReportUnsaved(QStringLiteral("%1: 文件不能读取").arg(path_));
        return;
    }
    const auto end = std::find_if_not(lines_.cbegin(), lines_.cend(),
                                      [this](const QString& line) { return IsWhole(line); });
    if (end == lines_.cend()) return;
    const QStringList whole = lines_.first(end - lines_.cbegin());
    foundation::KeepDamagedFile(
        path_, QStringLiteral("预埋单文件 %1 已损坏，只读出 %2 笔。").arg(path_).arg(whole.size()));
    lines_.clear();
    if (!Save(whole)) lines_ = whole;
}

bool TStoredOrders::IsWhole(const QString& line) const {
    const QString state = line.section(u';', 1, 1).section(u'|', 4, 4);
    return (state == waiting_ || state == Submitted || state == Deleted) && !line.contains(QChar(0));
}

void TStoredOrders::ReadAgain() {
    if (path_.isEmpty()) return;
    bool isReadable = false;
    QStringList lines = ReadLines(path_, isReadable);
    const bool isWhole =
        std::all_of(lines.cbegin(), lines.cend(), [this](const QString& line) { return IsWhole(line); });
    if (isReadable && isWhole && lines.size() >= lines_.size()) lines_ = std::move(lines);
}

bool TStoredOrders::Save(QStringList lines) {
    QString error = QStringLiteral("%1: 文件不能读取").arg(path_);
    // A file that couldn't be read isn't overwritten, as its orders would be lost.
    if (!path_.isEmpty() &&
        !(isReadable_ && platform::WriteFileSafely(path_, platform::ToGbk(ToText(lines)), &error))) {
        foundation::ReportUnsaved(error);
        return false;
    }
    lines_ = std::move(lines);
    return true;
}

int TStoredOrders::Add(const QString& orderText) {
    ReadAgain();
    const int number = int(lines_.size());
    const QStringList status{QString::number(number), Now(), None, None, waiting_};
    return Save(lines_ + QStringList(orderText + u';' + status.join(u'|'))) ? number : -1;
}

std::optional<TStoredOrders::TOrder> TStoredOrders::Get(int number) const {
    return number < 0 || number >= lines_.size() ? std::nullopt : std::optional(Read(lines_[number]));
}

TStoredOrders::TOrder TStoredOrders::Read(const QString& line) {
    const QStringList status = line.section(u';', 1, 1).split(u'|');
    return {line.section(u';', 0, 0), status.value(0), status.value(1),
            status.value(2),          status.value(3), status.value(4)};
}

bool TStoredOrders::IsWaiting(int number) const {
    const std::optional<TOrder> order = Get(number);
    return order && order->State == waiting_;
}

bool TStoredOrders::Rewrite(int number, const QString& doneAt, const QString& result, const QString& state) {
    ReadAgain();
    const std::optional<TOrder> order = Get(number);
    if (!order) return false;
    QStringList lines = lines_;
    lines[number] =
        order->Text + u';' +
        QStringList{order->Number, order->MadeAt, doneAt, EscapeProtocolText(result), state, {}}.join(u'|');
    return Save(std::move(lines)) || OverwriteState(number, state);
}

bool TStoredOrders::OverwriteState(int number, const QString& state) {
    const TOrder order = *Get(number);
    const QString before = order.Text + u';' +
                           QStringList{order.Number, order.MadeAt, order.DoneAt, order.Result, {}}.join(u'|');
    const QByteArray place = platform::ToGbk(ToText(lines_.first(number)) + before);
    if (!platform::OverwriteInFile(path_, place.size(), platform::ToGbk(order.State), platform::ToGbk(state)))
        return false;
    lines_[number].replace(before.size(), order.State.size(), state);
    return true;
}

bool TPreOrderList::HasFailed(const TOrder& order) {
    return order.State == Submitted && order.Result != None &&
           (order.Result.startsWith(UnknownText) || !SaysSuccess(order.Result));
}

bool TPreOrderList::HasOpen(const QString& path) {
    bool isReadable = false;
    return std::ranges::any_of(ReadLines(path, isReadable), [](const QString& line) {
        const TOrder order = Read(line);
        return order.Result == None || HasFailed(order);
    });
}

bool TPreOrderList::MarkSubmitted(int number) {
    return IsWaiting(number) && Rewrite(number, Now(), None, Submitted);
}

void TPreOrderList::SetAnswer(int number, const QString& answer) {
    if (const std::optional<TOrder> order = Get(number); order && order->State == Submitted)
        Rewrite(number, order->DoneAt, answer, Submitted);
}

void TPreOrderList::SetNotSent(int number) {
    if (const std::optional<TOrder> order = Get(number); order && order->State == Submitted)
        Rewrite(number, None, None, waiting_);
}

bool TPreOrderList::MarkDeleted(int number) {
    const std::optional<TOrder> order = Get(number);
    if (order && HasFailed(*order)) return Rewrite(number, order->DoneAt, order->Result, Deleted);
    return IsWaiting(number) && Rewrite(number, Now(), Deleted, Deleted);
}

}  // namespace trading
