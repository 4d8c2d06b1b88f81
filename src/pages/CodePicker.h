#pragma once

#include <functional>

#include "datacenter/DataCenter.h"

class QWidget;

/// Opens the window in which the user chooses a code. All pages and dialogs use the same one.
namespace pages {

/// Returns an empty code if the user cancels.
datacenter::TQuoteCode SelectQuoteCode(datacenter::TMarketServices& services, QWidget* parent);

/// Sets the function that opens the window. The library with the window calls this when the program starts.
/// Without it, `SelectQuoteCode` always returns an empty code.
using TCodePicker = std::function<datacenter::TQuoteCode(datacenter::TMarketServices&, QWidget* parent)>;
void SetCodePicker(TCodePicker picker);

}  // namespace pages
