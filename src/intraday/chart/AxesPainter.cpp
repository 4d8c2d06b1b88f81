#include "controls/TextFont.h"
#include "foundation/Texts.h"
#include "intraday/chart/ChartPainters.h"
#include "intraday/ChartTexts.h"

namespace intraday {

using controls::TTextFont;
using controls::TValueAxis;
using controls::TXGraphic;
using EType = TDailySubGraphic::EType;

namespace {

QFont ScaleFont(const TSlotChart& chart) {
    const double size = chart.Size.height() * 0.02;
    return QFont(chart.Look.GridYFont, chart.Compact ? 8 : size > 9 ? 10 : std::max(int(size), 7));
}

/// Round values within the axis, at most as many as fit.
std::vector<double> RoundValues(const TValueAxis& axis, int divisions, double smallestStep) {
    const double low = std::min(axis.Min, axis.Max), high = std::max(axis.Min, axis.Max);
    const double raw = std::max((high - low) / std::max(divisions, 1), smallestStep);
    const double power = std::pow(10, std::floor(std::log10(raw)));
    double step = 10 * power;
    for (const double factor : {5, 2, 1}) {
        if (factor * power >= raw * 0.75) step = factor * power;
    }
    std::vector<double> values;
    const double first = std::ceil(low / step);
    for (int i = 0; i <= divisions && (first + i) * step <= high; ++i)
        values.push_back((first + i) * step);
    return values;
}

/// Keeps the labels of one row from overlapping.
class TLabelRow {
public:
    bool Take(double left, double right) {
        for (const auto& [from, to] : taken_) {
            if (left < to + 6 && right + 6 > from) return false;
        }
        taken_.emplace_back(left, right);
        return true;
    }

private:
    std::vector<std::pair<double, double>> taken_;
};

class TAxesPainter {
public:
    TAxesPainter(TXGraphic& graphic, TSlotChart& chart)
        : graphic_(graphic),
          chart_(chart),
          look_(chart.Look),
          font_(TTextFont::Get(ScaleFont(chart))),
          timeFont_(TTextFont::Get(chart.TimeFont())) {}

    void Paint() {
        graphic_.Clear(look_.ColorBackground);
        if (chart_.Panes.empty()) return;
        if (chart_.IsEmpty()) {
            PaintEmpty();
            return;
        }
        if (look_.NewStyle && !look_.IscommonBackground)
            graphic_.FillGradient(chart_.Frame, {{0, QColor(0, 0, 0)}, {1, QColor(33, 50, 60)}});
        PaintTimes();
        for (TDailySubGraphic* pane : chart_.Panes) {
            if (pane->Visible && !pane->IsBehindPrice()) PaintScales(chart_.TopPane(*pane));
        }
        PaintFrames();
    }

private:
    /// In the new style, lines are almost transparent; in the classic one they may be dotted.
    void UsePen(const QColor& color, int alpha, bool dotted = false) {
        QColor ink = color;
        ink.setAlpha(look_.NewStyle ? alpha : 255);
        graphic_.SetPenColor(ink);
        graphic_.SetDotted(dotted && !look_.NewStyle);
    }
    void UseGridPen() {
        if (look_.NewStyle)
            UsePen(Qt::white, 28);
        else
            UsePen(look_.GridColor, 255, true);
    }

    void PaintEmpty() {
        const QRectF all(QPointF(), chart_.Size);
        graphic_.SetGdiPlus(true);
        graphic_.SetFontColor(QColor(255, 255, 0));
        graphic_.SetTextAlignment(TXGraphic::TAlign::Centre);
        graphic_.SetLineAlignment(TXGraphic::TAlign::Centre);
        graphic_.DrawStringInRect(QFont(look_.GridXFont, 15), Text(daily::EmptyChart), all);
        graphic_.SetGdiPlus(false);
    }

    void PaintFrames() {
        UsePen(look_.borderColor, 90);
        if (look_.NewStyle) {
            graphic_.DrawFrame(chart_.Frame.adjusted(-1, -1, 1, 1));
            for (const TDailySubGraphic* pane : chart_.Panes) {
                if (!pane->Visible || pane->IsBehindPrice()) continue;
                const QRectF& plot = pane->PlotRect;
                graphic_.DrawLine(plot.left(), plot.bottom(), plot.right(), plot.bottom());
            }
            return;
        }
        for (const TDailySubGraphic* pane : chart_.Panes) {
            if (pane->Visible && !pane->IsBehindPrice())
                graphic_.DrawFrame(pane->PlotRect.adjusted(-1, -1, 1, 1));
        }
    }

