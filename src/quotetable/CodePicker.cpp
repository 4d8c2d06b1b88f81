#include "quotetable/CodePicker.h"

#include <QPushButton>
#include <QVBoxLayout>

#include "controls/skin/Theme.h"
#include "dialogs/FormVSkin.h"
#include "quotetable/CodeChooser.h"
#include "quotetable/PriceTexts.h"

namespace quotetable {

namespace theme = controls::theme;

namespace {

class TSelectedQuoteCodeForm : public dialogs::TFormVSkin {
public:
    TSelectedQuoteCodeForm(TPriceGlobalData& model, bool manyCodes, QWidget* parent)
        : TFormVSkin(parent ? parent->window() : GetMainForm()), Chooser(new TCodeChooser(model, manyCodes)) {
        setWindowTitle(PriceText(cUSelectCaption));
        btnMin->hide();
        auto* ok = new QPushButton(PriceText(cOK));
        auto* cancel = new QPushButton(PriceText(cCancel));
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, &QDialog::accept);
        connect(cancel, &QPushButton::clicked, this, &QDialog::reject);
        connect(Chooser, &TCodeChooser::Chosen, this, &QDialog::accept);

        auto* buttons = new QHBoxLayout;
        buttons->setSpacing(theme::Spacing);
        buttons->addStretch();
        buttons->addWidget(ok);
        buttons->addWidget(cancel);
        auto* column = new QVBoxLayout(pnlClient);
        column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
        column->setSpacing(theme::Margin);
        column->addWidget(Chooser, 1);
        column->addLayout(buttons);
        resize(640, 400);
        Chooser->setFocus();
    }

    TCodeChooser* Chooser;
};

}  // namespace

TPriceCode SelectPriceCode(TPriceGlobalData& model, QWidget* parent) {
    // Often the next code is wanted from the same market.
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
