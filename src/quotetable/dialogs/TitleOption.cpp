#include "quotetable/dialogs/TitleOption.h"

#include <QBoxLayout>
#include <QClipboard>
#include <QGuiApplication>
#include <QLabel>
#include <QListWidget>
#include <QMenu>
#include <QPushButton>

#include <utility>

#include "controls/skin/ColorCheckBox.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/dialogs/ColumnLists.h"
#include "quotetable/dialogs/FilterEdit.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/dialogs/TitleModeChooser.h"
#include "quotetable/dialogs/VerticalTabs.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

class TFormTitleOption : public dialogs::TOkCancelForm {
public:
    TFormTitleOption(TPriceGlobalData& model, TMarketInfo& market, QWidget* parent);

    TTitleModes Modes;
    bool IsEdited = false;
    QHash<int, QString> ArbitrageCaptions;  // only those that were changed

    QString CurrentMode() const { return Modes[size_t(pages_->currentIndex())].Name; }

    void reject() override {
        if ((!IsEdited && ArbitrageCaptions.isEmpty()) ||
            foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("抬头已经修改，是否放弃修改？")))
            TOkCancelForm::reject();
    }

private:
    void BuildTop();
    void BuildBottom();
    void FillPages(int current);
    void ShowPage();
    void AddMode();
    void DeleteMode();
    void SelectModes();
    void ShowListMenu(const QPoint& position);
    void ImportLayout(const TTitleLayout& layout);
    void CopyLayout() const;
    void RenameArbitrageColumn();

    QString ArbitrageCaption(int column) const;

    TPriceGlobalData& model_;
    const TMarketInfo market_;  // a copy that has only name and id, which the captions depend on
    TColumnLists* lists_;
    TVerticalTabs* pages_;  // one for each layout
    QPushButton* deleteMode_ = nullptr;
};

TMarketInfo NameOf(const TMarketInfo& market) {
    TMarketInfo copy;
    copy.Name = market.Name;
    copy.Id = market.Id;
    return copy;
}

TFormTitleOption::TFormTitleOption(TPriceGlobalData& model, TMarketInfo& market, QWidget* parent)
    : TOkCancelForm(PriceText(cUnitPriceTitleModeCaption), parent),
      Modes(market.CurrentLayoutStore().TitleModes),
      model_(model),
      market_(NameOf(market)),
      lists_(new TColumnLists(model, market)),
      pages_(new TVerticalTabs(QTabBar::RoundedEast)) {
    BuildTop();
    auto* middle = new QHBoxLayout;
    middle->setSpacing(0);
    middle->addWidget(lists_, 1);
    middle->addWidget(pages_, 0, Qt::AlignTop);
    Contents->addLayout(middle, 1);
    BuildBottom();
    if (market_.Id == ArbitrageSector)
        lists_->Remark = [this](int column) { return ArbitrageCaption(column); };

    connect(pages_, &QTabBar::currentChanged, this, &TFormTitleOption::ShowPage);
    connect(lists_, &TColumnLists::LayoutEdited, this, [this] {
        Modes[size_t(pages_->currentIndex())].Layout = lists_->GetLayout();
        IsEdited = true;
    });
    lists_->ListBox2->setContextMenuPolicy(Qt::CustomContextMenu);
    connect(lists_->ListBox2, &QWidget::customContextMenuRequested, this, &TFormTitleOption::ShowListMenu);
    FillPages(market.CurrentLayoutStore().CurrentModeIndex());
    IgnoreEnter();
    resize(560, std::max(520, sizeHint().height()));
    lists_->EditFilter->setFocus();
}

void TFormTitleOption::BuildTop() {
    auto* row = new QHBoxLayout;
    row->addWidget(new QLabel(PriceText(cUnitPriceTitleModeLabel1Caption)), 1);
    const auto add = [&](EPriceText caption, EPriceText hint, auto click) {
        auto* button = new QPushButton(PriceText(caption));
        button->setToolTip(PriceText(hint));
        connect(button, &QPushButton::clicked, this, click);
        row->addWidget(button);
        button->setVisible(market_.Id != ArbitrageSector);
        return button;
    };
    add(cUnitPriceTitleModeAddModeButtonCaption, cUnitPriceTitleModeAddModeButtonHint, [this] { AddMode(); });
    deleteMode_ = add(cUnitPriceTitleModeDeleteModeButtonCaption, cUnitPriceTitleModeDeleteModeButtonHint,
                      [this] { DeleteMode(); });
    add(cUnitPriceTitleModeSelectModesButtonCaption, cUnitPriceTitleModeSelectModesButtonHint,
        [this] { SelectModes(); });
    Contents->addLayout(row);
}

void TFormTitleOption::BuildBottom() {
    auto* notesLast = new controls::TCheckBox(PriceText(cUnitPriceTitleModeCheckBox1Caption));
    notesLast->setChecked(model_.Reminders.MemoColumnLast);
    connect(notesLast, &QCheckBox::toggled, this, [this](bool on) {
        model_.Reminders.MemoColumnLast = on;
        if (on)
            for (TTitleMode& mode : Modes)
                MoveMemoColumnLast(mode.Layout);
        ShowPage();
    });
    Contents->addWidget(lists_->EditFilter);
    lists_->EditFilter->setVisible(market_.Id != ArbitrageSector);
    Buttons->insertWidget(0, notesLast);
}

