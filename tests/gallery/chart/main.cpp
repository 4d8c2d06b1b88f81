// Shows the K-line chart: gallery_chart [--shot <file.png>] [<switch> ...]
//
// Arrow keys, wheel and mouse scroll, zoom and move the crosshair. The switches are the captions of the
// buttons above the chart. With --shot, the window is saved as a picture and the program ends.

#include "controls/chart/XBitbtn.h"
#include "controls/skin/Theme.h"
#include "foundation/TextTables.h"
#include "gallery/chart/SampleChart.h"
#include "kline/tools/DrawLinePalette.h"
#include "platform/Paths.h"

#include <QApplication>
#include <QHBoxLayout>
#include <QVBoxLayout>

using datacenter::EPeriodKind;

namespace {

class TGallery : public QWidget {
public:
    explicit TGallery(const QStringList& switches) : switches_(switches) {
        setWindowTitle(QStringLiteral("K线 K-line chart"));
        auto* layout = new QVBoxLayout(this);
        layout->setContentsMargins(0, 0, 0, 0);
        layout->setSpacing(0);
        bar_ = new QHBoxLayout;
        bar_->setContentsMargins(8, 4, 8, 4);
        layout->addLayout(bar_);
        chart_ = new TSampleChart;
        layout->addWidget(chart_, 1);
        ShowBars(EPeriodKind::Day, 8000);

        kline::TChartLook& look = chart_->Chart.Look;
        AddSwitch("minutes", [this](bool on) {
            ShowBars(on ? EPeriodKind::MinuteBars : EPeriodKind::Day, on ? 250 : 8000);
        });
        AddSwitch("all",
                  [this](bool on) { chart_->Chart.BarCount = on ? chart_->Chart.SeriesLength() : 120; });
        AddSwitch("price", [this](bool) { chart_->ShowPriceOnly(); });
        AddSwitch("right", [this](bool on) { chart_->Chart.AxisSide = on; });
        AddSwitch("newstyle", [&look](bool on) { look.NewStyle = look.NewStyleBG = on; });
        AddSwitch("bars", [this](bool on) {
            chart_->Chart.Panes.front()->Series.front()->Kind =
                on ? controls::ESeriesKind::Bars : controls::ESeriesKind::Candles;
        });
        AddSwitch("blocks", [this](bool on) { chart_->Chart.Common->KMode = on; });
        AddSwitch("marks", [this](bool on) {
            chart_->Chart.Look.ShowLastValueMarks = chart_->Chart.Common->LastPriceLine = on;
        });
        AddSwitch("inverted", [this](bool on) { chart_->Chart.Panes.front()->Inverted = on; });
        AddSwitch("compare", [this](bool on) { chart_->Compare(on); });
        AddSwitch("signals", [this](bool) { chart_->ShowSignals(); });
        AddSwitch("drawings", [this](bool on) { chart_->ShowDrawings(on); });
        AddSwitch("palette", [this](bool on) {
            if (on)
                QMetaObject::invokeMethod(
                    this, [this] { kline::ShowDrawLinePalette(*chart_); }, Qt::QueuedConnection);
        });
        AddSwitch("close", [this](bool on) { chart_->Chart.BarCount = on ? 20 : 120; });
        bar_->addStretch();
        chart_->setFocus();
        resize(1280, 800);
    }

private:
    void ShowBars(EPeriodKind kind, int days) {
        const bool minutes = kind == EPeriodKind::MinuteBars;
        chart_->ShowBars(
            {quint16(minutes ? 82 : 1), minutes ? QStringLiteral("0101") : QStringLiteral("cu03")}, kind,
            days);
    }

    void AddSwitch(const char* name, const std::function<void(bool)>& apply) {
        auto* box = new controls::TXBitbtn;
        box->setText(QLatin1String(name));
        box->setFixedSize(76, 21);
        box->setCheckable(true);
        connect(box, &QAbstractButton::toggled, this, [this, apply](bool on) {
            apply(on);
            chart_->RequestRepaint();
        });
        bar_->addWidget(box);
        box->setChecked(switches_.contains(box->text()));
    }

    QStringList switches_;
    QHBoxLayout* bar_ = nullptr;
    TSampleChart* chart_ = nullptr;
};

}  // namespace

int main(int argc, char** argv) {
    QApplication application(argc, argv);
    controls::ApplyTheme(application);
    platform::SetAppFolder(QStringLiteral(DEPLOY_FOLDER));
    foundation::LoadKconstTexts();
    const QStringList arguments = application.arguments().mid(1);
    TGallery gallery(arguments);
    gallery.show();
    if (const qsizetype shot = arguments.indexOf(QLatin1String("--shot")); shot >= 0)
        return gallery.grab().save(arguments.value(shot + 1)) ? 0 : 1;
    return application.exec();
}
