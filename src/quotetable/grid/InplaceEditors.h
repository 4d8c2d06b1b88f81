#pragma once

#include <QLineEdit>

#include "quotetable/grid/PriceGrid.h"

namespace quotetable {

/// The editor for notes and for the formulas of calculated columns, which covers the cell. Create one for
/// each grid: it opens, follows its cell, stores the text and closes by itself.
///
/// It identifies the cell by code and column, so rows and columns may move while it is open. If the code is
/// no longer shown, the text is discarded.
class TInplaceEdit : public QLineEdit {
    Q_OBJECT

public:
    explicit TInplaceEdit(TPriceGrid& grid);

    /// Finishes the present edit, and opens the editor if the cell can be edited.
    void StartEdit(controls::TGridCell cell);
    /// Closes the editor, and stores the text if it was changed.
    void FinishEdit();
    void CancelEdit();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void Place();
    /// Removes what was typed into a note but can't be stored: characters that GBK lacks, and what is too
    /// long.
    void RemoveUnstorable();
    /// Opens the formula editor, or for a note the window in which a linked code is chosen. With `keepCode`,
    /// the note keeps its code, and the window changes how the price is shown.
    void OpenDialog(bool keepCode);

    TPriceGrid& grid_;
    TPriceCode code_;
    int column_ = -1;      // id
    TMemoUnits units_;     // of the note
    bool asking_ = false;  // a window opened by the editor has the focus
};

}  // namespace quotetable
