#include "tradeprog/windows/QueryPages.h"

#include <QAction>
#include <QBoxLayout>
#include <QComboBox>
#include <QDateEdit>
#include <QEvent>
#include <QLabel>
#include <QListWidget>
#include <QPushButton>
#include <QSplitter>
#include <QTextDocument>

#include <algorithm>

#include "controls/DateEdit.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/windows/CodeBox.h"
#include "trading/OrderTexts.h"

namespace tradeprog {
namespace {

constexpr int MostReports = 200;
const QString AllRows = QStringLiteral("1000");
const QString CodeTitle = QStringLiteral("合约代码"), SideTitle = QStringLiteral("买入/卖出"),
              AvailableTitle = QStringLiteral("订货可用");

QStringList Titles(QStringView text) {
    return text.toString().split(u';');
}

QWidget* Titled(const QString& title, QWidget* list) {
    auto* box = new QWidget;
    auto* layout = new QVBoxLayout(box);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(2);
    layout->addWidget(new QLabel(QStringLiteral("  ") + title));
    layout->addWidget(list, 1);
    return box;
}

void Stack(QWidget& page, std::initializer_list<QWidget*> parts, const QList<int>& sizes = {}) {
    auto* splitter = new QSplitter(Qt::Vertical);
    splitter->setChildrenCollapsible(false);
    for (QWidget* part : parts)
        splitter->addWidget(part);
    if (!sizes.isEmpty()) splitter->setSizes(sizes);
    auto* layout = new QVBoxLayout(&page);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->addWidget(splitter);
}

/// A combo box with all codes. If it is empty, any code is meant.
QComboBox* NewCodeBox(TOrderDesk& desk) {
    auto* codes = new QComboBox;
    codes->setEditable(true);
    codes->setInputMethodHints(Qt::ImhLatinOnly);
    codes->setMinimumWidth(110);
    const auto fill = [&desk, codes] { FillCodes(*codes, desk.Codes().Listed()); };
    fill();
    QObject::connect(&desk, &TOrderDesk::CodesLoaded, codes, fill);
    return codes;
}

/// The code in the box, as the server writes it: users also type lower case.
QString ReadCode(const TOrderDesk& desk, const QComboBox& codes) {
    const QString typed = codes.currentText().trimmed();
    const TClientCode* const code = desk.Codes().Find(typed);
    return trading::EscapeProtocolText(code ? code->Code : typed);
}

/// A list of the server's reports, newest first.
QListWidget* NewReports(TOrderDesk& desk) {
    auto* reports = new QListWidget;
    reports->setFocusPolicy(Qt::NoFocus);
    reports->setMinimumHeight(40);
    reports->setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    QObject::connect(&desk, &TOrderDesk::Reported, reports, [reports](const QString& text) {
        // With the day, as the program may run overnight, when order numbers begin again.
        reports->insertItem(0, foundation::BeijingTime().toString(QStringLiteral("d日 HH:mm  ")) + text);
        reports->item(0)->setToolTip(Qt::convertFromPlainText(text, Qt::WhiteSpaceNormal));
        reports->setCurrentRow(0);
        delete reports->takeItem(MostReports);
    });
    return reports;
}

QString OrderNoTitle(const TReportList& list) {
    const QString usual = QStringLiteral("委托号");
    return list.Titles().contains(usual) ? usual : QStringLiteral("委托单号");
}

/// Columns that identify a row.
QList<int> KeyPlaces(const QStringList& titles) {
    for (const QStringView keys : {u"委托号", u"成交序号;合约代码;买入/卖出", u"合约代码;买入/卖出"}) {
        QList<int> places;
        for (const QString& key : Titles(keys))
            places.append(int(titles.indexOf(key)));
        if (!places.contains(-1)) return places;
    }
    return {0};
}

/// Fills the list. The selected row stays selected.
void ShowTable(TReportList& list, const TClientTable& table) {
    std::vector<controls::TReportRow> rows;
    for (QStringList& cells : RowsUnder(list.Titles(), table))
        rows.push_back({std::move(cells)});
    list.SetRows(std::move(rows), KeyPlaces(list.Titles()));
}

}  // namespace

TReportList::TRowColor SideColor(const QStringList& titles, const QString& title) {
    return [place = titles.indexOf(title)](const QStringList& row) {
        return controls::theme::SideColor(row.value(place));
    };
}

TReportList::TRowColor OrderColor(const QStringList& titles) {
    return [state = titles.indexOf(QStringLiteral("状态")),
            side = SideColor(titles, SideTitle)](const QStringList& row) {
        using trading::EOrderState;
        const EOrderState read = trading::ReadOrderState(row.value(state));
        if (read == EOrderState::Refused) return QColor(150, 150, 150);
        if (row.value(state) == QStringLiteral("未报")) return QColor(110, 170, 255);
        return read == EOrderState::PartDealt || read == EOrderState::Dealt ? side(row) : QColor();
    };
}

TReportList* TQueryPage::AddList(const QString& name, const QStringList& titles,
                                 TReportList::TRowColor color) {
    auto* list = new TReportList;
    list->setObjectName(name);
    list->SetTitles(titles);
    list->SetRowColor(std::move(color));
    if (export_ == nullptr) export_ = list;
    connect(list, &QTreeView::pressed, this, [this, list] { export_ = list; });
    connect(list, &TReportList::Typed, this, &TQueryPage::Typed);
    list->setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* refresh = new QAction(QStringLiteral("刷新"), list);
    connect(refresh, &QAction::triggered, this, &TQueryPage::Refresh);
    auto* save = new QAction(QStringLiteral("导出"), list);
    connect(save, &QAction::triggered, this, [this, list] {
        export_ = list;
        Q_EMIT ExportWanted();
    });
    list->addActions({refresh, save});
    return list;
}

void TQueryPage::Refresh() {
    for (TReportList* list : findChildren<TReportList*>())
        list->ForgetSorting();
    desk_.HurryUp(GetOperation());
    Query();
    Q_EMIT Refreshed();
}

bool TQueryPage::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusIn) Q_EMIT Hinted(QStringLiteral("F5刷新所有委托"));
    return QWidget::eventFilter(watched, event);
}

