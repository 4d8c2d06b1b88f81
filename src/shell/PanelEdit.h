#pragma once

#include <QRectF>

#include "shell/DeskFiles.h"

/// Changes to a page's division, as the desktop wizard makes them.
namespace shell {

/// The way from the page's root to a panel: positions among the inner panels.
using TPanelPath = std::vector<int>;

struct TCellArea {
    TPanelPath Path;
    QRectF Area;  // within the page, which is 1 by 1
    QStringList Classes;
};
std::vector<TCellArea> GetCellAreas(const TPanelLayout& root);

/// Halves the cell; the answer is the way to the new, empty half behind it.
TPanelPath SplitCell(TPanelLayout& root, const TPanelPath& path, ESplit split);
/// Its neighbours share the room. The last cell of a page is only emptied.
void RemoveCell(TPanelLayout& root, const TPanelPath& path);
/// A cell that shows the class already keeps its settings.
void SetCellClass(TPanelLayout& root, const TPanelPath& path, const QString& className);

}  // namespace shell
