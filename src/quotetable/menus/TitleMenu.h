#pragma once

#include <QMenu>

#include "quotetable/group/PriceGroup.h"

namespace quotetable {

/// The menu of a column title, in which the user chooses another column for this position.
class TTitleMenu : public QMenu {
public:
    explicit TTitleMenu(TPriceGroup& group);

    /// Prepares the menu for the column at this position.
    void PreparePopup(int position);

private:
    void AddColumns(const QString& caption, const std::function<bool(int column)>& isWanted);

    TPriceGroup& group_;
    int position_ = 0;
};

}  // namespace quotetable