void TQueryPage::AllowCancel(TReportList& list, const QString& refusal) {
    list.installEventFilter(this);
    for (const auto signal : {&TReportList::RowDoubleClicked, &TReportList::DeletePressed})
        connect(&list, signal, this, [this, &list] { CancelSelected(list, {}); });
    auto* cancel = new QAction(QStringLiteral("撤单"), &list);
    cancel->setShortcut(Qt::CTRL | Qt::Key_Delete);
    cancel->setShortcutContext(Qt::WidgetShortcut);  // in the order fields, it deletes text
    connect(cancel, &QAction::triggered, this, [this, &list, refusal] { CancelSelected(list, refusal); });
    auto* cancelAll = new QAction(QStringLiteral("全部撤单"), &list);
    connect(cancelAll, &QAction::triggered, this, &TQueryPage::CancelAll);
    list.insertActions(list.actions().first(), {cancel, cancelAll});
}

void TQueryPage::CancelSelected(const TReportList& list, const QString& refusal) {
    const QStringList row = list.SelectedRow();
    if (row.isEmpty()) return;
    const QString orderNo = list.Cell(row, OrderNoTitle(list));
    const auto order = Identify(list, orderNo);
    if (!TClientOrders::CanCancel(list.Cell(row, QStringLiteral("状态"))) || orderNo.toLongLong() <= 0 ||
        !order || !IsSameOrder(*order, ReadIdentity(list.Titles(), row))) {
        if (!refusal.isEmpty()) foundation::GetDialogs().ShowMessage(refusal);
        return;
    }
    if (desk_.IsCancelling(orderNo)) {
        Q_EMIT Hinted(QStringLiteral("正在撤单：%1").arg(orderNo));
        return;
    }
    const QString question =
        QStringLiteral("确定撤单？\n%1  %2  %3  %4 × %5")
            .arg(orderNo, list.Cell(row, CodeTitle), list.Cell(row, SideTitle),
                 list.Cell(row, QStringLiteral("委托价格")), list.Cell(row, QStringLiteral("委托数量")));
    const auto getChange = [&] {
        const auto now = Identify(list, orderNo);
        if (now && IsSameOrder(*now, *order)) return QString();
        const QString other = now ? QStringLiteral("委托号 %1 现在是另一笔委托：%2 %3 × %4。")
                                        .arg(orderNo, now->Code, SideText(now->BuySell))
                                        .arg(now->Quantity)
                                  : QStringLiteral("委托 %1 已经不在列表里。").arg(orderNo);
        return other + QStringLiteral("没有撤单，请核对。");
    };
    if (!desk_.Settings().NeedUserConfirmBeforeSendEntrust || desk_.AskAndRecheck(question, getChange))
        desk_.Cancel(orderNo);
}

