#pragma once

#include <QMenu>

#include "quotetable/group/PriceGroup.h"

namespace quotetable {

/// The menu of the totals row: the total that a column shows.
class TCalcMenu : public QMenu {
public:
    explicit TCalcMenu(TPriceGroup& group);

    void PreparePopup(int column);

private:
    void Choose(int column, ETotalMethod method);

    TPriceGroup& group_;
};

}  // namespace quotetable
