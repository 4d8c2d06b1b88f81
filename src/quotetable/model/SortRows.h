#pragma once

#include <functional>
#include <optional>

#include "quotetable/model/DataFacade.h"

namespace quotetable {

/// What a note or a calculated column shows for a code.
struct TOwnCell {
    std::optional<double> Number;
    QString Text;
};

/// Sorts rows by a column: by value if it shows numbers, else by the bytes of the text. Equal rows keep their
/// order, and rows without a value come last. Columns of notes and calculated columns need `cellOf`.
void SortRowsByColumn(TPriceCodes& rows, int column, ESortDirection direction, const TDataFacade& data,
                      const std::function<TOwnCell(const TPriceCode&)>& cellOf = {});

}  // namespace quotetable
