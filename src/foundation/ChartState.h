#pragma once

#include <QString>

#include <array>

/// Small tables that all charts of the process share. For the user-interface thread only.
namespace foundation {

/// How many bars the K-line charts of a code show, by the `ViewSlot` of the period (pages/ChartPeriods.h).
struct ChartViewState {
    std::array<quint16, 21> Slots{};
};
constexpr int ChartViewCount = 40000;

/// Returns the entry of a code by its `TCodeHandler::GetServerIndex`; nullptr outside the table.
ChartViewState* GetChartViewState(int serverIndex);
/// Reads User\InitKline.dat. All values are zero if the file is missing or has another size.
void LoadChartViewTable();
/// Writes User\InitKline.dat. To be called only while the chart setting "KlineHis" is on.
bool SaveChartViewTable(QString* error = nullptr);

/// Whether a point of a page is in the triangle in its upper left corner. A click there decides whether the
/// page keeps a code of its own or follows that of the desktop. The left and upper edges of the triangle
/// belong to it, the third one doesn't.
bool PtInTriangle(int x, int y);

}  // namespace foundation
