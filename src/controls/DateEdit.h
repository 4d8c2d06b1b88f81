#pragma once

class QDateEdit;

namespace controls {

/// Creates a field for the day that a server is asked about. It starts with the exchange's date `daysBack`
/// days ago. Until the user chooses another, that is updated whenever the field is shown.
QDateEdit* MakeDateEdit(int daysBack = 0);

}  // namespace controls
