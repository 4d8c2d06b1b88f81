#include "trading/PreOrders.h"

#include <QFile>

#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "trading/LineRequest.h"

namespace trading {

namespace {

const QString None = QStringLiteral("--"), Submitted = QStringLiteral("已提交"),
              Deleted = QStringLiteral("已删除");

QString Now() {
    return foundation::FromSec1900(foundation::BeijingNow()).toString(QStringLiteral("yyyyMMdd HH:mm:ss"));
}

}  // namespace

TOrderLines::TOrderLines(QString waiting, QString path)
    : waiting_(std::move(waiting)), path_(std::move(path)) {
    if (path_.isEmpty()) return;
    QFile file(path_);
    if (!file.exists()) {
        Save({});
        return;
    }
    isReadable_ = file.open(QIODevice::ReadOnly);
    QString text = platform::FromGbk(file.readAll());
    lines_ = text.remove(u'\r').split(u'\n');
    while (!lines_.isEmpty() && lines_.last().isEmpty())
        lines_.removeLast();
    if (!isReadable_) foundation::ReportUnsaved(QStringLiteral("%1: %2").arg(path_, file.errorString()));
}

bool TOrderLines::Save(QStringList lines) {
    QString error = QStringLiteral("%1: 文件不能读取").arg(path_);
    const QString text =
        lines.isEmpty() ? QString() : lines.join(QStringLiteral("\r\n")) + QStringLiteral("\r\n");
    // Over a file that couldn't be read, other orders would be lost.
    if (!path_.isEmpty() &&
        !(isReadable_ && platform::WriteFileSafely(path_, platform::ToGbk(text), &error))) {
        foundation::ReportUnsaved(error);
        return false;
    }
    lines_ = std::move(lines);
    return true;
}

int TOrderLines::Add(const QString& orderText) {
    const int number = int(lines_.size());
    const QStringList status{QString::number(number), Now(), None, None, waiting_};
    return Save(lines_ + QStringList(orderText + u';' + status.join(u'|'))) ? number : -1;
}

std::optional<TOrderLines::TOrder> TOrderLines::Get(int number) const {
    if (number < 0 || number >= lines_.size()) return std::nullopt;
    const QStringList status = lines_[number].section(u';', 1, 1).split(u'|');
    return TOrder{lines_[number].section(u';', 0, 0),
                  status.value(0),
                  status.value(1),
                  status.value(2),
                  status.value(3),
                  status.value(4)};
}

bool TOrderLines::IsWaiting(int number) const {
    const std::optional<TOrder> order = Get(number);
    return order && order->State == waiting_;
}

bool TOrderLines::Rewrite(int number, const QString& doneAt, const QString& result, const QString& state) {
    const std::optional<TOrder> order = Get(number);
    if (!order) return false;
    QStringList lines = lines_;
    lines[number] =
        order->Text + u';' +
        QStringList{order->Number, order->MadeAt, doneAt, EscapeProtocolText(result), state, {}}.join(u'|');
    return Save(std::move(lines));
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
    return IsWaiting(number) && Rewrite(number, Now(), Deleted, Deleted);
}

}  // namespace trading
