#pragma once

#include "kline/tools/DrawItem.h"

#include <QObject>

#include <memory>

namespace kline {

/// The objects that the user drew over one code in one period. Every change is saved at once. Objects in
/// panes that the chart doesn't have now are kept.
class TDrawings : public QObject, public std::enable_shared_from_this<TDrawings> {
    Q_OBJECT
public:
    /// Reads the objects from the file. Without a path there are none, and nothing is saved.
    explicit TDrawings(const QString& path = {});
    /// Returns the objects that all charts with this file share. If each chart had its own, it would save
    /// them without what was drawn in the others.
    static std::shared_ptr<TDrawings> Open(const QString& path);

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

Q_SIGNALS:
    void Changed();

private:
    void Save();
    void Write();

    const QString path_;
    bool isRetrying_ = false;
    std::vector<TDrawItem> items_;
};

}  // namespace kline
