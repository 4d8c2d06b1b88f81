#pragma once

#include "views/ox/OXSettings.h"
#include "views/page/ViewPage.h"

namespace views {

/// OX图: the point-and-figure chart of one code. Left and Right scroll, Up, Down and the wheel zoom, a click
/// on the numbers of the title changes them.
class TOXPanel : public TViewPage {
public:
    TOXPanel(datacenter::TMarketServices& services, QWidget* parent);

    void OnRealHQ(const datacenter::TDailyHQ& change) override;
    void OnQuotesUpdated() override { feed_.QuotesUpdated(); }
    void OnHisData(const datacenter::THisEventParam& answer) override { feed_.TakeHistory(answer); }
    void LoadSettings(QDomElement node) override;
    void SaveSettings(QDomElement node) override;
    void SetStyle(const QString& style) override;
    QString GetStyleFile() override { return style_; }
    void Refresh() override { feed_.Refresh(); }

    void SetSource(EOXSource source);

protected:
    void CodeChanged(bool isSame) override;
    void PaintPage(controls::TXGraphic& graphic) override;
    void Clicked(const QPointF& at) override;
    void RightClicked(const QPointF& at) override;
    void Hovered(const QPointF& at) override;
    void WheelTurned(bool up) override { Zoom(up); }
    bool KeyPressed(int key, Qt::KeyboardModifiers modifiers) override;
    std::optional<controls::TCrosshair> LayoutCrosshair() override;

private:
    /// What one picture shows.
    struct TPlot {
        QRectF Area;
        int Columns = 0;  // slots
        int First = 0;    // column in the leftmost slot
        double ColumnWidth = 1;
        double High = 0, Low = 0;  // scaled prices
        double Y(double price) const { return Area.bottom() - (price - Low) / (High - Low) * Area.height(); }
        double Price(double y) const { return Low + (Area.bottom() - y) / Area.height() * (High - Low); }
        double X(int column) const { return Area.left() + (column - First) * ColumnWidth; }
    };

    void Rebuild();
    void Grow(int from);
    /// From the first data: a box size for their range, in whole steps of the price.
    void ChooseScale();
    void WantOlder();
    void Scroll(int step);
    void Zoom(bool in);
    void StartBoxes();
    void ChangeBoxes(const TOXScale& scale);
    void EditNumber(bool reversal);
    void ShowOptions();
    void FindRange(TPlot& plot) const;
    TPlot Layout(double top) const;
    int SlotsThatFit() const;
    qint64 BoxSteps() const;
    double Divisor() const;
    double PaintTitle(controls::TXGraphic& graphic);
    void PaintGrid(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintBoxes(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintDates(controls::TXGraphic& graphic, const TPlot& plot) const;
    std::optional<double> LastPriceY(const TPlot& plot) const;
    void PaintLastPrice(controls::TXGraphic& graphic, const TPlot& plot) const;

    TPointFeed feed_;
    TOXBoxes boxes_;
    EOXSource source_ = EOXSource::Bars;
    TOXLook look_;
    TOXScale scale_;
    QString style_;  // that the look was taken from, before the user changed it
    bool labelsOnRight_ = true;
    int scrollOffset_ = -1;  // columns hidden at the right; -1 leaves a free slot there
    size_t taken_ = 0;       // points that are in the boxes
    bool isFull_ = false;    // there were more boxes than can be: only the newest are kept
    bool crosshair_ = false;
    QPointF mouse_{-1, -1};
    TPlot plot_;  // as painted last
};

}  // namespace views
