#pragma once

class QDateEdit;

namespace controls {

/// A day to ask a server about: so many before the exchange's today, also after midnight, until the user
/// chooses another.
QDateEdit* MakeDateEdit(int daysBack = 0);

}  // namespace controls
