#include "quotetable/grid/TotalsRow.h"

#include <QContextMenuEvent>

#include "controls/TextFont.h"
#include "controls/XGraphic.h"
#include "foundation/Texts.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

using controls::TTextFont;

namespace {

constexpr int TopLine = 1;

QString NumberText(double value, int decimals) {
    return foundation::ScaledIntToText(foundation::RoundHalfEven(value * foundation::PowerOf10(decimals)),
                                       decimals, false);
}

/// Shortens a total that is too wide for its column: fewer decimals, then 万 or 亿 as the unit. If that isn't
/// enough, it ends with "…", so that it doesn't look like a smaller number.
QString FittingText(double value, const TTextFont& font, int width) {
    const int mostDecimals = DecimalsFor(value, 3);
    const QString whole = NumberText(value, mostDecimals);
    constexpr std::pair<double, char16_t> units[]{{1, 0}, {1e4, u'万'}, {1e8, u'亿'}};
    for (const auto& [unit, sign] : units) {
        if (unit > 1 && std::abs(value) < unit) break;
        for (int decimals = mostDecimals; decimals >= 0; --decimals) {
            QString text = NumberText(value / unit, decimals);
            if (sign) text += sign;
            if (font.Width(text) <= width) return text;
        }
    }
    return font.Elided(whole, width, Qt::ElideRight);
}

}  // namespace

TTotalGrid::TTotalGrid(TPriceGrid& grid, QWidget* parent) : QWidget(parent), grid_(grid) {
    setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Fixed);
    setAttribute(Qt::WA_OpaquePaintEvent);
    connect(&grid, &TPriceGrid::ContentsChanged, this, qOverload<>(&QWidget::update));
    connect(&grid, &TPriceGrid::LayoutChanged, this, [this] {
        updateGeometry();
        update();
    });
}

QString TTotalGrid::GetText(int position) const {
    const int column = grid_.ColumnIdAt(position);
    if (position == 0 || column < 0 || column == datacenter::FieldTime) return {};
    const TPriceGlobalData& model = grid_.Model();
    const ETotalMethod method = model.Totals.Methods[size_t(column)];
    if (method == ETotalMethod::None) return {};
    const QString unknown = QStringLiteral("--");
    std::vector<double> values;
    bool lacksSpread = false;
    const TPriceGrid::TRowRange rows = grid_.GetWholeRows();
    for (int row = rows.First; row <= rows.Last; ++row) {
        const datacenter::TQuoteCode code = grid_.GetPriceCode(row).Code;
        if (CalcColumnSlot(column) >= 0 || MemoColumnSlot(column) >= 0) {
            const std::optional<double> value = grid_.GetOwnValue(column, grid_.GetPriceCode(row));
            if (value) values.push_back(*value);
            continue;
        }
        const double value = model.Data().Prices().GetFieldValue(code, ValueField(column));
        // The price of a spread may be 0, so only its text shows whether there is one.
        const bool isSpread = code.Market == datacenter::ArbitrageMarket;
        const bool isMissing = isSpread ? model.Data().Prices().GetFieldText(code, column).Text == unknown
                                        : value == 0 && method == ETotalMethod::Average;
        if (!isMissing) values.push_back(value);
        lacksSpread = lacksSpread || (isSpread && isMissing);
    }
    if (values.empty() && lacksSpread) return unknown;
    const controls::TGridDisplayOptions options = grid_.DisplayOptions();
    const int room = VisibleWidth(position) - options.CellMargin.Left - options.CellMargin.Right;
    return FittingText(CalculateTotal(method, values), *TTextFont::Get(options.PriceFont.Font), room);
}

int TTotalGrid::VisibleWidth(int position) const {
    const QRect title = grid_.CellBounds(position, 0);
    const int width = grid_.ColWidth(position);
    return title.isEmpty() ? width : std::min(width, grid_.viewport()->width() - title.left());
}

QSize TTotalGrid::sizeHint() const {
    return {0, TopLine + grid_.DefaultRowHeight()};
}

void TTotalGrid::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    controls::TXGraphic graphic(painter);
    const controls::TGridDisplayOptions options = grid_.DisplayOptions();
    const auto write = [&](const QFont& font, const QRect& box, const QString& text, double part,
                           const QColor& color) {
        const auto textFont = TTextFont::Get(font);
        const double left = box.left() + std::floor((box.width() - textFont->Width(text)) * part);
        graphic.TextOutAt(*textFont, text, {left, box.top() + (box.height() - textFont->Height()) / 2.0},
                          color);
    };
    const QColor bright = grid_.Color().lightness() < 128 ? QColor(Qt::yellow) : options.PriceFont.Color;
    const QColor totalColor = grid_.IsAllLive() ? bright : grid_.Faint(bright);

    graphic.FillRect(rect(), grid_.Color());
    for (int position = 0; position < grid_.ColCount(); ++position) {
        const QRect title = grid_.CellBounds(position, 0);
        if (title.isEmpty()) continue;
        const QRect cell(title.left(), TopLine, VisibleWidth(position), height() - TopLine);
        if (position == 0) {
            graphic.FillRect(cell, grid_.FixedColor());
            write(options.FixedFont.Font, cell, PriceText(cTotalId), 0.5, options.FixedFont.Color);
        } else {
            write(options.PriceFont.Font, cell.adjusted(0, 0, -options.CellMargin.Right, 0),
                  GetText(position), 1, totalColor);
        }
        if (grid_.Options() & controls::goVertLine)
            graphic.FillRect(QRectF(cell.left() + cell.width(), 0, graphic.Hairline(), height()),
                             grid_.GridLineColor());
    }
    graphic.FillRect(QRectF(0, 0, width(), graphic.Hairline()), grid_.GridLineColor());
}

void TTotalGrid::contextMenuEvent(QContextMenuEvent* event) {
    const int position = grid_.CellFromPoint({event->x(), 0}).Col;
    if (position > 0) Q_EMIT MenuWanted(grid_.ColumnIdAt(position), event->globalPos());
}

}  // namespace quotetable
