#pragma once

class QDateEdit;

namespace controls {

/// Creates a field for a date, with a calendar. It starts with the exchange's date `daysBack` days ago. Until
/// the user chooses another, it moves on at midnight: a list in view would lack the latest rows otherwise.
QDateEdit* MakeDateEdit(int daysBack = 0);

}  // namespace controls
