#pragma once

#include <QDomElement>

#include "intraday/chart/DailyChart.h"

/// Reads and writes settings of the intraday chart: Daily.XML of a page, and Daily.xml of a style.
namespace intraday {

/// A set of panes that the user chooses by its name.
struct TPaneGroup {
    QString Name;
    std::vector<std::unique_ptr<TDailySubGraphic>> Panes;
};

std::vector<TPaneGroup> ReadGroups(const QDomElement& node);
/// Replaces all children of the node.
void WriteGroups(QDomElement node, const std::vector<TPaneGroup>& groups);

/// Reads the colours and fonts that the node has; the others stay as they are.
void ReadLook(const QDomElement& node, TDailyLook& look);
void WriteLook(QDomElement node, const TDailyLook& look);
/// Reads the colours of lines, from the panes with the same captions in the node's groups.
void ReadLineColors(const QDomElement& node, const std::vector<TDailySubGraphic*>& panes);

/// The colours and fonts that apply where a style has none.
TDailyLook DefaultLook(bool newStyle);

}  // namespace intraday
