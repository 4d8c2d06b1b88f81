#include "views/prices/DifferentPriceDraw.h"

#include <QMenu>

#include <array>
#include <cmath>
#include <numeric>

#include "controls/Colors.h"
#include "controls/skin/Theme.h"
#include "controls/TextFont.h"
#include "datacenter/TradingTimes.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace views {

using controls::TTextFont;
using controls::TXGraphic;
using datacenter::TPriceStatRow;

namespace {

constexpr int MostRows = 25, Columns = 6;
constexpr int LeastDecimals = 2;  // of the prices
const QString LongestShare = QStringLiteral("100.000%");
constexpr std::array<double, Columns + 1> ColumnStarts{0, 0.06, 0.185, 0.311, 0.591, 0.791, 0.991};
constexpr int LeastHeaderFont = 8, LeastRowFont = 9, LargestFont = 40;
constexpr QColor VolumeColor{166, 202, 240}, Rise{255, 0, 0}, Fall{0, 128, 0}, Bar{0, 128, 0};
constexpr QColor Separator{63, 62, 52};
const QGradientStops HeaderGround{{0, QColor(40, 49, 53)}, {1, QColor(28, 36, 39)}};
const QGradientStops TitleGround{{0, QColor(33, 33, 33)}, {1, QColor(33, 33, 35)}};
const QGradientStops ShareBar{
    {0, QColor(255, 198, 0)}, {0.5, QColor(255, 255, 72)}, {1, QColor(255, 198, 0)}};
const QGradientStops OuterBar{{0, QColor(122, 0, 0)}, {0.5, Rise}, {1, QColor(122, 0, 0)}};

QString Text(const char16_t* key) {
    using TPair = std::pair<QString, QString>;
    static const QHash<QString, QString> texts =
        foundation::LoadTextFile(platform::AppPath(QStringLiteral("User/differentConst.xml")),
                                 {TPair(QStringLiteral("C_CapName"), QStringLiteral("分价表")),
                                  TPair(QStringLiteral("C_InOrder"), QStringLiteral("序")),
                                  TPair(QStringLiteral("C_NewPrice"), QStringLiteral("成交价")),
                                  TPair(QStringLiteral("C_AccepVol"), QStringLiteral("成交量")),
                                  TPair(QStringLiteral("C_Percent"), QStringLiteral("占比")),
                                  TPair(QStringLiteral("C_Outprice"), QStringLiteral("外盘")),
                                  TPair(QStringLiteral("C_Inprice"), QStringLiteral("内盘")),
                                  TPair(QStringLiteral("C_PopMenuSetCode"), QStringLiteral("设置代码")),
                                  TPair(QStringLiteral("C_PopMenuFresh"), QStringLiteral("刷新"))},
                                 {QStringLiteral("DifferentDrawText"), {}});
    return texts.value(QString::fromUtf16(key));
}

QString ColumnTitle(int column) {
    constexpr const char16_t* keys[Columns] = {u"C_InOrder", u"C_NewPrice", u"C_AccepVol",
                                               u"C_Percent", u"C_Outprice", u"C_Inprice"};
    return Text(keys[column]);
}

std::shared_ptr<const TTextFont> Font(double size, int least) {
    return TTextFont::Get(
        QFont(controls::UiFont().family(), std::clamp(controls::RoundPixel(size), least, LargestFont)));
}

}  // namespace

struct TDifferentPriceDraw::TTable {
    double Width = 0, Height = 0;
    std::shared_ptr<const TTextFont> Title, Header, Rows;
    double HeaderTop = 0, Top = 0;
    double RowHeight = 1;
    std::array<double, Columns + 1> Starts = {};  // left edges; a column without room has no width
    qint32 Reference = 0;
    qint64 LargestVolume = 0, LargestSide = 0;

    double Left(int column) const { return Starts[size_t(column)]; }
    double ColumnWidth(int column) const { return Left(column + 1) - Left(column); }
    bool Has(int column) const { return ColumnWidth(column) > 0; }
};