std::optional<trading::TOrderIdentity> TQueryPage::Identify(const TReportList& list,
                                                            const QString& orderNo) const {
    if (desk_.Orders().Has(orderNo)) return desk_.Orders().Identify(orderNo);
    for (const controls::TReportRow& row : list.Rows())
        if (list.Cell(row.Cells, OrderNoTitle(list)) == orderNo)
            return ReadIdentity(list.Titles(), row.Cells);
    return {};
}

QString TQueryPage::GetUnlistedText() const {
    // The letters of the states that an open order may have, from 未报 to 部成.
    const bool hasAll = std::ranges::all_of(
        QStringView(u"56789"), [this](QChar state) { return desk_.Settings().QueryStatus.contains(state); });
    return hasAll ? QString() : QStringLiteral("状态在“选项”里没有勾选的委托不在其中");
}

void TQueryPage::CancelAll() {
    const TClientOrders asked = desk_.Orders();
    QString unlisted = GetUnlistedText();
    if (!unlisted.isEmpty()) unlisted = u'\n' + unlisted + QStringLiteral("，不会撤掉。");
    if (!desk_.AskAndRecheck(QStringLiteral("确定撤掉 【委托查询】 里面所有未成交单？") + unlisted,
                             [] { return QString(); }))
        return;
    QStringList orders, newer;
    const TClientOrders& all = desk_.Orders();
    for (int row = 0; row < int(all.Table().Rows.size()); ++row) {
        const QString orderNo = all.OrderNo(row);
        if (all.IsOpen(orderNo))
            (asked.StateOf(*all.Identify(orderNo)).isEmpty() ? newer : orders).append(orderNo);
    }
    if (orders.isEmpty() && newer.isEmpty())
        foundation::GetDialogs().ShowMessage(QStringLiteral("【委托查询】 里面没有可撤的委托。") + unlisted);
    Q_EMIT Working(QStringLiteral("正在撤【委托查询】 里面所有未成交单，请稍后"));
    CancelNext(orders, newer);
}

void TQueryPage::CancelNext(QStringList orders, QStringList notCancelled) {
    if (orders.isEmpty()) {
        Q_EMIT Working({});
        Query();
        if (GetOperation() != OpOrders) desk_.QueryOrders();
        if (notCancelled.isEmpty()) return;
        for (QString& order : notCancelled)
            order = desk_.Orders().Describe(order);
        foundation::GetDialogs().Tell(QStringLiteral("有 %1 笔委托没有撤掉，请核对后再撤：\n%2")
                                          .arg(notCancelled.size())
                                          .arg(notCancelled.join(u'\n')),
                                      foundation::EMessageKind::Urgent);
        return;
    }
    const QString next = orders.takeFirst();
    if (!desk_.Orders().IsOpen(next)) return CancelNext(orders, notCancelled);  // the order has ended
    desk_.Cancel(next, [this, next, orders, notCancelled](const TServerAnswer& answer) mutable {
        if (desk_.Orders().IsOpen(next)) notCancelled.append(next);
        // If the server doesn't answer, the other cancels would fail too, each after a long wait.
        if (!answer.IsAnswered()) notCancelled += std::exchange(orders, {});
        CancelNext(orders, notCancelled);
    });
}

bool TQueryPage::Show(const TServerAnswer& answer, TReportList& list, const QStringList& amounts) {
    TClientTable table = ReadClientTable(answer.Text);
    if (!answer.IsAnswered() || trading::NamesFault(answer.Text) || !table.IsTable()) {
        Refuse(answer);
        return false;
    }
    if (list.Titles() == OrderTitles()) TidyOrders(table);
    if (!amounts.isEmpty()) DropEmptyPositions(table, amounts);
    ShowTable(list, table);
    return true;
}

void TQueryPage::Refuse(const TServerAnswer& answer) {
    if (GetOperation() != 0) desk_.MarkOld(GetOperation());
    Q_EMIT Failed(answer.Text);
}

TOrdersPage::TOrdersPage(TOrderDesk& desk) : TQueryPage(desk) {
    TReportList* list = AddList(QStringLiteral("ListViewOrder"), OrderTitles(), OrderColor(OrderTitles()));
    Stack(*this, {list, NewReports(desk)}, {300, 60});
    connect(&desk_, &TOrderDesk::OrdersChanged, list,
            [this, list] { ShowTable(*list, desk_.Orders().Table()); });
    AllowCancel(*list);
}

