#include "kline/SharedChart.h"

namespace kline {

TSharedChart& SharedChart() {
    static TSharedChart shared;
    return shared;
}

}  // namespace kline
