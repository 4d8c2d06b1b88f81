#pragma once

#include "kline/ChartEvents.h"

class QMenu;

/// The menus of a chart page. Each is filled when it opens, so that it shows the current state.
namespace kline {

class TChartPanel;

void FillMenu(QMenu& menu, TChartPanel& page, EChartMenu which);
/// All periods; the present one is checked.
void FillPeriodMenu(QMenu& menu, TChartPanel& page);
/// All indicators, by groups. The choice goes to the active pane, or else to the indicator list.
void FillIndicatorMenu(QMenu& menu, TChartPanel& page);
void FillLayoutMenu(QMenu& menu, TChartPanel& page);

/// Opens a menu under the mouse; it deletes itself.
void PopupMenu(TChartPanel& page, void (*fill)(QMenu&, TChartPanel&));

/// What an entry of the catalogue is called in menus: "MA(均线)", without a short name "MA".
QString IndicatorCaption(const QString& name, const QString& key);

}  // namespace kline
