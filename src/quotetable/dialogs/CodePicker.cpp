#include "quotetable/dialogs/CodePicker.h"

#include <QAbstractButton>
#include <QBoxLayout>

#include "dialogs/OkCancelForm.h"
#include "quotetable/dialogs/CodeChooser.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TSelectedQuoteCodeForm : public dialogs::TOkCancelForm {
public:
    TSelectedQuoteCodeForm(TPriceGlobalData& model, bool manyCodes, QWidget* parent)
        : TOkCancelForm(PriceText(cUSelectCaption), parent), Chooser(new TCodeChooser(model, manyCodes)) {
        btnNormal->show();
        connect(Chooser, &TCodeChooser::Chosen, this, &QDialog::accept);
        Contents->addWidget(Chooser);
        resize(640, 400);
        Chooser->setFocus();
    }

    TCodeChooser* Chooser;
};

}  // namespace

TPriceCode SelectPriceCode(TPriceGlobalData& model, QWidget* parent) {
    // The next code is often in the same market, so the window opens with the last selection.
    static TCodeChooser::TPlace lastPlace;
    TSelectedQuoteCodeForm form(model, false, parent);
    form.Chooser->SetPlace(lastPlace);
    const bool isChosen = form.exec() == QDialog::Accepted;
    lastPlace = form.Chooser->GetPlace();
    return isChosen ? form.Chooser->GetCode() : TPriceCode();
}

TPriceCodes SelectPriceCodes(TPriceGlobalData& model, QWidget* parent) {
    TSelectedQuoteCodeForm form(model, true, parent);
    return form.exec() == QDialog::Accepted ? form.Chooser->GetSelectedCodes() : TPriceCodes();
}

}  // namespace quotetable