TDifferentPriceDraw::TDifferentPriceDraw(datacenter::TMarketServices& services, QWidget* parent)
    : TViewPage(services, parent), stats_(services) {
    connect(&stats_, &TDayStats::Changed, this, [this] { RequestRepaint(); });
}

void TDifferentPriceDraw::LoadSettings(QDomElement node) {
    if (node.isNull()) {
        IsAutoFixFontSize = true;
        return;
    }
    const auto size = [&](const char* name, int& value) {
        value = std::clamp(platform::XmlInt(node, QString::fromLatin1(name), value), 1, LargestFont);
    };
    const auto color = [&](const char* name, QColor& value) {
        value = controls::ColorFromText(node.attribute(QString::fromLatin1(name)), value);
    };
    size("DateTextFontSize", DateTextFontSize);
    size("NameTextFontsize", NameTextFontsize);
    size("CaptionFontsize", CaptionFontsize);
    color("CaptionColor", CaptionColor);
    color("NameTextColor", NameTextColor);
    IsAutoFixFontSize = platform::XmlBool(node, QStringLiteral("IsAutoFixFontSize"), IsAutoFixFontSize);
    RequestRepaint();
}

void TDifferentPriceDraw::SaveSettings(QDomElement node) {
    if (node.isNull()) return;
    node.setAttribute(QStringLiteral("DateTextFontSize"), DateTextFontSize);
    node.setAttribute(QStringLiteral("NameTextFontsize"), NameTextFontsize);
    node.setAttribute(QStringLiteral("CaptionFontsize"), CaptionFontsize);
    node.setAttribute(QStringLiteral("CaptionColor"), controls::ColorToRef(CaptionColor));
    node.setAttribute(QStringLiteral("NameTextColor"), controls::ColorToRef(NameTextColor));
    node.setAttribute(QStringLiteral("IsAutoFixFontSize"), platform::XmlBoolText(IsAutoFixFontSize));
}

void TDifferentPriceDraw::CodeChanged(bool isSame) {
    if (!IsCodeValid()) return;
    if (!isSame) firstRow_ = 0;
    stats_.Load(Code());
}

void TDifferentPriceDraw::TurnPage(int step) {
    const int first = firstRow_ + step * pageRows_;
    if (step > 0 && first >= int(stats_.Rows().size())) return;
    firstRow_ = std::max(first, 0);
    RequestRepaint();
}

bool TDifferentPriceDraw::KeyPressed(int key, Qt::KeyboardModifiers modifiers) {
    if (modifiers != Qt::NoModifier || (key != Qt::Key_PageUp && key != Qt::Key_PageDown)) return false;
    TurnPage(key == Qt::Key_PageUp ? -1 : 1);
    return true;
}

void TDifferentPriceDraw::RightClicked(const QPointF& at) {
    QMenu menu;
    menu.addAction(Text(u"C_PopMenuSetCode"), this, [this] { ChooseCode(); });
    menu.addAction(Text(u"C_PopMenuFresh"), this, [this] { Refresh(); });
    menu.exec(mapToGlobal(at.toPoint()));
}

QString TDifferentPriceDraw::VolumeText(qint64 volume) const {
    return foundation::ScaledIntToText(volume, Services.Codes.GetVolumeDecimals(Code()));
}

TDifferentPriceDraw::TTable TDifferentPriceDraw::Layout() const {
    TTable table;
    table.Width = Surface.Size.width();
    table.Height = Surface.Size.height();
    table.Title = Font(std::min(table.Height / 21, double(CaptionFontsize)), LeastHeaderFont);
    table.Header = Font(IsAutoFixFontSize ? table.Width / 65 : NameTextFontsize, LeastHeaderFont);
    table.Rows = Font(IsAutoFixFontSize ? table.Width / 90 : DateTextFontSize, LeastRowFont);
    table.HeaderTop = table.Title->Height() + 4;
    table.Top = table.HeaderTop + table.Header->Height() + 2;
    // 26 rows fill the page, unless they would be lower than their texts.
    table.RowHeight = std::max((table.Height - table.Top) / (MostRows + 1), double(table.Rows->Height()));
    const datacenter::TQuoteRecord* const quote = Services.Prices.GetQuoteRecord(Code());
    table.Reference = quote ? quote->PrevSettlement : 0;
    for (const TPriceStatRow& row : stats_.Rows()) {
        table.LargestVolume = std::max(table.LargestVolume, row.Volume);
        table.LargestSide = std::max({table.LargestSide, row.BidSide, row.AskSide});
    }
    PlaceColumns(table);
    return table;
}

