#pragma once

#include <optional>

#include "quotetable/model/QuoteModel.h"

/// The code that a note refers to, and how its price is shown.
namespace quotetable {

struct TMemoCodeInfo {
    TPriceCode Code;
    TMemoUnits Units;
};

/// Both begin at `present`, and answer nothing when the user cancelled. The first one lets the user choose
/// from all codes, the second one changes how the present code is shown.
std::optional<TMemoCodeInfo> SelectMemoCode(TPriceGlobalData& model, const TMemoCodeInfo& present,
                                            QWidget* parent);
std::optional<TMemoCodeInfo> EditCodeMemo(TPriceGlobalData& model, const TMemoCodeInfo& present,
                                          QWidget* parent);

}  // namespace quotetable
