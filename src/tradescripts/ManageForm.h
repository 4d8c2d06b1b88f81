#pragma once

#include "controls/grid/ReportList.h"
#include "dialogs/FormVSkin.h"
#include "tradescripts/ScriptEngine.h"

class QLineEdit;

namespace tradescripts {

/// The manager of the trading scripts. What was changed counts, and is saved, when it closes.
class TForm_manage : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TForm_manage(TScriptEngine& engine, QWidget* parent);

    void done(int result) override;

private:
    struct TRow {
        int Id = 0;                           // a file may stand in the list twice
        std::shared_ptr<TScriptEntry> Entry;  // as the engine has it; null for a new one
        QString Name;
        bool IsOn = true;
        TLoadedScript Loaded;
        int Max = 1, Time = 5;
        bool IsCleared = false;  // the count

        int Done() const { return Entry && !IsCleared ? Entry->Done.load() : 0; }
    };

    QWidget* MakeButtons();
    void ShowRows();
    /// Lets the handler change the selected row.
    void ChangeSelected(const std::function<void(TRow&)>& change);
    TRow* Find(int id);
    TRow* Selected();
    /// Runs the file's settings, whose codes and note then stand in its row.
    void Load(const TRow& row);
    /// What is compiled there begins to count anew; what is only saved runs no more. Without a source: a new
    /// script.
    void OpenEditor(const QString& source);

    void Button_addClick();
    void Button_deleteClick();
    void Button_editClick();

    TScriptEngine& engine_;
    std::vector<TRow> rows_;
    int lastId_ = 0;
    bool isChanged_ = false;
    controls::TReportList* StringGrid1;
    QLineEdit *Edit_max, *Edit_time;
};

}  // namespace tradescripts
