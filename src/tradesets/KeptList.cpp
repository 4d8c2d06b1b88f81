#include "tradesets/KeptList.h"

#include <QBoxLayout>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "tradedesk/FieldBar.h"

namespace tradesets {

TKeptList::TKeptList(const QStringList& titles, int sideCell, std::function<TRows()> rows,
                     std::function<void(const QStringList& row)> drop)
    : rows_(std::move(rows)), drop_(std::move(drop)), list_(new controls::TReportList) {
    list_->SetTitles(titles);
    list_->SetRowColor(
        [sideCell](const QStringList& cells) { return controls::theme::SideColor(cells.value(sideCell)); });
    list_->setSelectionMode(QAbstractItemView::ExtendedSelection);
    auto* selected = new QPushButton(QStringLiteral("选择删除"));
    auto* all = new QPushButton(QStringLiteral("全部删除"));
    if (!drop_)
        for (QPushButton* button : {selected, all})
            button->setToolTip(QStringLiteral("只从列表中去掉，下次刷新时还会出现"));
    connect(selected, &QPushButton::clicked, this, [this] {
        const QList<QStringList> rows = list_->SelectedRows();
        if (rows.isEmpty()) return;
        if (!drop_ || foundation::GetDialogs().AskBeforeDestroying(
                          QStringLiteral("确定删除选中的%1行?").arg(rows.size())))
            Drop(rows);
    });
    connect(all, &QPushButton::clicked, this, [this] {
        const auto getRows = [this] {
            QList<QStringList> rows;
            for (const controls::TReportRow& row : list_->Rows())
                rows += row.Cells;
            return rows;
        };
        const QList<QStringList> rows = getRows();
        const auto getChange = [&] {
            return getRows() == rows ? QString() : QStringLiteral("没有删除：列表已经有了变化，请重新操作");
        };
        if (rows.isEmpty()) return;
        if (!drop_ || foundation::AskAndRecheck(QStringLiteral("确定删除全部%1行?").arg(rows.size()),
                                                getChange, foundation::EAnswers::NoByDefault, this))
            Drop(rows);
    });
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addLayout(tradedesk::MakeFieldBar({}, {selected, all}));
    column->addWidget(list_, 1);
}

void TKeptList::ShowRows() {
    std::vector<controls::TReportRow> rows;
    for (const QStringList& cells : rows_())
        rows.push_back({cells});
    list_->SetRows(std::move(rows), list_->AllCells());
}

void TKeptList::showEvent(QShowEvent* event) {
    QWidget::showEvent(event);
    ShowRows();
}

void TKeptList::Drop(const QList<QStringList>& dropped) {
    std::vector<controls::TReportRow> rows = list_->Rows();
    for (const QStringList& cells : dropped) {
        if (drop_) drop_(cells);
        const auto row = std::ranges::find(rows, cells, &controls::TReportRow::Cells);
        if (row != rows.end()) rows.erase(row);
    }
    list_->SetRows(std::move(rows));
}

}  // namespace tradesets
