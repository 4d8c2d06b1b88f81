#pragma once

#include <QRectF>

#include "shell/DeskFiles.h"

/// Changes the layout of a page, for the desktop wizard.
namespace shell {

/// Where a panel is in a page: its index at each level, from the root down.
using TPanelPath = std::vector<int>;

struct TCellArea {
    TPanelPath Path;
    QRectF Area;  // as parts of the page, whose width and height are 1
    QStringList Classes;
};
std::vector<TCellArea> GetCellAreas(const TPanelLayout& root);

TPanelLayout& PanelAt(TPanelLayout& root, const TPanelPath& path);

/// Divides a cell in two halves, and returns the path of the second one, which is empty.
TPanelPath SplitCell(TPanelLayout& root, const TPanelPath& path, ESplit split);
/// Removes a cell and gives its room to the others beside it. The only cell of a page is emptied instead.
void RemoveCell(TPanelLayout& root, const TPanelPath& path);
/// Puts a component of this class into the cell, with the number 0. If there is one already, it stays, with
/// its settings.
void SetCellClass(TPanelLayout& root, const TPanelPath& path, const QString& className);

int HighestNumber(const TPanelLayout& root);
/// Gives components with the number 0 the numbers from `highest` + 1 on.
void NumberNewClasses(TPanelLayout& root, int& highest);

}  // namespace shell
