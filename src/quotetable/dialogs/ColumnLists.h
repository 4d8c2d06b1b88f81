#pragma once

#include <QWidget>

#include "quotetable/model/QuoteModel.h"

class QListWidget;

namespace quotetable {

class TFilterEdit;
class TVerticalTabs;

/// Columns that a layout can have at the left, those that it has at the right, and the buttons that move
/// them.
class TColumnLists : public QWidget {
    Q_OBJECT

public:
    TColumnLists(TPriceGlobalData& model, const TMarketInfo& market, QWidget* parent = nullptr);

    /// Of a column in the edited market; empty for one that it doesn't offer.
    const QString& GetCaption(int column) const { return captions_[size_t(column)]; }

    const TTitleLayout& GetLayout() const { return layout_; }
    void SetLayout(const TTitleLayout& layout);
    /// At the right; -1 for none.
    int GetCurrentColumn() const;
    /// The captions of the list at the right anew.
    void ShowLayout();

    TFilterEdit* EditFilter;
    QListWidget* ListBox2;  // shown columns
    /// Behind a caption at the right.
    std::function<QString(int column)> Remark;

Q_SIGNALS:
    /// By the user.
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
    std::vector<QString> captions_;
    TTitleLayout layout_{};
    TVerticalTabs* categories_;
    QListWidget* ListBox1;  // offered columns
};

}  // namespace quotetable
