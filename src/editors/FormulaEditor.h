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
    Deleted,  // the entry was removed, but the catalogue isn't saved yet
};

/// Lets the user edit an entry of the catalogue. For a protected one, he has to enter the password first.
EFormulaEdit EditFormula(foundation::TZBManager& catalogue, QDomElement entry,
                         datacenter::TMarketServices& services, QWidget* parent);

/// The window of `EditFormula`.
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
    /// The indicator with the user's changes.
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
    formula::TIndicator indicator_;  // as it was read, but with the present password
    formula::TIndicator shown_;      // `Edited` before the first change
    EFormulaEdit result_ = EFormulaEdit::NotSaved;

    QLineEdit *editName_, *editInfo_;
    TParamGrid* paramList_;
    QCheckBox *checkSecret_, *checkSuper_;
    QRadioButton *radioMain_, *radioSub_;
    TCodeEditor* editor_;
    TFrmFuncSelect* functions_;
};

}  // namespace editors
