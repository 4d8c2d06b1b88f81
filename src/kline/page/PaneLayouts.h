#pragma once

#include "kline/SubGraphic.h"

#include <QDomElement>

namespace kline {

/// The settings of a pane in a layout.
struct TPaneTemplate {
    QString Name;
    double HeightPercent = 0;
    bool HasIndicator = false;  // else `Name` is just a title
    bool Inverted = false;

    static TPaneTemplate Of(const TSubGraphic& pane);
    std::unique_ptr<TSubGraphic> MakePane() const;
};
using TPaneLayout = std::vector<TPaneTemplate>;

/// Named layouts of panes, in the order in which they were added.
class TPaneLayouts {
public:
    struct TEntry {
        QString Name;
        TPaneLayout Panes;
    };

    const std::vector<TEntry>& Entries() const { return entries_; }
    /// nullptr without one of that name.
    const TPaneLayout* Find(const QString& name) const;
    void Set(const QString& name, TPaneLayout panes);
    /// To be called after an indicator was renamed.
    void RenameIndicator(const QString& before, const QString& now);
    void Clear() { entries_.clear(); }

    /// Adds a child to the element for each layout.
    void Write(QDomElement parent, const QString& tag) const;
    /// Reads the panes of a layout from its element.
    static TPaneLayout ReadPanes(const QDomElement& layout);

private:
    std::vector<TEntry> entries_;
};

}  // namespace kline
