#pragma once

#include <QWidget>

#include "quotetable/model/QuoteModel.h"

class QListWidget;

namespace quotetable {

class TFilterEdit;
class TVerticalTabs;

/// Two lists for editing a layout: the available columns at the left, the shown ones at the right, and
/// buttons that move columns.
class TColumnLists : public QWidget {
    Q_OBJECT

public:
    TColumnLists(TPriceGlobalData& model, const TMarketInfo& market, QWidget* parent = nullptr);

    /// Caption of a column in the edited market; empty if the column isn't available there.
    const QString& GetCaption(int column) const { return captions_[size_t(column)]; }

    const TTitleLayout& GetLayout() const { return layout_; }
    void SetLayout(const TTitleLayout& layout);
    /// The column selected in the right list; -1 if there is none.
    int GetCurrentColumn() const;
    /// Updates the right list.
    void ShowLayout();

    TFilterEdit* EditFilter;
    QListWidget* ListBox2;  // shown columns
    /// Returns a remark that is shown behind a caption in the right list.
    std::function<QString(int column)> Remark;

Q_SIGNALS:
    /// The user has changed the layout.
    void LayoutEdited();

private:
    bool IsOffered(int column) const;
    void BuildButtons(QLayout& column);
    void ListOfferedColumns();
    void AddColumns();
    void RemoveColumns();
    void MoveRow(int step);
    void Edited();

    TPriceGlobalData& model_;
    bool isArbitrage_;
    std::vector<int> notNeeded_;  // not offered for this market, but a layout may have them already
    std::vector<QString> captions_;
    TTitleLayout layout_{};
    TVerticalTabs* categories_;
    QListWidget* ListBox1;  // offered columns
};

}  // namespace quotetable
