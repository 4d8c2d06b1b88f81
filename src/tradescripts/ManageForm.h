#pragma once

#include "controls/grid/ReportList.h"
#include "dialogs/FormVSkin.h"
#include "tradescripts/ScriptEngine.h"

class QLineEdit;

namespace tradescripts {

/// The manager of the trading scripts. Changes take effect, and are saved, when it closes.
class TForm_manage : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    TForm_manage(TScriptEngine& engine, QWidget* parent);

    void done(int result) override;

private:
    struct TRow {
        int Id = 0;                           // the list may contain the same file twice
        std::shared_ptr<TScriptEntry> Entry;  // the engine's entry; null for a new row
        QString Name;
        bool IsOn = true;
        TLoadedScript Loaded;
        int Max = 1, Time = 5;
        bool IsSwitched = false;  // on or off, by the user
        bool IsCleared = false;   // the number of orders was reset

        int Done() const { return Entry && !IsCleared ? Entry->Done.load() : 0; }
    };

    QWidget* MakeButtons();
    void ShowRows();
    /// Takes over what the scripts have switched off themselves: a run that was ended when the window opened
    /// still does so.
    void FollowScripts();
    /// Changes the selected row.
    void ChangeSelected(const std::function<void(TRow&)>& change);
    TRow* Find(int id);
    /// nullptr if there is none, which the user is told.
    TRow* Selected();
    /// Loads the script, so that its row shows its codes and its note.
    void Load(const TRow& row);
    /// Opens the editor; without a source, for a new script. Scripts compiled there count their orders from 0
    /// again. Those that are only saved no longer run.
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
