#include <QPainter>

#include <algorithm>
#include <numeric>

#include "controls/skin/Pictures.h"
#include "details/CellDrawing.h"
#include "details/DealListPane.h"
#include "details/DetailTexts.h"
#include "foundation/Texts.h"

namespace details {

using pages::TDeal;

namespace {

constexpr int FewestColumns = 3;  // time, price and volume are always shown

struct TDesign {
    int Field;
    int Width;
    TTableColumn::EAlign Align;
};
constexpr TDesign Designs[] = {
    {pages::DealTime, 70, TTableColumn::Centre},    {pages::DealPrice, 45, TTableColumn::Centre},
    {pages::DealVolume, 45, TTableColumn::Right},   {pages::DealArrow, 18, TTableColumn::Left},
    {pages::DealOpening, 40, TTableColumn::Centre}, {pages::DealClosing, 40, TTableColumn::Centre},
    {pages::DealNature, 80, TTableColumn::Centre},
};

}  // namespace

int TAcceptListGraph::HeadingHeight() const {
    return RowFont(look_.TitleFamily(), look_.TitleSize, true)->Height() + 3;
}

int TAcceptListGraph::VisibleRows() const {
    const int row = RowFont(look_.RowFamily(), look_.FontSize, false)->Height() + 2;
    return std::max(0, (height() - HeadingHeight() - 2) / row);
}

QString TAcceptListGraph::Heading(int column) const {
    const int market = feed_.Code().Market;
    if (look_.Columns.HasFullForm(market) || look_.Columns.HasShortForm(market)) {
        const QString other = look_.Columns.OtherHeads.value(column);
        if (!other.isEmpty()) return other;
    }
    return TextList("heads").value(column);
}

std::vector<TDeal> TAcceptListGraph::ShownDeals() const {
    std::vector<TDeal> shown;
    const size_t room = static_cast<size_t>(VisibleRows());
    const std::vector<TDeal>& deals = feed_.Deals();
    const double least =
        bigOrders_.value_or(0) * foundation::PowerOf10(services_.Codes.GetVolumeDecimals(feed_.Code()));
    for (auto deal = deals.rbegin(); deal != deals.rend() && shown.size() < room; ++deal) {
        if (deal->Volume >= least) shown.push_back(*deal);
    }
    std::reverse(shown.begin(), shown.end());
    return shown;
}

/// Fits the columns to the texts on screen, then to the width. Columns without room are left out.
std::vector<TTableColumn> TAcceptListGraph::PlaceColumns(std::span<const TDeal> rows) const {
    const auto font = RowFont(look_.RowFamily(), look_.FontSize, false);
    const auto titleFont = RowFont(look_.TitleFamily(), look_.TitleSize, true);
    std::vector<TTableColumn> columns;
    for (const int index : FormColumns(form_)) {
        const TDesign& design = Designs[index];
        TTableColumn column;
        column.Field = design.Field;
        column.Align = design.Align;
        const bool isFiltered = design.Field == pages::DealVolume && bigOrders_.value_or(0) > 0;
        column.Heading = isFiltered ? QStringLiteral("≥%1").arg(*bigOrders_) : Heading(index);
        column.Width = design.Width;
        if (design.Field != pages::DealArrow) {
            column.Width = titleFont->Width(column.Heading) + 4;
            for (const TDeal& deal : rows)
                column.Width = std::max(column.Width, font->Width(texts_.Get(deal, design.Field).Text) + 6);
        }
        columns.push_back(column);
    }
    const auto total = [&columns] {
        return std::accumulate(columns.begin(), columns.end(), 0,
                               [](int sum, const TTableColumn& column) { return sum + column.Width; });
    };
    while (columns.size() > FewestColumns && total() > width())
        columns.pop_back();
    const double scale = double(width()) / std::max(1, total());
    double offset = 0;
    for (TTableColumn& column : columns) {
        column.Offset = qRound(offset);
        offset += column.Width * scale;
        column.Width = qRound(offset) - column.Offset;
    }
    return columns;
}

void TAcceptListGraph::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.fillRect(rect(), look_.BackColor);
    const std::vector<TDeal> rows = valid_ ? ShownDeals() : std::vector<TDeal>();
    const std::vector<TTableColumn> columns = PlaceColumns(rows);
    PaintHeadings(painter, columns);
    PaintRows(painter, columns, rows);
    if (valid_ && rows.empty() && !feed_.IsLoaded())
        DrawAligned(painter, *RowFont(look_.RowFamily(), look_.FontSize, false), 0, width(), height() / 2,
                    TTableColumn::Centre, Text("Loading"), look_.TitleColor);
    PaintMarks(painter);
}

void TAcceptListGraph::PaintHeadings(QPainter& painter, const std::vector<TTableColumn>& columns) const {
    const int height = HeadingHeight();
    const auto font = RowFont(look_.TitleFamily(), look_.TitleSize, true);
    painter.fillRect(0, 0, width(), height, look_.TitleBackColor);
    if (look_.NewStyle) {
        painter.setPen(look_.GridColor);
        painter.drawLine(0, height - 1, width(), height - 1);
    }
    for (const TTableColumn& column : columns) {
        const bool isFirst = &column == &columns.front();
        const QString text =
            isFirst && hasOwnCode_ ? services_.Codes.GetCodeName(feed_.Code()) : column.Heading;
        DrawAligned(painter, *font, column.Offset, column.Width, 1, column.Align, text, look_.TitleColor);
        if (look_.NewStyle && !isFirst && column.Field != pages::DealArrow)
            painter.drawLine(column.Offset, 2, column.Offset, height - 3);
    }
}

void TAcceptListGraph::PaintRows(QPainter& painter, const std::vector<TTableColumn>& columns,
                                 std::span<const TDeal> rows) const {
    const auto font = RowFont(look_.RowFamily(), look_.FontSize, false);
    QPen dots(look_.GridColor);
    dots.setStyle(Qt::DotLine);
    int y = HeadingHeight() + 2;
    const TDeal* before = nullptr;
    for (const TDeal& deal : rows) {
        if (before && before->Time / 60 != deal.Time / 60) {
            painter.setPen(dots);
            painter.drawLine(0, y - 1, width() - 2, y - 1);
        }
        before = &deal;
        for (const TTableColumn& column : columns) {
            const pages::TDealText cell = texts_.Get(deal, column.Field);
            const QColor color = look_.PriceColor(cell.Color);
            if (column.Field == pages::DealArrow)
                DrawTrendArrow(painter, column.Offset, y + (font->Height() - 16) / 2, color, cell.Text);
            else
                DrawAligned(painter, *font, column.Offset, column.Width, y, column.Align, cell.Text, color);
        }
        y += font->Height() + 2;
    }
}

void TAcceptListGraph::PaintMarks(QPainter& painter) const {
    using controls::TPicture;
    const TPicture corner = hasOwnCode_ ? TPicture::selfcode_2 : TPicture::selfcode_1;
    controls::DrawPicture(painter, corner, QRect(QPoint(0, 0), controls::PictureSize(corner)));
    if (!look_.NewStyle || !active_) return;
    const QSize size = controls::PictureSize(TPicture::active);
    controls::DrawPicture(painter, TPicture::active, QRect(QPoint((width() - size.width()) / 2, 0), size));
}

}  // namespace details