int TOrdersPage::GetOperation() const {
    return OpOrders;
}

TFillsPage::TFillsPage(TOrderDesk& desk) : TQueryPage(desk) {
    sums_ = AddList(QStringLiteral("ListViewMatch"),
                    Titles(u"合约代码;买入;平均价;数量;卖出;平均价;数量;成交总量"));
    const QStringList titles =
        Titles(u"委托号;合约代码;买入/卖出;订立/转让;成交价格;成交数量;成交日期;成交时间");
    details_ = AddList(QStringLiteral("ListView2"), titles, SideColor(titles, SideTitle));
    Stack(*this, {Titled(QStringLiteral("成交汇总"), sums_), Titled(QStringLiteral("成交明细"), details_)});
}

int TFillsPage::GetOperation() const {
    return OpFills;
}

void TFillsPage::Query() {
    const auto ask = [this](QStringView mode, TTradeServer::TDeliver deliver) {
        desk_.Query(this, OpFills, {mode.toString(), {}, {}, {}, AllRows}, std::move(deliver));
    };
    ask(u"1", [this, ask](const TServerAnswer& sums) {
        if (Show(sums, *sums_)) ask(u"0", [this](const TServerAnswer& details) { Show(details, *details_); });
    });
}

TPositionsPage::TPositionsPage(TOrderDesk& desk) : TQueryPage(desk), codes_(NewCodeBox(desk)) {
    sums_ = AddList(QStringLiteral("ListViewHold"),
                    Titles(u"合约代码;买入/卖出;成交均价;成交数量;订货可用;转让挂单;浮动盈亏;保证金"));
    const QStringList titles =
        Titles(u"合约代码;买入/卖出;成交数量;订货可用;转让挂单;成交价格;浮动盈亏;成交序号;开仓日期;开仓时间");
    details_ = AddList(QStringLiteral("ListView4"), titles, SideColor(titles, SideTitle));

    auto* query = new QPushButton(QStringLiteral("查询"));
    auto* queryAll = new QPushButton(QStringLiteral("查询全部"));
    auto* bar = new QHBoxLayout;
    for (QWidget* part :
         std::initializer_list<QWidget*>{new QLabel(QStringLiteral("  订货汇总")), codes_, query, queryAll})
        bar->addWidget(part);
    bar->addStretch();
    auto* upper = new QWidget;
    auto* column = new QVBoxLayout(upper);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(2);
    column->addLayout(bar);
    column->addWidget(sums_, 1);
    Stack(*this, {upper, Titled(QStringLiteral("订货明细"), details_)});

    connect(query, &QPushButton::clicked, this, &TPositionsPage::Refresh);
    connect(queryAll, &QPushButton::clicked, this, [this] {
        codes_->setEditText({});
        Refresh();
    });
    for (TReportList* list : {sums_, details_}) {
        const auto offer = [this, list](bool isClicked) {
            const QStringList row = list->SelectedRow();
            if (!row.isEmpty()) Q_EMIT CloseWanted(Closing(*list, row), isClicked);
        };
        connect(list, &TReportList::RowPressed, this, [offer] { offer(true); });
        connect(list, &TReportList::RowReached, this, [offer] { offer(false); });
    }
    const auto choose = [this] {
        const QStringList row = details_->SelectedRow();
        if (!row.isEmpty()) Q_EMIT PositionChosen(Closing(*details_, row));
    };
    connect(details_, &TReportList::RowDoubleClicked, this, choose);
    auto* close = new QAction(QStringLiteral("指定转让"), details_);
    connect(close, &QAction::triggered, this, choose);
    details_->insertAction(details_->actions().first(), close);
}

int TPositionsPage::GetOperation() const {
    return OpPositions;
}

TOrderDraft TPositionsPage::Closing(const TReportList& list, const QStringList& row) const {
    TOrderDraft order;
    order.Code = list.Cell(row, CodeTitle);
    order.Side = trading::Opposite(ReadSide(list.Cell(row, SideTitle)));
    order.OpenClose = EOpenClose::Close;
    order.Closable = trading::ReadLots(list.Cell(row, AvailableTitle)).value_or(0);
    order.Quantity = QString::number(order.Closable);
    if (&list == details_) order.PositionNo = list.Cell(row, QStringLiteral("成交序号"));
    return order;
}

