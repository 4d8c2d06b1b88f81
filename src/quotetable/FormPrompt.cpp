#include "quotetable/FormPrompt.h"

#include <QBoxLayout>
#include <QLabel>
#include <QPushButton>

#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/FormVSkin.h"
#include "quotetable/PriceTexts.h"

namespace quotetable {

namespace {

namespace theme = controls::theme;

class TFormPrompt : public dialogs::TFormVSkin {
public:
    TFormPrompt(const QString& message, const QString& boxCaption, bool checked, QWidget* parent)
        : TFormVSkin(parent ? parent->window() : nullptr), box_(new controls::TColorCheckBox(boxCaption)) {
        setWindowTitle(PriceText(cFormPromptCaption));
        btnMin->hide();
        btnNormal->hide();
        box_->setChecked(checked);
        auto* text = new QLabel(message);
        text->setTextFormat(Qt::PlainText);
        text->setWordWrap(true);
        auto* ok = new QPushButton(PriceText(cOK));
        auto* cancel = new QPushButton(PriceText(cCancel));
        ok->setDefault(true);
        connect(ok, &QPushButton::clicked, this, &QDialog::accept);
        connect(cancel, &QPushButton::clicked, this, &QDialog::reject);

        auto* buttons = new QHBoxLayout;
        buttons->setSpacing(theme::Spacing);
        buttons->addWidget(box_, 1);
        buttons->addWidget(ok);
        buttons->addWidget(cancel);
        auto* column = new QVBoxLayout(pnlClient);
        column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
        column->setSpacing(theme::Margin);
        column->addWidget(text, 1);
        column->addLayout(buttons);
        resize(502, 177);
    }

    bool IsBoxChecked() const { return box_->isChecked(); }

private:
    controls::TColorCheckBox* box_;
};

bool Ask(const QString& message, EPriceText boxCaption, bool checked, bool& dontAsk, QWidget* parent) {
    TFormPrompt form(message, PriceText(boxCaption), checked, parent);
    if (form.exec() != QDialog::Accepted) return false;
    dontAsk = form.IsBoxChecked();
    return true;
}

}  // namespace

bool ConfirmSectorDelete(const QString& message, bool& dontAsk, QWidget* parent) {
    return Ask(message, cFormPromptCheckBox1Caption, false, dontAsk, parent);
}

bool ConfirmSectorSort(const QString& message, bool& dontAsk, QWidget* parent) {
    return Ask(message, cFormPromptCheckBox1OnSortingCaption, true, dontAsk, parent);
}

}  // namespace quotetable
