#pragma once

#include "kline/SubGraphic.h"

#include <QDomElement>

namespace kline {

/// What a layout remembers of a pane.
struct TPaneTemplate {
    QString Name;
    double HeightPercent = 0;
    bool HasIndicator = false;  // else the name is only a name
    bool Inverted = false;

    static TPaneTemplate Of(const TSubGraphic& pane);
    std::unique_ptr<TSubGraphic> MakePane() const;
};
using TPaneLayout = std::vector<TPaneTemplate>;

/// Named lists of panes, in the order in which they came.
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
    /// An indicator has another name now.
    void RenameIndicator(const QString& before, const QString& now);
    void Clear() { entries_.clear(); }

    /// One child of the element for each layout.
    void Write(QDomElement parent, const QString& tag) const;
    /// The panes below a layout's element.
    static TPaneLayout ReadPanes(const QDomElement& layout);

private:
    std::vector<TEntry> entries_;
};

}  // namespace kline
