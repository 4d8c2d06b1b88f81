#pragma once

#include <optional>

class QWidget;

namespace details {

/// Asks from how many lots on a trade counts as big; nothing when the user cancelled.
std::optional<int> AskBigOrderLots(QWidget* parent, int present);

}  // namespace details
