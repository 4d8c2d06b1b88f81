#include "tradeprog/later/ConditionList.h"

#include <QDir>
#include <QFileInfo>

#include <algorithm>

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Gbk.h"
#include "platform/Overwrite.h"
#include "platform/Paths.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/LineRequest.h"
#include "trading/OrderTexts.h"

namespace tradeprog::later {
namespace {

const QString &Waiting = TConditionList::WaitingText, &Paused = TConditionList::PausedText;
const QString UnderWay = QStringLiteral("正报"), Withdrawn = QStringLiteral("已撤"),
              UnknownFate = QStringLiteral("结果未知，请核对委托"), Yes = QStringLiteral("true"),
              No = QStringLiteral("false"), None = QStringLiteral("--");
constexpr int UserPlace = TConditionList::Reason + 1, DayPlace = UserPlace + 1, ServerPlace = DayPlace + 1,
              SincePlace = ServerPlace + 1;  // further fields of a record, which older versions ignore

/// The price that the row's condition refers to; 0 if there is none.
double ReferencePrice(const QStringList& row, const TClientQuote& quote) {
    using L = TConditionList;
    const double bid = quote.Number(TClientQuote::Bid1), ask = quote.Number(TClientQuote::Ask1),
                 trigger = row[L::Trigger].toDouble();
    if (row[L::Reference] == trading::LastPriceText) return quote.Number(TClientQuote::Last);
    // At a price limit, one side of the market is empty. It has passed the trigger price if the other side
    // has.
    if (row[L::Reference] == trading::AskPriceText)
        return ask == 0 && bid >= trigger && row[L::Way] == trading::AtLeastText ? bid : ask;
    if (row[L::Reference] == trading::BidPriceText)
        return bid == 0 && ask <= trigger && row[L::Way] == trading::AtMostText ? ask : bid;
    return 0;
}

/// Whether the price meets the row's condition; nothing if there is no such price.
std::optional<bool> IsMet(const QStringList& row, const TClientQuote& quote) {
    using L = TConditionList;
    const double price = ReferencePrice(row, quote), trigger = row[L::Trigger].toDouble();
    if (!(price > 0) || !(trigger > 0)) return {};
    if (row[L::Way] == trading::AtLeastText) return price >= trigger;
    if (row[L::Way] == trading::AtMostText) return price <= trigger;
    return {};
}

enum class EStep { None, Leaves, Counts, Sends };

/// What the quote means for a watched row.
EStep NextStep(const QStringList& row, const TClientQuote& quote) {
    using L = TConditionList;
    const std::optional<bool> met = IsMet(row, quote);
    const int wanted = row[L::Wanted].toInt(), counted = row[L::Counted].toInt();
    if (!met || wanted < 1 || counted > wanted) return EStep::None;
    if (!*met) return row[L::IsOutside] == No ? EStep::Leaves : EStep::None;
    if (row[L::IsOutside] != Yes) return EStep::None;
    return counted < wanted ? EStep::Counts : EStep::Sends;
}

QString FileCell(const QString& text) {
    return trading::EscapeProtocolText(text.trimmed()).replace(u' ', u'_');
}

void SetState(QStringList& row, const QString& state) {
    row[TConditionList::State] = state;
    row[TConditionList::Day] = Today();
}

struct TRecord {
    QString Text;  // without the "|" at its end
    qsizetype Place = 0;

