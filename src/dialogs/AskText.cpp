#include "dialogs/AskText.h"

#include <QBoxLayout>
#include <QLabel>
#include <QLineEdit>

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "dialogs/OkCancelForm.h"
#include "dialogs/ReachedFields.h"

namespace dialogs {

namespace theme = controls::theme;

void AskText(QWidget* parent, const QString& title, const QString& question,
             const std::function<QString(const QString&)>& take, ETextKind kind) {
    class TForm : public TOkCancelForm {
    public:
        TForm(QWidget* parent, const QString& title, const QString& question,
              const std::function<QString(const QString&)>& take, ETextKind kind)
            : TOkCancelForm(title, parent),
              edit_(kind == ETextKind::Number ? new controls::TNumberLine : new QLineEdit),
              refusal_(new QLabel),
              take_(take) {
            resize(400, 170 + theme::CaptionHeight);
            if (kind == ETextKind::Password) edit_->setEchoMode(QLineEdit::Password);
            refusal_->setWordWrap(true);
            refusal_->setTextFormat(Qt::PlainText);
            QPalette colors = refusal_->palette();
            colors.setColor(QPalette::WindowText, theme::ErrorText);
            refusal_->setPalette(colors);
            auto* words = new QLabel(question);
            words->setTextFormat(Qt::PlainText);  // it may name an account
            Contents->addWidget(words);
            Contents->addWidget(edit_);
            Contents->addWidget(refusal_, 1);
            edit_->setFocus();
        }

    private:
        void OkClick() override {
            const QString refusal = take_(edit_->text().trimmed());
            if (refusal.isEmpty()) return accept();
            refusal_->setText(refusal);
            FocusAndSelect(*edit_);
        }

        QLineEdit* edit_;
        QLabel* refusal_;
        const std::function<QString(const QString&)>& take_;
    };
    TForm(parent, title, question, take, kind).exec();
}

}  // namespace dialogs
