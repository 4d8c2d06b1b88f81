#pragma once

#include "kline/tools/DrawItem.h"

namespace kline {

/// The objects that the user drew over one code in one period. Every change is written at once. Objects of
/// panes that the chart doesn't have at the moment wait here.
class TDrawings {
public:
    /// Takes the objects of another file; an empty path keeps none.
    void SetFile(const QString& path);

    /// In drawing order.
    const std::vector<TDrawItem>& Items() const { return items_; }
    /// nullptr: gone.
    const TDrawItem* Find(int id) const;
    /// The answer is its new number.
    int Add(TDrawItem item);
    /// The object with the same number.
    void Replace(const TDrawItem& item);
    void Remove(int id);
    /// Those of the first so many panes.
    void RemoveAll(int paneCount);

private:
    void Save();

    QString path_;
    bool isDamaged_ = false;  // the file is none of ours, so it is not to be lost
    std::vector<TDrawItem> items_;
};

}  // namespace kline
