// Measures the K-line chart at 1920 x 1080 with 40,000 bars, and compares it with QCustomPlot if that is
// installed. Both draw the same candles and moving average with the raster backend. The time is measured from
// the request to the painted window.

#ifdef WITH_QCUSTOMPLOT
// The header of QCustomPlot uses Qt's keywords.
#undef QT_NO_KEYWORDS
#undef QT_NO_FOREACH
#include <qcustomplot.h>
#endif

#include "gallery/chart/SampleChart.h"

#include <QApplication>
#include <QElapsedTimer>
#include <QMouseEvent>

#include <algorithm>
#include <cstdio>

namespace {

constexpr int Bars = 40000;
constexpr QSize WindowSize(1920, 1080);

/// Returns the median time of many runs, in microseconds.
double Median(const std::function<void()>& run) {
    std::vector<double> times;
    for (int i = 0; i < 200; ++i) {
        QElapsedTimer timer;
        timer.start();
        run();
        times.push_back(double(timer.nsecsElapsed()) / 1000);
    }
    std::nth_element(times.begin(), times.begin() + 100, times.end());
    return times[100];
}

double MoveCrosshair(TSampleChart& chart) {
    int step = 0;
    return Median([&] {
        const QPointF point(200 + step * 7 % 1500, 100 + step * 5 % 800);
        ++step;
        QMouseEvent move(QEvent::MouseMove, point, chart.mapToGlobal(point), Qt::NoButton, Qt::NoButton,
                         Qt::NoModifier);
        QApplication::sendEvent(&chart, &move);
        QApplication::processEvents();
    });
}

double Rebuild(TSampleChart& chart, int visible) {
    chart.Chart.BarCount = visible;
    return Median([&] { chart.RequestRepaint(true); });
}

#ifdef WITH_QCUSTOMPLOT
class TOtherChart {
public:
    explicit TOtherChart(const kline::TSubGraphic& pane) {
        const controls::TKLineSeries& bars = *pane.KLineSeries();
        const auto& average = static_cast<const controls::TSingleSeries&>(*pane.Series[1]);
        auto* candles = new QCPFinancial(plot_.xAxis, plot_.yAxis);
        candles->setChartStyle(QCPFinancial::csCandlestick);
        candles->setTwoColored(true);
        candles->setWidth(0.8);
        QCPGraph* line = plot_.addGraph();
        QVector<QCPFinancialData> data;
        QVector<double> keys, values;
        for (int i = 0; i < bars.GetCount(); ++i) {
            const controls::TBarValues bar = bars.GetBar(i);
            data.append(QCPFinancialData(i, bar.Open, bar.High, bar.Low, bar.Close));
            if (!controls::HasValue(average.Values.GetValue(i))) continue;
            keys.append(i);
            values.append(average.Values.GetValue(i));
        }
        candles->data()->set(data, true);
        line->setData(keys, values, true);
        plot_.setBackground(QBrush(Qt::black));
        // The fastest settings of QCustomPlot.
        plot_.setNotAntialiasedElements(QCP::aeAll);
        plot_.setPlottingHints(QCP::phFastPolylines | QCP::phCacheLabels);
        plot_.resize(WindowSize);
        plot_.show();
        QApplication::processEvents();  // nothing is painted before that
    }

    double Rebuild(int visible) {
        plot_.xAxis->setRange(Bars - visible, Bars);
        plot_.yAxis->rescale(true);
        return Median([&] { plot_.replot(QCustomPlot::rpImmediateRefresh); });
    }

private:
    QCustomPlot plot_;
};
#endif

}  // namespace

int main(int argc, char** argv) {
    if (qEnvironmentVariableIsEmpty("QT_QPA_PLATFORM")) qputenv("QT_QPA_PLATFORM", "offscreen");
    QApplication application(argc, argv);
    QApplication::setFont(QFont(QStringLiteral("Noto Sans CJK SC"), 9));

    TSampleChart chart;
    chart.resize(WindowSize);
    chart.ShowBars({82, QStringLiteral("0101")}, datacenter::EPeriodKind::MinuteBars, 230, Bars);
    chart.show();
    QApplication::processEvents();
    std::printf("%d bars in %d panes\n", chart.Chart.SeriesLength(), int(chart.Chart.Panes.size()));
    std::printf("%-52s %8.0f us\n", "crosshair move", MoveCrosshair(chart));
    std::printf("%-52s %8.0f us\n", "rebuild of all panes, 200 bars in view", Rebuild(chart, 200));
    std::printf("%-52s %8.0f us\n", "rebuild of all panes, all bars in view", Rebuild(chart, Bars));

    chart.ShowPriceOnly();
    const double few = Rebuild(chart, 200), all = Rebuild(chart, Bars);
#ifdef WITH_QCUSTOMPLOT
    TOtherChart other(*chart.Chart.Panes.front());
    const double otherFew = other.Rebuild(200), otherAll = other.Rebuild(Bars);
    std::printf("\n%-40s %11s %14s %8s\n", "candles and one average", "this chart", "QCustomPlot", "times");
    std::printf("%-40s %8.0f us %11.0f us %8.1f\n", "200 bars in view", few, otherFew, otherFew / few);
    std::printf("%-40s %8.0f us %11.0f us %8.1f\n", "all bars in view", all, otherAll, otherAll / all);
#else
    std::printf("%-52s %8.0f us\n%-52s %8.0f us\n", "candles and one average, 200 bars in view", few,
                "candles and one average, all bars in view", all);
#endif
}
