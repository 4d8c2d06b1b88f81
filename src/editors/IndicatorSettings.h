#pragma once

#include "dialogs/FormVSkin.h"
#include "formula/IndicatorEntry.h"
#include "formula/LineLook.h"
#include "foundation/ZBManager.h"

class QCheckBox;
class QComboBox;
class QListWidget;
class QPushButton;
class QSpinBox;

namespace dialogs {
class TColorBox;
}

namespace editors {

class TParamBox;

/// Lets the user change an indicator without editing its formula: the values of the parameters, and the
/// colour, type, scale, width and visibility of each line. In the formula, only the parts that set these
/// change.
class TFrmNewParseSet : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    /// `name` is an indicator of the catalogue.
    TFrmNewParseSet(foundation::TZBManager& catalogue, const QString& name, QWidget* parent);

    /// Selects a line by its name in the pane's title, in any letter case.
    void SelectLine(const QString& name);

    /// Closes the dialog. After a change it asks first, and then restores the indicator as it was when the
    /// dialog opened.
    void reject() override;

Q_SIGNALS:
    /// The catalogue has new settings and is saved: the indicator has to be loaded and calculated again.
    void Applied(const QString& name);

private:
    struct TLine {
        QString Name;   // in the formula
        QString Title;  // in the pane
        formula::TLineLook Loaded, Look;
        bool Visible = true;
    };
    struct TParam {
        QString Name;
        TParamBox* Value;
    };

    void MakeControls();
    QWidget* MakeParams();
    QWidget* MakeLines();
    void Read();
    void ListLines();
    void ShowLine();
    /// The colour in which the chart draws the line.
    QColor ColorOf(const TLine& line) const;
    void ChangeLook(const formula::TLineLook& look);
    void SetChanged(bool changed);
    /// False if a parameter is outside its limits, which the user is told.
    bool Apply();
    void Publish();
    void Save();

    TLine* Current();

    foundation::TZBManager& catalogue_;
    QDomElement entry_;
    QDomNode original_;  // copy of the entry from when the dialog opened
    formula::TIndicator indicator_;
    std::vector<formula::TLookPlaces> places_;
    std::vector<TLine> lines_;
    std::vector<TParam> params_;
    bool isChanged_ = false;

    QListWidget* list_;
    dialogs::TColorBox* color_;
    QComboBox* type_;
    QCheckBox* rightAxis_;
    QSpinBox* width_;
    QPushButton *apply_, *save_;
};

}  // namespace editors
