#include "pages/SharedState.h"

namespace pages {

datacenter::TQuoteCode& ActiveChartCode() {
    static datacenter::TQuoteCode code;
    return code;
}

TChartPeriod& LastChartPeriod() {
    static TChartPeriod period;
    return period;
}

TSharedChart& SharedChart() {
    static TSharedChart shared;
    return shared;
}

}  // namespace pages
