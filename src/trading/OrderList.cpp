#include "trading/OrderList.h"

#include <algorithm>

#include "trading/CounterHub.h"
#include "trading/OrderTexts.h"

namespace trading {

namespace {

// What the list says of an order before its server does.
const QString ReportedWord = QStringLiteral("已报"), PartDealtWord = QStringLiteral("部成"),
              CancelledWord = QStringLiteral("已撤"), PartCancelledWord = QStringLiteral("部撤");

constexpr qint64 LongestQuery = 60000;
/// A report may come on its own connection after the list that contains it.
constexpr qint64 SlowestReport = 500;

/// Numbers of the first kind of counter become words, by the column's title.
void NumbersToWords(const QStringList& titles, QStringList& cells) {
    cells[0] = EntrustStateText(cells[0]);
    for (qsizetype i = 1; i < std::min(cells.size(), titles.size()); ++i)
        if (titles[i].contains(QStringLiteral("买卖")))
            cells[i] = BuySellText(EBuySell(cells[i].toInt()));
        else if (titles[i].contains(QStringLiteral("开平")))
            cells[i] = OpenCloseText(EOpenClose(cells[i].toInt()));
}

QString WithoutLeadingZeros(const QString& text) {
    bool isNumber = false;
    const qlonglong number = text.toLongLong(&isNumber);
    return isNumber ? QString::number(number) : text;
}

void SetRestCancelled(TOrderList::TRow& row) {
    const qint64 rest =
        row.Cell(TOrderList::Quantity).toLongLong() - row.Cell(TOrderList::Dealt).toLongLong();
    row.Set(TOrderList::Cancelled, QString::number(std::max<qint64>(rest, 0)));
}

void AssumeCancelled(TOrderList::TRow& row) {
    const bool isWhole = row.GetState() == EOrderState::Reported;
    row.Set(TOrderList::State, isWhole ? CancelledWord : PartCancelledWord);
    row.IsCancelAssumed = true;
    SetRestCancelled(row);
}

}  // namespace

void TOrderList::TRow::Set(int place, const QString& text) {
    while (Cells.size() <= place)
        Cells += QString();
    Cells[place] = text;
}

EOrderState TOrderList::TRow::GetState() const {
    return ReadOrderState(Cell(State));
}

bool TOrderList::TRow::HasEnded() const {
    return trading::HasEnded(GetState(), Cell(Quantity).toLongLong(), Cell(Dealt).toLongLong(),
                             Cell(Cancelled).toLongLong());
}

bool TOrderList::Replace(ECounterType type, const QString& account, const TAnswerTable& table, qint64 askedAt,
                         qint64 answeredAt) {
    std::vector<TRow> newer;
    for (const TRow& row : rows_)
        if (row.Owner == account && row.ChangedAt > askedAt) newer.push_back(row);
    std::erase_if(rows_, [&](const TRow& row) { return row.Owner == account; });

    for (QStringList cells : table.Rows) {
        if (type == ECounterType::One)
            NumbersToWords(table.Titles, cells);
        else if (cells.size() > Account)
            cells[Account] = WithoutLeadingZeros(cells[Account]);
        rows_.push_back({cells, account, askedAt, answeredAt});
    }
    for (const TRow& row : newer) {
        TRow* const listed = FindRow(row.Cell(OrderNo));
        if (!listed)
            rows_.insert(rows_.begin(), row);
        else if (row.IsCancelAssumed && CanCancel(*listed)) {
            AssumeCancelled(*listed);
            listed->ChangedAt = row.ChangedAt;
        }
    }

    bool sure = true;
    for (const TRecentReport& recent : recent_) {
        const TRow* const row = Find(recent.Report.OrderNo);
        if (recent.ArrivedAt >= askedAt && row && row->Owner == account && row->AskedAt == askedAt)
            sure &= Apply(recent.Report, recent.ArrivedAt) != EReport::Unsure;
    }
    return sure;
}

void TOrderList::AddPlaced(ECounterType type, const TPlacedOrder& order, QTime time) {
    const QString zero = QStringLiteral("0"), none = QStringLiteral("-");
    QStringList cells{ReportedWord,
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
    const qint64 now = TCounterHub::Now();
    if (const TRow* const row = Find(order.OrderNo)) {
        if (std::max(row->AnsweredAt, row->ChangedAt) + LongestQuery > now) return;
        rows_.erase(rows_.begin() + (row - rows_.data()));  // an earlier day's
    }
    rows_.insert(rows_.begin(), {.Cells = cells, .Owner = order.Account, .ChangedAt = now});
}

TOrderList::EReport TOrderList::ApplyReport(const TOrderReport& report, qint64 arrivedAt) {
    while (!recent_.empty() && recent_.front().ArrivedAt + LongestQuery < arrivedAt)
        recent_.pop_front();
    recent_.push_back({report, arrivedAt});
    return Apply(report, arrivedAt);
}

const TOrderList::TRow* TOrderList::Find(const QString& orderNo) const {
    const auto row = std::ranges::find_if(
        rows_, [&](const TRow& candidate) { return candidate.Cell(OrderNo) == orderNo; });
    return orderNo.isEmpty() || row == rows_.end() ? nullptr : &*row;
}

TOrderList::EReport TOrderList::Apply(const TOrderReport& report, qint64 arrivedAt) {
    TRow* const row = FindRow(report.OrderNo);
    if (!row) return EReport::NoOrder;
    const QString stateBefore = row->Cell(State);
    const qint64 before = row->Cell(Dealt).toLongLong(), quantity = row->Cell(Quantity).toLongLong();
    if (row->HasEnded() && !CanCancel(*row) && !row->IsCancelAssumed) return EReport::Ended;

    QString word = report.State;
    const EOrderState told = ReadOrderState(word);
    if (report.Dealt && report.IsOneDeal) {
        if (arrivedAt < row->AskedAt) return EReport::Ended;
        if (arrivedAt <= row->AnsweredAt + SlowestReport) return EReport::Unsure;
        const qint64 dealt = std::min(before + *report.Dealt, quantity);
        row->Set(Dealt, QString::number(dealt));
        if (!report.DealPrice.isEmpty()) row->Set(Price, report.DealPrice);
        if (dealt < quantity) word = PartDealtWord;
    } else if (!report.IsOneDeal) {
        // A last report that doesn't name the whole quantity tells of its own deal only.
        if (report.Dealt) {
            const bool isLastDeal = told == EOrderState::Dealt && *report.Dealt != quantity;
            const qint64 dealt =
                isLastDeal ? before + *report.Dealt : std::max<qint64>(before, *report.Dealt);
            row->Set(Dealt, QString::number(std::min(dealt, quantity)));
        }
        if (report.Cancelled) row->Set(Cancelled, *report.Cancelled);
        row->Set(DealPrice, report.DealPrice);
    }
    const EOrderState state = ReadOrderState(word);
    if (row->IsCancelAssumed && CanBeCancelled(state))
        // Older than the cancel: only its deals count.
        word = row->Cell(Dealt).toLongLong() > 0 ? PartCancelledWord : stateBefore;
    else if (trading::HasEnded(state, 0, 0, 0))
        row->IsCancelAssumed = false;
    if (!word.isEmpty()) row->Set(State, word);
    const EOrderState after = ReadOrderState(word);
    if ((after == EOrderState::Cancelled || after == EOrderState::PartCancelled) && !report.Cancelled)
        SetRestCancelled(*row);
    return EReport::Changed;
}

bool TOrderList::CanCancel(const TRow& row) {
    return CanBeCancelled(row.GetState());
}

void TOrderList::SetCancelled(const QString& orderNo, const QString& account) {
    for (TRow& row : rows_) {
        if (row.Cell(OrderNo) != orderNo || row.Owner != account || !CanCancel(row)) continue;
        AssumeCancelled(row);
        row.ChangedAt = TCounterHub::Now();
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
