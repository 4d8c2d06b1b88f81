#pragma once

#include "dialogs/OkCancelForm.h"

class QLineEdit;
class QRadioButton;

namespace kline {

/// The options of a chart that the user can set in `TFrmConfig`.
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
    bool CanHaveGradient = true;
};

class TFrmConfig : public dialogs::TOkCancelForm {
    Q_OBJECT
public:
    TFrmConfig(const TChartOptions& options, QWidget* parent);

    /// The options that the user has confirmed.
    const TChartOptions& Options() const { return options_; }

protected:
    void OkClick() override;

private:
    struct TSwitch {
        QAbstractButton* Button;
        bool TChartOptions::*Field;
        bool Inverted;
    };

    /// Adds two radio buttons, and returns the one for "on".
    QRadioButton* AddChoice(const QString& label, const QString& on, const QString& off, bool isOn);
    void CheckBarCount(const QString& text);
    void WarnOfBarCount();

    TChartOptions options_;
    std::vector<TSwitch> switches_;
    QRadioButton* classic_;
    QLineEdit* barCount_;
};

/// Asks what the mouse wheel should do, when it is first used. True: show another code instead of zooming.
bool AskForWheel(QWidget* parent);

}  // namespace kline
