#include "quotetable/dialogs/CodeList.h"

#include <QAbstractListModel>
#include <QPainter>
#include <QStyledItemDelegate>

#include <algorithm>

namespace quotetable {

namespace {

constexpr int Margin = 4;
constexpr int Gap = 8;  // between code and name

QString CodePart(const TCodeLine& line) {
    return line.Code.IsEmpty() ? line.Text : line.Code.Text().toString();
}

QString NamePart(const TCodeLine& line) {
    return line.Text.mid(CodePart(line).size()).trimmed();
}

/// Finds the width of the widest text. There may be tens of thousands of texts, so only the longest ones are
/// measured.
class TWidestText {
public:
    void Add(const QString& text) {
        const auto cells = text.size() + std::count_if(text.begin(), text.end(), [](QChar c) {
                               return c.unicode() >= 0x80;  // Chinese characters are twice as wide
                           });
        if (cells < most_) return;
        if (cells > most_) longest_.clear();
        most_ = cells;
        if (longest_.size() < 20) longest_.append(text);
    }
    int Width(const QFontMetrics& font) const {
        int width = 0;
        for (const QString& text : longest_)
            width = std::max(width, font.horizontalAdvance(text));
        return width;
    }

private:
    qsizetype most_ = 0;
    QStringList longest_;
};

}  // namespace

class TCodeList::TLines : public QAbstractListModel {
public:
    using QAbstractListModel::QAbstractListModel;

    void Set(std::vector<TCodeLine> lines) {
        beginResetModel();
        lines_ = std::move(lines);
        endResetModel();
    }
    const std::vector<TCodeLine>& Get() const { return lines_; }

    int rowCount(const QModelIndex& parent) const override {
        return parent.isValid() ? 0 : int(lines_.size());
    }
    QVariant data(const QModelIndex& index, int role) const override {
        // Ctrl+C asks for the current line, even if there is none.
        return index.isValid() && role == Qt::DisplayRole ? lines_[size_t(index.row())].Text : QVariant();
    }

    Qt::ItemFlags flags(const QModelIndex& index) const override {
        return QAbstractListModel::flags(index) | Qt::ItemIsDragEnabled;
    }

private:
    std::vector<TCodeLine> lines_;
};

/// Draws a line, with the names of all lines below each other.
class TCodeList::TLinePainter : public QStyledItemDelegate {
public:
    explicit TLinePainter(TCodeList* list) : QStyledItemDelegate(list), list_(*list) {}

    void paint(QPainter* painter, const QStyleOptionViewItem& option,
               const QModelIndex& index) const override {
        const bool isSelected = option.state & QStyle::State_Selected;
        if (isSelected) painter->fillRect(option.rect, option.palette.highlight());
        painter->setPen(option.palette.color(isSelected ? QPalette::HighlightedText : QPalette::Text));
        const TCodeLine& line = list_.GetLines()[size_t(index.row())];
        QRect place = option.rect.adjusted(Margin, 0, -Margin, 0);
        painter->drawText(place, Qt::AlignVCenter, CodePart(line));
        place.setLeft(place.left() + list_.codeWidth_ + Gap);
        painter->drawText(place, Qt::AlignVCenter,
                          option.fontMetrics.elidedText(NamePart(line), Qt::ElideRight, place.width()));
    }

private:
    const TCodeList& list_;
};

TCodeList::TCodeList(QWidget* parent) : QListView(parent), lines_(new TLines(this)) {
    setModel(lines_);
    setItemDelegate(new TLinePainter(this));
    setFlow(TopToBottom);
    setWrapping(true);
    setUniformItemSizes(true);
    setVerticalScrollBarPolicy(Qt::ScrollBarAlwaysOff);
}

TCodeList::~TCodeList() = default;

const std::vector<TCodeLine>& TCodeList::GetLines() const {
    return lines_->Get();
}

void TCodeList::SetLines(std::vector<TCodeLine> lines) {
    TWidestText codes;
    TWidestText names;
    for (const TCodeLine& line : lines) {
        codes.Add(CodePart(line));
        names.Add(NamePart(line));
    }
    codeWidth_ = codes.Width(fontMetrics());
    lineWidth_ = Margin + codeWidth_ + Gap + names.Width(fontMetrics()) + Margin;
    lines_->Set(std::move(lines));
    ArrangeColumns();
    SetCurrentRow(0);
}

void TCodeList::SetCurrentRow(int row) {
    const QModelIndex index = lines_->index(row);
    // `setCurrentIndex` would add the row to the selection while Ctrl is down.
    if (index.isValid()) selectionModel()->setCurrentIndex(index, QItemSelectionModel::ClearAndSelect);
}

void TCodeList::FitColumns() {
    mostColumns_ = std::numeric_limits<int>::max();
    ArrangeColumns();
}

void TCodeList::ArrangeColumns() {
    const int room = viewport()->width();
    const int columns = std::clamp(room / lineWidth_, 1, mostColumns_);
    setGridSize({room / columns, fontMetrics().height() + Margin});
}

void TCodeList::resizeEvent(QResizeEvent* event) {
    ArrangeColumns();
    QListView::resizeEvent(event);
}

}  // namespace quotetable
