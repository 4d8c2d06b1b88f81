#pragma once

#include "feeds/BarFeed.h"
#include "pages/ValueBoard.h"
#include "views/page/ViewPage.h"
#include "views/years/Years.h"

namespace views {

/// The window with the values of the day under the crosshair.
class TMuchyearDispForm : public pages::TValueBoard {
public:
    TMuchyearDispForm(const datacenter::TCodeHandler& codes, QWidget* parent);

    void TakeSettings(const QDomElement& item) { TakeItem(item); }
    bool HasRows() const { return !Rows.empty(); }
    void ShowBar(const datacenter::TQuoteCode& code, const TYearPoint& point);

private:
    const datacenter::TCodeHandler& codes_;
};

/// The page "分年叠加": the closing prices of a code's years over each other, each scaled to its own range,
/// so that their shapes can be compared. The value axis is for the highlighted year. A click switches the
/// crosshair, a click on a year's box highlights the year, and a right click hides it.
class TMuchyearPanel : public TViewPage {
public:
    TMuchyearPanel(datacenter::TMarketServices& services, QWidget* parent);

    void OnRealHQ(const datacenter::TDailyHQ& change) override { feed_.TakeQuote(change); }
    void OnQuotesUpdated() override;
    void OnHisData(const datacenter::THisEventParam& answer) override { feed_.TakeHistory(answer); }
    void LoadSettings(QDomElement node) override;
    void SaveSettings(QDomElement node) override;

protected:
    void CodeChanged(bool isSame) override;
    void PaintPage(controls::TXGraphic& graphic) override;
    void Clicked(const QPointF&) override;
    void RightClicked(const QPointF& at) override;
    void Hovered(const QPointF& at) override;
    std::optional<controls::TCrosshair> LayoutCrosshair() override;
    void resizeEvent(QResizeEvent* event) override;

private:
    struct TPlot {
        QRectF Area;        // between the axes
        double Bottom = 0;  // y of the lowest price; the first value on the axis may be lower
        double PerDay = 1;  // pixels
        const TYear* Year = nullptr;
        double FirstValue = 0, ValueStep = 1;  // on the scale
        int Decimals = 0;

        double X(size_t day) const { return Area.left() + (double(day) + 1) * PerDay; }
        double Y(const TYear& year, double value) const;
        double Value(double y) const;
        /// The day of the highlighted year at this point; null outside its line.
        const TYearPoint* DayAt(const QPointF& at) const;
    };

    void BuildYears();
    const TYear* Highlighted() const;
    TPlot Layout() const;
    void ChooseValues(TPlot& plot) const;
    double PaintLegend(controls::TXGraphic& graphic);
    void PaintAxes(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintMonths(controls::TXGraphic& graphic, const TPlot& plot) const;
    void PaintYear(controls::TXGraphic& graphic, const TPlot& plot, size_t index) const;
    void SetCrosshair(bool on);
    void ShowDay();

    feeds::TBarFeed feed_;
    TMuchyearDispForm board_;
    std::vector<TYear> years_;
    int highlighted_ = 0;  // the year's number; 0: the newest one
    QList<int> hiddenYears_;
    bool all365_ = true;
    bool crosshair_ = false;
    bool hasShownDay_ = false;  // some day of this code has been shown
    QPointF mouse_{-1, -1};
    double plotTop_ = 0;

    QColor ColorBackground{Qt::black}, MouseColor{Qt::white}, CaptionColor{Qt::yellow};
};

}  // namespace views
