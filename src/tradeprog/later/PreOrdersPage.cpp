#include "tradeprog/later/PreOrdersPage.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QPushButton>
#include <QRadioButton>

#include "controls/PreventDoublePress.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "foundation/Dialogs.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/OrderTexts.h"

namespace tradeprog::later {
namespace {

using trading::TPreOrderSender;

const QString Waiting = QStringLiteral("未发出");

QStringList Titles() {
    return QStringLiteral(
               "状态;预备单号;合约号;订货/转让;买入/"
               "卖出;委托价格;委托数量;委托时间;发出时间;处理结果;委托方式")
        .split(u';');
}

TOrderDraft DraftOf(const trading::TPlacedOrder& order) {
    return {order.Code, order.BuySell, order.OpenClose, order.Price, QString::number(order.Quantity)};
}

QString KindText(EOpenClose kind) {
    return kind == EOpenClose::CloseToday ? QStringLiteral("平今仓") : tradeprog::OpenCloseText(kind);
}

QString Describe(const trading::TPlacedOrder& order) {
    return QStringLiteral("%1 %2 %3 %4 × %5")
        .arg(order.Code, trading::BuySellText(order.BuySell), KindText(order.OpenClose), order.Price,
             QString::number(order.Quantity));
}

QColor StateColor(const QStringList& row) {
    const QString& state = row[TPreOrderSender::State];
    const bool isAccepted =
        state == trading::TPreOrderList::Submitted && trading::SaysSuccess(row[TPreOrderSender::Result]);
    return state == Waiting ? QColor(110, 170, 255) : isAccepted ? QColor(60, 190, 90) : QColor();
}

}  // namespace

TPreOrdersPage::TPreOrdersPage(TOrderDesk& desk) : TQueryPage(desk) {
    use_ = {QStringLiteral("预埋单委托"), [this](const TOrderDraft& order) { return Take(order); }};
    list_ = AddList(QStringLiteral("ListViewPreOrder"), Titles(), StateColor);
    list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    auto* all = new QRadioButton(QStringLiteral("全部"));
    all->setChecked(true);
    onlyOpen_ = new QRadioButton(Waiting);
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(8, 4, 8, 4);
    bar->setSpacing(controls::theme::Spacing);
    bar->addWidget(all);
    bar->addWidget(onlyOpen_);
    const auto add = [&](const QString& caption, bool (TPreOrdersPage::*act)(const QList<QStringList>&),
                         bool onlySelected) {
        auto* button = new QPushButton(caption);
        controls::PreventDoublePress(*button);
        dialogs::KeepFreeOfNotes(*button);
        connect(button, &QPushButton::clicked, this, [=, this] {
            if (!(this->*act)(onlySelected ? list_->SelectedRows() : sender_->GetRows(true)))
                Q_EMIT Hinted(onlySelected ? QStringLiteral("没有选中未发出的预埋单")
                                           : QStringLiteral("没有未发出的预埋单"));
        });
        bar->addWidget(button);
        return button;
    };
    send_ = {add(QStringLiteral("全部发出"), &TPreOrdersPage::Send, false),
             add(QStringLiteral("选择发出"), &TPreOrdersPage::Send, true)};
    delete_ = {add(QStringLiteral("选择删除"), &TPreOrdersPage::Delete, true),
               add(QStringLiteral("全部删除"), &TPreOrdersPage::Delete, false)};
    bar->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(list_, 1);
    layout->addLayout(bar);
    connect(onlyOpen_, &QRadioButton::toggled, this, &TPreOrdersPage::ShowRows);
    connect(&desk, &TOrderDesk::LoggedOut, this, [this] { keeps_ = false; });
    connect(&desk, &TOrderDesk::DayBegun, this, &TPreOrdersPage::OpenFile);
    OpenFile();
}

void TPreOrdersPage::OpenFile() {
    if (sender_) orders_->ReadAgain();  // another program may have sent the orders that waited
    if (sender_ && (sender_->IsSending() || !sender_->GetWaiting().isEmpty())) return;
    const QString path = PreOrderFile(desk_.Logon().User);
    // A program that only shows the orders follows the one that sends them.
    if (sender_ && (path == path_ || !(keeps_ || QFileInfo::exists(path)))) return;
    path_ = path;
    orders_ = std::make_shared<trading::TPreOrderList>(Waiting, path_);
    const auto place = [this](const trading::TPlacedOrder& order, const std::function<bool()>& begin,
                              const TPreOrderSender::TDone& done) {
        desk_.Enqueue(DraftOf(order), begin, [this, done](const TOrderResult& result) {
            if (!keeps_) return;  // another program keeps the file now
            const bool isUnknown = result.Fate == trading::EFate::Unknown;
            done({result.Accepted,
                  isUnknown ? trading::TPreOrderList::UnknownText + u'。' + result.Text : result.Text,
                  result.Fate});
        });
    };
    sender_ = std::make_unique<TPreOrderSender>(
        orders_, TPreOrderSender::TUse{[this] { return desk_.Logon().User; }, place, Describe, KindText});
    connect(sender_.get(), &TPreOrderSender::Changed, this, &TPreOrdersPage::ShowRows);
    connect(sender_.get(), &TPreOrderSender::Failed, this, [](const QString& text) {
        foundation::GetDialogs().Tell(text, foundation::EMessageKind::Urgent);
    });
    ShowRows();
}

void TPreOrdersPage::Query() {
    if (!keeps_) OpenFile();
    ShowRows();
}

QString TPreOrdersPage::GetNotice() const {
    return keeps_ ? QString() : OnlyShownText;
}

QStringList TPreOrdersPage::Begin() {
    keeps_ = true;
    OpenFile();
    const QStringList unknown = sender_->TakeOver();
    ShowRows();
    Q_EMIT NoticeChanged();
    return unknown;
}

std::optional<TOrderProblem> TPreOrdersPage::Take(TOrderDraft order) {
    if (!keeps_) return TOrderProblem{OnlyShownText};
    if (const auto problem = desk_.Check(order)) return problem;
    OpenFile();
    const int number = orders_->Add(OrderLine(order, desk_.Logon().User, {}));
    const bool isNoted = number >= 0 && NoteServer(path_, number, desk_.GetServerId());
    if (number >= 0 && !isNoted) orders_->MarkDeleted(number);  // the order could go to the wrong server
    ShowRows();
    if (!isNoted) return TOrderProblem{QStringLiteral("文件不能写入")};
    return {};
}

bool TPreOrdersPage::Send(const QList<QStringList>& rows) {
    const QList<int> numbers = sender_->GetWaiting(rows);
    if (numbers.isEmpty()) return false;
    const qsizetype old = sender_->CountOld(numbers);
    const QString here = desk_.GetServerId();
    bool areNoted = true, areOthers = false;
    QStringList names;
    for (const int number : numbers) {
        names.append(sender_->Name(number));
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
        return sender_->CountOld(numbers) == old
                   ? QString()
                   : QStringLiteral("没有发出：日期已经变了，这些预埋单是以前准备的。请核对价格后再发。");
    };
    const bool needsAnswer =
        desk_.Settings().NeedUserConfirmBeforeSendEntrust || old > 0 || areOthers || !areNoted;
    if (!needsAnswer ||
        desk_.AskAndRecheck(question, getChange,
                            areOthers ? foundation::EAnswers::NoByDefault : foundation::EAnswers::YesNo))
        sender_->Send(numbers);
    return true;
}

bool TPreOrdersPage::Delete(const QList<QStringList>& rows) {
    return sender_->Delete(rows, [this](const QString& question) {
        return desk_.AskAndRecheck(
            question, [] { return QString(); }, foundation::EAnswers::NoByDefault);
    });
}

void TPreOrdersPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const QStringList& row : sender_->GetRows(onlyOpen_->isChecked()))
        rows.push_back({row});
    list_->SetRows(std::move(rows), {TPreOrderSender::Number});
    for (QPushButton* button : delete_)
        button->setEnabled(keeps_);
    for (QPushButton* button : send_)
        controls::EnableButton(*button, keeps_ && !sender_->IsSending(), *list_);
}

QString TPreOrdersPage::GetEndWarning() {
    if (!keeps_) return {};
    QStringList warnings(sender_->WriteSent());
    if (const qsizetype waiting = sender_->GetWaiting().size(); waiting > 0)
        warnings += QStringLiteral("有 %1 笔预埋单没有发出。").arg(waiting);
    return warnings.join(u'\n').trimmed();
}

}  // namespace tradeprog::later
