#pragma once

#include <QLineEdit>

#include "quotetable/grid/PriceGrid.h"

namespace quotetable {

/// Lies over a cell of the grid while the user types in it: the notes and the calculated columns. Make one
/// for each grid; it opens, follows its cell, stores and closes by itself.
///
/// It knows its cell by code and column, so rows and columns may change under it. When the code is gone, so
/// is the edit.
class TInplaceEdit : public QLineEdit {
    Q_OBJECT

public:
    explicit TInplaceEdit(TPriceGrid& grid);

    /// Stores what was being typed, and opens when the cell can be edited.
    void StartEdit(controls::TGridCell cell);
    /// Stores a text that was changed.
    void FinishEdit();
    void CancelEdit();

protected:
    void keyPressEvent(QKeyEvent* event) override;
    bool focusNextPrevChild(bool next) override;
    void focusOutEvent(QFocusEvent* event) override;
    void mouseDoubleClickEvent(QMouseEvent* event) override;

private:
    void Place();
    /// For what the cell refers to; with `keepCode` first for how that is shown.
    void OpenDialog(bool keepCode);

    TPriceGrid& grid_;
    TPriceCode code_;
    int column_ = -1;      // id
    TMemoUnits units_;     // of the note
    bool asking_ = false;  // a window of the editor's own has the focus
};

}  // namespace quotetable