void TDifferentPriceDraw::PlaceColumns(TTable& table) const {
    constexpr int gap = 6;
    const std::vector<TPriceStatRow>& rows = stats_.Rows();
    const QString side = VolumeText(table.LargestSide);
    const QString longest[Columns] = {QString::number(rows.size()),
                                      PriceText(rows.empty() ? 0 : rows.front().Price, LeastDecimals),
                                      VolumeText(table.LargestVolume),
                                      LongestShare,
                                      side,
                                      side};
    std::array<double, Columns> least = {};
    bool fits = true;
    for (size_t i = 0; i < Columns; ++i) {
        least[i] = gap + std::max(table.Rows->Width(longest[i]), table.Header->Width(ColumnTitle(int(i))));
        fits = fits && least[i] <= (ColumnStarts[i + 1] - ColumnStarts[i]) * table.Width;
    }
    const auto sum = [&] { return std::accumulate(least.begin(), least.end(), 0.0); };
    if (sum() > table.Width) least[0] = 0;
    if (sum() > table.Width) least[4] = least[5] = 0;
    if (sum() > table.Width) least[3] = 0;
    for (size_t i = 0; i < Columns; ++i)
        table.Starts[i + 1] =
            fits ? ColumnStarts[i + 1] * table.Width : table.Starts[i] + least[i] * table.Width / sum();
}

void TDifferentPriceDraw::PaintPage(TXGraphic& graphic) {
    const TTable table = Layout();
    graphic.Clear(Qt::black);
    pageRows_ = std::clamp(int((table.Height - table.Top) / table.RowHeight), 1, MostRows);
    const int count = int(stats_.Rows().size());
    if (firstRow_ >= count) firstRow_ = 0;  // a new day has fewer rows
    PaintTitle(graphic, table);
    PaintHeader(graphic, table);
    if (Code().IsEmpty()) return;
    if (count == 0)
        return PaintNotice(
            graphic, stats_.IsLoaded() ? QStringLiteral("没有成交记录") : QStringLiteral("正在载入..."));
    for (int row = 0; row < pageRows_ && firstRow_ + row < count; ++row)
        PaintRow(graphic, table, firstRow_ + row, table.Top + row * table.RowHeight);
}

void TDifferentPriceDraw::PaintTitle(TXGraphic& graphic, const TTable& table) {
    graphic.FillGradient({0, 0, table.Width, table.HeaderTop - 1}, TitleGround);
    const auto buttonFont = Font(LeastRowFont, LeastHeaderFont);
    double right = table.Width - 2;
    for (const auto& [caption, step, on] :
         {std::tuple(QStringLiteral("下一页"), 1, firstRow_ + pageRows_ < int(stats_.Rows().size())),
          std::tuple(QStringLiteral("上一页"), -1, firstRow_ > 0)}) {
        const double width = buttonFont->Width(caption) + 8;
        const QRectF box(right - width, (table.HeaderTop - buttonFont->Height() - 2) / 2, width,
                         buttonFont->Height() + 2);
        right -= width + 5;
        graphic.FillRect(box, on ? controls::theme::Button : controls::theme::Raised);
        graphic.TextOutAt(*buttonFont, caption, box.topLeft() + QPointF(4, 1),
                          on ? controls::theme::Text : controls::theme::Border);
        Surface.HotAreas.push_back({box, [this, step = step] { TurnPage(step); }});
    }
    const QString name =
        Code().IsEmpty() ? Text(u"C_CapName") : TitleText(Services.Prices.GetNameText(Code()));
    const QString title = table.Title->Elided(name, int(right - MarkWidth), Qt::ElideRight);
    const double centred = (table.Width - table.Title->Width(title)) / 2;
    graphic.TextOutAt(
        *table.Title, title,
        {std::clamp(centred, MarkWidth, std::max(MarkWidth, right - table.Title->Width(title))), 1},
        TitleInk(CaptionColor));
}

