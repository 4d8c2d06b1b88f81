#pragma once

#include <QMenu>

#include "quotetable/group/PriceGroup.h"

namespace quotetable {

/// The menu of the totals row, in which the user chooses the total of a column.
class TCalcMenu : public QMenu {
public:
    explicit TCalcMenu(TPriceGroup& group);

    void PreparePopup(int column);

private:
    void Choose(int column, ETotalMethod method);

    TPriceGroup& group_;
};

}  // namespace quotetable
