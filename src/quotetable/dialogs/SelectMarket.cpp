#include "quotetable/dialogs/SelectMarket.h"

#include <QBoxLayout>

#include "dialogs/OkCancelForm.h"
#include "quotetable/dialogs/MarketPane.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

TMarketHandle ShowSelectMarketDialog(TPriceGlobalData& model, QWidget* parent) {
    class TFormSelectMarkets : public dialogs::TOkCancelForm {
    public:
        TFormSelectMarkets(const TPriceGlobalData& model, QWidget* parent)
            : TOkCancelForm(PriceText(cSelectedMarketCaption), parent),
              choices_(BuildMarketSelection(model, SectorFolder(model), true, false)),
              pane_(new TMarketPane(model, choices_, false)) {
            // It takes the user's spreads alone, and has them all.
            std::erase_if(choices_, [](const TMarketChoice& choice) { return choice.Id == ArbitrageSector; });
            Contents->addWidget(pane_);
            connect(pane_, &TPickerPane::Chosen, this, &QDialog::accept);
            pane_->FillList();
            resize(606, 360);
            pane_->setFocus();
        }
        const TMarketChoice* Choice() const { return pane_->ChoiceOf(pane_->List->currentItem()); }

    private:
        std::vector<TMarketChoice> choices_;
        TMarketPane* pane_;
    };

    TFormSelectMarkets form(model, parent);
    if (form.exec() != QDialog::Accepted || !form.Choice()) return TMarketHandle::None;
    const TMarketInfo* market = model.Markets().FindMarketRecord(form.Choice()->Id, form.Choice()->Name);
    return market ? market->Handle : TMarketHandle::None;
}

}  // namespace quotetable
