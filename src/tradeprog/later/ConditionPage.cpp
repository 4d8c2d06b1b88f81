#include "tradeprog/later/ConditionPage.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradeprog/later/WaitingFiles.h"
#include "trading/OrderTexts.h"

namespace tradeprog::later {
namespace {

using L = TConditionList;

constexpr int RetryTime = 5000;
const QString Waiting = QStringLiteral("未报");

}  // namespace

TConditionPage::TConditionPage(TOrderDesk& desk, bool withdrawn)
    : TQueryPage(desk), conditions_(desk.Logon().User), day_(CurrentTradingDay()) {
    list_ = AddList(QStringLiteral("ListView5"), L::Titles(), OrderColor(L::Titles()));
    AllowCancel(*list_);
    auto* deleteSome = new QPushButton(QStringLiteral("选择删除"));
    auto* deleteAll = new QPushButton(QStringLiteral("全部删除"));
    auto* buttons = new QHBoxLayout;
    buttons->setContentsMargins(8, 4, 8, 4);
    buttons->setSpacing(controls::theme::Spacing);
    buttons->addWidget(deleteSome);
    buttons->addWidget(deleteAll);
    buttons->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(list_, 1);
    layout->addLayout(buttons);
    BuildInputs();

    connect(deleteSome, &QPushButton::clicked, this, [this] {
        if (const QStringList row = list_->SelectedRow(); !row.isEmpty()) Delete({row[L::Id].toInt()});
    });
    connect(deleteAll, &QPushButton::clicked, this, [this] {
        QSet<int> ids;
        for (const QStringList& row : conditions_.Rows())
            ids.insert(row[L::Id].toInt());
        if (!ids.isEmpty()) Delete(ids);
    });
    connect(&desk, &TOrderDesk::QuoteArrived, this, &TConditionPage::TakeQuote);
    connect(&desk, &TOrderDesk::OrdersChanged, this, &TConditionPage::FollowOrders);
    connect(&desk, &TOrderDesk::LoggedOut, this, [this] { conditions_.Stop(); });
    connect(&desk, &TOrderDesk::Renewed, this, [this] {
        EndDay();
        conditions_.Save();  // each day has its file
    });

    for (const QStringList& row : withdrawn ? conditions_.Rows() : std::vector<QStringList>())
        if (row[L::State] == Waiting)
            conditions_.Change(row[L::Id].toInt(), {{L::State, QStringLiteral("已撤")},
                                                    {L::Reason, QStringLiteral("另一服务器")}});
    ShowRows();
}

TConditionPage::~TConditionPage() {
    conditions_.Save();
}

void TConditionPage::BuildInputs() {
    ComboBox5 = new QComboBox;
    ComboBox5->addItems({QStringLiteral("买卖价"), trading::LastPriceText});
    ComboBox4 = new QComboBox;
    ComboBox4->addItems({trading::AtLeastText, trading::AtMostText});
    Edit1 = new QLineEdit;
    Edit1->setObjectName(QStringLiteral("Edit1"));
    Edit2 = new QLineEdit(QStringLiteral("1"));
    for (QComboBox* box : {ComboBox5, ComboBox4})
        box->setFocusPolicy(Qt::StrongFocus);
    auto* inputs = new QWidget(this);
    auto* form = new QFormLayout(inputs);
    form->setContentsMargins(0, 0, 0, 0);
    form->setVerticalSpacing(3);
    form->addRow(QStringLiteral("价格标志"), ComboBox5);
    form->addRow(QStringLiteral("触发方式"), ComboBox4);
    form->addRow(QStringLiteral("触发价格"), Edit1);
    form->addRow(QStringLiteral("触发次数"), Edit2);
    inputs->hide();
    use_ = {QStringLiteral("加入自动单"),
            [this](const TOrderDraft& order) { return Take(order); },
            inputs,
            {ComboBox5, ComboBox4, Edit1, Edit2}};
}

std::optional<TOrderProblem> TConditionPage::Take(TOrderDraft order) {
    auto problem = desk_.Check(order);
    if (problem && problem->Text == NoPriceText()) problem->Text.prepend(QStringLiteral("委托"));
    if (problem && problem->Field != EOrderField::Price) return problem;
    bool isWhole = false;
    const int times = Edit2->text().trimmed().toInt(&isWhole);
    if (!(Edit1->text().toDouble() > 0)) return TOrderProblem{QStringLiteral("触发价格没有指定")};
    if (!isWhole || times < 1) return TOrderProblem{QStringLiteral("触发次数没有指定")};
    if (problem && !AskAboutLimits(desk_, order.Code, order.Price))
        return TOrderProblem{{}, EOrderField::Price};
    EndDay();  // before the new one, which belongs to the day that has begun
    conditions_.Add(order, {ComboBox5->currentIndex() == 1, ComboBox4->currentText(), Edit1->text().trimmed(),
                            QString::number(times)});
    ShowRows();
    return {};
}

void TConditionPage::EndDay() {
    const QDate day = CurrentTradingDay();
    if (day == day_) return;
    day_ = day;
    QStringList ended;
    for (const QStringList& row : std::vector(conditions_.Rows())) {
        const int id = row[L::Id].toInt();
        if (row[L::State] != Waiting || queued_.contains(id)) continue;
        ended += Describe(id);
        conditions_.Change(id,
                           {{L::State, QStringLiteral("已撤")}, {L::Reason, QStringLiteral("交易日已结束")}});
    }
    if (ended.isEmpty()) return;
    Tell(QStringLiteral("交易日已经结束，以下自动单没有触发，不再监视行情：\n%1").arg(ended.join(u'\n')));
    ShowRows();
}

void TConditionPage::TakeQuote(const QString& code) {
    EndDay();
    const QList<int> due = conditions_.TakeQuote(*desk_.Quotes().Find(code));
    for (const int id : due)
        if (!queued_.contains(id) && refused_.value(id, QDeadlineTimer(0)).hasExpired()) Send(id);
    if (conditions_.GetChange() != shownChange_) ShowRows();
}

void TConditionPage::Send(int id) {
    const std::optional<TOrderDraft> order = conditions_.GetOrder(id);
    if (!order) {
        const QString reason = QStringLiteral("委托内容不完整，没有发出");
        if (conditions_.Cell(id, L::Reason) != reason) conditions_.Change(id, {{L::Reason, reason}});
        return;
    }
    queued_.insert(id);
    desk_.Enqueue(
        *order, [this, id] { return MarkSent(id); },
        [this, id](const TOrderResult& result) { TakeResult(id, result); });
}

bool TConditionPage::MarkSent(int id) {
    if (conditions_.MarkSent(id)) return true;
    queued_.remove(id);
    const QString reason = QStringLiteral("自动单文件不能写入，没有发出");
    refused_[id] = QDeadlineTimer(RetryTime);
    if (conditions_.Cell(id, L::State) != Waiting || conditions_.Cell(id, L::Reason) == reason) return false;
    conditions_.Change(id, {{L::Reason, reason}});
    Tell(QStringLiteral("%1：%2。\n有空间后会再试。").arg(Describe(id), reason));
    return false;
}

void TConditionPage::TakeResult(int id, const TOrderResult& result) {
    queued_.remove(id);
    if (result.Accepted) {
        conditions_.Change(
            id, {{L::State, QStringLiteral("已报")}, {L::Reason, {}}, {L::OrderNo, result.OrderNo}});
    } else if (result.Fate == trading::EFate::Unknown) {
        // It may stand at the server: never again by itself.
        conditions_.Change(id, {{L::Reason, QStringLiteral("结果未知，请核对委托。") + result.Text}});
        Tell(QStringLiteral("%1 已经发出，但结果未知，请核对委托。\n\n%2").arg(Describe(id), result.Text));
    } else {
        refused_[id] = QDeadlineTimer(RetryTime);
        conditions_.Change(id, {{L::State, Waiting}, {L::Reason, result.Text}});
    }
    FollowOrders();
}

void TConditionPage::FollowOrders() {
    for (const QStringList& row : std::vector(conditions_.Rows())) {
        QString state = desk_.Orders().StateOf(row[L::OrderNo]);
        if (state.isEmpty() ||
            desk_.Orders().IsOthers(row[L::OrderNo], row[L::Code], row[L::Price], row[L::Quantity]))
            continue;
        // The list's words for an order on its way to the exchange mean here that it waits for its price.
        const trading::EOrderState read = trading::ReadOrderState(state);
        if (read == trading::EOrderState::Waiting || read == trading::EOrderState::Reported)
            state = QStringLiteral("已报");
        if (state != row[L::State]) conditions_.Change(row[L::Id].toInt(), {{L::State, state}});
    }
    ShowRows();
}

void TConditionPage::Delete(const QSet<int>& ids) {
    if (!foundation::GetDialogs().AskBeforeLoss(QStringLiteral("确定删除 %1 笔自动单？").arg(ids.size())))
        return;
    if (!conditions_.Remove(ids))
        Tell(QStringLiteral("自动单文件不能写入：删除的自动单下次启动后会重新出现，请再删除一次。"));
    ShowRows();
}

QString TConditionPage::Describe(int id) const {
    const auto cell = [&](L::EColumn column) { return conditions_.Cell(id, column); };
    return QStringLiteral("自动单 %1 %2 %3 %4 × %5")
        .arg(cell(L::Code), cell(L::Side), cell(L::Kind), cell(L::Price), cell(L::Quantity));
}

void TConditionPage::Tell(const QString& text) {
    // Later: other orders may be due with the same quote.
    QMetaObject::invokeMethod(
        this, [text] { foundation::GetDialogs().ShowMessage(text); }, Qt::QueuedConnection);
}

void TConditionPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const QStringList& row : conditions_.Rows())
        rows.push_back({row});
    list_->SetRows(std::move(rows), {L::Id});
    shownChange_ = conditions_.GetChange();
    Q_EMIT RowsChanged();
}

QString TConditionPage::GetEndWarning() {
    conditions_.Save();  // there may be room by now
    const int waiting = conditions_.CountWaiting(), unsaved = conditions_.CountUnsaved();
    QString warning;
    if (waiting > 0) warning = QStringLiteral("有 %1 笔自动单还在等待，退出后不再监视行情。").arg(waiting);
    if (unsaved > 0) warning += QStringLiteral("有 %1 笔自动单因为文件不能写入，退出后丢失。").arg(unsaved);
    return warning;
}

QStringList TConditionPage::GetUnknown() const {
    QStringList orders;
    for (const int id : conditions_.GetUnknown())
        orders.append(Describe(id));
    return orders;
}

}  // namespace tradeprog::later
