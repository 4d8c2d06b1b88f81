#include "tradescripts/ManageForm.h"

#include <QBoxLayout>
#include <QFileInfo>
#include <QHeaderView>
#include <QLabel>
#include <QLineEdit>
#include <QPushButton>

#include "controls/NumberLine.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "tradescripts/ScriptForm.h"

namespace tradescripts {

namespace theme = controls::theme;

namespace {

constexpr int NoteColumn = 3, IdColumn = 7;

int NumberOf(const QLineEdit& edit, int fallback) {
    bool isNumber = false;
    const int number = edit.text().trimmed().toInt(&isNumber);
    return isNumber ? number : fallback;
}

void TellError(const QString& text) {
    foundation::GetDialogs().ShowMessage(text, QStringLiteral("错误"));
}

}  // namespace

TForm_manage::TForm_manage(TScriptEngine& engine, QWidget* parent)
    : TFormVSkin(parent),
      engine_(engine),
      StringGrid1(new controls::TReportList),
      Edit_max(new controls::TNumberLine(QStringLiteral("1"))),
      Edit_time(new controls::TNumberLine(QStringLiteral("5"))) {
    setWindowTitle(QStringLiteral("自动化交易管理"));
    btnMin->hide();
    for (const auto& script : engine.Scripts()) {
        const std::shared_ptr<TScriptEntry>& entry = script->Entry;
        rows_.push_back(
            {++lastId_, entry, entry->Name, entry->YesNo, script->Loaded, entry->Max, entry->Time});
        rows_.back().Loaded.Codes = entry->Codes();  // a run may have changed codes and note
        rows_.back().Loaded.Note = entry->Note();
    }
    connect(&engine, &TScriptEngine::Changed, this, [this] {
        for (const auto& script : engine_.Scripts())
            for (TRow& row : rows_)
                if (row.Entry == script->Entry && row.Loaded.Problem.isEmpty() && !row.Loaded.Program)
                    row.Loaded = script->Loaded;
        ShowRows();
    });

    auto* hint = new QLabel(QStringLiteral("使用以下自动化交易文件，双击可改变所选点击的行是否运行"));
    hint->setStyleSheet(QStringLiteral("color: %1").arg(theme::Sell.name()));
    StringGrid1->SetTitles(
        QStringLiteral("是否运行,自动化交易文件名,合约品种,备注,希望运行次数,已运行次数,间隔（秒）,ID")
            .split(u','));
    StringGrid1->setColumnHidden(IdColumn, true);
    StringGrid1->header()->setSectionResizeMode(NoteColumn, QHeaderView::Stretch);
    StringGrid1->setTextElideMode(Qt::ElideMiddle);  // a long path ends with the name of the script
    using controls::TReportList;
    for (const auto signal : {&TReportList::RowDoubleClicked, &TReportList::EnterPressed})
        connect(StringGrid1, signal, this, [this] {
            ChangeSelected([](TRow& row) {
                row.IsOn = !row.IsOn;
                row.IsSwitched = true;
            });
        });

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    column->setSpacing(theme::Spacing);
    column->addWidget(hint);
    column->addWidget(StringGrid1, 1);
    column->addWidget(MakeButtons());
    ShowRows();
    resize(860, 420);
}

QWidget* TForm_manage::MakeButtons() {
    auto* bar = new QWidget;
    auto* row = new QHBoxLayout(bar);
    row->setContentsMargins(0, 0, 0, 0);
    row->setSpacing(theme::Spacing);
    const auto add = [&](const char16_t* caption, const char16_t* hint, std::function<void()> click) {
        auto* button = new QPushButton(QString::fromUtf16(caption));
        button->setToolTip(QString::fromUtf16(hint));
        button->setAutoDefault(false);
        button->setMinimumHeight(theme::ButtonHeight);
        connect(button, &QPushButton::clicked, this, std::move(click));
        row->addWidget(button);
    };
    const auto addNumber = [row](QLineEdit* edit) {
        edit->setFixedWidth(52);
        row->addWidget(edit);
    };
    add(u"创建", u"创建新交易(源)文件", [this] { OpenEditor({}); });
    add(u"添加", u"添加编译好的二进制交易文件到列表", [this] { Button_addClick(); });
    add(u"删除", u"从列表删除所选的行", [this] { Button_deleteClick(); });
    add(u"编辑", u"编辑所选的行源文件", [this] { Button_editClick(); });
    row->addStretch();
    add(u"设置执行次数", u"设置所选的行交易文件最多执行次数",
        [this] { ChangeSelected([this](TRow& row) { row.Max = NumberOf(*Edit_max, 1); }); });
    addNumber(Edit_max);
    add(u"设置间隔时间", u"设置所选的行执行间隔时间（秒）",
        [this] { ChangeSelected([this](TRow& row) { row.Time = NumberOf(*Edit_time, 5); }); });
    addNumber(Edit_time);
    add(u"清除已运行次数", u"清除所选的行已运行次数",
        [this] { ChangeSelected([](TRow& row) { row.IsCleared = true; }); });
    return bar;
}

void TForm_manage::FollowScripts() {
    for (TRow& row : rows_)
        if (row.Entry && !row.IsSwitched) row.IsOn = row.Entry->YesNo;
}

void TForm_manage::ShowRows() {
    FollowScripts();
    std::vector<controls::TReportRow> shown;
    for (const TRow& row : rows_) {
        const QString& problem = row.Loaded.Problem;
        shown.push_back({{row.IsOn ? QStringLiteral("是") : QStringLiteral("否"), row.Name, row.Loaded.Codes,
                          problem.isEmpty() ? row.Loaded.Note : problem, QString::number(row.Max),
                          QString::number(row.Done()), QString::number(row.Time), QString::number(row.Id)},
                         problem.isEmpty() ? QColor() : theme::ErrorText});
    }
    StringGrid1->SetRows(std::move(shown), {IdColumn});
}

TForm_manage::TRow* TForm_manage::Find(int id) {
    const auto found = std::ranges::find(rows_, id, &TRow::Id);
    return found == rows_.end() ? nullptr : &*found;
}

TForm_manage::TRow* TForm_manage::Selected() {
    TRow* const row = Find(StringGrid1->SelectedRow().value(IdColumn).toInt());
    if (!row) foundation::GetDialogs().ShowMessage(QStringLiteral("请先点击一个脚本"));
    return row;
}

void TForm_manage::ChangeSelected(const std::function<void(TRow&)>& change) {
    TRow* const row = Selected();
    if (!row) return;
    change(*row);
    isChanged_ = true;
    ShowRows();
}

void TForm_manage::Load(const TRow& row) {
    platform::RunInBackground(
        this,
        [path = ScriptPath(row.Name)](const platform::TCancelFlag& cancel) {
            return LoadScript(path, &cancel);
        },
        [this, id = row.Id](TLoadedScript loaded) {
            TRow* const row = Find(id);
            if (!row) return;
            row->Loaded = std::move(loaded);
            ShowRows();
        });
}

void TForm_manage::Button_addClick() {
    const QString path = foundation::GetDialogs().AskOpenFile(QStringLiteral("添加"),
                                                              platform::AppPath(QStringLiteral("script")),
                                                              QStringLiteral("自动化交易文件 (*.pcu *.PCU)"));
    if (path.isEmpty()) return;
    for (const TRow& row : rows_)
        if (ScriptPath(row.Name).compare(platform::ResolvePath(path), Qt::CaseInsensitive) == 0)
            return TellError(QStringLiteral("脚本文件从前已经添加到列表里面了"));
    TRow& added = rows_.emplace_back();
    added.Id = ++lastId_;
    added.Name = path;
    isChanged_ = true;
    ShowRows();
    const std::vector<controls::TReportRow>& shown = StringGrid1->Rows();  // the user may have sorted them
    const auto place = std::ranges::find(shown, QString::number(added.Id),
                                         [](const controls::TReportRow& row) { return row.Cells[IdColumn]; });
    StringGrid1->Select(int(place - shown.begin()));
    Load(added);
}

void TForm_manage::Button_deleteClick() {
    const TRow* const row = Selected();
    if (!row ||
        !foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("从列表删除脚本“%1”？").arg(row->Name)))
        return;
    rows_.erase(rows_.begin() + (row - rows_.data()));
    isChanged_ = true;
    ShowRows();
}

