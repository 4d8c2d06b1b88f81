#pragma once

#include "dialogs/OkCancelForm.h"
#include "editors/FunctionLibrary.h"

class QTextEdit;
class QTreeWidget;

namespace editors {

/// The function library, from which the user chooses. The editor beside it can be used meanwhile.
class TFrmFuncSelect : public dialogs::TOkCancelForm {
    Q_OBJECT
public:
    TFrmFuncSelect(std::vector<TFunctionInfo> functions, QWidget* parent);

Q_SIGNALS:
    void Chosen(const QString& syntax);

protected:
    void OkClick() override;

private:
    const TFunctionInfo* Selected() const;
    void ShowSelected();

    std::vector<TFunctionInfo> functions_;
    QTreeWidget* tree_;
    QTextEdit* memo_;
};

}  // namespace editors
