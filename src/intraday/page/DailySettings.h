#pragma once

#include <QDomElement>

#include "intraday/chart/DailyChart.h"

/// The parts of the intraday chart's settings: Daily.XML of a page, and Daily.xml of a style.
namespace intraday {

/// A set of panes that the user chooses by its name.
struct TPaneGroup {
    QString Name;
    std::vector<std::unique_ptr<TDailySubGraphic>> Panes;
};

std::vector<TPaneGroup> ReadGroups(const QDomElement& node);
/// In place of all children of the node.
void WriteGroups(QDomElement node, const std::vector<TPaneGroup>& groups);

/// Takes what the node has, and leaves the rest.
void ReadLook(const QDomElement& node, TDailyLook& look);
void WriteLook(QDomElement node, const TDailyLook& look);
/// Colours of the lines, from the panes at the same places of the node's groups.
void ReadLineColors(const QDomElement& node, const std::vector<TDailySubGraphic*>& panes);

/// The looks that a style starts from.
TDailyLook DefaultLook(bool newStyle);

}  // namespace intraday
