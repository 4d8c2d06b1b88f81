#include "kline/page/VirtualTrade.h"

#include <QBoxLayout>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>
#include <QShortcut>
#include <QTableWidget>

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "dialogs/Warn.h"
#include "foundation/Dialogs.h"
#include "foundation/Times.h"

namespace kline {

namespace theme = controls::theme;

namespace {

constexpr int Width = 440, Height = 158, HeightWithList = 434;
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
      edt1(new controls::TNumberLine(QStringLiteral("0"))),
      AdvStringGrid1(new QTableWidget(0, 4)) {
    setWindowTitle(QStringLiteral("模拟交易"));
    setAttribute(Qt::WA_ShowWithoutActivating);  // keys still go to the chart
    btnMin->hide();
    btnNormal->hide();
    btn1->setToolTip(QStringLiteral("买入（Ctrl+B）"));
    btn2->setToolTip(QStringLiteral("卖出（Ctrl+S）"));
    btn1->setShortcut(Qt::CTRL | PracticeBuyKey);
    btn2->setShortcut(Qt::CTRL | PracticeSellKey);
    edt1->setToolTip(QStringLiteral("价格，0 表示最右边K线的收盘价"));
    AdvStringGrid1->setHorizontalHeaderLabels(
        {QStringLiteral("序号"), QStringLiteral("时间"), QStringLiteral("价格"), QStringLiteral("商品")});
    AdvStringGrid1->horizontalHeader()->setSectionResizeMode(QHeaderView::Stretch);
    AdvStringGrid1->horizontalHeader()->setSectionResizeMode(0, QHeaderView::ResizeToContents);
    AdvStringGrid1->verticalHeader()->hide();
    AdvStringGrid1->setEditTriggers(QAbstractItemView::NoEditTriggers);
    AdvStringGrid1->setSelectionMode(QAbstractItemView::NoSelection);

    auto* orders = new QHBoxLayout;
    orders->setSpacing(theme::Spacing);
    orders->addWidget(btn1, 1);
    orders->addWidget(btn2, 1);
    orders->addWidget(new QLabel(QStringLiteral("价格")));
    orders->addWidget(edt1, 1);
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
    column->addStretch();  // without the list, the buttons stay where they are
    ShowDetails(false);
    ShowState();

    connect(btn1, &QPushButton::clicked, this, [this] { AddTrade(false); });
    connect(btn2, &QPushButton::clicked, this, [this] { AddTrade(true); });
    connect(btn3, &QPushButton::clicked, this, [this] {
        ShowDetails(AdvStringGrid1->isHidden());
        GiveKeysBack();
    });
    connect(BitBtn1, &QPushButton::clicked, this, &TVirtualTrade::Clear);
    connect(AdvStringGrid1, &QTableWidget::cellDoubleClicked, this, [this](int row, int) { ShowDeal(row); });
    connect(new QShortcut(Qt::Key_F9, this), &QShortcut::activated, this, &TVirtualTrade::EndWanted);
}

void TVirtualTrade::closeEvent(QCloseEvent* event) {
    TFormVSkin::closeEvent(event);
    Q_EMIT Closed();
}

void TVirtualTrade::SetChart(TXBaseGaphic* chart) {
    chart_ = chart;
    if (chart) commons_ = chart->Chart.Common;
    ShowState();
}

void TVirtualTrade::ShowState() {
    const bool canTrade = chart_ && chart_->Chart.Practice.IsOn && !chart_->Chart.Practice.EditingBar &&
                          chart_->Chart.Bars().Count() > 0;
    btn1->setEnabled(canTrade);
    btn2->setEnabled(canTrade);
}

void TVirtualTrade::AddTrade(bool isSell) {
    if (!chart_ || !btn1->isEnabled()) return;
    const TChart& chart = chart_->Chart;
    const datacenter::TKLineBar* bar = chart.Bars().Bar(chart.FirstBar);
    if (!bar) return;
    bool isNumber = false;
    const double typed = edt1->text().toDouble(&isNumber);
    if (!edt1->text().isEmpty() && !(isNumber && typed >= 0 && typed <= HighestPrice))
        return dialogs::Warn(QStringLiteral("“%1”不是价格").arg(edt1->text()), edt1);
    commons_->SimTrades.push_back({.Code = chart.Code,
                                   .Time = bar->Time,
                                   .Price = typed > 0 ? typed : chart.Bars().Value(bar->Close),
                                   .IsSell = isSell,
                                   .Name = chart.CodeText});
    if (!AdvStringGrid1->isHidden()) FillList();
    GiveKeysBack();
}

void TVirtualTrade::GiveKeysBack() {
    if (!chart_) return;
    chart_->Chart.MarkForRepaint(ERepaint::Everything);
    chart_->Redraw();
    chart_->activateWindow();
    chart_->setFocus();
}

void TVirtualTrade::ShowDetails(bool shown) {
    AdvStringGrid1->setVisible(shown);
    btn3->setText(shown ? QStringLiteral("<<详细") : QStringLiteral(">>详细"));
    setFixedSize(Width, shown ? HeightWithList : Height);
    if (shown) FillList();
}

void TVirtualTrade::SetRow(int row, const QStringList& cells, const QColor& ground) {
    for (int column = 0; column < cells.size(); ++column) {
        auto* item = new QTableWidgetItem(cells[column]);
        if (ground.isValid()) {
            item->setTextAlignment(Qt::AlignCenter);
            item->setBackground(ground);
            item->setForeground(Qt::black);
        }
        AdvStringGrid1->setItem(row, column, item);
    }
}

void TVirtualTrade::FillList() {
    const std::vector<TSimTradeRecord>& deals = commons_->SimTrades;
    AdvStringGrid1->setRowCount(int(deals.size()));
    for (int row = 0; row < int(deals.size()); ++row) {
        const TSimTradeRecord& deal = deals[size_t(row)];
        SetRow(row,
               {QString::number(row + 1), foundation::Sec1900ToText(deal.Time, true), NumberText(deal.Price),
                deal.Name},
               deal.IsSell ? SellGround : BuyGround);
    }
    FillTotals(int(deals.size()));
    AdvStringGrid1->scrollToBottom();
}

void TVirtualTrade::FillTotals(int row) {
    struct TTotal {
        datacenter::TQuoteCode Code;
        QString Name;
        int Buys = 0, Sells = 0;
        double Profit = 0;
    };
    std::vector<TTotal> totals;  // in the order of the first deals
    for (const TSimTradeRecord& deal : commons_->SimTrades) {
        auto total = std::ranges::find(totals, deal.Code, &TTotal::Code);
        if (total == totals.end()) total = totals.insert(total, {deal.Code, deal.Name});
        ++(deal.IsSell ? total->Sells : total->Buys);
        total->Profit += deal.IsSell ? deal.Price : -deal.Price;
    }
    if (totals.empty()) totals.emplace_back();
    AdvStringGrid1->setRowCount(row + int(totals.size()));
    for (const TTotal& total : totals) {
        SetRow(row, {QString(), QStringLiteral("买: %1 次, 卖: %2 次").arg(total.Buys).arg(total.Sells),
                     QStringLiteral("盈亏: ") + NumberText(total.Profit), total.Name});
        AdvStringGrid1->item(row++, 2)->setToolTip(
            QStringLiteral("卖出价之和减去买入价之和：没有平掉的买入或卖出按全价计算"));
    }
}

void TVirtualTrade::ShowDeal(int row) {
    std::vector<TSimTradeRecord>& deals = commons_->SimTrades;
    if (row < 0 || row >= int(deals.size())) return;
    TSimTradeRecord& deal = deals[size_t(row)];
    deal.IsMarked = true;
    if (!chart_ || chart_->Chart.Code != deal.Code) return;
    if (const int bar = chart_->Chart.Bars().FindBarByTime(deal.Time); bar >= 0) chart_->Chart.ScrollTo(bar);
    GiveKeysBack();
}

void TVirtualTrade::Clear() {
    if (!commons_->SimTrades.empty() &&
        !foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("确定删除全部模拟交易记录？")))
        return;
    commons_->SimTrades.clear();
    FillList();
    GiveKeysBack();
}

}  // namespace kline
