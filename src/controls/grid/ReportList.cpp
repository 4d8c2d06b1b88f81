#include "controls/grid/ReportList.h"

#include <QAbstractTableModel>
#include <QHeaderView>
#include <QKeyEvent>

#include <algorithm>

namespace controls {

namespace {
constexpr int LeastColumnWidth = 56, WidestFitted = 240;
}

class TReportList::TModel : public QAbstractTableModel {
public:
    using QAbstractTableModel::QAbstractTableModel;

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(Rows.size());
    }
    int columnCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(Titles.size());
    }
    QVariant headerData(int section, Qt::Orientation orientation, int role) const override {
        return role == Qt::DisplayRole && orientation == Qt::Horizontal ? Titles.value(section) : QVariant();
    }
    QVariant data(const QModelIndex& index, int role) const override {
        const TReportRow& row = Rows[index.row()];
        if (role == Qt::DisplayRole) return row.Cells.value(index.column());
        if (role == Qt::ForegroundRole && row.Color.isValid()) return row.Color;
        return {};
    }

    void Replace(std::vector<TReportRow> rows) {
        beginResetModel();
        Rows = std::move(rows);
        endResetModel();
    }
    void Rename(const QStringList& titles) {
        beginResetModel();
        Titles = titles;
        endResetModel();
    }

    QStringList Titles;
    std::vector<TReportRow> Rows;
};

TReportList::TReportList(QWidget* parent) : QTreeView(parent), model_(new TModel(this)) {
    setModel(model_);
    setRootIsDecorated(false);
    setUniformRowHeights(true);
    setAllColumnsShowFocus(true);
    setSelectionMode(SingleSelection);
    setHorizontalScrollMode(ScrollPerPixel);
    header()->setStretchLastSection(false);
    header()->setSectionsMovable(false);
    header()->setDefaultAlignment(Qt::AlignLeft | Qt::AlignVCenter);
    connect(header(), &QHeaderView::sectionResized, this, [this](int column) {
        if (!widening_) usersWidths_.insert(column);
    });
}

TReportList::~TReportList() = default;

void TReportList::SetTitles(const QStringList& titles) {
    model_->Rename(titles);
    usersWidths_.clear();
    widening_ = true;
    for (int column = 0; column < titles.size(); ++column)
        setColumnWidth(column, LeastColumnWidth);
    WidenColumns();
}

bool TReportList::HasTitles() const {
    return !model_->Titles.isEmpty();
}

void TReportList::SetRows(std::vector<TReportRow> rows, const QList<int>& keyCells) {
    const auto keyOf = [&](const TReportRow& row) {
        QStringList key;
        for (const int place : keyCells)
            key += row.Cells.value(place);
        return key;
    };
    const int selected = GetSelected();
    const QStringList key = selected < 0 ? QStringList() : keyOf(model_->Rows[selected]);
    model_->Replace(std::move(rows));
    WidenColumns();
    if (key.isEmpty()) return;
    const auto same = std::ranges::find(model_->Rows, key, keyOf);
    if (same != model_->Rows.end()) Select(int(same - model_->Rows.begin()));
}

const std::vector<TReportRow>& TReportList::Rows() const {
    return model_->Rows;
}

int TReportList::GetSelected() const {
    const QModelIndexList rows = selectionModel()->selectedRows();
    return rows.isEmpty() ? -1 : rows.first().row();
}

void TReportList::Select(int row) {
    setCurrentIndex(model_->index(row, 0));
}

void TReportList::WidenColumns() {
    widening_ = true;
    for (int column = 0; column < model_->columnCount(); ++column) {
        if (usersWidths_.contains(column)) continue;
        const int needed = 8 + std::max(sizeHintForColumn(column), header()->sectionSizeHint(column));
        const int width = std::clamp(needed, LeastColumnWidth, WidestFitted);
        if (columnWidth(column) < width) setColumnWidth(column, width);
    }
    widening_ = false;
}

void TReportList::keyPressEvent(QKeyEvent* event) {
    const bool isEnter = event->key() == Qt::Key_Return || event->key() == Qt::Key_Enter;
    if (!isEnter) return QTreeView::keyPressEvent(event);
    if (!event->isAutoRepeat() && currentIndex().isValid()) Q_EMIT activated(currentIndex());
}

}  // namespace controls
