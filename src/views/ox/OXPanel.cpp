#include "views/ox/OXPanel.h"

#include <QMenu>
#include <QPointer>

#include <cmath>

#include "controls/skin/Theme.h"
#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "pages/SharedState.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"
#include "views/ox/OXDialogs.h"

namespace views {

using controls::TTextFont;
using controls::TXGraphic;
using foundation::K;

namespace {

constexpr int LeastColumnWidth = 5, LeastColumns = 2;
constexpr double MoreThanVisible = 1.1;  // loads more columns, for scrolling
constexpr double MostPrice = 1e9;
constexpr int DateHeight = 20;
constexpr QColor Frame{0x9C, 0x9C, 0x9C}, TagGround{128, 128, 128, 225}, ReadOutGround{76, 115, 131, 150};
const QGradientStops NewGround{{0, QColor(28, 42, 50)}, {1, Qt::black}};
const QString StyleKey = QStringLiteral("Style"), SourceKey = QStringLiteral("Source"),
              LabelsKey = QStringLiteral("LabelsOnRight");

std::shared_ptr<const TTextFont> ChartFont() {
    return TTextFont::Get(QFont(K("StrConst31"), 9));
}

}  // namespace

TOXPanel::TOXPanel(datacenter::TMarketServices& services, QWidget* parent)
    : TViewPage(services, parent), feed_(services) {
    connect(&feed_, &TPointFeed::Changed, this, [this] { Rebuild(); });
    connect(&feed_, &TPointFeed::Grown, this, [this](int from) { Grow(from); });
}

void TOXPanel::LoadSettings(QDomElement node) {
    look_.Read(node);
    style_ = node.attribute(StyleKey);
    scale_.Read(node);
    source_ = EOXSource(std::clamp(platform::XmlInt(node, SourceKey, int(source_)), 0, int(EOXSource::Bars)));
    labelsOnRight_ = platform::XmlBool(node, LabelsKey, labelsOnRight_);
    LoadChosenFor(node);
    RequestRepaint();
}

void TOXPanel::SaveSettings(QDomElement node) {
    look_.Write(node);
    node.setAttribute(StyleKey, style_);
    scale_.Write(node);
    node.setAttribute(SourceKey, int(source_));
    node.setAttribute(LabelsKey, platform::XmlBoolText(labelsOnRight_));
    SaveChosenFor(node);
}

void TOXPanel::SetStyle(const QString& style) {
    if (std::exchange(style_, style) == style) return;  // keeps what the user has changed
    for (const QString& path : {platform::AppPath(QStringLiteral("NewPages_Control/default/ox.xml")),
                                pages::GetPageCssPath(style, QStringLiteral("ox.xml"))})
        look_.Read(platform::LoadXmlFile(path).Document.documentElement().firstChildElement(
            QStringLiteral("OXGraphic")));
    RequestRepaint();
}

void TOXPanel::OnRealHQ(const datacenter::TDailyHQ& change) {
    feed_.TakeQuote(change);
    if (change.Code == Code() && change.Field == datacenter::FieldLast) RequestRepaint();
}

void TOXPanel::CodeChanged(bool isSame) {
    if (!IsCodeValid()) {
        feed_.Clear();
        return Rebuild();
    }
    if (IsOtherCode()) scale_ = LoadScale(Services.Codes, Code(), source_, scale_);
    if (!isSame) {
        crosshair_ = false;
        StartBoxes();
    }
    feed_.Load(Code(), source_);
}

void TOXPanel::StartBoxes() {
    scrollOffset_ = -1;
    boxes_.Start(1, 1);
    taken_ = 0;
}

void TOXPanel::SetSource(EOXSource source) {
    if (source == source_) return;
    source_ = source;
    CodeChanged(false);
    RequestRepaint();
}

double TOXPanel::Divisor() const {
    return std::pow(10, Services.Codes.GetPriceDecimals(Code()));
}

qint64 TOXPanel::BoxSteps() const {
    return std::max<qint64>(1, std::llround(std::min(scale_.PriceCell * Divisor(), 1e15)));
}

void TOXPanel::ChooseScale() {
    const auto [low, high] = std::ranges::minmax(feed_.Points(), {}, &TOXPoint::Price);
    const double range = double(high.Price) - low.Price;
    scale_.PriceCell = std::max(1.0, std::ceil(range / scale_.VisCount)) / Divisor();
    // The range may have been saved for another code of this kind.
    const double newest = feed_.Points().back().Price / Divisor();
    if (scale_.Range && (newest < scale_.Range->first || newest > scale_.Range->second)) scale_.Range.reset();
}

void TOXPanel::Rebuild() {
    const std::vector<TOXPoint>& points = feed_.Points();
    if (!points.empty() && scale_.PriceCell <= 0) ChooseScale();
    isFull_ = false;
    size_t first = 0;
    do {
        boxes_.Start(BoxSteps(), scale_.Point);
        for (size_t i = first; i < points.size() && !boxes_.IsFull(); ++i)
            boxes_.Add(points[i]);
        first += (points.size() - first) / 2 + 1;
        isFull_ = isFull_ || boxes_.IsFull();
    } while (boxes_.IsFull() && first < points.size());
    taken_ = points.size();
    WantOlder();
    RequestRepaint();
}

void TOXPanel::Grow(int from) {
    const std::vector<TOXPoint>& points = feed_.Points();
    if (taken_ == 0 || boxes_.IsFull() || size_t(from) + 1 < taken_) return Rebuild();
    const int before = boxes_.ColumnCount();
    if (size_t(from) < taken_) boxes_.ReplaceLast(points[size_t(from++)]);  // the running minute or bar
    for (size_t i = size_t(from); i < points.size(); ++i)
        boxes_.Add(points[i]);
    taken_ = points.size();
    if (scrollOffset_ >= 0) scrollOffset_ += boxes_.ColumnCount() - before;  // the same columns stay visible
    RequestRepaint();
}

void TOXPanel::WantOlder() {
    // With boxes that are far too large, no number of days fills the chart.
    constexpr size_t MostPoints = 200'000;
    if (boxes_.ColumnCount() < MoreThanVisible * scale_.VisCount + std::max(scrollOffset_, 0) && !isFull_ &&
        feed_.Points().size() < MostPoints)
        feed_.LoadOlder();
}

int TOXPanel::SlotsThatFit() const {
    return std::max(LeastColumns, int(plot_.Area.width() / LeastColumnWidth));
}

void TOXPanel::Scroll(int step) {
    const int most = std::max(boxes_.ColumnCount() - plot_.Columns, -1);
    scrollOffset_ = std::clamp(scrollOffset_ + step, -1, most);
    WantOlder();
    RequestRepaint();
}

void TOXPanel::Zoom(bool in) {
    TOXScale scale = scale_;
    scale.VisCount = std::min(scale.VisCount, SlotsThatFit());
    const int step = scale.VisCount / 20 + 1;
    if (in && scale.VisCount < 3) return;
    scale.VisCount = std::clamp(scale.VisCount + (in ? -step : step), LeastColumns, SlotsThatFit());
    scale_ = scale;
    Scroll(0);
}

bool TOXPanel::KeyPressed(int key, Qt::KeyboardModifiers modifiers) {
    if (modifiers != Qt::NoModifier) return false;
    switch (key) {
        case Qt::Key_Left:
            Scroll(1);
            return true;
        case Qt::Key_Right:
            Scroll(-1);
            return true;
        case Qt::Key_Up:
        case Qt::Key_Down:
            Zoom(key == Qt::Key_Up);
            return true;
        default:
            return false;
    }
}

void TOXPanel::ChangeBoxes(const TOXScale& scale) {
    if (scale == scale_) return;
    scale_ = scale;
    scrollOffset_ = -1;
    Rebuild();
    SaveScale(Services.Codes, Code(), source_, scale_, false);
}

void TOXPanel::EditNumber(bool reversal) {
    const datacenter::TQuoteCode code = Code();
    const QPointer<QWidget> page(this);
    const std::optional<double> value =
        reversal ? AskOXNumber(K("str154"), scale_.Point, 1, TOXScale::MostReversal, this)
                 : AskOXNumber(K("str155"), scale_.PriceCell, 1 / Divisor(), MostPrice, this);
    if (!value || !page || code != Code()) return;
    TOXScale scale = scale_;
    if (reversal)
        scale.Point = int(*value);
    else
        scale.PriceCell = std::max(std::round(*value * Divisor()), 1.0) / Divisor();
    ChangeBoxes(scale);
}

void TOXPanel::ShowOptions() {
    const datacenter::TQuoteCode code = Code();
    const QPointer<QWidget> page(this);
    TForm1 form(look_, scale_, {plot_.Low / Divisor(), plot_.High / Divisor()}, this);
    if (form.exec() != QDialog::Accepted || !page || code != Code()) return;
    look_ = form.GetLook();
    scale_.Range = form.GetRange();
    RequestRepaint();
    if (form.IsSaved()) SaveScale(Services.Codes, Code(), source_, scale_, true);
}

void TOXPanel::RightClicked(const QPointF& at) {
    QMenu menu;
    menu.addAction(K("str137"), this, [this] { Refresh(); });
    QMenu* const sources = menu.addMenu(K("StrConst949"));
    for (const auto& [caption, source] :
         {std::pair(K("str188"), EOXSource::Ticks), std::pair(K("StrConst434"), EOXSource::Minutes),
          std::pair(K("str189"), EOXSource::Bars)}) {
        QAction* const item =
            sources->addAction(caption, this, [this, source = source] { SetSource(source); });
        item->setCheckable(true);
        item->setChecked(source == source_);
    }
    QAction* const left = menu.addAction(K("StrConst68"), this, [this] {
        labelsOnRight_ = !labelsOnRight_;
        RequestRepaint();
    });
    left->setCheckable(true);
    left->setChecked(!labelsOnRight_);
    menu.addAction(K("StrConst883"), this, [this] { ShowOptions(); });
    menu.exec(mapToGlobal(at.toPoint()));
}

void TOXPanel::Clicked(const QPointF& at) {
    if (!plot_.Area.contains(at)) return;
    mouse_ = at;
    crosshair_ = !crosshair_;
    Surface.MarkForRepaint(controls::ERepaint::Screen);
}

void TOXPanel::Hovered(const QPointF& at) {
    if (!crosshair_ || !plot_.Area.contains(at)) return;
    mouse_ = at;
    Surface.MarkForRepaint(controls::ERepaint::Screen);
}

void TOXPanel::FindRange(TPlot& plot) const {
    const double box = double(BoxSteps());
    bool isFirst = true;
    const auto take = [&](double low, double high) {
        plot.Low = isFirst ? low : std::min(plot.Low, low);
        plot.High = isFirst ? high : std::max(plot.High, high);
        isFirst = false;
    };
    for (auto at = boxes_.Boxes().rbegin(); at != boxes_.Boxes().rend() && at->Column >= plot.First; ++at)
        if (at->Column < plot.First + plot.Columns)
            take(double(at->Level) * box, double(at->Level + 1) * box);
    if (isFirst)
        for (const TOXPoint& point : feed_.Points())
            take(point.Price, point.Price);
    plot.Low -= box;
    plot.High += box;
    if (!scale_.Range) return;
    const double low = scale_.Range->first * Divisor(), high = scale_.Range->second * Divisor();
    if (high <= plot.Low + box || low >= plot.High - box) return;  // no price is in the range
    plot.Low = low;
    plot.High = high;
}

TOXPanel::TPlot TOXPanel::Layout(double top) const {
    TPlot plot;
    const auto font = ChartFont();
    const double margin = font->Width(QStringLiteral("#####.##")) + 8;
    const double left = labelsOnRight_ ? 2 : margin, right = Surface.Size.width() - margin;
    plot.Area = QRectF(QPointF(left, top), QPointF(std::max(right, left + 1),
                                                   std::max(Surface.Size.height() - DateHeight, top + 1)));
    plot.Columns = std::clamp(int(plot.Area.width() / LeastColumnWidth), LeastColumns, scale_.VisCount);
    plot.ColumnWidth = plot.Area.width() / plot.Columns;
    plot.First = boxes_.ColumnCount() - scrollOffset_ - plot.Columns + 1;
    FindRange(plot);
    return plot;
}

void TOXPanel::PaintPage(TXGraphic& graphic) {
    graphic.Clear(look_.BackColor);
    if (!IsCodeValid()) return PaintNotice(graphic, InvalidCodeText);
    if (Code().IsEmpty()) return;
    const double top = PaintTitle(graphic);
    if (feed_.Points().empty())
        return PaintNotice(graphic,
                           feed_.IsLoading() ? QStringLiteral("正在载入...") : QStringLiteral("没有数据"));
    plot_ = Layout(top);
    if (plot_.Area.height() < DateHeight) return;
    PaintGrid(graphic, plot_);
    PaintBoxes(graphic, plot_);
    PaintDates(graphic, plot_);
    PaintLastPrice(graphic, plot_);
}

double TOXPanel::PaintTitle(TXGraphic& graphic) {
    const QString name = TitleText(Services.Codes.GetCodeName(Code())) + u' ',
                  reversal = QString::number(scale_.Point) + K("str154"),
                  size = QString::number(scale_.PriceCell, 'g', 15) + K("str155"), gap = QStringLiteral("  ");
    QFont wanted(K("StrConst400"), Surface.Size.width() < 500 ? 11 : 18);
    wanted.setBold(true);
    const auto font = TTextFont::Get(
        FittingFont(wanted, name + reversal + gap + size, Surface.Size.width() - MarkWidth - 4));
    double x = MarkWidth;
    const auto write = [&](const QString& text) {
        const QRectF place(x, 1, font->Width(text), font->Height());
        graphic.TextOutAt(*font, text, place.topLeft(), TitleInk(look_.TitleColor));
        x += place.width();
        return place;
    };
    write(name);
    Surface.HotAreas.push_back(
        {write(reversal), [this] { EditNumber(true); }, {}, QStringLiteral("点击修改反转格数")});
    write(gap);
    if (scale_.PriceCell <= 0) return font->Height() + 3;  // not known without data
    Surface.HotAreas.push_back(
        {write(size), [this] { EditNumber(false); }, {}, QStringLiteral("点击修改每格的价格")});
    return font->Height() + 3;
}

void TOXPanel::PaintGrid(TXGraphic& graphic, const TPlot& plot) const {
    if (look_.NewStyle) graphic.FillGradient(plot.Area, NewGround);
    graphic.SetPenColor(look_.NewStyle ? Frame : look_.GridColor);
    graphic.DrawFrame(plot.Area);
    graphic.SetPenColor(look_.GridColor);
    const double box = double(BoxSteps());
    const auto font = ChartFont();
    const std::optional<double> last = LastPriceY(plot);
    const qint64 first = boxes_.LevelOf(qint64(plot.Low)) + 1;
    const double rowHeight = plot.Area.height() * box / (plot.High - plot.Low);
    const qint64 step =
        std::max<qint64>(1, qint64(std::ceil(1.6 * font->Height() / std::max(rowHeight, 1e-9))));
    if (look_.GridTag == 1 && rowHeight >= 3) {
        for (qint64 level = first; double(level) * box < plot.High; ++level)
            graphic.DrawLine(plot.Area.left(), plot.Y(double(level) * box), plot.Area.right(),
                             plot.Y(double(level) * box));
        for (int column = 1; column < plot.Columns; ++column)
            graphic.DrawLine(plot.X(plot.First + column), plot.Area.top(), plot.X(plot.First + column),
                             plot.Area.bottom());
    }
    for (qint64 level = first; double(level) * box < plot.High; level += step) {
        const double price = double(level) * box, y = plot.Y(price);
        if (look_.GridTag == 2) {
            graphic.SetDotted(true);
            graphic.DrawLine(plot.Area.left(), y, plot.Area.right(), y);
            graphic.SetDotted(false);
        }
        if (y - font->Height() / 2.0 < plot.Area.top() || y + font->Height() / 2.0 > plot.Area.bottom())
            continue;
        if (labelsOnRight_ && last && std::abs(y - *last) < font->Height()) continue;  // under the price tag
        const QString text = PriceText(price);
        const double x = labelsOnRight_ ? plot.Area.right() + 6 : plot.Area.left() - 6 - font->Width(text);
        graphic.TextOutAt(*font, text, {x, y - font->Height() / 2.0}, look_.ValueColor);
    }
}

void TOXPanel::PaintBoxes(TXGraphic& graphic, const TPlot& plot) const {
    const double box = double(BoxSteps());
    graphic.SetClipRect(plot.Area);
    graphic.SetGdiPlus(true);
    graphic.SetSmoothing(true);
    graphic.SetPenWidth(plot.ColumnWidth >= 8 ? 2 : 1);
    for (auto at = boxes_.Boxes().rbegin(); at != boxes_.Boxes().rend() && at->Column >= plot.First; ++at) {
        if (at->Column >= plot.First + plot.Columns) continue;
        const double bottom = double(at->Level) * box;
        const QRectF cell(QPointF(plot.X(at->Column) + 1, plot.Y(bottom + box) + 1),
                          QPointF(plot.X(at->Column) + plot.ColumnWidth - 1, plot.Y(bottom) - 1));
        const bool rises = at->Direction > 0;
        graphic.SetPenColor(rises ? look_.upColor : look_.downColor);
        if (cell.height() < 2) {
            graphic.DrawLineBetween(cell.bottomLeft(), cell.bottomRight());
        } else if (rises == look_.UpIsO) {
            graphic.DrawEllipse(cell);
        } else {
            graphic.DrawLineBetween(cell.topLeft(), cell.bottomRight());
            graphic.DrawLineBetween(cell.topRight(), cell.bottomLeft());
        }
    }
    graphic.SetPenWidth(1);
    graphic.SetGdiPlus(false);
    graphic.ResetClip();
}

void TOXPanel::PaintDates(TXGraphic& graphic, const TPlot& plot) const {
    // Each label is at the first column of its day or month.
    const auto font = ChartFont();
    const auto& boxes = boxes_.Boxes();
    auto at = std::ranges::lower_bound(boxes, plot.First, {}, &TOXBox::Column);
    const auto last = std::ranges::lower_bound(boxes, plot.First + plot.Columns, {}, &TOXBox::Column);
    const bool byMonth = at != last && std::prev(last)->Time - at->Time > 60 * foundation::SecondsPerDay;
    int before = 0;
    double end = plot.Area.left();
    graphic.SetPenColor(look_.ValueColor);
    for (; at != last; ++at) {
        const int day = foundation::Sec1900ToYmd(at->Time), period = byMonth ? day / 100 : day;
        if (period == before) continue;
        before = period;
        const double x = plot.X(at->Column);
        const QString text = foundation::FromSec1900(at->Time).toString(
            byMonth ? QStringLiteral("yyyy.MM") : QStringLiteral("yyyy.MM.dd"));
        if (x < end || x + font->Width(text) > Surface.Size.width()) continue;
        graphic.DrawLine(x, plot.Area.bottom(), x, plot.Area.bottom() + 5);
        graphic.TextOutAt(*font, text, {x + 2, plot.Area.bottom() + 4}, look_.ValueColor);
        end = x + font->Width(text) + 10;
    }
}

std::optional<double> TOXPanel::LastPriceY(const TPlot& plot) const {
    const datacenter::TQuoteRecord* const quote = Services.Prices.GetQuoteRecord(Code());
    if (!quote || !Services.Codes.HasPrice(Code(), datacenter::FieldLast, quote->Last)) return std::nullopt;
    return std::clamp(plot.Y(quote->Last), plot.Area.top(), plot.Area.bottom());
}

void TOXPanel::PaintLastPrice(TXGraphic& graphic, const TPlot& plot) const {
    const std::optional<double> at = LastPriceY(plot);
    if (!at) return;
    const auto font = ChartFont();
    const QString text = PriceText(Services.Prices.GetQuoteRecord(Code())->Last);
    const double half = font->Height() / 2.0 + 1, x = plot.Area.right(), y = *at;
    const double right = std::min(x + 6 + font->Width(text) + 4, Surface.Size.width());
    const QPointF shape[] = {
        {x, y}, {x + 5, y + half}, {right, y + half}, {right, y - half}, {x + 5, y - half}};
    QPainterPath path;
    path.addPolygon(QPolygonF(QList<QPointF>(std::begin(shape), std::end(shape))));
    path.closeSubpath();
    graphic.Painter().fillPath(path, TagGround);
    graphic.TextOutAt(*font, text, {x + 6, y - font->Height() / 2.0}, look_.ValueColor);
}

std::optional<controls::TCrosshair> TOXPanel::LayoutCrosshair() {
    if (!crosshair_ || feed_.Points().empty() || !plot_.Area.contains(mouse_)) return std::nullopt;
    controls::TCrosshair cross;
    cross.Point = mouse_;
    cross.Color = look_.MouseColor;
    const double price = plot_.Price(mouse_.y());
    cross.Value = {PriceText(price), QFont(K("StrConst31"), 9), ReadOutGround, Qt::white, {}};
    const int column = plot_.First + int((mouse_.x() - plot_.Area.left()) / plot_.ColumnWidth);
    const qint64 level = boxes_.LevelOf(qint64(std::floor(price)));
    const auto& boxes = boxes_.Boxes();
    auto at = std::ranges::lower_bound(boxes, column, {}, &TOXBox::Column);
    while (at != boxes.end() && at->Column == column && at->Level != level)
        ++at;
    const bool isBox = at != boxes.end() && at->Column == column;
    cross.Moment = {isBox ? foundation::FromSec1900(at->Time).toString(QStringLiteral("MM/dd HH:mm"))
                          : QStringLiteral("--/-- --:--"),
                    QFont(K("StrConst31"), 9),
                    look_.BackColor,
                    look_.ValueColor,
                    {}};
    cross.Place(plot_.Area, plot_.Area, Surface.Size);
    return cross;
}

}  // namespace views
