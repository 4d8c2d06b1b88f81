#pragma once

#include "dialogs/OkCancelForm.h"
#include "views/ox/OXSettings.h"

class QButtonGroup;
class QCheckBox;
class QLineEdit;

namespace dialogs {
class TColorBox;
}

namespace views {

/// One number of the chart's title: the reversal or the size of a box. Nothing when the user cancelled; what
/// can't be used is refused, and the window stays. With a step of 1 only whole numbers count.
std::optional<double> AskOXNumber(const QString& caption, double value, double step, double most,
                                  QWidget* parent);

/// OX图设置工具: range, grid, colours and symbols of the chart.
class TForm1 : public dialogs::TOkCancelForm {
    Q_OBJECT
public:
    /// `range`: what is shown now.
    TForm1(const TOXLook& look, const TOXScale& scale, std::pair<double, double> range, QWidget* parent);

    TOXLook GetLook() const;
    std::optional<std::pair<double, double>> GetRange() const;
    /// Closed with 保存: the values are to count for this kind of code.
    bool IsSaved() const { return isSaved_; }

protected:
    void OkClick() override;

private:
    void MakeRange(const TOXScale& scale, std::pair<double, double> range);
    void MakeSymbols();

    TOXLook look_;
    bool isSaved_ = false;
    QLineEdit* Edit1;
    QLineEdit* Edit2;
    QCheckBox* CheckBox1;
    QCheckBox* CheckBox2;
    QButtonGroup* rising_;
    dialogs::TColorBox* clrbx1;
    dialogs::TColorBox* clrbx2;
    dialogs::TColorBox* clrbx3;
    dialogs::TColorBox* clrbx4;
};

}  // namespace views
