#pragma once

#include "kline/Chart.h"
#include "kline/page/PageState.h"

/// Reads and writes the settings of a chart page, the file KLine.xml.
namespace kline {

/// Reads the element's attributes and layouts; settings that it lacks stay as they are. Returns the name of
/// the layout to show.
QString ReadChartSettings(const QDomElement& page, int layoutNumber, TChart& chart, TPageState& state);
/// Reads the settings that all charts share, once, before the first chart is made. Every chart writes them
/// into its own file, so they are read from the newest one.
void ReadChartCommons(TChartCommons& commons);
/// Replaces the element's attributes and children.
void WriteChartSettings(QDomElement page, const TChart& chart, const TPageState& state);

/// Reads colours and fonts, also from style files. `otherStyle`: the file is that of the alternative style,
/// which has no gradient.
void ReadChartStyle(const QDomElement& page, bool otherStyle, TChart& chart);

/// Sets the room above the panes for the strips that are switched on.
void FitTopMargin(TChart& chart);

}  // namespace kline
