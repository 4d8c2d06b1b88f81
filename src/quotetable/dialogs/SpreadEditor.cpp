#include "quotetable/dialogs/SpreadEditor.h"

#include <QBoxLayout>
#include <QDir>
#include <QLabel>
#include <QMenu>
#include <QPushButton>
#include <QTreeWidget>

#include <algorithm>
#include <utility>

#include "controls/skin/Theme.h"
#include "controls/tabs/TabSet.h"
#include "dialogs/FormVSkin.h"
#include "editors/CodeEditor.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Paths.h"
#include "quotetable/dialogs/CodePicker.h"
#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/SpreadInfo.h"
#include "quotetable/dialogs/SpreadMembers.h"
#include "quotetable/export/XmlNames.h"
#include "quotetable/model/PriceTexts.h"
#include "spreads/QYManager.h"
#include "spreads/SpreadRules.h"

namespace quotetable {

using datacenter::TQuoteCode;
using spreads::TTLItem;

namespace theme = controls::theme;

namespace {

void Tell(const QString& text) {
    foundation::GetDialogs().ShowMessage(text);
}

/// Joins the lines of a formula, which is saved as a single line.
QString JoinLines(const QString& text) {
    QStringList lines = text.split(u'\n');
    for (QString& line : lines)
        line = line.trimmed();
    lines.removeAll(QString());
    return lines.join(u' ');
}

/// A spread in the tree, as it was saved last.
class TSpreadNode : public QTreeWidgetItem {
public:
    TSpreadNode(QTreeWidgetItem* sector, TTLItem item, bool isNew)
        : QTreeWidgetItem(sector), Item(std::move(item)), IsNew(isNew) {
        ShowName(Item.Name);
    }

    void ShowName(const QString& name) {
        setText(0, IsNew ? QStringLiteral("%1(%2)").arg(name, PriceText(cUntTlNewCode)) : name);
    }

    TTLItem Item;
    bool IsNew;
};

class TFrmTLEdit : public dialogs::TFormVSkin {
public:
    TFrmTLEdit(TPriceGlobalData& model, QWidget* parent, const TQuoteCode& chosen, const TSpreadSaved& saved);

    void reject() override {
        if (MayDropChanges()) TFormVSkin::reject();
    }

private:
    QWidget* BuildTree();
    QWidget* BuildMembers();
    QWidget* BuildFormulas();
    QPushButton* MakeButton(const QString& caption, void (TFrmTLEdit::*click)());
    QWidget* BuildHelp();

    void FillTree(const TQuoteCode& chosen);
    void FillTabs();
    void NodeChanged(QTreeWidgetItem* node, QTreeWidgetItem* before);
    void ShowNode(QTreeWidgetItem* node);
    void ShowFormula();
    void ShowMarks();
    void ShowNotice();
    void MembersEdited();
    void FormulaEdited();

    void NewSpread();
    void EditInfo();
    void DeleteSpread();
    void ChooseContract();
    void ClearContract();
    void CheckFormula();
    void SaveSpread();
    void FileChanged();

    bool MayDropChanges();
    bool AskInfo(TTLItem& item, const TSpreadNode* edited);
    bool HasFormulaProblem();
    QString CompileError(const QString& formula) const;
    QString ColumnTitle(int field) const;
    void MovePlaces(const QString& oldName, const QString& name);

    TMarketInfo& Sector() const { return *model_.Markets().Find(sector_); }  // this sector is never deleted
    int CurrentField() const { return TabSet1->GetTabs().GetObject(std::max(TabSet1->GetTabIndex(), 0)); }

    TPriceGlobalData& model_;
    const TSpreadSaved& saved_;
    TMarketHandle sector_;
    QTreeWidget* TreeView1;
    TSpreadMembers* AdvStringGrid1;
    QLabel* notice_;
    controls::TTabSet* TabSet1;
    editors::TCodeEditor* AdvMemo1;
    std::vector<QWidget*> spreadControls_;  // enabled only while a spread is selected

