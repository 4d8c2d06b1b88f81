#include "editors/FormulaEditor.h"

#include <QBoxLayout>
#include <QFontDialog>
#include <QLabel>
#include <QLineEdit>
#include <QMenuBar>
#include <QPushButton>
#include <QRadioButton>
#include <QSplitter>

#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "editors/FormulaPasswords.h"
#include "editors/FormulaPicker.h"
#include "formula/FormulaSlips.h"
#include "formula/HiddenLines.h"
#include "formula/ParseScript.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"

namespace editors {

namespace theme = controls::theme;

using formula::TIndicator;
using foundation::K;

namespace {

void Tell(const QString& text, const char* caption = "str9") {
    foundation::GetDialogs().ShowMessage(text, K(caption));
}

bool Ask(const char* text) {
    return foundation::GetDialogs().AskYesNo(K(text), K("str9"));
}

}  // namespace

TfrmCodeEditor::TfrmCodeEditor(foundation::TZBManager& catalogue, QDomElement entry,
                               datacenter::TMarketServices& services, QWidget* parent)
    : TFormVSkin(parent ? parent->window() : GetMainForm()),
      catalogue_(catalogue),
      entry_(entry),
      indicator_(formula::ReadIndicator(entry)) {
    setWindowTitle(K("str107"));
    btnMin->hide();
    MakeControls(services);
    ShowIndicator();
    resize(900, 680);
}

void TfrmCodeEditor::MakeControls(datacenter::TMarketServices& services) {
    editName_ = new QLineEdit;
    editInfo_ = new QLineEdit;
    editInfo_->setMaximumWidth(120);
    radioMain_ = new QRadioButton(K("str220"));
    radioSub_ = new QRadioButton(K("str221"));
    checkSuper_ = new controls::TCheckBox(QStringLiteral("超级公式"));
    checkSecret_ = new controls::TCheckBox(K("str215"));
    paramList_ = new TParamGrid(services);
    editor_ = new TCodeEditor;
    const std::vector<TFunctionInfo> functions = LoadFunctions();
    SetFormulaWords(*editor_, functions);
    functions_ = new TFrmFuncSelect(functions, this);
    connect(functions_, &TFrmFuncSelect::Chosen, editor_, &TCodeEditor::InsertText);
    connect(checkSuper_, &QCheckBox::toggled, paramList_, &QWidget::setDisabled);
    connect(checkSecret_, &QCheckBox::clicked, this, &TfrmCodeEditor::SetProtected);

    auto* names = new QHBoxLayout;
    names->setSpacing(theme::Spacing);
    names->addWidget(new QLabel(K("str214") + u'：'));
    names->addWidget(editName_, 1);
    names->addWidget(new QLabel(K("StrConst860") + u'：'));
    names->addWidget(editInfo_);
    names->addSpacing(theme::Margin);
    for (QWidget* control : std::initializer_list<QWidget*>{radioMain_, radioSub_, checkSuper_, checkSecret_})
        names->addWidget(control);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    const auto add = [&](const char* caption, auto command) {
        auto* button = new QPushButton(K(caption));
        button->setMinimumSize(76, theme::ButtonHeight);
        button->setAutoDefault(false);  // Enter is for new lines in the text
        connect(button, &QPushButton::clicked, this, command);
        buttons->addWidget(button);
        return button;
    };
    add("str207", &TfrmCodeEditor::ShowFunctions);
    add("str205", &TfrmCodeEditor::InsertOtherFormula);
    add("str216", [this] { Tell(indicator_.Memo, "str127"); })->setEnabled(!indicator_.Memo.isEmpty());
    QPushButton* password = add("str219", &TfrmCodeEditor::ChangePassword);
    password->setEnabled(indicator_.IsProtected);
    connect(checkSecret_, &QCheckBox::toggled, password, &QWidget::setEnabled);
    buttons->addStretch();
    add("str217", &TfrmCodeEditor::Delete);
    add("str222", [this] { TestFormula(true); });
    add("str218", &TfrmCodeEditor::Save);
    add("str56", &TfrmCodeEditor::reject);

    auto* splitter = new QSplitter(Qt::Vertical);
    splitter->addWidget(paramList_);
    splitter->addWidget(editor_);
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({180, 360});
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, 0, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    MakeMenu();
    column->addLayout(names);
    column->addWidget(splitter, 1);
    column->addLayout(buttons);
}

void TfrmCodeEditor::MakeMenu() {
    auto* bar = new QMenuBar;
    QMenu* file = bar->addMenu(K("str126"));
    file->addAction(K("str171"), this, &TfrmCodeEditor::reject);
    QMenu* edit = bar->addMenu(K("str60"));
    QAction* undo = edit->addAction(QStringLiteral("撤销（Ctrl+Z）"), editor_, &TCodeEditor::Undo);
    QAction* copy = edit->addAction(K("str202"), editor_, &TCodeEditor::Copy);
    QAction* cut = edit->addAction(K("str203"), editor_, &TCodeEditor::Cut);
    QAction* paste = edit->addAction(K("str204"), editor_, &TCodeEditor::Paste);
    edit->addSeparator();
    edit->addAction(K("str205"), this, &TfrmCodeEditor::InsertOtherFormula);
    edit->addAction(K("str207"), this, &TfrmCodeEditor::ShowFunctions);
    edit->addAction(K("str206"), this, &TfrmCodeEditor::ChooseFont);
    connect(edit, &QMenu::aboutToShow, this, [=, this] {
        undo->setEnabled(editor_->CanUndo());
        copy->setEnabled(editor_->HasSelection());
        cut->setEnabled(editor_->HasSelection());
        paste->setEnabled(editor_->CanPaste());
    });
    static_cast<QBoxLayout*>(pnlClient->layout())->setMenuBar(bar);
}

void TfrmCodeEditor::ShowIndicator() {
    editName_->setText(indicator_.Name);
    editInfo_->setText(indicator_.Key);
    (indicator_.IsMain ? radioMain_ : radioSub_)->setChecked(true);
    checkSuper_->setChecked(indicator_.IsSuper);
    checkSecret_->setChecked(indicator_.IsProtected);
    paramList_->SetParams(indicator_.Params);
    editor_->SetText(indicator_.Formula);
    editor_->setFocus();
    shown_ = Edited();
}

TIndicator TfrmCodeEditor::Edited() const {
    TIndicator edited = indicator_;
    edited.Name = editName_->text().trimmed();
    edited.Key = editInfo_->text().trimmed();
    edited.IsMain = radioMain_->isChecked();
    edited.IsSuper = checkSuper_->isChecked();
    edited.Params = paramList_->Params();
    edited.Formula = editor_->GetText();
    return edited;
}

bool TfrmCodeEditor::TestFormula(bool report) {
    if (const auto duplicate = paramList_->FindDuplicate()) {
        Tell(QString::number(duplicate->First) + K("str112") + u':' + duplicate->Name + u' ' + K("str113") +
                 QString::number(duplicate->Second) + u' ' + K("str114"),
             "StrConst840");
        return false;
    }
    const TIndicator edited = Edited();
    if (edited.Name.isEmpty()) {
        Tell(K("str115"), "StrConst840");
        editName_->setFocus();
        return false;
    }
    formula::TParseScript script;
    script.ResetIfChanged(edited.Formula);
    const QStringList numbers = formula::NumberParams(edited);
    const bool isCompiled = script.Compile(edited.Formula, numbers, formula::SeriesParams(edited));
    std::optional<formula::TFormulaSlip> error;
    if (isCompiled) error = formula::FindSlip(edited.Formula, numbers);
    if (!isCompiled || (report && !error && !script.ExecuteOnSample()))
        error = {script.GetErrorText(), script.GetErrorPos()};
    if (report && !error) Tell(K("str116"));
    if (error) Tell((report ? QString() : K("str117") + u'\n') + error->Message, "StrConst840");
    if (error) editor_->ShowError(error->Position);
    return !error;
}

bool TfrmCodeEditor::IsNameTaken(const QString& name) const {
    for (QDomElement group = catalogue_.GetRoot().firstChildElement(); !group.isNull();
         group = group.nextSiblingElement())
        for (QDomElement entry = group.firstChildElement(); !entry.isNull();
             entry = entry.nextSiblingElement())
            if (entry != entry_ && entry.attribute(QStringLiteral("Name")).trimmed() == name) return true;
    return false;
}

void TfrmCodeEditor::Save() {
    if (!TestFormula(false)) return;
    TIndicator edited = Edited();
    // Empty limits are saved as 1 and 100.
    const auto limit = [](const QString& text, double usual) {
        return text.trimmed().isEmpty() ? usual : text.toDouble();
    };
    for (const formula::TIndicatorParam& param : edited.Params)
        if (limit(param.Max, 100) < limit(param.Min, 1))
            return Tell(QStringLiteral("参数 %1 的最大值不能小于最小值。").arg(param.Name), "StrConst840");
    if (indicator_.IsSystem && !Ask("str118")) return;
    if (IsNameTaken(edited.Name)) {
        Tell(K("str119"), "StrConst840");
        return editName_->setFocus();
    }
    // Charts write their list of indicators as "average(MA),KDJ".
    const QString names = edited.Name + edited.Key;
    if (names != indicator_.Name + indicator_.Key && (edited.Name.contains(u'(') || names.contains(u','))) {
        Tell(QStringLiteral("指标名称不能有半角的“(”和“,”，快捷名称不能有半角的“,”。"), "StrConst840");
        return editName_->setFocus();
    }
    const QStringList hidden = formula::HiddenLines(entry_);
    formula::WriteIndicator(entry_, edited);
    formula::HideLines(entry_, hidden);
    result_ = EFormulaEdit::Saved;
    QString error;
    if (catalogue_.Save(&error))
        Tell(K("str121"));
    else
        foundation::ReportUnsaved(error);
    accept();
}

void TfrmCodeEditor::Delete() {
    if (indicator_.IsSystem) return Tell(K("str122"));
    if (!foundation::GetDialogs().AskBeforeDestroying(K("StrConst857") + indicator_.Name + K("StrConst858")))
        return;
    entry_.parentNode().removeChild(entry_);
    result_ = EFormulaEdit::Deleted;
    accept();
}

void TfrmCodeEditor::SetProtected(bool isProtected) {
    const bool change = !isProtected;
    const auto password = SetPassword(change, formula::EncipherPassword(indicator_.Password), this);
    if (!password) return checkSecret_->setChecked(!isProtected);
    indicator_.IsProtected = isProtected;
    indicator_.Password = isProtected ? *password : QString();
}

void TfrmCodeEditor::ChangePassword() {
    const auto password = SetPassword(true, formula::EncipherPassword(indicator_.Password), this);
    if (password) indicator_.Password = *password;
}

void TfrmCodeEditor::ShowFunctions() {
    editor_->setFocus();  // the user goes on typing there, whether he chooses a function or not
    functions_->show();
    functions_->raise();
}

void TfrmCodeEditor::InsertOtherFormula() {
    QString text = editor_->GetText();
    const bool wasEmpty = text.trimmed().isEmpty();
    std::vector<formula::TIndicatorParam> params = paramList_->Params(), others;
    if (!InsertFormula(catalogue_.GetRoot(), text, this, &others)) return;
    const auto shown = [](const formula::TIndicatorParam& param) {
        return param.Source.isEmpty() ? param.Value : param.Source;
    };
    QStringList changed;
    for (const formula::TIndicatorParam& other : others) {
        const QString name = other.Name.trimmed();
        const auto own = std::ranges::find_if(params, [&name](const formula::TIndicatorParam& param) {
            return param.Name.trimmed().compare(name, Qt::CaseInsensitive) == 0;
        });
        if (own == params.end())
            params.push_back(other);
        else if (own->Value != other.Value || own->Source != other.Source)
            changed += QStringLiteral("%1 = %2（原公式是 %3）").arg(name, shown(*own), shown(other));
    }
    paramList_->SetParams(params);
    // For an empty text, `InsertFormula` puts the formula's name in front, but this indicator has its own.
    editor_->ReplaceText(wasEmpty ? text.section(u'\n', 1) : text);
    if (!changed.isEmpty())
        Tell(QStringLiteral("插入的公式改用本指标已有的同名参数：\n") + changed.join(u'\n'));
}

void TfrmCodeEditor::ChooseFont() {
    bool isChosen = false;
    const QFont font = QFontDialog::getFont(&isChosen, editor_->GetEditorFont(), this, K("str206"));
    if (isChosen) editor_->SetEditorFont(font);
}

void TfrmCodeEditor::reject() {
    if (Edited() != shown_ &&
        !foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("公式已经修改，是否放弃修改？")))
        return;
    TFormVSkin::reject();
}

EFormulaEdit EditFormula(foundation::TZBManager& catalogue, QDomElement entry,
                         datacenter::TMarketServices& services, QWidget* parent) {
    const TIndicator indicator = formula::ReadIndicator(entry);
    if (indicator.IsProtected && !EnterPassword(formula::EncipherPassword(indicator.Password), parent))
        return EFormulaEdit::NotSaved;
    TfrmCodeEditor editor(catalogue, entry, services, parent);
    editor.exec();
    return editor.Result();
}

}  // namespace editors
