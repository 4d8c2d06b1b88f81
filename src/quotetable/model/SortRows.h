#pragma once

#include "quotetable/model/CalcFormula.h"
#include "quotetable/model/NoteBook.h"

namespace quotetable {

/// Sorts rows by a column: by value if it shows numbers, else by the bytes of the text. Equal rows keep their
/// order, and rows without a value come last. Note columns need `notes`, calculated columns `formula`.
void SortRowsByColumn(TPriceCodes& rows, int column, ESortDirection direction, const TDataFacade& data,
                      const TCodeMemoBook* notes = nullptr, const TCalcFormula* formula = nullptr);

}  // namespace quotetable
