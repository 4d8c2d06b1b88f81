#pragma once

#include <functional>

#include "datacenter/DataCenter.h"

class QWidget;

/// The one window in which the user chooses a code, for every page and dialog of the program.
namespace pages {

/// Empty when the user cancelled.
datacenter::TQuoteCode SelectQuoteCode(datacenter::TMarketServices& services, QWidget* parent);

/// The library that has the window brings it at the program's start. Without one nothing is ever chosen.
using TCodePicker = std::function<datacenter::TQuoteCode(datacenter::TMarketServices&, QWidget* parent)>;
void SetCodePicker(TCodePicker picker);

}  // namespace pages
