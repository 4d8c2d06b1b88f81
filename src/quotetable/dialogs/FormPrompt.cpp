#include "quotetable/dialogs/FormPrompt.h"

#include <QBoxLayout>
#include <QLabel>

#include "controls/skin/ColorCheckBox.h"
#include "dialogs/OkCancelForm.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

namespace {

class TFormPrompt : public dialogs::TOkCancelForm {
public:
    TFormPrompt(const QString& message, const QString& boxCaption, bool checked, QWidget* parent)
        : TOkCancelForm(PriceText(cFormPromptCaption), parent),
          box_(new controls::TColorCheckBox(boxCaption)) {
        box_->setChecked(checked);
        auto* text = new QLabel(message);
        text->setTextFormat(Qt::PlainText);
        text->setWordWrap(true);
        Contents->addWidget(text);
        Buttons->insertWidget(0, box_);
        resize(502, 177);
    }

    bool IsBoxChecked() const { return box_->isChecked(); }

private:
    controls::TColorCheckBox* box_;
};

}  // namespace

bool ConfirmSectorDelete(TPriceGlobalData& model, const QStringList& names, QWidget* parent) {
    if (names.isEmpty() || model.Reminders.NoDeletePrompt) return true;
    TFormPrompt form(FormatPriceText(cPromptBeforeDeleteMarket, names.join(u',')),
                     PriceText(cFormPromptCheckBox1Caption), false, parent);
    if (form.exec() != QDialog::Accepted) return false;
    model.Reminders.NoDeletePrompt = form.IsBoxChecked();
    return true;
}

}  // namespace quotetable
