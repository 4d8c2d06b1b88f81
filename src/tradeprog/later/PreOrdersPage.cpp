#include "tradeprog/later/PreOrdersPage.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QRadioButton>
#include <QTimer>

#include <algorithm>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "foundation/Dialogs.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/OrderLine.h"

namespace tradeprog::later {
namespace {

const QString Waiting = QStringLiteral("未发出"), Submitted = QStringLiteral("已提交"),
              Unknown = QStringLiteral("结果未知，请核对委托");
constexpr int NumberPlace = 1;

QStringList Titles() {
    return QStringLiteral(
               "状态;预备单号;合约号;订货/转让;买入/"
               "卖出;委托价格;委托数量;委托时间;发出时间;处理结果;委托方式")
        .split(u';');
}

/// Reads the order from the request line in the file.
TOrderDraft ReadOrder(const QString& line) {
    const trading::TPlacedOrder order = trading::TOrderLine::Read(line).Order;
    return {order.Code, order.BuySell, order.OpenClose, order.Price, QString::number(order.Quantity)};
}

QString KindText(EOpenClose kind) {
    return kind == EOpenClose::CloseToday ? QStringLiteral("平今仓") : tradeprog::OpenCloseText(kind);
}

QString SideWord(EBuySell side) {
    return side == EBuySell::Buy    ? QStringLiteral("买入")
           : side == EBuySell::Sell ? QStringLiteral("卖出")
                                    : QStringLiteral("?");
}

QColor StateColor(const QStringList& row) {
    return row[0] == Waiting ? QColor(110, 170, 255) : row[0] == Submitted ? QColor(60, 190, 90) : QColor();
}

}  // namespace

TPreOrdersPage::TPreOrdersPage(TOrderDesk& desk)
    : TQueryPage(desk), path_(PreOrderFile(desk.Logon().User)), orders_(Waiting, path_) {
    use_ = {QStringLiteral("预埋单委托"), [this](const TOrderDraft& order) { return Take(order); }};
    list_ = AddList(QStringLiteral("ListViewPreOrder"), Titles(), StateColor);
    list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    auto* all = new QRadioButton(QStringLiteral("全部"));
    all->setChecked(true);
    onlyWaiting_ = new QRadioButton(Waiting);
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(8, 4, 8, 4);
    bar->setSpacing(controls::theme::Spacing);
    bar->addWidget(all);
    bar->addWidget(onlyWaiting_);
    const std::pair<QString, std::function<void()>> commands[] = {
        {QStringLiteral("全部发出"), [this] { Send(ChooseWaiting(false)); }},
        {QStringLiteral("选择发出"), [this] { Send(ChooseWaiting(true)); }},
        {QStringLiteral("选择删除"), [this] { Delete(ChooseWaiting(true)); }},
        {QStringLiteral("全部删除"), [this] { Delete(ChooseWaiting(false)); }},
    };
    for (const auto& [caption, act] : commands) {
        auto* button = new QPushButton(caption);
        button->setEnabled(false);
        controls::PreventDoublePress(*button);
        dialogs::KeepFreeOfNotes(*button);
        connect(button, &QPushButton::clicked, this, act);
        bar->addWidget(button);
        buttons_.append(button);
    }
    bar->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(list_, 1);
    layout->addLayout(bar);
    connect(onlyWaiting_, &QRadioButton::toggled, this, &TPreOrdersPage::ShowRows);
    connect(&desk, &TOrderDesk::LoggedOut, this, [this] { keeps_ = false; });
    ShowRows();
}

void TPreOrdersPage::Query() {
    if (!keeps_) orders_.ReadAgain();
    ShowRows();
}

QString TPreOrdersPage::GetNotice() const {
    return keeps_ ? QString() : OnlyShownText;
}

void TPreOrdersPage::Begin() {
    keeps_ = true;
    orders_.ReadAgain();
    for (int number = 0; number < orders_.Lines().size(); ++number) {
        // The program ended before the server had answered.
        const auto order = orders_.Get(number);
        if (!IsOwn(number) || order->State != Submitted || order->Result != QStringLiteral("--")) continue;
        orders_.SetAnswer(number, Unknown);
        unknown_.append(Describe(number));
    }
    for (QPushButton* button : buttons_)
        button->setEnabled(true);
    ShowRows();
    Q_EMIT NoticeChanged();
}

std::optional<TOrderProblem> TPreOrdersPage::Take(TOrderDraft order) {
    if (!keeps_) return TOrderProblem{OnlyShownText, EOrderField::None};
    const auto problem = desk_.Check(order);
    if (problem && problem->Field != EOrderField::Limits) return problem;
    if (problem && !AskAboutLimits(desk_, order.Code, order.Price))
        return TOrderProblem{{}, EOrderField::Price};
    const int number = orders_.Add(OrderLine(order, desk_.Logon().User, {}));
    const bool isNoted = number >= 0 && NoteServer(path_, number, desk_.GetServerId());
    if (number >= 0 && !isNoted) orders_.MarkDeleted(number);  // the order could go to the wrong server
    ShowRows();
    if (!isNoted) return TOrderProblem{QStringLiteral("预埋单没有保存：文件不能写入"), EOrderField::None};
    return {};
}

QString TPreOrdersPage::Describe(int number) const {
    const TOrderDraft order = ReadOrder(orders_.Get(number)->Text);
    return QStringLiteral("预备单 %1：%2 %3 %4 %5 × %6")
        .arg(number)
        .arg(order.Code, SideWord(order.Side), KindText(order.OpenClose), order.Price, order.Quantity);
}

bool TPreOrdersPage::IsOwn(int number) const {
    const auto order = orders_.Get(number);
    return order && trading::TOrderLine::Read(order->Text).Order.Account == desk_.Logon().User;
}

bool TPreOrdersPage::IsWaiting(int number) const {
    return IsOwn(number) && orders_.Get(number)->State == Waiting && !unwritten_.contains(number);
}

QList<int> TPreOrdersPage::GetWaiting(bool onlySelected) const {
    QList<int> numbers;
    for (const QStringList& row : onlySelected ? list_->SelectedRows() : QList<QStringList>())
        numbers.append(row[NumberPlace].toInt());
    for (int number = 0; !onlySelected && number < orders_.Lines().size(); ++number)
        numbers.append(number);
    numbers.removeIf([this](int number) { return !IsWaiting(number); });
    std::sort(numbers.begin(), numbers.end());
    return numbers;
}

QList<int> TPreOrdersPage::ChooseWaiting(bool onlySelected) {
    const QList<int> numbers = GetWaiting(onlySelected);
    if (numbers.isEmpty())
        Q_EMIT Hinted(onlySelected ? QStringLiteral("没有选中未发出的预埋单")
                                   : QStringLiteral("没有未发出的预埋单"));
    return numbers;
}

qsizetype TPreOrdersPage::CountOld(const QList<int>& numbers) const {
    return std::ranges::count_if(
        numbers, [this](int number) { return !orders_.Get(number)->MadeAt.startsWith(Today()); });
}

void TPreOrdersPage::Send(const QList<int>& numbers) {
    if (numbers.isEmpty()) return;
    const qsizetype old = CountOld(numbers);
    const QString here = desk_.GetServerId();
    bool areNoted = true, areOthers = false;
    QStringList names;
    for (const int number : numbers) {
        names.append(Describe(number));
        const QString server = ServerOfPrepared(path_, number);
        areNoted &= !server.isEmpty();
        if (server.isEmpty() || server == here) continue;
        areOthers = true;
        names.last() += QStringLiteral("，在“%1”准备").arg(ServerText(server));
    }
    QString question =
        QStringLiteral("确定在“%1”发出 %2 笔预埋单？").arg(ServerText(here)).arg(numbers.size());
    if (old > 0) question += QStringLiteral("\n其中 %1 笔是以前准备的。").arg(old);
    if (areOthers) question += QStringLiteral("\n有些是为别的服务器准备的，请核对！");
    question += QStringLiteral("\n\n") + names.join(u'\n');
    const auto getChange = [&] {
        return CountOld(numbers) == old
                   ? QString()
                   : QStringLiteral("没有发出：日期已经变了，这些预埋单是以前准备的。请核对价格后再发。");
    };
    const bool needsAnswer =
        desk_.Settings().NeedUserConfirmBeforeSendEntrust || old > 0 || areOthers || !areNoted;
    if (needsAnswer &&
        !desk_.AskAndRecheck(question, getChange,
                             areOthers ? foundation::EAnswers::NoByDefault : foundation::EAnswers::YesNo))
        return;
    for (QPushButton* button : buttons_.first(2))  // the others can delete orders meanwhile
        button->setEnabled(false);
    SendNext(numbers);
}

void TPreOrdersPage::SendNext(QList<int> numbers) {
    if (isAsking_) {
        heldUp_ = numbers;
        return;
    }
    while (!numbers.isEmpty() && !IsWaiting(numbers.front()))
        numbers.removeFirst();
    if (numbers.isEmpty()) return Finish();
    const int number = numbers.takeFirst();
    notes_.remove(number);
    desk_.Enqueue(
        ReadOrder(orders_.Get(number)->Text),
        [this, number, numbers] {
            if (isAsking_ || !IsWaiting(number)) {
                QMetaObject::invokeMethod(
                    this, [this, all = QList{number} + numbers] { SendNext(all); }, Qt::QueuedConnection);
                return false;
            }
            // The order is sent even if the file can't be written. `Finish` tells the user.
            if (!orders_.MarkSubmitted(number)) unwritten_.insert(number);
            ShowRows();
            return true;
        },
        [this, number, numbers](const TOrderResult& result) {
            if (!keeps_) return;  // another program keeps the file now
            if (result.Fate == trading::EFate::NotSent) {
                orders_.SetNotSent(number);
                unwritten_.remove(number);
                notes_[number] = result.Text;
            } else {
                notes_[number] = result.Fate == trading::EFate::Answered
                                     ? result.Text
                                     : QStringLiteral("%1。%2").arg(Unknown, result.Text);
                orders_.SetAnswer(number, notes_[number]);
            }
            ShowRows();
            if (result.Fate == trading::EFate::Answered) {
                if (!result.Accepted) refused_ += Describe(number) + QStringLiteral("：") + result.Text;
                return SendNext(numbers);
            }
            Finish();
            const QString what = result.Fate == trading::EFate::NotSent
                                     ? QStringLiteral("没有发出")
                                     : QStringLiteral("已经发出，但结果未知，请核对委托");
            foundation::GetDialogs().Tell(QStringLiteral("%1 %2，后面的 %3 笔没有发出。\n\n%4")
                                              .arg(Describe(number), what)
                                              .arg(numbers.size())
                                              .arg(result.Text),
                                          foundation::EMessageKind::Urgent);
        });
}

void TPreOrdersPage::Finish() {
    for (QPushButton* button : buttons_)
        button->setEnabled(true);
    ShowRows();
    if (const QString unwritten = WriteSent(); !unwritten.isEmpty())
        foundation::GetDialogs().Tell(unwritten, foundation::EMessageKind::Urgent);
    // Refused orders are marked as submitted like the others, and the column with the result may be out of
    // view.
    if (const QStringList refused = std::exchange(refused_, {}); !refused.isEmpty())
        foundation::GetDialogs().Tell(
            QStringLiteral("有 %1 笔预备单被拒绝。\n\n%2").arg(refused.size()).arg(refused.join(u'\n')),
            foundation::EMessageKind::Urgent);
}

void TPreOrdersPage::Delete(const QList<int>& numbers) {
    if (numbers.isEmpty()) return;
    QString question = QStringLiteral("确定删除 %1 笔没有发出的预埋单？\n").arg(numbers.size());
    for (const int number : numbers)
        question += u'\n' + Describe(number);
    isAsking_ = true;  // no further order is sent while the user decides
    const bool isYes = desk_.AskAndRecheck(
        question, [] { return QString(); }, foundation::EAnswers::NoByDefault);
    isAsking_ = false;
    for (const int number : numbers)
        if (isYes && IsWaiting(number)) orders_.MarkDeleted(number);
    ShowRows();
    if (const auto heldUp = std::exchange(heldUp_, std::nullopt)) SendNext(*heldUp);
}

void TPreOrdersPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (int number = int(orders_.Lines().size()) - 1; number >= 0; --number) {
        if (!IsOwn(number) || (onlyWaiting_->isChecked() && !IsWaiting(number))) continue;
        const trading::TStoredOrders::TOrder line = *orders_.Get(number);
        const TOrderDraft order = ReadOrder(line.Text);
        rows.push_back(
            {{unwritten_.contains(number) ? Submitted : line.State, QString::number(number), order.Code,
              KindText(order.OpenClose), SideWord(order.Side), order.Price, order.Quantity, line.MadeAt,
              line.DoneAt, notes_.value(number, line.Result), QStringLiteral("普通下单")}});
    }
    list_->SetRows(std::move(rows), {NumberPlace});
}

QString TPreOrdersPage::WriteSent() {
    if (!keeps_) return {};
    for (const int number : QSet(unwritten_)) {
        if (!orders_.MarkSubmitted(number)) break;
        orders_.SetAnswer(number, notes_.value(number));
        unwritten_.remove(number);
    }
    if (unwritten_.isEmpty()) return {};
    QStringList names;
    for (const int number : std::as_const(unwritten_))
        names.append(Describe(number));
    return QStringLiteral(
               "以下预埋单已经发出，但文件不能写入：下次启动后它们仍显示“未发出”，不要再发。\n%1\n")
        .arg(names.join(u'\n'));
}

QString TPreOrdersPage::GetEndWarning() {
    if (!keeps_) return {};
    const qsizetype waiting = GetWaiting(false).size();
    return WriteSent() + (waiting == 0 ? QString() : QStringLiteral("有 %1 笔预埋单没有发出。").arg(waiting));
}

}  // namespace tradeprog::later
