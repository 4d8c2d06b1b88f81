#include "pages/CodePicker.h"

namespace pages {

namespace {

TCodePicker& Picker() {
    static TCodePicker picker;
    return picker;
}

}  // namespace

datacenter::TQuoteCode SelectQuoteCode(datacenter::TMarketServices& services, QWidget* parent) {
    return Picker() ? Picker()(services, parent) : datacenter::TQuoteCode();
}

void SetCodePicker(TCodePicker picker) {
    Picker() = std::move(picker);
}

}  // namespace pages