    void Upright(double x) {
        for (const TDailySubGraphic* pane : chart_.Panes) {
            if (pane->Visible && !pane->IsBehindPrice())
                graphic_.DrawLine(x, pane->PlotRect.top(), x, pane->PlotRect.bottom());
        }
    }

    void PaintTimes() {
        const std::vector<TTimeMark> marks = chart_.TimeMarks();
        TLabelRow times, dates;
        // The end of the axis comes first: if there isn't room for both, the time just before it is left out.
        for (const bool ends : {true, false}) {
            for (const TTimeMark& mark : marks) {
                if (mark.IsEnd != ends) continue;
                const double x = chart_.Slots.SlotToX(mark.Slot);
                if (!mark.IsNewDay) {
                    UseGridPen();
                    Upright(x);
                    Label(mark.Text, x - timeFont_->Width(mark.Text) / 2.0, chart_.Frame.bottom() + 2, times);
                } else {
                    const double left = mark.EndsThere ? x - 3 - timeFont_->Width(mark.Text) : x + 3;
                    Label(mark.Text, left, chart_.Frame.top() + 1, dates);
                }
            }
        }
        UsePen(look_.NewStyle ? look_.GridColor : QColor(128, 0, 0), 170);
        graphic_.SetPenWidth(2);
        for (const TTimeMark& mark : marks) {
            if (mark.IsNewDay && !mark.IsEnd) Upright(chart_.Slots.SlotToX(mark.Slot));
        }
        graphic_.SetPenWidth(1);
    }

    void Label(const QString& text, double left, double top, TLabelRow& row) {
        if (text.isEmpty()) return;
        const double width = timeFont_->Width(text);
        left = std::clamp(left, 0.0, std::max(chart_.Size.width() - width, 0.0));
        if (row.Take(left, left + width))
            graphic_.TextOutAt(*timeFont_, text, {left, top}, look_.timefontColor);
    }

    void PaintScales(const TDailySubGraphic& pane) {
        const QRectF& plot = pane.PlotRect;
        if (plot.height() < font_->Height()) return;
        const int room = int(plot.height() / (1.4 * font_->Height()));
        const TValueAxis& axis = pane.Left;
        const bool hasScale = chart_.HasScale(pane);
        if (!pane.RefPrice) {
            if (!pane.Title.isEmpty())
                graphic_.TextOutAt(*font_, pane.Title,
                                   {plot.left() - 5 - font_->Width(pane.Title), plot.top()}, look_.YanColor);
            PaintIndicatorButton(pane);
            if (!hasScale) return;
            const int divisions = std::clamp(room, 1, look_.NewStyle ? 6 : 10);
            const double smallest = pane.Caption == Text(daily::MacdPane) ? 0.1 : 1;
            for (const double value : RoundValues(axis, divisions, smallest))
                PaintDivision(pane, value, look_.bottomYcolor, {}, false, value == axis.Min);
            PaintRightScale(pane, std::clamp(room, 1, 6));
            return;
        }
        if (!hasScale) return;
        const double reference = *pane.RefPrice;
        // Equal numbers of divisions above and below the reference price.
        const int half = std::clamp((room - 1) / 2, 1, look_.NewStyle ? 8 : 12);
        const double reach = std::abs(axis.Max - reference);
        // Whole price steps, so that all labels are equally far apart.
        const double step = std::max(std::ceil(reach / half), 1.0);
        for (double way = -std::floor(reach / step) * step; way <= reach; way += step) {
            const QString percent =
                reference > 0 ? foundation::FixedText(std::abs(way) / reference * 100, 2) + QLatin1Char('%')
                              : QString();
            const QColor color = way > 0 ? look_.YanColor : way < 0 ? look_.YinColor : look_.GridXColor;
            PaintDivision(pane, reference + way, color, percent, way == 0, std::abs(way) == reach);
        }
    }

