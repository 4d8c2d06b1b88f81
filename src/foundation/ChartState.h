#pragma once

#include <QPoint>
#include <QString>

#include <array>

/// Small tables that all charts of the process share. User-interface thread.
namespace foundation {

/// Numbers of visible bars of one code by period: the low and the high halves of ten 32-bit words, then one
/// more.
struct ChartViewState {
    std::array<quint16, 21> Slots{};
};
constexpr int ChartViewCount = 40000;

/// The entry of a code by its global server index (TCodeV3Class.GetServerIndex); nullptr outside the table.
ChartViewState* GetChartViewState(int serverIndex);
/// User\InitKline.dat; all zero when it is missing or has another size.
void LoadChartViewTable();
/// To be called only while the chart switch "KlineHis" is on.
bool SaveChartViewTable(QString* error = nullptr);

/// The corner triangle of chart pages; pages with another shape fill it before they ask.
std::array<QPoint, 3>& SharedTriangle();
/// Points on the left and upper edge belong to the triangle, those on the right and lower edge don't.
bool PtInTriangle(int x, int y);

}  // namespace foundation