void TDifferentPriceDraw::PaintHeader(TXGraphic& graphic, const TTable& table) const {
    graphic.FillGradient({0, table.HeaderTop, table.Width, table.Top - table.HeaderTop}, HeaderGround);
    graphic.SetPenColor(Separator);
    graphic.DrawFrame({0, table.HeaderTop, table.Width, table.Top - table.HeaderTop});
    for (const int column : {1, 2, 4})
        if (table.Has(column))
            graphic.DrawLine(table.Left(column), table.HeaderTop, table.Left(column), table.Height);
    for (int column = 0; column < Columns; ++column) {
        if (!table.Has(column)) continue;
        const QString title = ColumnTitle(column);
        const double half = table.ColumnWidth(column) / 2;
        const double shift = column >= 4 || (column == 2 && half >= 25) ? half : 2;
        const double last = table.Left(column) + table.ColumnWidth(column) - table.Header->Width(title);
        graphic.TextOutAt(
            *table.Header, title,
            {std::min(table.Left(column) + shift, std::max(last, table.Left(column))), table.HeaderTop + 1},
            NameTextColor);
    }
}

void TDifferentPriceDraw::PaintRow(TXGraphic& graphic, const TTable& table, int index, double y) const {
    const TPriceStatRow& row = stats_.Rows()[size_t(index)];
    const double textTop = y + (table.RowHeight - table.Rows->Height()) / 2;
    const auto write = [&](const QString& text, double x, const QColor& color) {
        graphic.TextOutAt(*table.Rows, text, {x, textTop}, color);
    };
    const auto writeRight = [&](const QString& text, double right, const QColor& color) {
        write(text, right - table.Rows->Width(text), color);
    };
    const QString number = QString::number(index);
    if (table.Has(0)) write(number, (table.Left(1) - table.Rows->Width(number)) / 2, Qt::yellow);
    writeRight(PriceText(row.Price, LeastDecimals), table.Left(2) - 3,
               row.Price > table.Reference   ? Rise
               : row.Price < table.Reference ? Fall
                                             : QColor(Qt::white));
    writeRight(VolumeText(row.Volume), table.Left(3) - 3, VolumeColor);

    const double barHeight = 0.7 * table.RowHeight, barTop = y + (table.RowHeight - barHeight) / 2;
    const double number3 = table.Rows->Width(LongestShare) + 4;
    if (table.LargestVolume > 0 && table.Has(3)) {
        const double room = std::max(table.ColumnWidth(3) - number3, 1.0);
        const double length = std::round(double(row.Volume) / double(table.LargestVolume) * room);
        graphic.FillGradient({table.Left(3), barTop, length, barHeight}, ShareBar);
        const double share = double(row.Volume) * 100 / double(std::max<qint64>(stats_.TotalVolume(), 1));
        write(QString::number(share, 'f', 3) + u'%', table.Left(3) + length + 3, Qt::yellow);
    }
    if (table.LargestSide <= 0 || !table.Has(5)) return;
    const double numberWidth = table.Rows->Width(VolumeText(table.LargestSide)) + 5;
    const auto barLength = [&](qint64 volume, int column) {
        const double room = std::max(table.ColumnWidth(column) - numberWidth, 1.0);
        return std::round(double(volume) / double(table.LargestSide) * room);
    };
    const double outer = barLength(row.AskSide, 4), outerEnd = table.Left(5) - 2;
    graphic.FillGradient({outerEnd - outer, barTop, outer, barHeight}, OuterBar);
    writeRight(VolumeText(row.AskSide), outerEnd - outer - 3, Rise);
    const double inner = barLength(row.BidSide, 5), innerStart = table.Left(5) + 2;
    graphic.FillRect({innerStart, barTop, inner, barHeight}, Bar);
    write(VolumeText(row.BidSide), innerStart + inner + 3, Fall);
}

}  // namespace views
