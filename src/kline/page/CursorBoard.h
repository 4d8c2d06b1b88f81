#pragma once

#include "kline/board/ValueBoard.h"
#include "kline/page/ChartModel.h"

namespace kline {

/// The reference prices for the changes of a bar, scaled.
struct TBarBasis {
    double PreviousClose = 0;
    double Basis = 0;
};
/// `field` is the board's setting, "AVPRICE", "CLOSEPRICE" or "UNUSED". It applies only to daily bars.
TBarBasis FindBarBasis(const datacenter::TDataID& id, const datacenter::TKLineBar& bar,
                       const datacenter::TKLineBar& previous, int decimals, const QString& field);

/// Shows the value board of a chart page, with the bar under the crosshair.
class TCursorBoard {
public:
    TCursorBoard(const datacenter::TMarketServices& services, TChart& chart, TChartModel& model,
                 QWidget* page)
        : services_(services), chart_(chart), model_(model), board_(services, page) {
        board_.hide();
    }

    TEGHintForm& Board() { return board_; }
    void SetCode(const datacenter::TQuoteCode& code);
    /// Shows or hides the board together with the crosshair.
    void Show(bool shown);
    /// `bar` counts back from the newest one.
    void Update(int bar);
    /// Moves the board back to its usual place when it is shown next, also if the user has moved it.
    void PlaceAnew();

private:
    bool IsTooLarge() const;
    /// Leaves room for the board beside the value axis, so that it doesn't cover bars.
    void KeepRoom();

    datacenter::TMarketServices services_;
    TChart& chart_;
    TChartModel& model_;
    TEGHintForm board_;
    bool isPlaced_ = false;
};

}  // namespace kline
