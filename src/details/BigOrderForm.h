#pragma once

#include <optional>

class QWidget;

namespace details {

/// Asks the user from how many lots on a trade counts as big; nothing if he cancels.
std::optional<int> AskBigOrderLots(QWidget* parent, int present);

}  // namespace details
