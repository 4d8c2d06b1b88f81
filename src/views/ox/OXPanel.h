#pragma once

#include "views/ox/OXSettings.h"
#include "views/page/ViewPage.h"

namespace views {

/// The page "OX图", a point-and-figure chart of one code. The keys Left and Right scroll, Up, Down and the
/// wheel zoom, and a click on a number in the title changes it.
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
    void Refresh() override { IsCodeValid() ? feed_.Refresh() : SetCode(Code()); }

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
    /// The layout of one picture.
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
    /// Chooses a box size for the range of the first data, in whole price units.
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
    QString style_;  // from which the look was taken, before the user changed it
    bool labelsOnRight_ = true;
    int scrollOffset_ = -1;  // columns hidden at the right; -1 leaves a free slot there
    size_t taken_ = 0;       // number of points that are in the boxes
    bool isFull_ = false;    // there were too many boxes: only the newest are kept
    bool crosshair_ = false;
    QPointF mouse_{-1, -1};
    TPlot plot_;  // as painted last
};

}  // namespace views
