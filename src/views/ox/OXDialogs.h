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

/// Asks the user for a number in the chart's title: the reversal or the size of a box. Nothing if he cancels.
/// The window stays open until the number is valid; with a `step` of 1, it must be a whole one.
std::optional<double> AskOXNumber(const QString& caption, double value, double step, double most,
                                  QWidget* parent);

/// The dialog "OX图设置工具", for range, grid, colours and symbols of the chart.
class TForm1 : public dialogs::TOkCancelForm {
    Q_OBJECT
public:
    /// `range`: lowest and highest price that are shown now.
    TForm1(const TOXLook& look, const TOXScale& scale, std::pair<double, double> range, QWidget* parent);

    TOXLook GetLook() const;
    std::optional<std::pair<double, double>> GetRange() const;
    /// Whether the user has chosen 保存, so that the range applies to all codes of this kind.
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
