#pragma once

#include "dialogs/OkCancelForm.h"

class QLineEdit;
class QRadioButton;

namespace kline {

/// What the user can set for a chart in one window.
struct TChartOptions {
    bool LastValueMarks = false;
    bool MoveWhole = false;  // arrow keys scroll the chart instead of moving the crosshair
    bool Gradient = false;
    bool LeftAxis = true;
    int KMode = 0;
    bool Countdown = false;
    bool DaySplit = false;
    bool SnapCrosshair = false;
    bool DrawPictures = false;
    bool WheelForCode = false;
    bool KeepView = true;
    int BarCount = 120;
};

class TFrmConfig : public dialogs::TOkCancelForm {
    Q_OBJECT
public:
    TFrmConfig(const TChartOptions& options, QWidget* parent);

    /// As they were confirmed.
    const TChartOptions& Options() const { return options_; }

protected:
    void OkClick() override;

private:
    struct TSwitch {
        QAbstractButton* Button;
        bool TChartOptions::*Field;
        bool Inverted;
    };

    /// Two buttons of which one is on; the answer is the one for "on".
    QRadioButton* AddChoice(const QString& label, const QString& on, const QString& off, bool isOn);
    void CheckBarCount(const QString& text);

    TChartOptions options_;
    std::vector<TSwitch> switches_;
    QRadioButton* classic_;
    QLineEdit* barCount_;
};

/// The question what the mouse wheel should do, before it is used for the first time. True: it goes to the
/// next code instead of zooming.
bool AskForWheel(QWidget* parent);

}  // namespace kline
