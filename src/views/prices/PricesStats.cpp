#include "views/prices/PricesStats.h"

#include <cmath>

#include "controls/Colors.h"
#include "controls/skin/Theme.h"
#include "controls/TextFont.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "pages/PricesStatsTexts.h"
#include "pages/SharedState.h"
#include "platform/XmlFile.h"

namespace views {

using controls::TTextFont;
using controls::TXGraphic;
using datacenter::TPriceStatRow;

namespace {

constexpr TStatsLook SmallLook{10, 9, 8, 9, 50, 40, 26, 5, 12, u"888888:888888", u"TPricesStatsTag"};
constexpr TStatsLook LargeLook{
    12, 14, 11, 11, 80, 70, 45, 12, 18, u"88888888:88888888 (00.00%)", u"TPricesStatsTag1"};

constexpr int TitleLeft = 50;  // right of the mark for a code of its own
constexpr double LargestReserve = 0.35, LeastReserve = 70, TotalsFrom = 150;  // of the page's width
constexpr int RowBar = 5, RowBarTop = 4;
const QString LongShortKey = QStringLiteral("ShowLongShort");
const QString Style2013 = QStringLiteral("2013风格");

constexpr QColor HeaderGround{46, 46, 46}, HeaderFrame{128, 128, 128}, ClassicTitle{0, 255, 255};
const QGradientStops BlueBar{{0, QColor(0, 192, 255)}, {1, QColor(0, 84, 179)}};
const QGradientStops YellowBar{{0, QColor(255, 217, 125)}, {1, QColor(255, 192, 0)}};
const QGradientStops OrangeBar{{0, QColor(255, 186, 0)}, {1, QColor(230, 134, 20)}};

QFont MakeFont(const QString& family, int size, bool bold = false) {
    QFont font(family, size);
    font.setBold(bold);
    return font;
}

/// Paints a bar with round ends and slanted stripes.
void PaintTube(TXGraphic& graphic, const QRectF& box) {
    QPainterPath path;
    path.addRoundedRect(box, box.height() / 2, box.height() / 2);
    QPainter& painter = graphic.Painter();
    painter.save();
    painter.setRenderHint(QPainter::Antialiasing);
    QLinearGradient gradient(box.topLeft(), box.bottomLeft());
    gradient.setStops(BlueBar);
    painter.fillPath(path, gradient);
    painter.setClipPath(path, Qt::IntersectClip);
    constexpr int StripeStep = 35, StripeWidth = 20, Slant = 7;
    for (double x = box.left() + 15; x < box.right(); x += StripeStep)
        painter.fillPath(
            [&] {
                QPainterPath stripe(QPointF(x + Slant, box.top()));
                stripe.lineTo(x + Slant + StripeWidth, box.top());
                stripe.lineTo(x + StripeWidth, box.bottom());
                stripe.lineTo(x, box.bottom());
                return stripe;
            }(),
            QColor(0, 0, 0, 40));
    painter.restore();
}

}  // namespace

struct TBaseGraph_PricesStats::TPlot {
    double Left = 0, Right = 0;  // of the bars
    double Axis = 0, LabelEnd = 0;
    int RowHeight = 1;
    int Rows = 0;  // number of rows that fit
    qint64 Step = 1;
    std::optional<qint32> Last;  // last price, if it has a row
    double LastLine = 0;
    qint32 Highest = 0, Lowest = 0;
    qint64 Largest = 1;  // largest volume of a row
    qint64 Volume = 0, Interest = 0, AskSide = 0;
};

TBaseGraph_PricesStats::TBaseGraph_PricesStats(const TStatsLook& look, datacenter::TMarketServices& services,
                                               QWidget* parent)
    : TViewPage(services, parent), look_(look), stats_(services), titleFont_(controls::UiFont().family()) {
    connect(&stats_, &TDayStats::Changed, this, [this] { RequestRepaint(); });
}

TPricesStats::TPricesStats(datacenter::TMarketServices& services, QWidget* parent)
    : TBaseGraph_PricesStats(SmallLook, services, parent) {}

TPricesStats1::TPricesStats1(datacenter::TMarketServices& services, QWidget* parent)
    : TBaseGraph_PricesStats(LargeLook, services, parent) {}

const TStatsLook& TBaseGraph_PricesStats::Look() const {
    const bool isSmall = Surface.Size.width() < 400 || Surface.Size.height() < 250;
    return isSmall ? SmallLook : look_;
}

QString TBaseGraph_PricesStats::GetCaption() {
    return pages::PricesStatsText(QString::fromUtf16(look_.Caption));
}

void TBaseGraph_PricesStats::OnRealHQ(const datacenter::TDailyHQ& change) {
    stats_.TakeQuote(change);
    if (change.Code == Code() && change.Field == datacenter::FieldLast) RequestRepaint();  // for its label
}

void TBaseGraph_PricesStats::CodeChanged(bool) {
    if (!IsCodeValid()) return;
    openCloseAllowed_ = pages::HasOpenInterest(Services.Codes, Code());
    stats_.Load(Code());
}

void TBaseGraph_PricesStats::Clicked(const QPointF&) {
    if (!IsCodeValid()) return;
    showLongShort_ = !showLongShort_;
    RequestRepaint();
}

bool TBaseGraph_PricesStats::KeyPressed(int key, Qt::KeyboardModifiers modifiers) {
    if (modifiers != Qt::NoModifier || (key != Qt::Key_Left && key != Qt::Key_Right)) return false;
    Clicked({});
    return true;
}

std::array<std::pair<const char*, QColor*>, 7> TBaseGraph_PricesStats::Colors() {
    return {{{"openflatleft", &openflatleft},
             {"openflatright", &openflatright},
             {"BuySellleft", &BuySellleft},
             {"BuySellright", &BuySellright},
             {"fontcolcor", &fontcolcor},
             {"backgoundcolcor", &backgoundcolcor},
             {"movesigncolor", &movesigncolor}}};
}

bool TBaseGraph_PricesStats::LoadSettingsNode(QDomElement node) {
    const QDomElement settings = node.tagName() == QStringLiteral("TPricesStats")
                                     ? node
                                     : node.firstChildElement(QStringLiteral("TPricesStats"));
    if (settings.isNull()) return false;
    for (const auto& [name, color] : Colors())
        *color = controls::ColorFromText(settings.attribute(QString::fromLatin1(name)), *color);
    titleFont_ = settings.attribute(QStringLiteral("PricesStats1TitleFontName"), titleFont_);
    showLongShort_ = platform::XmlBool(settings, LongShortKey, showLongShort_);
    RequestRepaint();
    return true;
}

void TBaseGraph_PricesStats::SaveSettings(QDomElement node) {
    QDomElement settings = node.firstChildElement(QStringLiteral("TPricesStats"));
    if (settings.isNull()) return;
    for (const auto& [name, color] : Colors())
        settings.setAttribute(QString::fromLatin1(name), controls::ColorToRef(*color));
    settings.setAttribute(QStringLiteral("PricesStats1TitleFontName"), titleFont_);
    settings.setAttribute(LongShortKey, platform::XmlBoolText(showLongShort_));
}

void TBaseGraph_PricesStats::SetStyle(const QString& style) {
    if (style == style_) return;
    style_ = style;
    style2013_ = style == Style2013;
    RequestRepaint();
    if (style2013_) return;
    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(pages::GetPageCssPath(style, QStringLiteral("成交统计.xml")));
    if (!LoadSettingsNode(file.Document.documentElement().firstChildElement(QStringLiteral("Panel"))))
        foundation::GetDialogs().ShowMessage(QStringLiteral("配置不存在"));
}

QString TBaseGraph_PricesStats::CodeText(const char16_t* key, const QStringList& more) const {
    return foundation::FormatText(pages::PricesStatsText(QString::fromUtf16(key)),
                                  QStringList{Services.Prices.GetNameText(Code()), Code().Code} + more);
}

void TBaseGraph_PricesStats::PaintPage(TXGraphic& graphic) {
    const double width = graphic.Size().width(), height = graphic.Size().height();
    graphic.FillRect({0, 0, width, height}, style2013_ ? QColor(Qt::black) : backgoundcolcor);
    if (!IsCodeValid()) {
        graphic.SetPenColor(Qt::red);
        graphic.DrawFrame({0, 0, width, height});
        graphic.DrawLine(0, 0, width, height);
        graphic.DrawLine(0, height, width, 0);
        return;
    }
    if (Code().IsEmpty()) return;
    const std::vector<TPriceStatRow>& rows = stats_.Rows();
    if (rows.empty())
        return PaintNotice(graphic, CodeText(stats_.IsLoaded() ? u"TPricesStatsPaintNoResult"
                                                               : u"TPricesStatsPaintRequest"));

    if (style2013_) {
        graphic.FillRect({1, 1, width - 2, double(Look().HeaderHeight) - 1}, HeaderGround);
        graphic.SetPenColor(HeaderFrame);
        graphic.DrawFrame({1, 1, width - 2, double(Look().HeaderHeight) - 1});
    }
    const QString title = TitleText(CodeText(u"TPricesStatsPaintResult", {QString::number(rows.size())}));
    const auto titleFont =
        TTextFont::Get(FittingFont(MakeFont(titleFont_, Look().TitleSize, true), title, width - TitleLeft));
    const bool isCentred = !style2013_ && &Look() != &SmallLook;
    const double centred = std::max((width - titleFont->Width(title)) / 2, double(TitleLeft));
    graphic.TextOutAt(*titleFont, titleFont->Elided(title, int(width) - TitleLeft, Qt::ElideRight),
                      {isCentred ? centred : TitleLeft, 2}, TitleInk(isCentred ? ClassicTitle : Qt::white));

    TPlot plot;
    plot.Lowest = rows.front().Price;
    for (const TPriceStatRow& row : rows) {
        if (row.Price <= 0 && Code().Market != datacenter::ArbitrageMarket) continue;
        if (plot.Volume == 0) plot.Highest = row.Price;
        plot.Lowest = row.Price;
        plot.Volume += row.Volume;
        plot.Interest += row.OpenInterestChange;
        plot.AskSide += row.AskSide;
        plot.Largest = std::max(plot.Largest, row.Volume);
    }
    if (plot.Volume <= 0) return;
    const auto text = TTextFont::Get(MakeFont(titleFont_, Look().TextSize));
    const QString label = pages::PricesStatsText(QStringLiteral("TPricesStatsPaintOpenFlag"));
    const double column = std::max(text->Width(label), text->Width(PriceText(plot.Highest)) + 6);
    plot.Axis = column + 3;
    plot.LabelEnd = column - 3;
    plot.Left = column + 5;
    plot.Right =
        width - std::min<double>(text->Width(QString::fromUtf16(Look().Reserved)),
                                 std::max(width * LargestReserve, width < TotalsFrom ? 0 : LeastReserve));
    plot.RowHeight = std::max(text->Height(), 1);
    plot.Rows = int(height - Look().FirstRow) / plot.RowHeight;
    PaintSummary(graphic, plot);
    if (plot.Rows < 2) return;
    plot.Step =
        std::max<qint64>(1, qint64(std::ceil(double(qint64(plot.Highest) - plot.Lowest) / (plot.Rows - 1))));
    const datacenter::TQuoteRecord* const quote = Services.Prices.GetQuoteRecord(Code());
    if (quote && std::ranges::binary_search(rows, quote->Last, std::greater<>(), &TPriceStatRow::Price)) {
        plot.Last = quote->Last;
        plot.LastLine =
            Look().FirstRow + double(qint64(plot.Highest) - quote->Last) / double(plot.Step) * plot.RowHeight;
    }
    PaintAxis(graphic, plot);
    PaintRows(graphic, plot);
}

void TBaseGraph_PricesStats::PaintSummary(TXGraphic& graphic, const TPlot& plot) const {
    const qint64 first = ShowsLongShort() ? plot.AskSide : (plot.Volume + plot.Interest) / 2;
    const qint64 second = plot.Volume - first;
    const double y = Look().SummaryLine, length = plot.Right - plot.Left;
    const double middle = plot.Left + controls::RoundPixel(double(first) / double(plot.Volume) * length);
    if (style2013_) {
        const double top = y - Look().SummaryHeight / 2.0;
        graphic.FillGradient({plot.Left + 2, top + 1, length - 2, Look().SummaryHeight - 2.0}, OrangeBar);
        if (middle > plot.Left)
            PaintTube(graphic, {plot.Left, top, middle - plot.Left, double(Look().SummaryHeight)});
    } else {
        const double top = y - Look().SummaryPen / 2.0;
        graphic.FillRect({plot.Left, top, middle - plot.Left, double(Look().SummaryPen)},
                         ShowsLongShort() ? BuySellleft : openflatleft);
        graphic.FillRect({middle, top, plot.Right - middle, double(Look().SummaryPen)},
                         ShowsLongShort() ? BuySellright : openflatright);
    }
    const QString label =
        pages::PricesStatsText(ShowsLongShort() ? QStringLiteral("TPricesStatsPaintBuySell")
                                                : QStringLiteral("TPricesStatsPaintOpenFlag"));
    const auto labelFont =
        TTextFont::Get(FittingFont(MakeFont(titleFont_, Look().LabelSize, true), label, plot.Left - 6));
    graphic.TextOutAt(*labelFont, label, {4, y - labelFont->Height() / 2.0}, Qt::white);
    const double room = graphic.Size().width() - plot.Right - 4;
    const int decimals = Services.Codes.GetVolumeDecimals(Code());
    const QString totals =
        foundation::ScaledIntToText(first, decimals) + u':' + foundation::ScaledIntToText(second, decimals);
    const auto totalsFont =
        TTextFont::Get(FittingFont(MakeFont(titleFont_, Look().TotalsSize, true), totals, room));
    if (totalsFont->Width(totals) > room) return;
    graphic.TextOutAt(
        *totalsFont, totals,
        {graphic.Size().width() - 2 - totalsFont->Width(totals), y - totalsFont->Height() / 2.0}, Qt::white);
}

void TBaseGraph_PricesStats::PaintAxis(TXGraphic& graphic, const TPlot& plot) const {
    const auto text = TTextFont::Get(MakeFont(titleFont_, Look().TextSize));
    const double top = Look().FirstRow, bottom = top + (plot.Rows - 1) * plot.RowHeight;
    const auto write = [&](const TTextFont& font, qint64 price, double y, const QColor& color) {
        const QString label = PriceText(price);
        graphic.TextOutAt(font, label, {plot.LabelEnd - font.Width(label), y - font.Height() / 2.0}, color);
    };
    graphic.SetPenColor(Qt::white);
    graphic.DrawLine(plot.Axis, top, plot.Axis, bottom + 1);
    for (int row = 0; row < plot.Rows; ++row) {
        const double y = top + row * plot.RowHeight;
        graphic.DrawLine(plot.Axis - 2, y, plot.Axis, y);
        if (row % 2 != 0 || (plot.Last && std::abs(y - plot.LastLine) < text->Height()))
            continue;  // the last price is there
        write(*text, plot.Highest - row * plot.Step, y, style2013_ ? QColor(Qt::yellow) : fontcolcor);
    }
    if (!plot.Last) return;
    QFont underlined = text->Font();
    underlined.setUnderline(true);
    write(*TTextFont::Get(underlined), *plot.Last, plot.LastLine, movesigncolor);
}

void TBaseGraph_PricesStats::PaintBar(TXGraphic& graphic, double from, double to, double y,
                                      bool isFirst) const {
    if (style2013_)
        graphic.FillGradient({from, y - RowBarTop, to - from, double(RowBar)}, isFirst ? BlueBar : YellowBar);
    else
        graphic.FillRect({from, y, to - from, 1}, ShowsLongShort() ? isFirst ? BuySellleft : BuySellright
                                                  : isFirst        ? openflatleft
                                                                   : openflatright);
}

void TBaseGraph_PricesStats::PaintRows(TXGraphic& graphic, const TPlot& plot) const {
    const double length = plot.Right - plot.Left;
    const auto scaled = [&](qint64 volume) {
        return std::max(controls::RoundPixel(double(volume) / double(plot.Largest) * length), 1);
    };
    int lineBefore = -1;
    qint64 reference = 0;
    for (const TPriceStatRow& row : stats_.Rows()) {
        if (row.Price > plot.Highest || row.Price < plot.Lowest) continue;
        const int line = Look().FirstRow + controls::RoundPixel(double(qint64(plot.Highest) - row.Price) /
                                                                double(plot.Step) * plot.RowHeight);
        // If several prices are on one line, the largest volume is shown.
        if (line == lineBefore && row.Volume < reference) continue;
        lineBefore = line;
        reference = row.Volume;
        const int whole = scaled(row.Volume);
        const int first = std::min(
            scaled(ShowsLongShort() ? row.AskSide : (row.Volume + row.OpenInterestChange) / 2), whole);
        if (first < whole) PaintBar(graphic, plot.Left + first + 1, plot.Left + whole, line, false);
        PaintBar(graphic, plot.Left, plot.Left + first, line, true);
    }
}

}  // namespace views
