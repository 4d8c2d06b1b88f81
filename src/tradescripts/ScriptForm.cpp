#include "tradescripts/ScriptForm.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QPlainTextEdit>
#include <QPushButton>
#include <QScrollBar>
#include <QSplitter>
#include <QTextBlock>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradescripts/ScriptFile.h"
#include "tradescripts/ScriptHost.h"

namespace tradescripts {

namespace theme = controls::theme;

namespace {

constexpr int DraftWait = 1000;
const QString SourceFilter = QStringLiteral("pas files (*.pas *.PAS)");

QStringList ReservedWords() {
    return QStringLiteral(
               "and,array,begin,break,case,char,const,continue,div,do,double,downto,else,end,except,exit,"
               "false,"
               "for,function,if,in,integer,mod,not,of,or,procedure,program,repeat,string,then,to,true,try,"
               "until,"
               "var,while,with,xor,boolean")
        .split(u',');
}

std::vector<editors::TCodeWord> HostWords() {
    std::vector<editors::TCodeWord> words{
        {QStringLiteral("SafeScriptTrade"),
         TradeDeclaration + QStringLiteral("\n委托发给每个已经登录的帐户，每个帐户都是 Amount 手。\n"
                                           "StopPrice 只写入操作日志，到价不会自动平仓。")},
        {QStringLiteral("BS"), QStringLiteral("BS  1 买入  2 卖出")},
        {QStringLiteral("HD"), QStringLiteral("HD   投机套保")},
        {QStringLiteral("KP"), QStringLiteral("KP   1 开仓 2 平仓 3 指定平仓 4 平今仓")},
        {QStringLiteral("Amount"), QStringLiteral("数量")},
        {QStringLiteral("Prices"), QStringLiteral("价格")},
        {QStringLiteral("StopPrice"), QStringLiteral("止损价  只写入操作日志，到价不会自动平仓")},
        {QStringLiteral("Script_record"), QStringLiteral("系统参数，请不要改变")}};
    QString record = QStringLiteral("TScriptHQ = record\n");
    for (const TFieldHint& field : QuoteFieldHints()) {
        record += QStringLiteral("  %1: %2;").arg(field.Name, field.Type);
        if (!field.Comment.isEmpty()) record += QStringLiteral(" //") + field.Comment;
        record += u'\n';
        words.push_back({field.Name, field.Comment});
    }
    words.push_back({QStringLiteral("Script_HQ"), record + QStringLiteral("end;")});
    return words;
}

}  // namespace

TScript_Form::TScript_Form(const QString& sourcePath, QWidget* parent)
    : TFormVSkin(parent), editor_(new editors::TCodeEditor), Memo1(new QPlainTextEdit) {
    btnMin->hide();
    editor_->SetReservedWords(ReservedWords());
    editor_->SetWords(HostWords());
    Memo1->setReadOnly(true);
    auto* splitter = new QSplitter(Qt::Vertical);
    splitter->addWidget(editor_);
    splitter->addWidget(Memo1);
    splitter->setStretchFactor(0, 1);
    splitter->setSizes({420, 130});
    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    buttons->addStretch();
    const auto add = [&](const char16_t* caption, void (TScript_Form::*click)()) {
        auto* button = new QPushButton(QString::fromUtf16(caption));
        button->setAutoDefault(false);  // Enter is for new lines in the text
        button->setMinimumHeight(theme::ButtonHeight);
        connect(button, &QPushButton::clicked, this, click);
        buttons->addWidget(button);
    };
    add(u"载入其它自动化交易(源)文件", &TScript_Form::Button_loadClick);
    add(u"保存(源)文件", &TScript_Form::Button_saveClick);
    add(u"编译成二进制文件", &TScript_Form::Button_compileClick);
    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(splitter, 1);
    column->addLayout(buttons);
    resize(860, 660);

    setWindowTitle(QStringLiteral("自动化交易文件编译器 "));
    if (sourcePath.isEmpty()) {
        editor_->SetText(ScriptTemplate);
        TakeDraft();
    } else {
        Load(sourcePath);
    }
    editor_->setFocus();
    draftWait_.setSingleShot(true);
    draftWait_.setInterval(DraftWait);
    connect(&draftWait_, &QTimer::timeout, this, &TScript_Form::KeepDraft);
    connect(editor_, &editors::TCodeEditor::TextChanged, this, [this] {
        if (!draftWait_.isActive()) draftWait_.start();
    });
}

bool TScript_Form::Load(const QString& path) {
    QString source, error;
    if (!ReadSource(path, source, error)) {
        Memo1->appendPlainText(error);
        return false;
    }
    DropDraft();
    path_ = path;
    onDisk_ = source;
    lossQuestion_.clear();
    editor_->SetText(source);
    setWindowTitle(QStringLiteral("自动化交易文件编译器 ") + path);
    TakeDraft();
    return true;
}

bool TScript_Form::MayLoseText() {
    if (!editor_->IsModified() && !isRestored_) return true;
    return foundation::GetDialogs().AskBeforeDestroying(
        editor_->IsModified() ? QStringLiteral("脚本已经修改，是否放弃修改？")
                              : QStringLiteral("已恢复的修改还没有保存，是否放弃这些修改？"));
}

bool TScript_Form::IsChangedElsewhere() const {
    QString now, error;
    return ReadSource(path_, now, error) && now != onDisk_;
}

bool TScript_Form::MayOverwrite() {
    QString asked, error;
    if (!ReadSource(path_, asked, error) || asked == onDisk_) return true;
    return foundation::AskAndRecheck(
        QStringLiteral("文件已被其它程序修改，是否用这里的内容覆盖？"),
        [&] {
            QString now;
            return ReadSource(path_, now, error) && now != asked
                       ? QStringLiteral("文件又被修改了，没有覆盖。")
                       : QString();
        },
        foundation::EAnswers::NoByDefault);
}

void TScript_Form::FindNewerProgram(const QString& path) {
    const QFileInfo source(path), program(CompiledPathOf(path));
    if (!program.exists() || program.lastModified() <= source.lastModified() ||
        !IsOutdated(program.filePath()))
        return;
    const auto time = [](const QFileInfo& file) {
        return file.lastModified().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss"));
    };
    lossQuestion_ = QStringLiteral(
                        "已编译的程序 %1 比源文件新，而且不是由它编译的。\n"
                        "程序：%2\n源文件：%3\n\n要用源文件重新编译，替换这个程序吗？")
                        .arg(program.fileName(), time(program), time(source));
}

QString TScript_Form::DraftPath() const {
    return (path_.isEmpty() ? platform::AppPath(QStringLiteral("script/新脚本.pas")) : path_) + u'~';
}

void TScript_Form::TakeDraft() {
    QString draft, error;
    if (!QFileInfo::exists(DraftPath())) return;
    if (!ReadSource(DraftPath(), draft, error)) return Memo1->appendPlainText(error);
    hasDraft_ = isRestored_ = true;
    // A newer source comes from another program. So saving the older changes over it needs a question.
    if (QFileInfo(DraftPath()).lastModified() < QFileInfo(path_).lastModified()) onDisk_.clear();
    editor_->ReplaceText(draft);
    Memo1->appendPlainText(
        QStringLiteral("已恢复上次程序结束时没有保存的修改。撤销(Ctrl+Z)可回到原来的内容。"));
}

void TScript_Form::KeepDraft() {
    QString error;
    if (!editor_->IsModified()) {
        // The user may undo the restored changes only to see the text before them.
        if (!isRestored_) DropDraft();
        return;
    }
    if (WriteSource(DraftPath(), editor_->GetText(), error))
        hasDraft_ = true;
    else
        foundation::ReportUnsaved(error);
}

void TScript_Form::DropDraft() {
    draftWait_.stop();
    isRestored_ = false;
    if (std::exchange(hasDraft_, false)) QFile::remove(DraftPath());
}

void TScript_Form::reject() {
    if (!MayLoseText()) return;
    editor_->SetSaved();
    DropDraft();
    TFormVSkin::reject();
}

void TScript_Form::done(int result) {
    KeepDraft();
    TFormVSkin::done(result);
}

void TScript_Form::Button_loadClick() {
    if (!MayLoseText()) return;
    const QString path = foundation::GetDialogs().AskOpenFile(
        QStringLiteral("载入"), platform::AppPath(QStringLiteral("script")), SourceFilter);
    if (!path.isEmpty() && Load(path)) Memo1->appendPlainText(QStringLiteral("打开 ") + path);
}

void TScript_Form::Button_saveClick() {
    QString path = path_;
    if (path.isEmpty()) {
        path = foundation::GetDialogs().AskSaveFile(
            QStringLiteral("保存"), platform::AppPath(QStringLiteral("script")), SourceFilter);
        if (path.isEmpty()) return;
    } else if (!MayOverwrite()) {
        return;
    }
    const QString text = editor_->GetText();
    QString error;
    FindNewerProgram(path);
    if (!WriteSource(path, text, error)) return Memo1->appendPlainText(error);
    DropDraft();
    path_ = path;
    onDisk_ = platform::FromGbk(platform::ToGbk(text));
    editor_->SetSaved();
    setWindowTitle(QStringLiteral("自动化交易文件编译器 ") + path);
    Memo1->appendPlainText(QStringLiteral("已经保存为 ") + path);
    if (onDisk_ != text) Memo1->appendPlainText(QStringLiteral("注意：有些字符不能保存，在文件中成了“?”"));
    if (std::exchange(checked_, {}) == text) return Button_compileClick();
    const QString program = CompiledPathOf(path);
    if (!QFileInfo::exists(program) || !IsOutdated(program)) return;
    outdated_ += program;
    Memo1->appendPlainText(QStringLiteral("注意：修改还没有编译，编译以前这个脚本不会执行。"));
}

void TScript_Form::Button_compileClick() {
    if (path_.isEmpty())
        return foundation::GetDialogs().ShowMessage(QStringLiteral("请先保存脚本源文件"),
                                                    QStringLiteral("错误"));
    // Only saved text becomes a program: changes that the user gives up must not trade.
    const QString text = editor_->GetText();
    const QString target = editor_->IsModified() || IsChangedElsewhere() ? QString() : CompiledPathOf(path_);
    if (!target.isEmpty()) {
        FindNewerProgram(path_);
        if (!lossQuestion_.isEmpty() && !foundation::GetDialogs().AskBeforeDestroying(lossQuestion_)) return;
        lossQuestion_.clear();
    }
    const TScriptCompilation result =
        CompileScript(QFileInfo(path_).completeBaseName(), target.isEmpty() ? text : onDisk_, target);
    const int earlier = Memo1->document()->isEmpty() ? 0 : Memo1->blockCount();
    Memo1->appendPlainText(result.Report.trimmed());
    // Shows the first error at the top, not the last one.
    Memo1->verticalScrollBar()->setValue(Memo1->document()->findBlockByNumber(earlier).firstLineNumber());
    if (result.Ok) {
        if (target.isEmpty()) {
            checked_ = text;
            Memo1->appendPlainText(QStringLiteral("保存(源)文件后，才会执行新编译的程序。"));
        } else {
            compiled_ += target;
            outdated_.removeAll(target);
        }
        return editor_->ClearError();
    }
    if (!result.Errors.empty()) editor_->ShowError(result.Errors[0].Line, result.Errors[0].Column);
}

}  // namespace tradescripts
