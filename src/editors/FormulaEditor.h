#pragma once

#include "dialogs/FormVSkin.h"
#include "editors/CodeEditor.h"
#include "editors/FunctionPicker.h"
#include "editors/ParamGrid.h"
#include "foundation/ZBManager.h"

class QCheckBox;
class QLineEdit;
class QRadioButton;

namespace editors {

enum class EFormulaEdit {
    NotSaved,
    Saved,
    Deleted,  // the entry is gone, its file not written yet
};

/// Lets the user change an entry of the catalogue, after its password when it is protected.
EFormulaEdit EditFormula(foundation::TZBManager& catalogue, QDomElement entry,
                         datacenter::TMarketServices& services, QWidget* parent);

/// The editor behind it.
class TfrmCodeEditor : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TfrmCodeEditor(foundation::TZBManager& catalogue, QDomElement entry,
                   datacenter::TMarketServices& services, QWidget* parent);

    EFormulaEdit Result() const { return result_; }

    void reject() override;

private:
    void MakeControls(datacenter::TMarketServices& services);
    void MakeMenu();
    void ShowIndicator();
    /// With what the user typed.
    formula::TIndicator Edited() const;
    bool TestFormula(bool report);
    bool IsNameTaken(const QString& name) const;
    void Save();
    void Delete();
    void SetProtected(bool isProtected);
    void ChangePassword();
    void ShowFunctions();
    void InsertOtherFormula();
    void ChooseFont();

    foundation::TZBManager& catalogue_;
    QDomElement entry_;
    formula::TIndicator indicator_;  // as it was read, with the password of now
    EFormulaEdit result_ = EFormulaEdit::NotSaved;

    QLineEdit *editName_, *editInfo_;
    TParamGrid* paramList_;
    QCheckBox *checkSecret_, *checkSuper_;
    QRadioButton *radioMain_, *radioSub_;
    TCodeEditor* editor_;
    TFrmFuncSelect* functions_;
};

}  // namespace editors
