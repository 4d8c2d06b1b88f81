#include "editors/FormulaPasswords.h"

#include <QFormLayout>
#include <QLabel>
#include <QLineEdit>

#include "dialogs/OkCancelForm.h"
#include "formula/IndicatorEntry.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace editors {

using foundation::K;

namespace {

QLineEdit* MakePasswordEdit() {
    auto* edit = new QLineEdit;
    edit->setEchoMode(QLineEdit::Password);
    return edit;
}

void Refuse(QLineEdit& edit) {
    edit.setFocus();
    edit.selectAll();
}

class TFrmPsw : public dialogs::TOkCancelForm {
public:
    TFrmPsw(const QString& stored, QWidget* parent)
        : TOkCancelForm(QStringLiteral("公式加密"), parent), stored_(stored), password_(MakePasswordEdit()) {
        Contents->addWidget(new QLabel(K("str224")));
        Contents->addWidget(password_);
        setFixedSize(300, sizeHint().height());
    }

protected:
    void OkClick() override {
        if (formula::EncipherPassword(password_->text()) == stored_) return accept();
        foundation::GetDialogs().ShowMessage(QStringLiteral("Password ERROR!"));
        Refuse(*password_);
    }

private:
    QString stored_;
    QLineEdit* password_;
};

class TfrmPassSet : public dialogs::TOkCancelForm {
public:
    TfrmPassSet(bool change, const QString& stored, QWidget* parent)
        : TOkCancelForm(K("str219"), parent),
          change_(change),
          stored_(stored),
          old_(MakePasswordEdit()),
          new_(MakePasswordEdit()),
          again_(MakePasswordEdit()) {
        old_->setEnabled(change);
        auto* form = new QFormLayout;
        form->addRow(K("str225"), old_);
        form->addRow(K("str226"), new_);
        form->addRow(K("str227"), again_);
        Contents->addLayout(form);
        auto* explanation = new QLabel(K("str228") + K("str229"));
        explanation->setWordWrap(true);
        Contents->addWidget(explanation);
        setFixedWidth(320);
    }

    QString Password() const { return new_->text(); }

protected:
    void OkClick() override {
        if (change_ && formula::EncipherPassword(old_->text()) != stored_) return Refuse(*old_);
        if (new_->text() != again_->text() || (!change_ && new_->text().isEmpty())) return Refuse(*again_);
        accept();
    }

private:
    bool change_;
    QString stored_;
    QLineEdit *old_, *new_, *again_;
};

}  // namespace

bool EnterPassword(const QString& stored, QWidget* parent) {
    return TFrmPsw(stored, parent).exec() == QDialog::Accepted;
}

std::optional<QString> SetPassword(bool change, const QString& stored, QWidget* parent) {
    TfrmPassSet form(change, stored, parent);
    if (form.exec() != QDialog::Accepted) return std::nullopt;
    return form.Password();
}

}  // namespace editors
