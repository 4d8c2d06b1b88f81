#pragma once

#include "kline/tools/DrawItem.h"

namespace kline {

/// The objects that the user drew over one code in one period. Every change is saved at once. Objects in
/// panes that the chart doesn't have now are kept.
class TDrawings {
public:
    /// Loads the objects of another file. Without a path there are none, and nothing is saved.
    void SetFile(const QString& path);

    /// In drawing order.
    const std::vector<TDrawItem>& Items() const { return items_; }
    /// nullptr if it was deleted.
    const TDrawItem* Find(int id) const;
    /// Returns the object's new number.
    int Add(TDrawItem item);
    /// Replaces the object with the same number.
    void Replace(const TDrawItem& item);
    void Remove(int id);
    /// Removes the objects in the first `paneCount` panes.
    void RemoveAll(int paneCount);

private:
    void Save();

    QString path_;
    bool isDamaged_ = false;  // the file couldn't be read: it is renamed, not overwritten
    std::vector<TDrawItem> items_;
};

}  // namespace kline
