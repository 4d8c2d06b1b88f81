#include "shell/PanelEdit.h"

namespace shell {
namespace {

/// Gives all inner panels explicit sizes, so that the others keep their proportions when one changes.
void FixSizes(TPanelLayout& panel) {
    const std::vector<double> shares = PanelShares(panel);
    for (size_t i = 0; i < shares.size(); ++i)
        panel.Panels[i].Size = shares[i];
}

void AddCells(const TPanelLayout& panel, const TPanelPath& path, const QRectF& area,
              std::vector<TCellArea>& cells) {
    if (panel.Split == ESplit::None) {
        QStringList names;
        for (const TPlacedClass& placed : panel.Classes)
            names.append(placed.Name);
        cells.push_back({path, area, names});
        return;
    }
    const std::vector<double> shares = PanelShares(panel);
    QRectF rest = area;
    for (size_t i = 0; i < shares.size(); ++i) {
        QRectF part = rest;
        if (panel.Split == ESplit::SideBySide) {
            part.setWidth(area.width() * shares[i] / 100);
            rest.setLeft(part.right());
        } else {
            part.setHeight(area.height() * shares[i] / 100);
            rest.setTop(part.bottom());
        }
        TPanelPath inner = path;
        inner.push_back(static_cast<int>(i));
        AddCells(panel.Panels[i], inner, part, cells);
    }
}

}  // namespace

TPanelLayout& PanelAt(TPanelLayout& root, const TPanelPath& path) {
    TPanelLayout* panel = &root;
    for (const int position : path)
        panel = &panel->Panels.at(position);
    return *panel;
}

std::vector<TCellArea> GetCellAreas(const TPanelLayout& root) {
    std::vector<TCellArea> cells;
    AddCells(root, {}, QRectF(0, 0, 1, 1), cells);
    return cells;
}

TPanelPath SplitCell(TPanelLayout& root, const TPanelPath& path, ESplit split) {
    if (!path.empty()) {
        const TPanelPath above(path.begin(), path.end() - 1);
        TPanelLayout& parent = PanelAt(root, above);
        if (parent.Split == split) {  // adds the half beside the cell instead of one level deeper
            FixSizes(parent);
            TPanelLayout half;
            half.Size = parent.Panels[path.back()].Size /= 2;
            parent.Panels.insert(parent.Panels.begin() + path.back() + 1, half);
            TPanelPath added = path;
            ++added.back();
            return added;
        }
    }
    TPanelLayout& cell = PanelAt(root, path);
    TPanelLayout first;
    first.Classes.swap(cell.Classes);
    cell.Split = split;
    cell.Panels = {first, {}};
    TPanelPath added = path;
    added.push_back(1);
    return added;
}

void RemoveCell(TPanelLayout& root, const TPanelPath& path) {
    if (path.empty()) {
        root = {};
        return;
    }
    const TPanelPath above(path.begin(), path.end() - 1);
    TPanelLayout& parent = PanelAt(root, above);
    if (parent.Panels.size() == 1) return RemoveCell(root, above);  // a page file may have a panel in a panel
    FixSizes(parent);
    parent.Panels.erase(parent.Panels.begin() + path.back());
    if (parent.Panels.size() > 1) return;
    TPanelLayout last = std::move(parent.Panels.front());
    last.Size = parent.Size;
    parent = std::move(last);
}

void SetCellClass(TPanelLayout& root, const TPanelPath& path, const QString& className) {
    std::vector<TPlacedClass>& classes = PanelAt(root, path).Classes;
    if (!classes.empty() && classes.front().Name == className) return;
    TPlacedClass placed;
    placed.Name = className;
    placed.Number = 0;
    classes = {placed};
}

int HighestNumber(const TPanelLayout& root) {
    int highest = 0;
    for (const TPlacedClass& placed : root.Classes)
        highest = std::max(highest, placed.Number);
    for (const TPanelLayout& panel : root.Panels)
        highest = std::max(highest, HighestNumber(panel));
    return highest;
}

void NumberNewClasses(TPanelLayout& root, int& highest) {
    for (TPlacedClass& placed : root.Classes)
        if (placed.Number == 0) placed.Number = ++highest;
    for (TPanelLayout& panel : root.Panels)
        NumberNewClasses(panel, highest);
}

}  // namespace shell
