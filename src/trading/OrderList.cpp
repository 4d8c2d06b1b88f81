#include "trading/OrderList.h"

namespace trading {

QStringList DefaultOrderTitles() {
    return QStringLiteral("状态;委托号;帐户;合约;开平;买卖;价格;数量;成交数量;撤单数量;时间;主场单号;备注")
        .split(u';');
}

int FindAccount(const QStringList& accounts, const QString& name) {
    if (const qsizetype exact = accounts.indexOf(name); exact >= 0) return int(exact);
    bool isNumber = false;
    const qlonglong number = name.toLongLong(&isNumber);
    int found = -1;
    for (int i = 0; isNumber && i < accounts.size(); ++i) {
        bool isAlso = false;
        if (accounts[i].toLongLong(&isAlso) != number || !isAlso) continue;
        if (found >= 0) return -2;
        found = i;
    }
    return found;
}

}  // namespace trading
