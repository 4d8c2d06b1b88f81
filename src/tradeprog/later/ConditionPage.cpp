#include "tradeprog/later/ConditionPage.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QFormLayout>
#include <QLineEdit>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradeprog/later/WaitingFiles.h"

namespace tradeprog::later {
namespace {

using L = TConditionList;

constexpr int RetryTime = 5000;
const QString Waiting = QStringLiteral("未报"), UnderWay = QStringLiteral("正报");

}  // namespace

TConditionPage::TConditionPage(TOrderDesk& desk, bool withdrawn)
    : TQueryPage(desk), conditions_(desk.Logon().User) {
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
    ComboBox5->addItems({QStringLiteral("买卖价"), QStringLiteral("最新价")});
    ComboBox4 = new QComboBox;
    ComboBox4->addItems({QStringLiteral(">="), QStringLiteral("<=")});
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
    const auto problem = CheckOrder(order, desk_.Codes());
    if (problem && problem->Field != EOrderField::Price) return problem;
    bool isWhole = false;
    const int times = Edit2->text().trimmed().toInt(&isWhole);
    if (!(Edit1->text().toDouble() > 0)) return TOrderProblem{QStringLiteral("触发价格没有指定")};
    if (!isWhole || times < 1) return TOrderProblem{QStringLiteral("触发次数没有指定")};
    if (problem && !AskAboutLimits(desk_, order.Code, order.Price))
        return TOrderProblem{{}, EOrderField::Price};
    conditions_.Add(order, {ComboBox5->currentIndex() == 1, ComboBox4->currentText(), Edit1->text().trimmed(),
                            QString::number(times)});
    ShowRows();
    return {};
}

void TConditionPage::TakeQuote(const QString& code) {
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
        *order,
        [this, id] {
            const bool waits = conditions_.Cell(id, L::State) == Waiting;
            if (waits)
                conditions_.Change(id, {{L::State, UnderWay}});
            else
                queued_.remove(id);
            return waits;
        },
        [this, id](const TOrderResult& result) { TakeResult(id, result); });
}

void TConditionPage::TakeResult(int id, const TOrderResult& result) {
    queued_.remove(id);
    if (result.Accepted) {
        conditions_.Change(
            id, {{L::State, QStringLiteral("已报")}, {L::Reason, {}}, {L::OrderNo, result.OrderNo}});
    } else if (result.Fate == trading::EFate::Unknown) {
        // It may stand at the server: never again by itself.
        conditions_.Change(id, {{L::Reason, QStringLiteral("结果未知，请核对委托。") + result.Text}});
    } else {
        refused_[id] = QDeadlineTimer(RetryTime);
        conditions_.Change(id, {{L::State, Waiting}, {L::Reason, result.Text}});
    }
    FollowOrders();
}

void TConditionPage::FollowOrders() {
    for (const QStringList& row : std::vector(conditions_.Rows())) {
        QString state = desk_.Orders().StateOf(row[L::OrderNo]);
        if (state.isEmpty()) continue;
        // The list's words for an order on its way to the exchange mean here that it waits for its price.
        if (state.contains(u'报')) state = QStringLiteral("已报");
        if (state != row[L::State]) conditions_.Change(row[L::Id].toInt(), {{L::State, state}});
    }
    ShowRows();
}

void TConditionPage::Delete(const QSet<int>& ids) {
    if (!foundation::GetDialogs().AskYesNo(QStringLiteral("确定删除 %1 笔自动单？").arg(ids.size()))) return;
    conditions_.Remove(ids);
    ShowRows();
}

void TConditionPage::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const QStringList& row : conditions_.Rows())
        rows.push_back({row});
    list_->SetRows(std::move(rows), {L::Id});
    shownChange_ = conditions_.GetChange();
    Q_EMIT RowsChanged();
}

QString TConditionPage::GetEndWarning() const {
    const int waiting = conditions_.CountWaiting();
    return waiting == 0 ? QString()
                        : QStringLiteral("有 %1 笔自动单还在等待，退出后不再监视行情。").arg(waiting);
}

}  // namespace tradeprog::later
