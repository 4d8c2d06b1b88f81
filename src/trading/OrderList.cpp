#include "trading/OrderList.h"

#include <algorithm>

#include "trading/OrderTexts.h"

namespace trading {

namespace {

const QString IsReported = QStringLiteral("已报"), IsPartDealt = QStringLiteral("部成"),
              IsDealt = QStringLiteral("已成"), IsCancelled = QStringLiteral("已撤"),
              IsPartCancelled = QStringLiteral("部撤"), IsVoid = QStringLiteral("废单");

bool IsFinal(const QString& state) {
    return state == IsDealt || state == IsCancelled || state == IsVoid;
}

/// Numbers of the first kind of counter become words, by the column's title.
void NumbersToWords(const QStringList& titles, QStringList& cells) {
    cells[0] = EntrustStateText(cells[0]);
    for (qsizetype i = 1; i < std::min(cells.size(), titles.size()); ++i)
        if (titles[i].contains(QStringLiteral("买卖")))
            cells[i] = BuySellText(cells[i].toInt());
        else if (titles[i].contains(QStringLiteral("开平")))
            cells[i] = OpenCloseText(cells[i].toInt());
}

QString WithoutLeadingZeros(const QString& text) {
    bool isNumber = false;
    const qlonglong number = text.toLongLong(&isNumber);
    return isNumber ? QString::number(number) : text;
}

}  // namespace

void TOrderList::TRow::Set(int place, const QString& text) {
    while (Cells.size() <= place)
        Cells += QString();
    Cells[place] = text;
}

void TOrderList::Append(ECounterType type, const TAnswerTable& table, qint64 askedAt, qint64 answeredAt) {
    for (QStringList cells : table.Rows) {
        if (type == ECounterType::One)
            NumbersToWords(table.Titles, cells);
        else if (cells.size() > Account)
            cells[Account] = WithoutLeadingZeros(cells[Account]);
        rows_.push_back({cells, askedAt, answeredAt});
    }
}

void TOrderList::AddPlaced(ECounterType type, const TPlacedOrder& order, QTime time) {
    const QString zero = QStringLiteral("0"), none = QStringLiteral("-");
    QStringList cells{IsReported,
                      order.OrderNo,
                      order.Account,
                      order.Code,
                      OpenCloseText(order.OpenClose),
                      BuySellText(order.BuySell),
                      order.Price,
                      QString::number(order.Quantity),
                      zero,
                      zero,
                      time.toString(QStringLiteral("hh:mm:ss")),
                      none,
                      none};
    if (type == ECounterType::One) cells << QStringLiteral("0.0") << zero << zero;
    rows_.insert(rows_.begin(), {cells});
}

TOrderList::EReport TOrderList::ApplyReport(const TOrderReport& report, qint64 arrivedAt) {
    const auto row = std::ranges::find_if(rows_, [&](const TRow& candidate) {
        return !report.OrderNo.isEmpty() && candidate.Cell(OrderNo) == report.OrderNo;
    });
    if (row == rows_.end()) return EReport::NoOrder;
    const QString before = row->Cell(State);
    if (IsFinal(before) && !row->IsCancelAssumed) return EReport::NoOrder;

    QString state = report.State;
    if (report.Dealt && report.IsOneDeal) {
        if (arrivedAt < row->AskedAt) return EReport::NoOrder;
        if (arrivedAt <= row->AnsweredAt) return EReport::Unsure;
        const int dealt = row->Cell(Dealt).toInt() + *report.Dealt;
        row->Set(Dealt, QString::number(dealt));
        if (!report.DealPrice.isEmpty()) row->Set(Price, report.DealPrice);
        if (dealt < row->Cell(Quantity).toInt()) state = IsPartDealt;
    } else if (!report.IsOneDeal) {
        if (report.Dealt) row->Set(Dealt, QString::number(*report.Dealt));
        if (report.Cancelled) row->Set(Cancelled, *report.Cancelled);
        row->Set(DealPrice, report.DealPrice);
    }
    if (row->IsCancelAssumed && (state == IsReported || state == IsPartDealt))
        // Older than the cancel: only its deals count.
        state = row->Cell(Dealt).toInt() > 0 ? IsPartCancelled : before;
    else if (IsFinal(state))
        row->IsCancelAssumed = false;
    if (!state.isEmpty()) row->Set(State, state);
    return EReport::Changed;
}

bool TOrderList::CanCancel(const TRow& row) {
    return row.Cell(State).contains(IsReported) || row.Cell(State).contains(IsPartDealt);
}

void TOrderList::SetCancelled(const QString& orderNo, const QString& account) {
    for (TRow& row : rows_) {
        if (row.Cell(OrderNo) != orderNo || row.Cell(Account) != account || !CanCancel(row)) continue;
        row.Set(State, row.Cell(State).contains(IsReported) ? IsCancelled : IsPartCancelled);
        row.IsCancelAssumed = true;
    }
}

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
