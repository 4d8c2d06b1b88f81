#include <QPainter>

#include "controls/skin/Pictures.h"
#include "details/BlockTable.h"
#include "details/CellDrawing.h"
#include "details/DetailTexts.h"

namespace details {

namespace {

constexpr QColor ClassicSelection{128, 0, 128};
constexpr QColor NewSelection{45, 45, 45};
constexpr QColor OddBlock{20, 20, 20};
constexpr QColor NoCode{255, 0, 0};

}  // namespace

/// Paints the table once.
class TBlockTable::TPainting {
public:
    explicit TPainting(TBlockTable& table)
        : table_(table),
          look_(table.look_),
          at_(table.Geometry()),
          font_(RowFont(table.family_, 10, !look_.NewStyle)),
          painter_(&table) {}

    void Run() {
        painter_.fillRect(table_.rect(), look_.BackColor);
        if (!table_.valid_) return DrawCross();
        DrawTitle();
        DrawHeadings();
        DrawRows();
        if (table_.Count() == 0 && table_.IsLoading && table_.IsLoading())
            DrawAligned(painter_, *font_, 0, table_.width(), table_.height() / 2, TTableColumn::Centre,
                        Text("Loading"), look_.TitleColor);
    }

private:
    void DrawCross() {
        painter_.setPen(NoCode);
        painter_.drawRect(table_.rect().adjusted(0, 0, -1, -1));
        painter_.setPen(look_.GridColor);
        painter_.drawLine(0, 0, table_.width(), table_.height());
        painter_.drawLine(0, table_.height(), table_.width(), 0);
    }

    void DrawTitle() {
        if (!table_.ShowsTitle()) return;
        const auto font = RowFont(table_.family_, 14, true);
        if (look_.NewStyle) DrawBand(QRect(0, 0, table_.width(), at_.TitleHeight));
        DrawAligned(painter_, *font, 0, table_.width(), 1, TTableColumn::Centre, table_.title_,
                    look_.TitleColor);
        if (look_.NewStyle) return;
        painter_.setPen(look_.GridColor);
        painter_.drawLine(0, at_.TitleHeight - 1, table_.width(), at_.TitleHeight - 1);
    }

    void DrawBand(const QRect& band) { controls::DrawPicture(painter_, controls::TPicture::LGTitle, band); }

    void DrawHeadings() {
        const int bottom = table_.height();
        for (int block = 0; block < at_.Blocks; ++block) {
            const int left = at_.Left(block);
            if (look_.NewStyle) {
                DrawBand(
                    QRect(left + 1, at_.TitleHeight, at_.BlockWidth + 2, at_.RowsTop - 1 - at_.TitleHeight));
                if (block % 2 == 1)
                    painter_.fillRect(left + 2, at_.RowsTop - 1, at_.BlockWidth + 1, bottom, OddBlock);
            }
            for (const TTableColumn& column : table_.columns_) {
                const TTableColumn::EAlign align =
                    &column == &table_.columns_.front() ? TTableColumn::Centre : column.Align;
                DrawAligned(painter_, *font_, left + column.Offset * at_.Scale, column.Width * at_.Scale,
                            at_.HeadingTop, align, column.Heading, look_.TitleColor);
            }
            if (block + 1 == at_.Blocks) break;
            painter_.setPen(look_.NewStyle ? NewSelection : look_.GridColor);
            const int line = at_.Left(block + 1) - 1;
            painter_.drawLine(line, at_.RowsTop - 1, line, bottom);
        }
        if (look_.NewStyle) return;
        painter_.setPen(look_.GridColor);
        painter_.drawLine(0, at_.RowsTop - 1, table_.width(), at_.RowsTop - 1);
        painter_.drawLine(0, bottom - 1, table_.width(), bottom - 1);
    }

    void DrawRows() {
        const int last = std::min(table_.Count(), table_.first_ + at_.Lines * at_.Blocks);
        QPen dots(look_.NewStyle ? NewSelection.lighter(160) : look_.GridColor);
        dots.setStyle(Qt::DotLine);
        int group = 0;
        for (int row = table_.first_; row < last; ++row) {
            const int place = row - table_.first_;
            const int left = at_.Left(place / at_.Lines);
            const int line = place % at_.Lines;
            const int y = at_.RowsTop + line * at_.RowHeight;
            const int before = std::exchange(group, table_.rows_->Group(row));
            if (line > 0 && group != before) {
                painter_.setPen(dots);
                painter_.drawLine(left + 1, y - 1, left + at_.BlockWidth, y - 1);
            }
            if (row == table_.current_)
                painter_.fillRect(left + 1, y, at_.BlockWidth - 1, at_.RowHeight - 1,
                                  look_.NewStyle ? NewSelection : ClassicSelection);
            DrawCells(row, left, y);
        }
    }

    void DrawCells(int row, int left, int y) {
        for (const TTableColumn& column : table_.columns_) {
            const pages::TDealText cell = table_.rows_->Cell(row, column.Field);
            const QColor color = look_.PriceColor(cell.Color);
            const double x = left + column.Offset * at_.Scale;
            if (look_.NewStyle && IsArrow(cell.Text))
                DrawTrendArrow(painter_, qRound(x), y, color, cell.Text);
            else
                DrawAligned(painter_, *font_, x, column.Width * at_.Scale, y, column.Align, cell.Text, color);
        }
    }

    TBlockTable& table_;
    const TDealLook& look_;
    const TGeometry at_;
    const std::shared_ptr<const controls::TTextFont> font_;
    QPainter painter_;
};

void TBlockTable::paintEvent(QPaintEvent*) {
    TPainting(*this).Run();
}

}  // namespace details
