#include "news/list/NewsTable.h"

#include <QHeaderView>
#include <QKeyEvent>
#include <QPainter>
#include <QScrollBar>
#include <QSet>
#include <QStyledItemDelegate>
#include <QTextDocument>

#include <algorithm>

#include "controls/skin/SkinControl2013.h"
#include "controls/skin/Theme.h"

namespace news {
namespace {

constexpr int RowHeight = 24;
constexpr int LeastTitleWidth = 240;
constexpr int TitleColumn = 0;

}  // namespace

class TNewsTable::TModel : public QAbstractTableModel {
public:
    explicit TModel(const std::vector<TNewsRow>& rows, QObject* parent)
        : QAbstractTableModel(parent), rows_(rows) {}

    int rowCount(const QModelIndex& parent = {}) const override {
        return parent.isValid() ? 0 : int(rows_.size());
    }
    int columnCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : 2; }
    QVariant data(const QModelIndex& index, int role) const override {
        if (!index.isValid()) return {};  // Ctrl+C asks for the current row, even if there is none
        const TNewsRow& row = rows_[size_t(index.row())];
        if (role == Qt::DisplayRole) return index.column() == TitleColumn ? row.Title : row.Time;
        if (role == Qt::ToolTipRole && index.column() == TitleColumn)
            return Qt::convertFromPlainText(row.Title);
        return {};
    }
    template <typename TChange>
    void Reset(TChange change) {
        beginResetModel();
        change();
        endResetModel();
    }

private:
    const std::vector<TNewsRow>& rows_;
};

class TNewsTable::TPainter : public QStyledItemDelegate {
public:
    explicit TPainter(TNewsTable& table) : QStyledItemDelegate(&table), table_(table) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        const bool chosen = option.state.testFlag(QStyle::State_Selected);
        const bool dark = table_.ground_ == QColor(Qt::black);
        const QRect cell = option.rect;
        painter->fillRect(cell, !chosen ? table_.ground_ : dark ? QColor(39, 39, 39) : QColor(192, 192, 192));
        if (chosen) {
            painter->setPen(dark ? QColor(70, 70, 70) : QColor(128, 128, 128));
            painter->drawLine(cell.topLeft(), cell.topRight());
            painter->drawLine(cell.bottomLeft(), cell.bottomRight());
        }
        const QString text = index.data().toString();
        const QString shown =
            index.column() == TitleColumn && !text.isEmpty() ? QStringLiteral("·  ") + text : text;
        const QRect room = cell.adjusted(6, 0, -6, 0);
        painter->setPen(table_.ink_);
        painter->setFont(option.font);
        painter->drawText(room, Qt::AlignLeft | Qt::AlignVCenter | Qt::TextSingleLine,
                          option.fontMetrics.elidedText(shown, Qt::ElideRight, room.width()));
    }

private:
    const TNewsTable& table_;
};

TNewsTable::TNewsTable(QWidget* parent) : QTableView(parent), model_(new TModel(rows_, this)) {
    setModel(model_);
    setItemDelegate(new TPainter(*this));
    horizontalHeader()->hide();
    horizontalHeader()->setMinimumSectionSize(0);
    verticalHeader()->hide();
    verticalHeader()->setDefaultSectionSize(RowHeight);
    setSelectionBehavior(SelectRows);
    setSelectionMode(SingleSelection);
    setEditTriggers(NoEditTriggers);
    setTabKeyNavigation(false);
    setShowGrid(false);
    setFrameShape(QFrame::NoFrame);
    setHorizontalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
    setVerticalScrollMode(ScrollPerItem);
    QFont font = controls::UiFont();
    font.setPixelSize(15);
    setFont(font);
    (new controls::TSkinScrollBar2013(this))->AttachScrollBars(this);
    SetColors(ink_, ground_);
    connect(this, &QTableView::doubleClicked, this, &TNewsTable::Open);
}

void TNewsTable::Open(const QModelIndex& row) {
    if (row.isValid()) Q_EMIT Opened(rows_[size_t(row.row())].Key);
}

void TNewsTable::keyPressEvent(QKeyEvent* event) {
    switch (event->key()) {
        case Qt::Key_Return:
        case Qt::Key_Enter:
            return Open(currentIndex());
        case Qt::Key_Home:  // in a table, it would move between the columns
            return selectRow(0);
        case Qt::Key_End:
            return selectRow(int(rows_.size()) - 1);
        default:
            QTableView::keyPressEvent(event);
    }
}

void TNewsTable::SetColors(const QColor& ink, const QColor& ground) {
    ink_ = ink;
    ground_ = ground;
    QPalette colors = palette();
    colors.setColor(QPalette::Base, ground);
    colors.setColor(QPalette::Text, ink);
    setPalette(colors);
    viewport()->update();
}

void TNewsTable::SetRows(const std::vector<TNewsRow>& rows, EStart start) {
    // Row 0 isn't kept in place: a list that is scrolled to its top shows new titles.
    const auto keyOf = [&](int row) {
        return start == EStart::Same && row > 0 && row < int(rows_.size()) ? rows_[size_t(row)].Key
                                                                           : QString();
    };
    const QString chosen = keyOf(currentIndex().row()), top = keyOf(verticalScrollBar()->value());
    model_->Reset([&] {
        rows_.clear();
        QSet<QString> keys;
        for (const TNewsRow& row : rows) {
            if (keys.contains(row.Key)) continue;
            keys.insert(row.Key);
            rows_.push_back(row);
        }
    });
    const auto rowOf = [this](const QString& key) {
        const auto found = std::ranges::find(rows_, key, &TNewsRow::Key);
        return key.isEmpty() || found == rows_.end() ? 0 : int(found - rows_.begin());
    };
    if (!rows_.empty()) selectRow(rowOf(chosen));
    verticalScrollBar()->setValue(rowOf(top));
}

void TNewsTable::ShowLine(const QString& text) {
    line_ = text;
    viewport()->update();
}

void TNewsTable::resizeEvent(QResizeEvent* event) {
    QTableView::resizeEvent(event);
    // If there isn't enough room for both columns, only the titles are shown.
    const int width = viewport()->width(),
              full = fontMetrics().horizontalAdvance(QStringLiteral("2000-00-00  00:00")) + 24,
              time = width >= full + LeastTitleWidth ? full : 0;
    setColumnWidth(0, width - time);
    setColumnWidth(1, time);
}

void TNewsTable::paintEvent(QPaintEvent* event) {
    QTableView::paintEvent(event);
    if (line_.isEmpty()) return;
    QPainter painter(viewport());
    painter.setFont(font());
    const QRect text =
        painter.fontMetrics().boundingRect(viewport()->rect(), Qt::AlignCenter | Qt::TextWordWrap, line_);
    const QRect box = text.adjusted(-16, -8, 16, 8);
    painter.fillRect(box, controls::theme::Raised);
    controls::DrawFrame(painter, box, controls::theme::Border);
    painter.setPen(controls::theme::BrightText);
    painter.drawText(text, Qt::AlignCenter | Qt::TextWordWrap, line_);
}

}  // namespace news
