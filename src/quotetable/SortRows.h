#pragma once

#include "quotetable/NoteBook.h"

namespace quotetable {

/// Sorts the rows from `first` to `last` by what the column shows: by value where the field is a number, else
/// by the bytes of the text. Equal rows keep their order. `notes` is needed for note columns only.
void SortRowsByColumn(TPriceCodes& rows, int first, int last, int column, ESortDirection direction,
                      const TDataFacade& data, const TCodeMemoBook* notes = nullptr);

}  // namespace quotetable
