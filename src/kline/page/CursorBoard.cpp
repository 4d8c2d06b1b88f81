#include "kline/page/CursorBoard.h"

#include <algorithm>
#include <cmath>

#include "foundation/Texts.h"

namespace kline {

using datacenter::EPeriodKind;
using datacenter::TKLineBar;

TBarBasis FindBarBasis(const datacenter::TDataID& id, const TKLineBar& bar, const TKLineBar& previous,
                       int decimals, const QString& field) {
    double basis = previous.Close;
    if (id.Kind == EPeriodKind::Day) {
        const bool hasSettlement = id.Code.Market <= 3 && bar.Settlement > 0 &&
                                   bar.Close > std::abs(double(bar.Settlement) - bar.Close);
        if (hasSettlement) basis = bar.Settlement;
        const QString wanted = field.toUpper();
        if (wanted == QStringLiteral("AVPRICE")) basis = bar.Average;
        if (wanted == QStringLiteral("CLOSEPRICE")) basis = previous.Close;
        if (wanted == QStringLiteral("UNUSED")) basis = bar.Settlement;
    }
    // Some servers send this one field with more decimals.
    if (id.Code.Market != datacenter::ArbitrageMarket && previous.Close * 5.0 < basis)
        basis /= foundation::PowerOf10(decimals);
    return {double(previous.Close), basis};
}

void TCursorBoard::SetCode(const datacenter::TQuoteCode& code) {
    board_.LoadBoardRows(code, QStringLiteral("kline"));
    KeepRoom();
}

bool TCursorBoard::IsTooLarge() const {
    constexpr int LargestShare = 8;  // of a small chart's width
    return chart_.IsCompact() && board_.width() * LargestShare > board_.parentWidget()->width();
}

void TCursorBoard::KeepRoom() {
    const double room = IsTooLarge() ? 0 : board_.width() + 3;
    if (std::exchange(chart_.BoardRoom, room) == room) return;
    chart_.MarkForRepaint(ERepaint::Everything);
    Q_EMIT model_.Changed();
}

void TCursorBoard::PlaceAnew() {
    isPlaced_ = false;
    board_.SetBoardLayout(chart_.IsCompact());
    KeepRoom();
}

void TCursorBoard::Show(bool shown) {
    if (!shown || chart_.Tool) return board_.hide();
    if (!isPlaced_) board_.SetBoardLayout(chart_.IsCompact());  // for the chart's present size
    KeepRoom();
    if (IsTooLarge()) return board_.hide();
    const QSize page = board_.parentWidget()->size();
    if (!std::exchange(isPlaced_, true)) {
        const QRectF plot = chart_.Panes.empty() ? QRectF(QPointF(), page) : chart_.Panes.front()->PlotRect;
        // In a low page, the board may cover the pane's title, but not the header with its buttons.
        board_.move(
            chart_.AxisSide == 1 ? page.width() - board_.width() - 1 : 1,
            std::max(std::min(int(plot.top()) + 1, page.height() - board_.height()), chart_.HeaderHeight));
    }
    // The board may have grown since then, with its texts.
    board_.move(std::max(std::min(board_.x(), page.width() - board_.width()), 0), board_.y());
    board_.resize(board_.width(), std::min(board_.height(), page.height() - board_.y()));
    board_.show();
    board_.raise();
}

void TCursorBoard::Update(int bar) {
    const datacenter::TQuoteCode& code = model_.CodeInView();
    const std::span<const TKLineBar> bars = model_.Indicators().GetBars(code);
    if (bars.empty() || !chart_.CrosshairOn) return;
    // A compared code may have begun later.
    if (bar >= int(bars.size()) && code != model_.Id().Code) return board_.hide();
    const auto at = [&bars](int fromNewest) {
        return bars[size_t(std::clamp(int(bars.size()) - 1 - fromNewest, 0, int(bars.size()) - 1))];
    };
    TKLineBar current = at(bar);
    const TKLineBar previous = at(bar + 1);
    const datacenter::TDataID id{code, model_.Id().Kind, model_.Id().Multiplier};
    TBarBasis basis =
        FindBarBasis(id, current, previous, services_.Codes.GetPriceDecimals(code), board_.BasisField());
    // The change of the oldest bar is unknown. For a spread, 0 would be a price.
    if (bar + 1 >= int(bars.size()) && code.Market != datacenter::ArbitrageMarket) basis.PreviousClose = 0;
    if (id.Kind < EPeriodKind::Day) current.Time += quint32(model_.TimeShift);
    if (chart_.Look.ShowBarEndTime && id.Kind == EPeriodKind::FiveMinuteBars)
        current.Time += quint32(id.Multiplier) * 300;
    board_.ShowBarValues(code, id.Kind, current, basis.PreviousClose, basis.Basis);
    Show(true);
}

}  // namespace kline
