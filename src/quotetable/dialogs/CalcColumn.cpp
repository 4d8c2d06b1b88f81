#include "quotetable/dialogs/CalcColumn.h"

#include <QBoxLayout>
#include <QGroupBox>
#include <QListWidget>
#include <QPushButton>

#include "dialogs/OkCancelForm.h"
#include "editors/CodeEditor.h"
#include "foundation/Dialogs.h"
#include "quotetable/model/CalcFormula.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/QuoteModel.h"

namespace quotetable {

namespace {

class TFrmSetCalcCols : public dialogs::TOkCancelForm {
public:
    TFrmSetCalcCols(const TPriceGlobalData& model, const QString& cellText, QWidget* parent)
        : TOkCancelForm(QStringLiteral("计算公式编辑"), parent), editor_(new editors::TCodeEditor) {
        auto* area = new QGroupBox(QStringLiteral("编辑区"));
        (new QVBoxLayout(area))->addWidget(editor_);
        auto* parameters = new QGroupBox(QStringLiteral("参数列表"));
        (new QVBoxLayout(parameters))->addWidget(MakeVariableList(model));
        auto* row = new QHBoxLayout;
        row->addWidget(area, 3);
        row->addWidget(parameters, 2);
        Contents->addLayout(row, 1);
        AddButtons();
        editor_->SetText(TCalcFormula::Bare(cellText));
        IgnoreEnter();
        editor_->LeavesEscape = true;
        resize(640, 420);
        editor_->setFocus();
    }

    QString GetCellText() const { return TCalcFormula::Framed(editor_->GetText()); }

    void reject() override {
        if (!editor_->IsModified() ||
            foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("公式已经修改，是否放弃修改？")))
            TOkCancelForm::reject();
    }

protected:
    void OkClick() override {
        if (IsGood() ||
            foundation::GetDialogs().AskYesNo(QStringLiteral("公式有问题，继续吗？"), QStringLiteral("提示"),
                                              PriceText(cOK), PriceText(cCancel)))
            accept();
    }

private:
    bool IsGood() const { return TCalcFormula(editor_->GetText()).GetError().isEmpty(); }

    QWidget* MakeVariableList(const TPriceGlobalData& model) {
        auto* list = new QListWidget;
        list->setToolTip(QStringLiteral("双击直接输入参数"));
        std::vector<editors::TCodeWord> words;
        for (const TCalcVariable& variable : CalcColumnVariables()) {
            const QString name = QString::fromLatin1(variable.Name);
            const QString caption = model.GetColumnCaption(variable.Field, nullptr);
            list->addItem(name + u'=' + caption);
            words.push_back({name, caption});
        }
        editor_->SetWords(std::move(words));
        connect(list, &QListWidget::itemDoubleClicked, this, [this](const QListWidgetItem* item) {
            editor_->InsertText(item->text().section(u'=', 0, 0));
        });
        return list;
    }

    void AddButtons() {
        int place = 0;
        const auto add = [&](const QString& caption, auto click) {
            auto* button = new QPushButton(caption);
            connect(button, &QPushButton::clicked, this, click);
            Buttons->insertWidget(place++, button);
            return button;
        };
        for (const char* sign : {"+", "-", "*", "/", "()"}) {
            const QString text = QString::fromLatin1(sign);
            add(text, [this, text] {
                editor_->InsertText(text);
                if (text == u"()") editor_->MoveCaretLeft();
            })->setFixedWidth(32);
        }
        add(QStringLiteral("<-"), [this] { editor_->DeleteBack(); })->setFixedWidth(32);
        add(QStringLiteral("检查公式"), [this] {
            foundation::GetDialogs().ShowMessage(IsGood() ? QStringLiteral("公式没有问题！")
                                                          : QStringLiteral("公式有问题，请检查！"));
        });
    }

    editors::TCodeEditor* editor_;
};

}  // namespace

bool EditCalcColFormula(const TPriceGlobalData& model, QString& cellText, QWidget* parent) {
    TFrmSetCalcCols form(model, cellText, parent);
    if (form.exec() != QDialog::Accepted) return false;
    cellText = form.GetCellText();
    return true;
}

}  // namespace quotetable
