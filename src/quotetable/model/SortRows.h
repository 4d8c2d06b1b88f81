#pragma once

#include "quotetable/model/NoteBook.h"

namespace quotetable {

/// Sorts by what the column shows: by value where the field is a number, else by the bytes of the text. Equal
/// rows keep their order, rows without a value stand last. `notes` is needed for note columns only.
void SortRowsByColumn(TPriceCodes& rows, int column, ESortDirection direction, const TDataFacade& data,
                      const TCodeMemoBook* notes = nullptr);

}  // namespace quotetable