void TPositionsPage::Query() {
    code_ = ReadCode(desk_, *codes_);
    Ask();
}

void TPositionsPage::Ask() {
    const auto ask = [this, code = code_](QStringView mode, TTradeServer::TDeliver deliver) {
        desk_.Query(this, OpPositions, {mode.toString(), code, {}, {}, {}, AllRows}, std::move(deliver));
    };
    ask(u"1", [this, ask](const TServerAnswer& sums) {
        if (Show(sums, *sums_, Titles(u"成交数量;订货可用;转让挂单;成交均价")))
            ask(u"0", [this](const TServerAnswer& details) { Show(details, *details_); });
    });
}

TFundsPage::TFundsPage(TOrderDesk& desk) : TQueryPage(desk) {
    const QStringList titles = Titles(u"资金项目;资金值");
    left_ = AddList(QStringLiteral("ValueListEditorLeft"), titles);
    right_ = AddList(QStringLiteral("ValueListEditorRight"), titles);
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    for (TReportList* list : {left_, right_}) {
        list->setColumnWidth(0, 140);
        list->setColumnWidth(1, 140);
        layout->addWidget(list);
    }
}

int TFundsPage::GetOperation() const {
    return OpFunds;
}

void TFundsPage::Ask(bool byUser) {
    desk_.Query(this, OpFunds, {QString()}, [this, byUser](const TServerAnswer& answer) {
        const QList<std::pair<QString, QString>> funds = ReadFunds(answer.Text);
        const bool isSettled = answer.IsAnswered() && answer.Says(u"已结算");
        if (isSettled && byUser) foundation::GetDialogs().Tell(answer.Text);
        if (isSettled) return;
        if (!answer.IsAnswered() || trading::NamesFault(answer.Text) || funds.isEmpty())
            return Refuse(answer);
        TClientTable tables[2];
        for (qsizetype at = 0; at < funds.size(); ++at)
            tables[at < funds.size() / 2 ? 0 : 1].Rows.push_back({funds[at].first, funds[at].second});
        ShowTable(*left_, tables[0]);
        ShowTable(*right_, tables[1]);
    });
}

THistoryPage::THistoryPage(TOrderDesk& desk)
    : TQueryPage(desk),
      codes_(NewCodeBox(desk)),
      date_(controls::MakeDateEdit()),
      query_(new QPushButton(QStringLiteral("历史查询"))) {
    const QStringList titles = Titles(
        u"成交日期;成交时间;合约代码;买入/卖出;订货/"
        u"转让;成交价格;成交数量;手续费;浮动转让盈亏;盯市转让盈亏;委托号");
    list_ = AddList(QStringLiteral("ListViewHisMatch"), titles, SideColor(titles, SideTitle));
    auto* bar = new QHBoxLayout;
    bar->setContentsMargins(8, 0, 8, 0);
    for (QWidget* part :
         std::initializer_list<QWidget*>{codes_, new QLabel(QStringLiteral("日期")), date_, query_})
        bar->addWidget(part);
    bar->addStretch();
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins(0, 4, 0, 0);
    layout->addLayout(bar);
    layout->addWidget(list_, 1);
    connect(query_, &QPushButton::clicked, this, &THistoryPage::Query);
}

int THistoryPage::GetOperation() const {
    return OpHistory;
}

void THistoryPage::Query() {
    const QString day = date_->date().toString(QStringLiteral("yyyyMMdd"));
    const QString code = ReadCode(desk_, *codes_);
    query_->setEnabled(false);
    desk_.Query(this, OpHistory, {{}, code, {}, {}, day, day, AllRows}, [this](const TServerAnswer& answer) {
        query_->setEnabled(true);
        Show(answer, *list_);
    });
}

TListPage::TListPage(TOrderDesk& desk, const QString& name, const QStringList& titles,
                     TReportList::TRowColor color, int operation, const QStringList& values, bool takesOrders)
    : TQueryPage(desk), operation_(operation), values_(values), takesOrders_(takesOrders) {
    list_ = AddList(name, titles, std::move(color));
    if (operation == OpOrders && !takesOrders) AllowCancel(*list_);
    if (takesOrders)
        Stack(*this, {list_, NewReports(desk)}, {300, 60});
    else
        Stack(*this, {list_});
}

void TListPage::Query() {
    desk_.Query(this, operation_, values_, [this](const TServerAnswer& answer) { Show(answer, *list_); });
}

}  // namespace tradeprog
