#pragma once

namespace quotetable {

class TZorvanPriceGroup;

/// Gives a price group the menus of its rows, titles, tabs, totals and its caption.
void AttachMenus(TZorvanPriceGroup& group);

}  // namespace quotetable
