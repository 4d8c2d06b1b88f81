#pragma once

#include "kline/Chart.h"
#include "kline/page/PageState.h"

/// The settings of a chart page as its file KLine.xml keeps them.
namespace kline {

/// Reads the element's attributes and layouts; what it lacks stays as it is. The answer is the name of the
/// layout that the page should show.
QString ReadChartSettings(const QDomElement& page, int layoutNumber, TChart& chart, TPageState& state);
/// Once, before the first chart is made. Every chart writes the common settings into its file, so the file
/// written last is the one that holds.
void ReadChartCommons(TChartCommons& commons);
/// Replaces the element's attributes and children.
void WriteChartSettings(QDomElement page, const TChart& chart, const TPageState& state);

/// Colours and fonts alone, as style files have them. `otherStyle`: the file belongs to the alternative
/// style, which has a plain ground.
void ReadChartStyle(const QDomElement& page, bool otherStyle, TChart& chart);

/// Room for the strips above the panes.
void FitTopMargin(TChart& chart);

}  // namespace kline
