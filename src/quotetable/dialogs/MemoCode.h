#pragma once

#include <optional>

#include "quotetable/model/QuoteModel.h"

/// Windows for the code that a note refers to, and for how its price is shown.
namespace quotetable {

struct TMemoCodeInfo {
    TPriceCode Code;
    TMemoUnits Units;
};

/// `SelectMemoCode` lets the user choose from all codes. `EditCodeMemo` only shows the present code, with a
/// button to choose another. Both return `std::nullopt` if the user cancels.
std::optional<TMemoCodeInfo> SelectMemoCode(TPriceGlobalData& model, const TMemoCodeInfo& present,
                                            QWidget* parent);
std::optional<TMemoCodeInfo> EditCodeMemo(TPriceGlobalData& model, const TMemoCodeInfo& present,
                                          QWidget* parent);

}  // namespace quotetable
