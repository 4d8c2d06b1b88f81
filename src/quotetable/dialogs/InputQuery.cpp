#include "quotetable/dialogs/InputQuery.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>
#include <QRegularExpressionValidator>

#include "dialogs/OkCancelForm.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TFormInputBox2 : public dialogs::TOkCancelForm {
public:
    TFormInputBox2(const QString& caption, const QString& prompt, const QString& value, QWidget* parent)
        : TOkCancelForm(caption.trimmed(), parent), Edit1(new QLineEdit(value)) {
        auto* text = new QLabel(prompt.trimmed());
        text->setTextFormat(Qt::PlainText);
        RefuseListMarks(*Edit1);
        Edit1->selectAll();
        Contents->addWidget(text);
        Contents->addWidget(Edit1);
        resize(420, sizeHint().height());
        Edit1->setFocus();
    }

    QLineEdit* Edit1;
};

}  // namespace

void RefuseListMarks(QLineEdit& edit) {
    edit.setValidator(new QRegularExpressionValidator(QRegularExpression(QStringLiteral("[^=,$]*")), &edit));
}

std::optional<QString> InputQuery2(const QString& caption, const QString& prompt, const QString& value,
                                   QWidget* parent) {
    TFormInputBox2 form(caption, prompt, value, parent);
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return form.Edit1->text();
}

std::optional<QString> AskForTitleModeName(const QString& value, QWidget* parent) {
    std::optional<QString> name = InputQuery2(PriceText(cUnitPriceTitleModeNewNameCaption),
                                              PriceText(cQueryNewTitleModeNameCaption), value, parent);
    if (name) name = name->trimmed();
    return name && !name->isEmpty() ? name : std::nullopt;
}

}  // namespace quotetable
