#pragma once

#include <QListWidget>

#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/PickerPane.h"

class QLabel;

namespace quotetable {

/// Lets the user choose markets and sectors, which are arranged by kinds and folders.
class TMarketPane : public TPickerPane {
    Q_OBJECT

public:
    /// `choices` must exist as long as the pane. Call `FillList` after setting `Decorate`.
    TMarketPane(const TPriceGlobalData& model, std::vector<TMarketChoice>& choices, bool withMarkets);

    /// The choice in this line; nullptr if there is no line.
    TMarketChoice* ChoiceOf(const QListWidgetItem* item) const;
    /// Updates the list. Choices marked for deletion are left out.
    void FillList();

    QListWidget* List;
    /// Called for each new line.
    std::function<void(QListWidgetItem& item, const TMarketChoice& choice)> Decorate;

private:
    TMarketPane(const TPriceGlobalData& model, std::vector<TMarketChoice>& choices, bool withMarkets,
                QListWidget* list);
    QString Describe(const TMarketChoice& choice) const;

    const TPriceGlobalData& model_;
    std::vector<TMarketChoice>& choices_;
    QLabel* details_;
};

}  // namespace quotetable