void TFormTitleOption::FillPages(int current) {
    const QSignalBlocker blocker(pages_);
    while (pages_->count() > 0)
        pages_->removeTab(0);
    for (const TTitleMode& mode : Modes)
        pages_->addTab(mode.Name);
    pages_->setCurrentIndex(current);
    ShowPage();
}

void TFormTitleOption::ShowPage() {
    deleteMode_->setEnabled(pages_->currentIndex() > 0);
    lists_->SetLayout(Modes[size_t(pages_->currentIndex())].Layout);
}

// ---- Layouts ----

void TFormTitleOption::AddMode() {
    TTitleMode mode = model_.Titles.GetBuiltInTitleModes().back();
    const std::optional<QString> name = AskForTitleModeName(mode.Name, this);
    if (!name) return;
    if (FindTitleMode(*name, Modes) >= 0) {
        foundation::GetDialogs().ShowMessage(PriceText(cTitleModeNameExistsError));
        return;
    }
    mode.Name = *name;
    Modes.push_back(std::move(mode));
    IsEdited = true;
    FillPages(int(Modes.size()) - 1);
}

void TFormTitleOption::DeleteMode() {
    const int page = pages_->currentIndex();
    if (page < 1 ||
        !foundation::GetDialogs().AskBeforeDestroying(DeleteModesQuestion(Modes[size_t(page)].Name)))
        return;
    Modes.erase(Modes.begin() + page);
    IsEdited = true;
    FillPages(0);
}

void TFormTitleOption::SelectModes() {
    if (!ShowTitleModeChooser(model_, Modes, this)) return;
    IsEdited = true;
    FillPages(0);
}

// ---- Menu of the shown columns ----

void TFormTitleOption::ShowListMenu(const QPoint& position) {
    QMenu menu;
    const bool isArbitrage = market_.Id == ArbitrageSector;
    for (const TTitleMode& mode : model_.Titles.GetBuiltInTitleModes()) {
        QAction* item = menu.addAction(PriceText(cImportTitleMode) + mode.Name, this,
                                       [this, layout = mode.Layout] { ImportLayout(layout); });
        item->setEnabled(!isArbitrage);
    }
    menu.addSeparator();
    menu.addAction(PriceText(cExportTitleMode), this, [this] { CopyLayout(); });
    menu.addSeparator();
    menu.addAction(PriceText(cSetTlName), this, [this] { RenameArbitrageColumn(); })->setEnabled(isArbitrage);
    menu.exec(lists_->ListBox2->viewport()->mapToGlobal(position));
}

void TFormTitleOption::ImportLayout(const TTitleLayout& layout) {
    TTitleLayout& edited = Modes[size_t(pages_->currentIndex())].Layout;
    const TTitleLayout before = std::exchange(edited, layout);
    for (size_t column = 0; column < before.size(); ++column)
        if (!before[column].Formula.isEmpty()) edited[column].Formula = before[column].Formula;
    IsEdited = true;
    ShowPage();
}

void TFormTitleOption::CopyLayout() const {
    QStringList columns;
    for (const int column : GetTitleColumnOrder(lists_->GetLayout()))
        columns += QStringLiteral("%1[%2]").arg(lists_->GetCaption(column)).arg(column);
    QGuiApplication::clipboard()->setText(columns.join(u','));
}

QString TFormTitleOption::ArbitrageCaption(int column) const {
    return ArbitrageCaptions.value(column, model_.Titles.GetArbitrageCaption(market_, column));
}

void TFormTitleOption::RenameArbitrageColumn() {
    const int column = lists_->GetCurrentColumn();
    if (column <= NameColumn) return;
    const QString present = ArbitrageCaption(column);
    const std::optional<QString> name =
        InputQuery2(PriceText(cUnitPriceTitleModeReTlCaption), PriceText(cUnitPriceTitleModeReTlNewName),
                    present.isEmpty() ? lists_->GetCaption(column) : present, this);
    if (!name) return;
    ArbitrageCaptions.insert(column, name->trimmed());
    lists_->ShowLayout();
}

}  // namespace

void EditTitleModes(TPriceGlobalData& model, TMarketHandle handle, QWidget* parent) {
    TMarketInfo* market = model.Markets().Find(handle);
    if (!market) return;
    const bool wereNotesLast = model.Reminders.MemoColumnLast;
    TFormTitleOption form(model, *market, parent);
    if (form.exec() != QDialog::Accepted) {
        model.Reminders.MemoColumnLast = wereNotesLast;
        return;
    }
    if (model.Reminders.MemoColumnLast != wereNotesLast) model.SaveMarketsAndNotify();
    market = model.Markets().Find(handle);  // may have been deleted meanwhile
    if (!market) return;
    for (auto caption = form.ArbitrageCaptions.begin(); caption != form.ArbitrageCaptions.end(); ++caption)
        model.Titles.SetArbitrageCaption(*market, caption.key(), caption.value());
    TGridStore& store = market->CurrentLayoutStore();
    if (form.IsEdited) model.MergeTitleModes(store, form.Modes);
    if (std::exchange(store.TitleModeName, form.CurrentMode()) != form.CurrentMode()) store.Modified = true;
    if (form.IsEdited || store.Modified || !form.ArbitrageCaptions.isEmpty())
        model.NotifyViewers(nullptr, handle, EPriceNotice::TitleModes);
}

}  // namespace quotetable
