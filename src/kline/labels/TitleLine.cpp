#include "kline/labels/TitleLine.h"

#include "controls/skin/Pictures.h"
#include "controls/TextFont.h"
#include "foundation/TextTables.h"
#include "foundation/Times.h"
#include "pages/LiveWatch.h"

namespace kline {

using controls::TTextFont;
using datacenter::EPeriodKind;
using foundation::K;

namespace {

constexpr double Top = 2;
constexpr double Gap = 8;

/// A text of the title line, and what a click on it does.
struct TItem {
    QString Text;
    QFont Font;
    QColor Color;
    std::function<void()> Click = {};
    std::function<void(const QPointF&)> RightClick = {};
    double GapAfter = Gap;
    QString Hint = {};

    double Width() const { return TTextFont::Get(Font)->Width(Text); }
};

QFont FontOf(const TLabelFont& label, const TChart& chart) {
    // Smaller than the chosen size if the header is too low for it.
    return FittingFont(label, chart.HeaderHeight - 1);
}

std::vector<TItem> IndicatorItems(TChart& chart) {
    std::vector<TItem> items;
    if (!chart.Look.NewStyle) return items;
    const QFont font = FontOf(chart.Look.IndicatorFont, chart);
    for (int i = 0; i < int(chart.Panes.size()); ++i) {
        const auto raise = [&chart, i](const TChartEvents::TPane& event) {
            chart.ActivePaneIndex = i;
            if (TSubGraphic* pane = chart.Pane(i)) Raise(event, *pane);
        };
        if (i > 0) items.push_back({QStringLiteral("-"), font, chart.Look.IndicatorFont.Color, {}, {}, 2});
        items.push_back({chart.Panes[size_t(i)]->IndicatorName, font, chart.Look.IndicatorFont.Color,
                         [=, &chart] { raise(chart.Events.OnIndicatorMenu); },
                         [=, &chart](const QPointF&) { raise(chart.Events.OnNextIndicator); }, 2});
    }
    if (!items.empty()) items.back().GapAfter = Gap;
    return items;
}

std::vector<TItem> CodeItems(TChart& chart) {
    const QFont font = FontOf(chart.Look.TitleFont, chart);
    QColor shown = chart.Look.TitleFont.Color;
    const QColor below = chart.Look.LowerColor;
    if (chart.IsLost) shown.setAlpha(pages::StaleAlpha);
    if (!chart.Compares()) return {{chart.CodeText.trimmed(), font, shown}};
    const auto swap = [&chart] {
        if (TSubGraphic* pane = chart.Pane(0)) Raise(chart.Events.OnOverlayBoxClick, *pane);
    };
    return {{chart.CodeText.trimmed(), font, chart.OverlayOnTop ? below : shown, swap},
            {chart.ComparedText.trimmed(), font, chart.OverlayOnTop ? shown : below, swap}};
}

double WidthOf(const std::vector<TItem>& items) {
    double width = 0;
    for (const TItem& item : items)
        width += item.Width() + item.GapAfter;
    return width;
}

double Write(controls::TXGraphic& graphic, TChart& chart, const std::vector<TItem>& items, double x,
             double end) {
    for (const TItem& item : items) {
        const auto font = TTextFont::Get(item.Font);
        const QString text = font->Elided(item.Text, int(end - x), Qt::ElideRight);
        if (text.isEmpty()) break;
        const QRectF area(x, Top, font->Width(text), font->Height());
        graphic.TextOutAt(*font, text, area.topLeft(), item.Color);
        if (item.Click)
            chart.HotAreas.push_back({area, item.Click, item.RightClick, item.Hint, HoverFrame(chart, area)});
        x = area.right() + item.GapAfter;
    }
    return x;
}

}  // namespace

QFont FittingFont(const TLabelFont& label, int height) {
    QFont font(label.Family.isEmpty() ? K("StrConst31") : label.Family,
               int(std::lrint(std::clamp(label.Size, SmallestFont, LargestFont))));
    while (font.pointSize() > 6 && TTextFont::Get(font)->Height() > height)
        font.setPointSize(font.pointSize() - 1);
    return font;
}

QString PeriodCaption(EPeriodKind kind, int multiplier) {
    const auto counted = [](int count, const char* unit) { return QString::number(count) + K(unit); };
    constexpr auto OldSeconds = EPeriodKind(12);  // in settings of older installations
    switch (kind == OldSeconds ? EPeriodKind::Ticks : kind) {
        case EPeriodKind::Ticks:
            return multiplier == 1 ? K("StrConst898") : counted(multiplier, "StrConst898");
        case EPeriodKind::MinuteBars:
            return multiplier == 1 ? K("StrConst433") : counted(multiplier, "StrConst434");
        case EPeriodKind::FiveMinuteBars:
            return multiplier == 1 ? K("StrConst435") : counted(5 * multiplier, "StrConst434");
        case EPeriodKind::Day:
            return multiplier == 1 ? K("StrConst432") : counted(multiplier, "StrConst432");
        case EPeriodKind::Week:
            return K("StrConst62");
        case EPeriodKind::Month:
            return multiplier == 1 ? K("StrConst63") : counted(multiplier, "StrConst453");
        case EPeriodKind::Year:
            return K("StrConst438");
        default:
            return {};
    }
}

QString RangeText(const TChart& chart) {
    const TChartBars bars = chart.Bars();
    const quint32 newest = bars.BarTime(std::max(chart.FirstBar + chart.NewestOffset(), 0));
    const quint32 oldest =
        bars.BarTime(std::min(chart.FirstBar + chart.OldestOffset(), std::max(bars.Count() - 1, 0)));
    if (newest == 0 || oldest == 0) return {};
    const QDateTime from = foundation::FromSec1900(oldest), to = foundation::FromSec1900(newest);
    const double days = double(newest - oldest) / 86400;
    const auto text = [&](const char* format, const char* unit, double count) {
        const QString form = QLatin1String(format);
        const QString range = from.toString(form) + QStringLiteral("～") + to.toString(form);
        const long units = std::lrint(count);
        return units == 0 ? range : range + foundation::FormatText(K(unit), {QString::number(units)});
    };
    switch (chart.PeriodKind) {
        case EPeriodKind::MinuteBars:
        case EPeriodKind::FiveMinuteBars:
            return text("yy.MM.dd HH:mm", "StrConst431", days);
        case EPeriodKind::Day:
        case EPeriodKind::Month:
        case EPeriodKind::Year:
            return text("yyyy.MM.dd", "StrConst428", days / 7);
        default:
            return {};
    }
}

std::function<void(controls::TXGraphic&)> HoverFrame(const TChart& chart, const QRectF& area) {
    return [area, color = chart.Look.FrameColor](controls::TXGraphic& graphic) {
        graphic.SetPenColor(color);
        graphic.DrawFrame(area);
    };
}

double TitleLineEnd(const TChart& chart) {
    if (chart.IsCompact()) return chart.Size.width() - 22;
    const auto font = TTextFont::Get(QFont(K("str42"), 9, QFont::Bold));
    return chart.Size.width() - 22 - font->Width(K("str150")) - 4 - Gap;
}

void PaintTitleLine(controls::TXGraphic& graphic, TChart& chart) {
    if (chart.Panes.empty() || chart.Practice.IsOn) return;
    const bool fromLeft = chart.Strips.TitleStyle == 1;
    const double start = controls::PictureSize(controls::TPicture::selfcode_1).width() + 4;
    const double end = TitleLineEnd(chart);

    std::vector<TItem> items{{PeriodCaption(chart.PeriodKind, chart.PeriodMultiplier),
                              FontOf(chart.Look.PeriodFont, chart), chart.Look.PeriodFont.Color,
                              [&chart] { Raise(chart.Events.OnPeriodMenu); }}};
    const std::vector<TItem> names = IndicatorItems(chart), codes = CodeItems(chart);
    if (WidthOf(items) + WidthOf(names) + WidthOf(codes) <= end - start)
        items.insert(items.end(), names.begin(), names.end());
    items.insert(items.end(), codes.begin(), codes.end());
    if (chart.IsLost)
        items.push_back({QStringLiteral("连接中断"), FontOf(chart.Look.PeriodFont, chart), Qt::yellow});
    TItem shorten{QStringLiteral("…"), FontOf(chart.Look.PeriodFont, chart), QColor(128, 128, 128), [&chart] {
                      chart.Strips.ShortTitle = !chart.Strips.ShortTitle;
                      chart.MarkForRepaint(ERepaint::Everything);
                  }};
    shorten.Hint = chart.Strips.ShortTitle ? QStringLiteral("展开标题") : QStringLiteral("收起标题");
    items.push_back(shorten);
    const double width = WidthOf(items);
    const double x = fromLeft ? start : std::max(end - width, start);
    if (chart.Strips.ShortTitle) {
        graphic.SetPenColor(chart.Look.GridColor);
        graphic.SetBackColor(chart.Look.BackColor);
        graphic.DrawRect({x - 3, 0, std::min(width, end - x) + 3, double(chart.HeaderHeight)});
    }
    const double written = Write(graphic, chart, items, x, end);
    if (chart.Strips.ShortTitle) return;

    const TItem range{RangeText(chart), FontOf(chart.Look.RangeFont, chart), chart.Look.RangeFont.Color};
    const double left = fromLeft ? written + Gap : start, right = fromLeft ? end : x - Gap;
    if (range.Width() <= right - left)
        Write(graphic, chart, {range}, fromLeft ? right - range.Width() : left, right + 1);
}

}  // namespace kline
