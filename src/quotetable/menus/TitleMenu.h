#pragma once

#include <QMenu>

#include "quotetable/group/PriceGroup.h"

namespace quotetable {

/// The menu of a column title: which column stands there.
class TTitleMenu : public QMenu {
public:
    explicit TTitleMenu(TPriceGroup& group);

    /// For the column at a place of the grid.
    void PreparePopup(int position);

private:
    void AddColumns(const QString& caption, const std::function<bool(int column)>& isWanted);

    TPriceGroup& group_;
    int position_ = 0;
};

}  // namespace quotetable
