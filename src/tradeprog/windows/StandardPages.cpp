#include "tradeprog/windows/StandardPages.h"

#include "tradeprog/core/Operations.h"
#include "tradeprog/windows/MainForm.h"

namespace tradeprog {

void AddStandardPages(TMainForm& form) {
    TOrderDesk& desk = form.GetDesk();
    const QStringList orders = OrderTitles();
    const QString all = QStringLiteral("1000");
    const QStringList closes =
        QStringLiteral(
            "委托号;转让日期;转让时间;合约;买入/卖出;订货价;转让价;转让数量;转让盈亏;订货日期;订货时间")
            .split(u';');
    form.AddPage(QStringLiteral("F3 委托查询"), new TOrdersPage(desk), Qt::Key_F3);
    form.AddPage(QStringLiteral("F4 成交查询"), new TFillsPage(desk), Qt::Key_F4);
    form.AddPage(QStringLiteral("F6 订货查询"), new TPositionsPage(desk), Qt::Key_F6);
    form.AddPage(QStringLiteral("F7 资金查询"), new TFundsPage(desk), Qt::Key_F7);
    form.AddPage(QStringLiteral("F8 撤单查询"),
                 new TListPage(desk, QStringLiteral("ListViewWDOrder"), orders, {}, OpOrders,
                               {{}, QStringLiteral("34"), {}, {}, all}, true),
                 Qt::Key_F8);
    form.AddPage(QStringLiteral("转让查询"),
                 new TListPage(desk, QStringLiteral("ListViewQueryDrop"), closes,
                               SideColor(closes, QStringLiteral("买入/卖出")), OpCloses, {}));
    form.AddPage(QStringLiteral("历史成交"), new THistoryPage(desk));
    form.AddPage(QStringLiteral("当日明细"),
                 new TListPage(desk, QStringLiteral("ListView1"), orders, OrderColor(orders), OpOrders,
                               {{}, QStringLiteral("123456789ABC"), {}, {}, all}));
}

}  // namespace tradeprog
