#pragma once

namespace trading {

/// The values are the numbers in request lines; 0 stands for an unknown text or number.
enum class EBuySell : int { None = 0, Buy = 1, Sell = 2 };
/// `CloseNamed` closes the position of a certain order (指定平仓).
enum class EOpenClose : int { None = 0, Open = 1, Close = 2, CloseNamed = 3, CloseToday = 4 };

constexpr EBuySell Opposite(EBuySell side) {
    return side == EBuySell::Buy ? EBuySell::Sell : side == EBuySell::Sell ? EBuySell::Buy : EBuySell::None;
}

}  // namespace trading
