#include "trading/OrderIdentity.h"

namespace trading {

QString WithoutZeros(const QString& number) {
    bool isNumber = false;
    const qlonglong value = number.toLongLong(&isNumber);
    return isNumber ? QString::number(value) : number;
}

bool IsSameOrder(const TOrderIdentity& one, const TOrderIdentity& other) {
    const auto differ = [](const auto& a, const auto& b, const auto& none) {
        return a != none && b != none && a != b;
    };
    const auto isClosing = [](EOpenClose way) { return way != EOpenClose::Open; };
    return WithoutZeros(one.OrderNo) == WithoutZeros(other.OrderNo) &&
           (one.Account.isEmpty() || other.Account.isEmpty() ||
            WithoutZeros(one.Account) == WithoutZeros(other.Account)) &&
           (one.Code.isEmpty() || other.Code.isEmpty() ||
            one.Code.compare(other.Code, Qt::CaseInsensitive) == 0) &&
           !differ(one.BuySell, other.BuySell, EBuySell::None) &&
           (one.OpenClose == EOpenClose::None || other.OpenClose == EOpenClose::None ||
            isClosing(one.OpenClose) == isClosing(other.OpenClose)) &&
           !differ(one.Quantity, other.Quantity, 0) && !differ(one.Time, other.Time, QTime());
}

QTime ParseOrderTime(const QString& text) {
    const QString last = text.trimmed().section(u' ', -1).section(u'_', -1);
    if (last.contains(u':')) return QTime::fromString(last.section(u'.', 0, 0), QStringLiteral("H:m:s"));
    bool isNumber = false;
    const int number = last.toInt(&isNumber);
    if (!isNumber || last.size() < 5 || last.size() > 6) return {};
    return QTime(number / 10000, number / 100 % 100, number % 100);
}

QDateTime MomentOf(QTime time, const QDateTime& now) {
    const QDateTime moment(now.date(), time.isValid() ? time : QTime(0, 0), Qt::UTC);
    return moment > now.addSecs(ClockError) ? moment.addDays(-1) : moment;
}

}  // namespace trading