    double LabelTop(const TDailySubGraphic& pane, double y) const {
        const double highest = pane.PlotRect.top() - 3;
        const double lowest = std::max(pane.PlotRect.bottom() - font_->Height(), highest);
        return std::clamp(std::round(y - font_->Height() / 2.0), highest, lowest);
    }

    /// Paints a horizontal line with its value on the left, and its distance from the reference on the right.
    void PaintDivision(const TDailySubGraphic& pane, double value, const QColor& color,
                       const QString& percent, bool isReference, bool atBorder) {
        const QRectF& plot = pane.PlotRect;
        const double y = std::clamp(pane.Left.ValueToY(value), plot.top(), plot.bottom());
        if (isReference) {
            UsePen(look_.borderColor, 130);
            graphic_.SetPenWidth(look_.NewStyle ? 1 : 2);
        } else {
            UseGridPen();
        }
        if (!atBorder) graphic_.DrawLine(plot.left(), y, plot.right(), y);
        graphic_.SetPenWidth(1);
        graphic_.SetDotted(false);
        const double top = LabelTop(pane, y);
        // Leaves the place for the pane's title.
        if (!pane.Title.isEmpty() && top < pane.PlotRect.top() + font_->Height()) return;
        const QString text = PaneValueText(chart_, pane, value);
        const bool atRight = !chart_.Compact && look_.axisright == 1;
        const double right = plot.right() + 5;
        graphic_.TextOutAt(*font_, text, {atRight ? right : plot.left() - 5 - font_->Width(text), top},
                           color);
        if (!percent.isEmpty() && !chart_.Compact && look_.axisright == 2)
            graphic_.TextOutAt(*font_, percent, {right, top}, color);
    }

    void PaintRightScale(const TDailySubGraphic& pane, int divisions) {
        if (!pane.HasRightAxis() || chart_.Compact || look_.axisright != 2) return;
        for (const double value : RoundValues(pane.Right, divisions, 1)) {
            const QString text = PaneValueText(chart_, pane, value);
            const double top = LabelTop(pane, pane.Right.ValueToY(value));
            graphic_.TextOutAt(*font_, text, {pane.PlotRect.right() + 5, top}, look_.bottomYcolor);
        }
    }

    /// Paints the button that opens the list of indicators for the lower pane.
    void PaintIndicatorButton(const TDailySubGraphic& pane) {
        if (!chart_.OffersIndicators || chart_.Compact) return;
        const QString text = Text(daily::ChangeIndicator);
        const double width = timeFont_->Width(text) + 6, height = timeFont_->Height() + 2;
        const QRectF& plot = pane.PlotRect;
        const double left = chart_.BoardRoom + 2;
        if (plot.left() < left + width) return;
        const QRectF button(left, chart_.Size.height() - height - 1, width, height);
        if (button.top() < plot.top()) return;
        UsePen(look_.borderColor, 90);
        graphic_.DrawFrame(button);
        graphic_.TextOutAt(*timeFont_, text, button.topLeft() + QPointF(3, 1), look_.bottomYcolor);
        chart_.HotAreas.push_back({button, chart_.Events.OnChangeIndicatorClick});
    }

    TXGraphic& graphic_;
    TSlotChart& chart_;
    const TDailyLook& look_;
    std::shared_ptr<const TTextFont> font_, timeFont_;
};

}  // namespace

QString PaneValueText(const TSlotChart& chart, const TDailySubGraphic& pane, double value) {
    const auto& code = chart.TopCode();
    if (pane.RefPrice || pane.Type == EType::Price)
        return foundation::FixedText(value / foundation::PowerOf10(code.PriceDecimals), code.PriceDecimals);
    if (pane.Caption == Text(daily::VolumePane))
        return foundation::FixedText(value / foundation::PowerOf10(code.VolumeDecimals), code.VolumeDecimals);
    if (pane.Caption == Text(daily::MacdPane))
        return foundation::FixedText(value / foundation::PowerOf10(code.PriceDecimals),
                                     code.PriceDecimals + 1);
    return foundation::FixedText(value, 0);
}

void PaintAxes(TXGraphic& graphic, TSlotChart& chart) {
    TAxesPainter(graphic, chart).Paint();
}

}  // namespace intraday
