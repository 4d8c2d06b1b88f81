#include "kline/page/VirtualTrade.h"

#include <QBoxLayout>
#include <QDoubleValidator>
#include <QHeaderView>
#include <QLineEdit>
#include <QPushButton>
#include <QTableWidget>

#include "controls/skin/Theme.h"
#include "foundation/Times.h"

namespace kline {

namespace theme = controls::theme;

namespace {

constexpr int Width = 380, Height = 158, HeightWithList = 434;
constexpr QColor BuyGround{255, 193, 193}, SellGround{209, 255, 141};
constexpr double HighestPrice = 1e9;

QString NumberText(double number) {
    return QString::number(number, 'g', 12);
}

}  // namespace

TVirtualTrade::TVirtualTrade(QWidget* parent)
    : TFormVSkin(parent),
      btn1(new QPushButton(QStringLiteral("买  入"))),
      btn2(new QPushButton(QStringLiteral("卖  出"))),
      btn3(new QPushButton(QStringLiteral(">>详细"))),
      BitBtn1(new QPushButton(QStringLiteral("清空记录"))),
      edt1(new QLineEdit(QStringLiteral("0"))),
      AdvStringGrid1(new QTableWidget(0, 3)) {
    setWindowTitle(QStringLiteral("模拟交易"));
    setAttribute(Qt::WA_ShowWithoutActivating);  // the keys go on to the chart
    btnMin->hide();
    btnNormal->hide();
    btn1->setToolTip(QStringLiteral("买入"));
    btn2->setToolTip(QStringLiteral("卖出"));
    edt1->setToolTip(QStringLiteral("价格，0 表示当前K线的收盘价"));
    auto* prices = new QDoubleValidator(0, HighestPrice, 6, edt1);
    prices->setNotation(QDoubleValidator::StandardNotation);
    prices->setLocale(QLocale::c());
    edt1->setValidator(prices);
    AdvStringGrid1->setHorizontalHeaderLabels(
        {QStringLiteral("序号"), QStringLiteral("时间"), QStringLiteral("价格")});
    AdvStringGrid1->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    AdvStringGrid1->horizontalHeader()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    AdvStringGrid1->verticalHeader()->hide();
    AdvStringGrid1->setEditTriggers(QAbstractItemView::NoEditTriggers);
    AdvStringGrid1->setSelectionMode(QAbstractItemView::NoSelection);

    auto* orders = new QHBoxLayout;
    orders->setSpacing(theme::Spacing);
    for (QWidget* control : std::initializer_list<QWidget*>{btn1, btn2, edt1})
        orders->addWidget(control, 1);
    auto* others = new QHBoxLayout;
    others->setSpacing(theme::Spacing);
    others->addWidget(BitBtn1);
    others->addStretch();
    others->addWidget(btn3);
    for (QPushButton* button : {btn1, btn2, btn3, BitBtn1}) {
        button->setAutoDefault(false);
        button->setMinimumHeight(theme::ButtonHeight);
    }
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addLayout(orders);
    column->addLayout(others);
    column->addWidget(AdvStringGrid1, 1);
    ShowDetails(false);
    ShowState();

    connect(btn1, &QPushButton::clicked, this, [this] { AddTrade(false); });
    connect(btn2, &QPushButton::clicked, this, [this] { AddTrade(true); });
    connect(btn3, &QPushButton::clicked, this, [this] { ShowDetails(AdvStringGrid1->isHidden()); });
    connect(BitBtn1, &QPushButton::clicked, this, &TVirtualTrade::Clear);
    connect(AdvStringGrid1, &QTableWidget::cellDoubleClicked, this, [this](int row, int) { ShowDeal(row); });
}

void TVirtualTrade::SetChart(TXBaseGaphic* chart) {
    chart_ = chart;
    ShowState();
}

void TVirtualTrade::ShowState() {
    const bool canTrade = chart_ && chart_->Chart.Practice.IsOn && !chart_->Chart.Practice.EditingBar &&
                          chart_->Chart.Bars().Count() > 0;
    btn1->setEnabled(canTrade);
    btn2->setEnabled(canTrade);
}

void TVirtualTrade::AddTrade(bool isSell) {
    if (!chart_) return;
    const TChart& chart = chart_->Chart;
    const datacenter::TKLineBar* bar = chart.Bars().Bar(chart.FirstBar);
    if (!bar || chart.Practice.EditingBar) return;
    const double typed = QLocale::c().toDouble(edt1->text());
    SimTradeRecords().push_back({.Code = chart.Code,
                                 .Time = bar->Time,
                                 .Price = typed > 0 ? typed : chart.Bars().Value(bar->Close),
                                 .IsSell = isSell});
    if (!AdvStringGrid1->isHidden()) FillList();
    chart_->Chart.Ask(ERepaint::Everything);
    chart_->Redraw();
}

void TVirtualTrade::ShowDetails(bool shown) {
    AdvStringGrid1->setVisible(shown);
    btn3->setText(shown ? QStringLiteral("<<详细") : QStringLiteral(">>详细"));
    setFixedSize(Width, shown ? HeightWithList : Height);
    if (shown) FillList();
}

void TVirtualTrade::FillList() {
    const std::vector<TSimTradeRecord>& deals = SimTradeRecords();
    AdvStringGrid1->setRowCount(int(deals.size()) + 1);
    for (int row = 0; row < int(deals.size()); ++row) {
        const TSimTradeRecord& deal = deals[size_t(row)];
        const QString cells[] = {QString::number(row + 1), foundation::Sec1900ToText(deal.Time, true),
                                 NumberText(deal.Price)};
        for (int column = 0; column < 3; ++column) {
            auto* item = new QTableWidgetItem(cells[column]);
            item->setTextAlignment(Qt::AlignCenter);
            item->setBackground(deal.IsSell ? SellGround : BuyGround);
            item->setForeground(Qt::black);
            AdvStringGrid1->setItem(row, column, item);
        }
    }
    UpdateSummary();
    AdvStringGrid1->scrollToBottom();
}

void TVirtualTrade::UpdateSummary() {
    int buys = 0, sells = 0;
    double profit = 0;
    for (const TSimTradeRecord& deal : SimTradeRecords()) {
        ++(deal.IsSell ? sells : buys);
        profit += deal.IsSell ? deal.Price : -deal.Price;
    }
    const int row = AdvStringGrid1->rowCount() - 1;
    auto* total = new QTableWidgetItem(QStringLiteral("盈亏: ") + NumberText(profit));
    total->setToolTip(QStringLiteral("卖出价之和减去买入价之和：没有平掉的买入或卖出按全价计算"));
    AdvStringGrid1->setItem(row, 0, new QTableWidgetItem);
    AdvStringGrid1->setItem(
        row, 1, new QTableWidgetItem(QStringLiteral("买: %1 次, 卖: %2 次").arg(buys).arg(sells)));
    AdvStringGrid1->setItem(row, 2, total);
}

void TVirtualTrade::ShowDeal(int row) {
    std::vector<TSimTradeRecord>& deals = SimTradeRecords();
    if (row < 0 || row >= int(deals.size())) return;
    TSimTradeRecord& deal = deals[size_t(row)];
    deal.IsMarked = true;
    if (!chart_ || chart_->Chart.Code != deal.Code) return;
    if (const int bar = chart_->Chart.Bars().FindBarByTime(deal.Time); bar >= 0) chart_->Chart.ScrollTo(bar);
    chart_->Chart.Ask(ERepaint::Everything);
    chart_->Redraw();
}

void TVirtualTrade::Clear() {
    SimTradeRecords().clear();
    FillList();
    if (!chart_) return;
    chart_->Chart.Ask(ERepaint::Everything);
    chart_->Redraw();
}

}  // namespace kline