    TSpreadNode* node_ = nullptr;
    TTLItem item_;  // with the user's unsaved changes
    bool isChanged_ = false;
    bool isFilling_ = false;
};

TFrmTLEdit::TFrmTLEdit(TPriceGlobalData& model, QWidget* parent, const TQuoteCode& chosen,
                       const TSpreadSaved& saved)
    : TFormVSkin(parent->window()),
      model_(model),
      saved_(saved),
      sector_(model.Markets().FindMarketById(ArbitrageSector)->Handle) {
    setWindowTitle(PriceText(cUntTlFormCaption));
    btnMin->hide();
    auto* right = new QVBoxLayout;
    right->setSpacing(theme::Spacing);
    auto* row = new QHBoxLayout(pnlClient);
    row->setContentsMargins(theme::Margin, theme::Margin, theme::Margin, theme::Margin);
    row->setSpacing(theme::Margin);
    row->addWidget(BuildTree());
    row->addLayout(right, 1);
    right->addWidget(BuildMembers(), 3);
    right->addWidget(BuildFormulas(), 2);
    FillTabs();
    FillTree(chosen);
    resize(860, 620);
}

QPushButton* TFrmTLEdit::MakeButton(const QString& caption, void (TFrmTLEdit::*click)()) {
    auto* button = new QPushButton(caption);
    button->setAutoDefault(false);
    connect(button, &QPushButton::clicked, this, click);
    return button;
}

QWidget* TFrmTLEdit::BuildTree() {
    TreeView1 = new QTreeWidget;
    TreeView1->setHeaderHidden(true);
    TreeView1->setContextMenuPolicy(Qt::ActionsContextMenu);
    auto* info = new QAction(QStringLiteral("修改信息"), TreeView1);
    connect(info, &QAction::triggered, this, &TFrmTLEdit::EditInfo);
    TreeView1->addAction(info);
    connect(TreeView1, &QTreeWidget::currentItemChanged, this, &TFrmTLEdit::NodeChanged);

    auto* panel = new QWidget;
    panel->setFixedWidth(210);
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(MakeButton(QStringLiteral("+"), &TFrmTLEdit::NewSpread));
    buttons->addWidget(MakeButton(QStringLiteral("－"), &TFrmTLEdit::DeleteSpread));
    auto* column = new QVBoxLayout(panel);
    column->setContentsMargins({});
    column->addWidget(TreeView1, 1);
    column->addLayout(buttons);
    return panel;
}

QWidget* TFrmTLEdit::BuildMembers() {
    AdvStringGrid1 = new TSpreadMembers(model_.Data());
    connect(AdvStringGrid1, &TSpreadMembers::Edited, this, &TFrmTLEdit::MembersEdited);
    notice_ = new QLabel;
    notice_->setTextFormat(Qt::PlainText);
    notice_->setWordWrap(true);
    QPalette colors = notice_->palette();
    colors.setColor(QPalette::WindowText, theme::ErrorText);
    notice_->setPalette(colors);
    auto* choose = MakeButton(PriceText(cUntTlchooseCode), &TFrmTLEdit::ChooseContract);
    auto* clear = MakeButton(PriceText(cUntTlDelcode), &TFrmTLEdit::ClearContract);
    spreadControls_ = {AdvStringGrid1, choose, clear};
    auto* buttons = new QHBoxLayout;
    buttons->addWidget(choose);
    buttons->addWidget(clear);
    buttons->addStretch();
    auto* grid = new QVBoxLayout;
    grid->addLayout(buttons);
    grid->addWidget(AdvStringGrid1, 1);
    grid->addWidget(notice_);
    auto* panel = new QWidget;
    auto* row = new QHBoxLayout(panel);
    row->setContentsMargins({});
    row->setSpacing(theme::Margin);
    row->addLayout(grid, 1);
    row->addWidget(BuildHelp());
    return panel;
}

QWidget* TFrmTLEdit::BuildFormulas() {
    TabSet1 = new controls::TTabSet;
    TabSet1->setFixedHeight(theme::ButtonHeight);
    TabSet1->SetFont({controls::UiFont(), theme::Text});
    TabSet1->SetDitherBackground(false);
    TabSet1->SetBackgroundColor(theme::Window);
    TabSet1->SetUnselectedColor(theme::Raised);
    TabSet1->SetSelectedColor(theme::Field);
    TabSet1->SetSelectedFontColor(theme::BrightText);
    connect(TabSet1, &controls::TTabSet::Click, this, &TFrmTLEdit::ShowFormula);
    AdvMemo1 = new editors::TCodeEditor;
    AdvMemo1->LeavesEscape = true;
    connect(AdvMemo1, &editors::TCodeEditor::TextChanged, this, &TFrmTLEdit::FormulaEdited);
    auto* buttons = new QHBoxLayout;
    buttons->addStretch();
    buttons->addWidget(MakeButton(PriceText(cUntTlcheckCount), &TFrmTLEdit::CheckFormula));
    buttons->addWidget(MakeButton(QStringLiteral("确认"), &TFrmTLEdit::SaveSpread));
    auto* panel = new QWidget;
    auto* column = new QVBoxLayout(panel);
    column->setContentsMargins({});
    column->setSpacing(theme::Spacing);
    column->addWidget(TabSet1);
    column->addWidget(AdvMemo1, 1);
    column->addLayout(buttons);
    return panel;
}

QWidget* TFrmTLEdit::BuildHelp() {
    auto* panel = new QWidget;
    auto* grid = new QGridLayout(panel);
    grid->setContentsMargins({});
    grid->setHorizontalSpacing(theme::Margin);
    grid->setVerticalSpacing(2);
    grid->addWidget(new QLabel(QStringLiteral("公式中的变量，例如合约 A：")), 0, 0, 1, 2);
    int number = 0;
    for (const int field : spreads::VariableFields()) {
        const QString title = model_.Data().Prices().GetFieldTitle(field).remove(u' ');
        grid->addWidget(new QLabel(QStringLiteral("A%1 %2").arg(number + 1).arg(title)), 1 + number / 2,
                        number % 2);
        ++number;
    }
    grid->setRowStretch(2 + number / 2, 1);
    return panel;
}

QString TFrmTLEdit::ColumnTitle(int field) const {
    return model_.GetColumnCaption(field, &Sector()).trimmed();
}

// ---- What is shown ----

void TFrmTLEdit::FillTabs() {
    TabSet1->GetTabs().Clear();
    for (const int field : GetTitleColumnOrder(Sector().CurrentLayoutStore().CurrentLayout()))
        TabSet1->GetTabs().AddObject(ColumnTitle(field), field);
    TabSet1->SetTabIndex(0);
}

void TFrmTLEdit::FillTree(const TQuoteCode& chosen) {
    auto* sector = new QTreeWidgetItem(TreeView1, {Sector().Name});
    const spreads::TSpreadFile file = spreads::LoadSpreadFile();
    QTreeWidgetItem* current = nullptr;
    for (const TTLItem& item : file.Items) {
        auto* node = new TSpreadNode(sector, item, false);
        if (!current && spreads::SpreadCode(item.Name) == chosen) current = node;
    }
    sector->setExpanded(true);
    if (!current) current = sector->childCount() ? sector->child(0) : sector;
    TreeView1->setCurrentItem(current);
    if (!file.Damage.isEmpty()) Tell(file.Damage);
}

void TFrmTLEdit::NodeChanged(QTreeWidgetItem* node, QTreeWidgetItem* before) {
    if (isFilling_ || node == node_) return;
    if (MayDropChanges()) return ShowNode(node);
    QMetaObject::invokeMethod(
        this, [this, before] { TreeView1->setCurrentItem(before); }, Qt::QueuedConnection);
}

void TFrmTLEdit::ShowNode(QTreeWidgetItem* node) {
    const bool isFilling = std::exchange(isFilling_, true);
    if (node_) node_->ShowName(node_->Item.Name);
    node_ = dynamic_cast<TSpreadNode*>(node);
    item_ = node_ ? node_->Item : TTLItem();
    isChanged_ = false;
    AdvStringGrid1->SetMembers(item_.Members);
    for (QWidget* control : spreadControls_)
        control->setEnabled(node_);
    // Selects the first tab with a formula, or the second tab if there is none.
    int tab = 0;
    while (tab + 1 < TabSet1->GetTabs().Count() &&
           !item_.Formulas.contains(TabSet1->GetTabs().GetObject(tab)))
        ++tab;
    const bool hasFormula = item_.Formulas.contains(TabSet1->GetTabs().GetObject(tab));
    TabSet1->SetTabIndex(hasFormula ? tab : std::min(1, TabSet1->GetTabs().Count() - 1));
    isFilling_ = isFilling;
    ShowFormula();
    ShowMarks();
    ShowNotice();
}

void TFrmTLEdit::ShowFormula() {
    const bool isFilling = std::exchange(isFilling_, true);
    const auto formula = item_.Formulas.find(CurrentField());
    AdvMemo1->SetText(formula == item_.Formulas.end() ? QString() : formula->second);
    AdvMemo1->setEnabled(node_ && spreads::TakesFormula(CurrentField()));
    isFilling_ = isFilling;
}

void TFrmTLEdit::ShowMarks() {
    controls::TTabList& tabs = TabSet1->GetTabs();
    for (int tab = 1; tab < tabs.Count(); ++tab) {
        const QString title = ColumnTitle(tabs.GetObject(tab));
        const QString mark =
            item_.Formulas.contains(tabs.GetObject(tab)) ? QStringLiteral("(√)") : QStringLiteral("(x)");
        const QString caption = node_ ? mark + title : title;
        if (tabs[tab] != caption) tabs.Put(tab, caption);
    }
}

void TFrmTLEdit::ShowNotice() {
    QStringList lines{item_.Problem};
    if (const QStringList unknown = AdvStringGrid1->GetUnknown(); !unknown.isEmpty())
        lines += QStringLiteral("合约已不存在，请重新选择：%1").arg(unknown.join(QStringLiteral("，")));
    lines.removeAll(QString());
    notice_->setText(lines.join(u'\n'));
    notice_->setVisible(!lines.isEmpty());
}

// ---- What the user changes ----

void TFrmTLEdit::MembersEdited() {
    item_.Members = AdvStringGrid1->GetMembers();
    isChanged_ = true;
    ShowNotice();
}

void TFrmTLEdit::FormulaEdited() {
    if (isFilling_ || !node_) return;
    const QString formula = JoinLines(AdvMemo1->GetText());
    if (formula.isEmpty())
        item_.Formulas.erase(CurrentField());
    else
        item_.Formulas[CurrentField()] = formula;
    isChanged_ = true;
    ShowMarks();
}

bool TFrmTLEdit::MayDropChanges() {
    if (!isChanged_) return true;
    const QString question = QStringLiteral("套利“%1”的修改还没有保存，要放弃吗？").arg(item_.Name);
    return foundation::GetDialogs().AskBeforeDestroying(question);
}

bool TFrmTLEdit::AskInfo(TTLItem& item, const TSpreadNode* edited) {
    QStringList others;
    const QTreeWidgetItem* sector = TreeView1->topLevelItem(0);
    for (int i = 0; i < sector->childCount(); ++i)
        if (sector->child(i) != edited) others += static_cast<TSpreadNode*>(sector->child(i))->Item.Name;
    const auto problemOf = [&others](const QString& name) {
        if (name == spreads::EquityName || others.contains(name)) return PriceText(cUntTlRename);
        const QString other = spreads::FindSameCode(name, others);
        return other.isEmpty() ? QString()
                               : QStringLiteral("该名称与“%1”的代码相同，请换一个名称").arg(other);
    };
    TSpreadInfo info{item.Name, item.HasOwnDecimals ? QString::number(item.Decimals) : QString(), item.Memo};
    if (!EditSpreadInfo(info, {Sector().Name}, problemOf, this)) return false;
    item.Name = info.Name;
    item.HasOwnDecimals = !info.Decimals.isEmpty();
    if (item.HasOwnDecimals) item.Decimals = info.Decimals.toInt();
    item.Memo = info.Memo;
    item.Problem.clear();
    return true;
}

void TFrmTLEdit::NewSpread() {
    TTLItem item;
    if (AskInfo(item, nullptr))
        TreeView1->setCurrentItem(new TSpreadNode(TreeView1->topLevelItem(0), item, true));
}

void TFrmTLEdit::EditInfo() {
    if (!node_ || !AskInfo(item_, node_)) return;
    node_->ShowName(item_.Name);
    isChanged_ = true;
    ShowNotice();
    TreeView1->setFocus();
}

void TFrmTLEdit::DeleteSpread() {
    if (!node_) return;
    // Another running terminal may have changed the file.
    const auto isStored = [this] {
        return std::ranges::any_of(spreads::LoadSpreadFile().Items, [this](const TTLItem& item) {
            return spreads::IsSameSpread(item, node_->Item);
        });
    };
    const auto getChange = [&isStored, wasStored = isStored()] {
        return wasStored && !isStored() ? QStringLiteral("没有删除：这个套利已经在别处修改或者删除")
                                        : QString();
    };
    if (!foundation::AskAndRecheck(QStringLiteral("是否删除该套利?"), getChange,
                                   foundation::EAnswers::NoByDefault, this))
        return;
    QString error;
    if (!node_->IsNew && !spreads::RemoveSpread(node_->Item, &error)) return Tell(error);
    const bool wasSaved = !node_->IsNew;
    isChanged_ = false;
    {
        const QSignalBlocker blocker(TreeView1);
        delete std::exchange(node_, nullptr);
    }
    if (wasSaved) FileChanged();
    ShowNode(TreeView1->currentItem());
    if (wasSaved) Tell(QStringLiteral("删除成功"));
}

void TFrmTLEdit::ChooseContract() {
    if (AdvStringGrid1->currentRow() < 0) return Tell(QStringLiteral("您没有选择一个名称"));
    const TPriceCode code = SelectPriceCode(model_, this);
    QString error;
    if (!code.IsEmpty() && !AdvStringGrid1->SetCurrentCode(code.Code, &error)) Tell(error);
}

void TFrmTLEdit::ClearContract() {
    QString error;
    if (AdvStringGrid1->currentRow() >= 0) AdvStringGrid1->SetCurrentCode({}, &error);
}

// ---- Checking and saving ----

QString TFrmTLEdit::CompileError(const QString& formula) const {
    QString letters, error;
    for (const spreads::TSpreadMember& member : item_.Members)
        letters += member.Letter;
    if (spreads::TSpreadFormula::Compile(formula, letters, &error)) return {};
    return QStringLiteral("您输入的公式错误,请检查：%1").arg(error);
}

void TFrmTLEdit::CheckFormula() {
    if (item_.Members.empty()) return Tell(PriceText(cUntTlAtLeastSetOneCode));
    const auto formula = item_.Formulas.find(CurrentField());
    if (formula == item_.Formulas.end()) return Tell(PriceText(cUntTlNeedSetCount));
    const QString error = CompileError(formula->second);
    Tell(error.isEmpty() ? PriceText(cUntTlCountIsOk) : error);
}

bool TFrmTLEdit::HasFormulaProblem() {
    std::erase_if(item_.Formulas, [](const auto& formula) { return !spreads::TakesFormula(formula.first); });
    if (item_.Members.empty()) {
        Tell(PriceText(cUntTlAtLeastSetOneCode));
        return true;
    }
    if (item_.Formulas.empty()) {
        Tell(QStringLiteral("请先设置至少一个公式！"));
        return true;
    }
    for (const auto& [field, formula] : item_.Formulas) {
        const QString error = CompileError(formula);
        if (error.isEmpty()) continue;
        Tell(QStringLiteral("%1\n请重新设置%2公式").arg(error, ColumnTitle(field)));
        return true;
    }
    return false;
}

void TFrmTLEdit::SaveSpread() {
    if (!node_) return Tell(QStringLiteral("市场板块不能保存!"));
    if (HasFormulaProblem()) return;
    spreads::TakeFromMembers(item_, model_.Data().Codes());
    const std::optional<TTLItem> old = node_->IsNew ? std::nullopt : std::optional(node_->Item);
    const auto titleOf = [this](int field) {
        return XmlElementName(model_.Titles.GetTitleListNames()[size_t(field)]);
    };
    QString error;
    if (!spreads::StoreSpread(old ? &*old : nullptr, item_, titleOf, &error)) return Tell(error);

    isChanged_ = false;
    node_->IsNew = false;
    node_->Item = item_;
    node_->ShowName(item_.Name);
    // A spread with a problem wasn't quoted, so no sector has it. If one has its code, that belongs to
    // another spread.
    const bool isRenamed = old && old->Name != item_.Name && old->Problem.isEmpty();
    if (isRenamed) MovePlaces(old->Name, item_.Name);
    FileChanged();
    item_.Problem = node_->Item.Problem;
    ShowNotice();
    if (item_.Problem.isEmpty())
        saved_(spreads::SpreadCode(item_.Name), isRenamed ? spreads::SpreadCode(old->Name) : TQuoteCode());
    if (const QStringList unknown = AdvStringGrid1->GetUnknown(); !unknown.isEmpty())
        Tell(QStringLiteral("已经保存。合约已不存在，相关价格无法计算：%1")
                 .arg(unknown.join(QStringLiteral("，"))));
}

/// Loads the spreads again after their file has changed. Others with the same code may be quoted now, or no
/// longer.
void TFrmTLEdit::FileChanged() {
    if (auto* book = spreads::TQYManager::Find(model_.Data().Codes())) book->LoadInstruments();
    std::vector<TTLItem> stored = spreads::LoadSpreadFile().Items;
    const QTreeWidgetItem* sector = TreeView1->topLevelItem(0);
    for (int i = 0; i < sector->childCount(); ++i) {
        auto* node = static_cast<TSpreadNode*>(sector->child(i));
        const auto found = std::ranges::find_if(
            stored, [node](const TTLItem& item) { return IsSameSpread(item, node->Item); });
        if (node->IsNew || found == stored.end()) continue;
        const bool wasQuoted = std::exchange(node->Item.Problem, found->Problem).isEmpty();
        stored.erase(found);
        if (!wasQuoted && node->Item.Problem.isEmpty()) saved_(spreads::SpreadCode(node->Item.Name), {});
    }
}

/// A renamed spread has a new code. Puts it in place of the old one in the user's sectors and notes, and in
/// the names of the files with its drawings.
void TFrmTLEdit::MovePlaces(const QString& oldName, const QString& name) {
    const TPriceCode before{spreads::SpreadCode(oldName), 0}, now{spreads::SpreadCode(name), 0};
    if (now == before) return;  // different names may have the same code
    // Loads the sectors that no open page shows.
    for (const TMarketChoice& sector : BuildMarketSelection(model_, SectorFolder(model_), true, false))
        model_.Markets().FindMarketRecord(sector.Id, sector.Name);
    for (const auto& market : model_.Markets().GetMarkets()) {
        if (!market->IsSector()) continue;
        if (const int place = IndexOfPriceCode(before, market->Codes); place >= 0) {
            market->Codes[size_t(place)] = now;
            market->Modified = true;
        }
        if (const int place = IndexOfPriceCode(before, market->Types.Codes); place >= 0) {
            market->Types.Codes[size_t(place)] = now;
            market->Types.Modified = true;
        }
    }
    TCodeMemoBook& notes = model_.CodeMemos;
    for (const int column : MemoColumnIds)
        if (const int note = notes.FindNote(before, column); note >= 0) {
            const TCodeMemo memo = notes.GetNotes()[size_t(note)];
            notes.StoreNote(now, column, memo.Text, memo.Units, model_.Data());
            notes.StoreNote(before, column, {}, {}, model_.Data());
        }
    const QDir drawings(platform::AppPath(QStringLiteral("User/DrawItem")));
    const QString head = foundation::SafeFileName(before.Code.Code) + u'_';
    for (const QString& file : drawings.entryList({head + QStringLiteral("*.DIT")})) {
        const QString target =
            drawings.filePath(foundation::SafeFileName(now.Code.Code) + u'_' + file.mid(head.size()));
        QFile::remove(target);  // of a deleted spread with this name
        QFile::rename(drawings.filePath(file), target);
    }
}

}  // namespace

void EditSpreads(TPriceGlobalData& model, QWidget* parent, const TQuoteCode& chosen,
                 const TSpreadSaved& saved) {
    // If the file was damaged, the user may have repaired or replaced it meanwhile.
    spreads::TQYManager* book = spreads::TQYManager::Find(model.Data().Codes());
    if (book && !book->GetDamage().isEmpty()) book->LoadInstruments();
    TFrmTLEdit(model, parent, chosen, saved).exec();
}

}  // namespace quotetable