void TForm_manage::Button_editClick() {
    const TRow* const row = Selected();
    if (!row) return;
    const QString source = SourcePathOf(ScriptPath(row->Name));
    if (!QFileInfo::exists(source)) return TellError(QStringLiteral("脚本源文件不存在"));
    OpenEditor(source);
}

void TForm_manage::OpenEditor(const QString& source) {
    TScript_Form editor(source, this);
    editor.exec();
    for (TRow& row : rows_) {
        const QString path = ScriptPath(row.Name);
        if (!editor.HasCompiled(path) && !editor.HasOutdated(path)) continue;
        row.IsCleared |= editor.HasCompiled(path);
        isChanged_ = true;
        Load(row);
    }
    ShowRows();
}

void TForm_manage::done(int result) {
    if (std::exchange(isChanged_, false)) {
        FollowScripts();
        TScriptList::TEntries entries;
        for (const TRow& row : rows_) {
            // A row with a cleared count gets a new entry: the late answer to an earlier order must not
            // change the count.
            const auto entry =
                row.Entry && !row.IsCleared ? row.Entry : std::make_shared<TScriptEntry>(row.Name);
            if (row.Entry && row.IsCleared) {
                entry->SetCodes(row.Entry->Codes());
                entry->SetNote(row.Entry->Note());
            }
            entry->YesNo = row.IsOn;
            entry->Max = row.Max;
            entry->Time = row.Time;
            entries.push_back(entry);
        }
        engine_.SetList(std::move(entries));
    }
    TFormVSkin::done(result);
}

}  // namespace tradescripts
