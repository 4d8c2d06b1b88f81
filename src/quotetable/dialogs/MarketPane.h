#pragma once

#include <QListWidget>

#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/PickerPane.h"

class QLabel;

namespace quotetable {

/// Markets and sectors to choose from, by their kinds and folders.
class TMarketPane : public TPickerPane {
    Q_OBJECT

public:
    /// `choices` stays with the caller. Call FillList when the lines can be decorated.
    TMarketPane(const TPriceGlobalData& model, std::vector<TMarketChoice>& choices, bool withMarkets);

    /// nullptr for no line.
    TMarketChoice* ChoiceOf(const QListWidgetItem* item) const;
    /// Without the choices that are marked for deletion.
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