    QString Field(int place) const { return Text.section(u';', place, place); }
};

struct TContent {
    QString Text;
    QList<TRecord> Own;
    QString Others;  // records of other users, unchanged
    bool IsWhole = true;
    bool IsReadable = true;
};

/// Reads the records of a file. One without a user's name belongs to the user after whom the file is named.
TContent ReadContent(const QString& path, const QString& user) {
    TContent content;
    content.Text = platform::FromGbk(platform::ReadWholeFile(path, &content.IsReadable));
    content.IsReadable |= !QFileInfo::exists(path);
    content.IsWhole = content.Text.isEmpty() || content.Text.endsWith(u'\n');
    const bool isNamed = IsNamedAfter(path, user);
    qsizetype begin = 0;
    for (qsizetype end; (end = content.Text.indexOf(u'|', begin)) >= 0; begin = end + 1) {
        while (content.Text[begin].isSpace())
            ++begin;
        const TRecord record{content.Text.sliced(begin, end - begin), begin};
        if (record.Text.isEmpty()) continue;
        if (record.Text.contains(QChar(0))) {
            content.IsWhole = false;
            continue;
        }
        const QString owner = record.Field(UserPlace);
        if (owner.isEmpty() ? isNamed : owner == FileCell(user))
            content.Own.append(record);
        else
            content.Others += record.Text + u'|';
    }
    if (!QStringView(content.Text).sliced(begin).trimmed().isEmpty()) content.IsWhole = false;
    return content;
}

}  // namespace

QStringList TConditionList::Titles() {
    return QStringLiteral(
               "状态;合约代码;订货/转让;买入/卖出;委托价格;委托数量;价格标志;触发方式;触发价格;设置触发次数;"
               "已触发次数;是否反转;错误原因;委托单号")
        .split(u';');
}

TConditionList::TConditionList(QString user, QString server, bool keeps)
    : user_(std::move(user)), server_(std::move(server)) {
    if (keeps)
        Keep(true);
    else
        Load(false);
}

void TConditionList::Keep(bool isStart) {
    keeps_ = true;
    Load(isStart);
}

void TConditionList::ReadAgain() {
    if (!keeps_) Load(false);
}

void TConditionList::DropOld() {
    const auto isOver = [](const QStringList& row) {
        return row[Day] < Today() && row[State] != Waiting && row[State] != Paused && row[State] != UnderWay;
    };
    if (std::erase_if(rows_, isOver) > 0) Save();
}

void TConditionList::Load(bool isStart) {
    const QString path = ConditionFile(user_);
    const TContent content = ReadContent(path, user_);
    ++change_;
    lastId_ = 0;
    rows_.clear();
    saved_.clear();
    bool hasChanged = false;
    for (const TRecord& record : content.Own) {
        QStringList row = record.Text.split(u';');
        row.resize(ColumnCount);
        row[Day] = record.Field(DayPlace).isEmpty() ? DayOf(path) : record.Field(DayPlace);
        row[Server] = record.Field(ServerPlace);
        if (row[Server].isEmpty()) row[Server] = ServerNotedBefore(user_, server_);
        row[Since] = record.Field(SincePlace).isEmpty() ? row[Day] : record.Field(SincePlace);
        row[OrderNo] = QString();
        row[Id] = QString::number(++lastId_);
        saved_.append(lastId_);
        const bool isOld = isStart && row[Day] < Today();
        if (keeps_ && row[State] == UnderWay && !row[Reason].startsWith(UnknownFate)) {
            // The program ended before the server had answered.
            row[Reason] = UnknownFate;
            unknown_.append(lastId_);
            hasChanged = true;
        } else if (keeps_ && row[State] == Waiting && (isOld || row[Server] != server_)) {
            row[State] = Paused;
            hasChanged = true;
        } else if (isOld && row[State] != Paused) {
            continue;  // the order was sent on an earlier day: the server knows its state
        }
        rows_.push_back(row);
    }
    if (!keeps_) return;
    if (!content.IsWhole) {
        foundation::KeepDamagedFile(
            path, QStringLiteral("自动单文件 %1 已损坏，只读出 %2 笔。").arg(path).arg(content.Own.size()));
        saved_.clear();
        Write(content.Others);
    } else if (hasChanged) {
        Save();
    }
}

QList<int> TConditionList::WithState(const QString& state) const {
    QList<int> ids;
    for (const QStringList& row : rows_)
        if (row[State] == state) ids.append(row[Id].toInt());
    return ids;
}

void TConditionList::Resume(const QList<int>& ids) {
    for (const int id : ids)
        if (QStringList* row = Find(id); row && row->at(State) == Paused) {
            SetState(*row, Waiting);
            (*row)[Server] = server_;
        }
    Save();
}

bool TConditionList::Save() {
    ++change_;
    const QString path = ConditionFile(user_);
    if (!keeps_ || (rows_.empty() && !QFileInfo::exists(path))) return true;
    const TContent before = ReadContent(path, user_);
    if (before.IsReadable) return Write(before.Others) || SaveStates();
    // Writing now would lose the rows that can't be read.
    foundation::ReportUnsaved(QStringLiteral("%1: 文件不能读取").arg(path));
    return false;
}

bool TConditionList::Write(const QString& others) {
    QString text;
    for (const QStringList& row : rows_) {
        for (int column = State; column <= Reason; ++column)
            text += FileCell(row[column]) + u';';
        text += FileCell(user_) + u';' + row[Day] + u';' + FileCell(row[Server]) + u';' + row[Since] +
                QStringLiteral(";|");
    }
    text += others;
    if (!text.isEmpty()) text += QStringLiteral("\r\n");
    QString error;
    if (!platform::WriteFileSafely(NextConditionFile(user_), platform::ToGbk(text), &error)) {
        foundation::ReportUnsaved(error);
        return false;
    }
    DeleteOldConditionFiles(user_);
    saved_.clear();
    for (const QStringList& row : rows_)
        saved_.append(row[Id].toInt());
    return true;
}

bool TConditionList::SaveStates() const {
    const QString path = ConditionFile(user_);
    const TContent content = ReadContent(path, user_);
    bool isSafe = true;
    for (qsizetype at = 0; at < content.Own.size(); ++at) {
        const TRecord& record = content.Own[at];
        const QStringList* row = Find(saved_.value(at));
        const QString before = record.Field(State), now = row ? row->at(State) : Withdrawn;
        // A resumed row stays paused here, as there is no place for its new server. The next start asks
        // again.
        if (before == now || (before == Paused && now == Waiting)) continue;
        const qint64 place = platform::ToGbk(content.Text.first(record.Place)).size();
        const bool isWritten =
            platform::OverwriteInFile(path, place, platform::ToGbk(before), platform::ToGbk(now));
        // A row that should be paused does no harm: reading the file pauses it again.
        if (!isWritten && now != Paused && (before == Waiting || before == Paused)) isSafe = false;
    }
    return isSafe;
}

int TConditionList::CountUnsaved() const {
    return int(std::count_if(rows_.begin(), rows_.end(),
                             [this](const QStringList& row) { return !saved_.contains(row[Id].toInt()); }));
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

bool TConditionList::Add(const TOrderDraft& order, const TCondition& condition) {
    const QString own = order.Side == EBuySell::Buy ? trading::AskPriceText : trading::BidPriceText;
    rows_.insert(rows_.begin(),
                 {Waiting, order.Code, tradeprog::OpenCloseText(order.OpenClose), SideText(order.Side),
                  order.Price, order.Quantity, condition.ByLastPrice ? trading::LastPriceText : own,
                  condition.Way, condition.Trigger, condition.Times, QStringLiteral("1"), No, QString(), None,
                  QString::number(++lastId_), Today(), server_, Today()});
    Save();
    return saved_.contains(lastId_);
}

bool TConditionList::Remove(const QSet<int>& ids) {
    std::erase_if(rows_, [&ids](const QStringList& row) { return ids.contains(row[Id].toInt()); });
    return Save();
}

bool TConditionList::MarkSent(int id) {
    QStringList* row = Find(id);
    if (row == nullptr || row->at(State) != Waiting) return false;
    const QStringList before = *row;
    SetState(*row, UnderWay);
    if (Save()) return true;
    *row = before;
    return false;
}

void TConditionList::Change(int id, const QList<std::pair<EColumn, QString>>& cells) {
    QStringList* row = Find(id);
    if (row == nullptr) return;
    for (const auto& [column, text] : cells)
        if (column == State)
            SetState(*row, text);
        else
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
        const EStep step = NextStep(row, quote);
        if (step == EStep::Sends) due.append(row[Id].toInt());
        if (step == EStep::Counts) row[Counted] = QString::number(row[Counted].toInt() + 1);
        if (step != EStep::Counts && step != EStep::Leaves) continue;
        row[IsOutside] = step == EStep::Leaves ? Yes : No;
        changed = true;
    }
    if (changed) Save();
    return due;
}

TConditionList::TLook TConditionList::LookAt(int id, const TClientQuote& quote) const {
    const QStringList* row = Find(id);
    const double price = row ? ReferencePrice(*row, quote) : 0;
    if (!(price > 0)) return {};
    const EStep step = NextStep(*row, quote);
    return {PriceText(price), step == EStep::Sends,
            step == EStep::None && IsMet(*row, quote).value_or(false)};
}

std::optional<TOrderDraft> TConditionList::GetOrder(int id) const {
    const QStringList* row = Find(id);
    if (row == nullptr) return {};
    TOrderDraft order{row->at(Code), ReadSide(row->at(Side)), ReadOpenClose(row->at(Kind)), row->at(Price),
                      row->at(Quantity)};
    const bool isWhole = order.Side != EBuySell::None && order.OpenClose != EOpenClose::None &&
                         order.Price.toDouble() > 0 && order.Quantity.toLongLong() > 0;
    return isWhole ? std::optional(order) : std::nullopt;
}

}  // namespace tradeprog::later
