#include "tradeprog/later/ConditionList.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>

#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/LineRequest.h"

namespace tradeprog::later {
namespace {

const QString Waiting = QStringLiteral("未报"), UnderWay = QStringLiteral("正报"),
              Yes = QStringLiteral("true"), No = QStringLiteral("false"), None = QStringLiteral("--");

EBuySell SideOf(const QString& text) {
    return text.contains(u'买') ? EBuySell::Buy : text.contains(u'卖') ? EBuySell::Sell : EBuySell::None;
}

EOpenClose KindOf(const QString& text) {
    for (const EOpenClose kind : {EOpenClose::Open, EOpenClose::Close, EOpenClose::CloseToday})
        if (text == OpenCloseText(kind)) return kind;
    return EOpenClose::None;
}

/// Whether the price that the row looks at is where it waits for it; nothing without such a price.
std::optional<bool> IsMet(const QStringList& row, const TClientQuote& quote) {
    using L = TConditionList;
    const QString& reference = row[L::Reference];
    const double price = reference == QStringLiteral("最新价") ? quote.Number(TClientQuote::Last)
                         : reference == QStringLiteral("卖价") ? quote.Number(TClientQuote::Ask1)
                         : reference == QStringLiteral("买价") ? quote.Number(TClientQuote::Bid1)
                                                               : 0;
    const double trigger = row[L::Trigger].toDouble();
    if (!(price > 0) || !(trigger > 0)) return {};
    if (row[L::Way] == QStringLiteral(">=")) return price >= trigger;
    if (row[L::Way] == QStringLiteral("<=")) return price <= trigger;
    return {};
}

}  // namespace

QStringList TConditionList::Titles() {
    return QStringLiteral(
               "状态;合约代码;订货/转让;买入/卖出;委托价格;委托数量;价格标志;触发方式;触发价格;设置触发次数;"
               "已触发次数;是否反转;错误原因;委托单号")
        .split(u';');
}

TConditionList::TConditionList(QString user) : user_(std::move(user)) {
    DeleteOldConditionFiles(user_);
    Load();
}

void TConditionList::Load() {
    const QString text = platform::FromGbk(platform::ReadWholeFile(ConditionFile(user_)));
    for (const QString& record : text.split(u'|')) {
        if (record.trimmed().isEmpty()) continue;
        QStringList row = record.trimmed().split(u';');
        row.resize(ColumnCount);
        row[OrderNo] = QString();
        row[Id] = QString::number(++lastId_);
        // The program ended between the sending and the answer.
        if (row[State] == UnderWay) row[Reason] = QStringLiteral("结果未知，请核对委托");
        rows_.push_back(row);
    }
}

void TConditionList::Save() {
    ++change_;
    if (stopped_) return;
    QString text;
    for (const QStringList& row : rows_) {
        for (int column = State; column <= Reason; ++column) {
            const QString cell = trading::EscapeProtocolText(row[column].trimmed());
            text += QString(cell).replace(u' ', u'_') + u';';
        }
        text += u'|';
    }
    if (!text.isEmpty()) text += QStringLiteral("\r\n");
    const QString path = ConditionFile(user_);
    if (rows_.empty() && !QFileInfo::exists(path)) return;
    QDir().mkpath(QFileInfo(path).path());
    QString error;
    if (!platform::WriteFileSafely(path, platform::ToGbk(text), &error)) foundation::ReportUnsaved(error);
}

QStringList* TConditionList::Find(int id) {
    const auto row = std::find_if(rows_.begin(), rows_.end(),
                                  [id](const QStringList& one) { return one[Id].toInt() == id; });
    return row == rows_.end() ? nullptr : &*row;
}

QString TConditionList::Cell(int id, EColumn column) const {
    const QStringList* row = Find(id);
    return row ? row->at(column) : QString();
}

int TConditionList::CountWaiting() const {
    return int(std::count_if(rows_.begin(), rows_.end(),
                             [](const QStringList& row) { return row[State] == Waiting; }));
}

void TConditionList::Add(const TOrderDraft& order, const TCondition& condition) {
    const QString own = order.Side == EBuySell::Buy ? QStringLiteral("卖价") : QStringLiteral("买价");
    rows_.insert(rows_.begin(),
                 {Waiting, order.Code, OpenCloseText(order.OpenClose), SideText(order.Side), order.Price,
                  order.Quantity, condition.ByLastPrice ? QStringLiteral("最新价") : own, condition.Way,
                  condition.Trigger, condition.Times, QStringLiteral("1"), No, QString(), None,
                  QString::number(++lastId_)});
    Save();
}

void TConditionList::Remove(const QSet<int>& ids) {
    std::erase_if(rows_, [&ids](const QStringList& row) { return ids.contains(row[Id].toInt()); });
    Save();
}

void TConditionList::Change(int id, const QList<std::pair<EColumn, QString>>& cells) {
    QStringList* row = Find(id);
    if (row == nullptr) return;
    for (const auto& [column, text] : cells)
        (*row)[column] = text;
    Save();
}

QList<int> TConditionList::TakeQuote(const TClientQuote& quote) {
    QList<int> due;
    bool changed = false;
    for (QStringList& row : rows_) {
        if (row[State] != Waiting ||
            row[Code].compare(quote.Text(TClientQuote::Code), Qt::CaseInsensitive) != 0)
            continue;
        const std::optional<bool> met = IsMet(row, quote);
        const int wanted = row[Wanted].toInt(), counted = row[Counted].toInt();
        if (!met || wanted < 1 || counted > wanted) continue;
        if (!*met && row[IsOutside] == No) {
            row[IsOutside] = Yes;
            changed = true;
        } else if (*met && row[IsOutside] == Yes && counted < wanted) {
            row[IsOutside] = No;
            row[Counted] = QString::number(counted + 1);
            changed = true;
        } else if (*met && row[IsOutside] == Yes) {
            due.append(row[Id].toInt());
        }
    }
    if (changed) Save();
    return due;
}

std::optional<TOrderDraft> TConditionList::GetOrder(int id) const {
    const QStringList* row = Find(id);
    if (row == nullptr) return {};
    TOrderDraft order{row->at(Code), SideOf(row->at(Side)), KindOf(row->at(Kind)), row->at(Price),
                      row->at(Quantity)};
    const bool isWhole = order.Side != EBuySell::None && order.OpenClose != EOpenClose::None &&
                         order.Price.toDouble() > 0 && order.Quantity.toLongLong() > 0;
    return isWhole ? std::optional(order) : std::nullopt;
}

}  // namespace tradeprog::later
