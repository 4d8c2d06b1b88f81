#pragma once

#include "kline/board/ValueBoard.h"
#include "kline/page/ChartFlow.h"

namespace kline {

/// What the changes of a bar are counted from; scaled prices.
struct TBarBasis {
    double PreviousClose = 0;
    double Basis = 0;
};
/// `field` is the board's setting: "AVPRICE", "CLOSEPRICE" or "UNUSED"; it holds for day bars alone.
TBarBasis FindBarBasis(const datacenter::TDataID& id, const datacenter::TKLineBar& bar,
                       const datacenter::TKLineBar& previous, int decimals, const QString& field);

/// Keeps the value board of a chart page at the bar under its crosshair.
class TCursorBoard {
public:
    TCursorBoard(const datacenter::TMarketServices& services, TChart& chart, TChartFlow& flow, QWidget* page)
        : services_(services), chart_(chart), flow_(flow), board_(services, page) {
        board_.hide();
    }

    TEGHintForm& Board() { return board_; }
    void SetCode(const datacenter::TQuoteCode& code);
    /// With the crosshair.
    void Show(bool shown);
    /// `bar` counts back from the newest one.
    void Update(int bar);
    /// Where it belongs, at the next time it shows; until then the user may have moved it.
    void PlaceAnew();

private:
    bool IsTooLarge() const;
    /// Beside an axis at the right it covers no bars.
    void KeepRoom();

    datacenter::TMarketServices services_;
    TChart& chart_;
    TChartFlow& flow_;
    TEGHintForm board_;
    bool isPlaced_ = false;
};

}  // namespace kline
