#pragma once

#include "quotetable/model/CalcFormula.h"
#include "quotetable/model/NoteBook.h"

namespace quotetable {

/// Sorts by what the column shows: by value where the field is a number, else by the bytes of the text. Equal
/// rows keep their order, rows without a value stand last. Note columns need the `notes`, calculated
/// ones their formula.
void SortRowsByColumn(TPriceCodes& rows, int column, ESortDirection direction, const TDataFacade& data,
                      const TCodeMemoBook* notes = nullptr, const TCalcFormula* formula = nullptr);

}  // namespace quotetable
