#include "quotetable/dialogs/ColumnLists.h"

#include <QBoxLayout>
#include <QListWidget>
#include <QShortcut>
#include <QToolButton>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "quotetable/dialogs/FilterEdit.h"
#include "quotetable/dialogs/VerticalTabs.h"
#include "quotetable/model/ColumnCategories.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace theme = controls::theme;

namespace {

constexpr int ColumnRole = Qt::UserRole;

/// Whether spreads have this column.
bool IsArbitrageColumn(int column) {
    if (column <= 16) return column != 12 && column != 15;
    return (column <= 32 && column % 2 == 0) || column == datacenter::FieldChange ||
           column == datacenter::FieldChangePercent || (column >= 94 && column <= 101) ||
           column == NoteColumn;
}

}  // namespace

TColumnLists::TColumnLists(TPriceGlobalData& model, const TMarketInfo& market, QWidget* parent)
    : QWidget(parent),
      ListBox2(new QListWidget),
      model_(model),
      isArbitrage_(market.Id == ArbitrageSector),
      notNeeded_(GetNotNeedTitles(market.Id)),
      categories_(new TVerticalTabs(QTabBar::RoundedWest)),
      ListBox1(new QListWidget) {
    EditFilter = new TFilterEdit(*ListBox1);
    // For spreads these are the usual captions. `Remark` adds the user's own ones.
    for (int column = 0; column < ColumnCount; ++column)
        captions_.push_back(model.GetColumnCaption(column, isArbitrage_ ? nullptr : &market));
    categories_->addTab(PriceText(cUnitPriceTitleModeTabSheet1Caption));
    for (int category = 0; category < ColumnCategoryCount && !isArbitrage_; ++category)
        categories_->addTab(ColumnCategoryName(category));
    for (QListWidget* list : {ListBox1, ListBox2})
        list->setSelectionMode(QAbstractItemView::ExtendedSelection);

    auto* buttons = new QVBoxLayout;
    buttons->addStretch();
    BuildButtons(*buttons);
    buttons->addStretch();
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->setSpacing(0);
    row->addWidget(categories_, 0, Qt::AlignTop);
    row->addWidget(ListBox1, 1);
    row->addSpacing(theme::Spacing);
    row->addLayout(buttons);
    row->addSpacing(theme::Spacing);
    row->addWidget(ListBox2, 1);

    connect(categories_, &QTabBar::currentChanged, this, &TColumnLists::ListOfferedColumns);
    connect(EditFilter, &QLineEdit::textChanged, this, &TColumnLists::ListOfferedColumns);
    connect(EditFilter, &TFilterEdit::Chosen, this, &TColumnLists::AddColumns);
    connect(ListBox1, &QListWidget::itemDoubleClicked, this, &TColumnLists::AddColumns);
    connect(ListBox2, &QListWidget::itemDoubleClicked, this, &TColumnLists::RemoveColumns);
    for (const int step : {-1, 1}) {
        const QKeySequence keys(Qt::CTRL | (step < 0 ? Qt::Key_Up : Qt::Key_Down));
        auto* shortcut = new QShortcut(keys, ListBox2, nullptr, nullptr, Qt::WidgetShortcut);
        connect(shortcut, &QShortcut::activated, this, [this, step] { MoveRow(step); });
    }
    EditFilter->TakeLettersOf(*ListBox2);
    ListOfferedColumns();
}

void TColumnLists::BuildButtons(QLayout& column) {
    const auto add = [&](Qt::ArrowType arrow, EPriceText hint, auto click) {
        auto* button = new QToolButton;
        button->setArrowType(arrow);
        button->setToolTip(PriceText(hint));
        button->setFixedSize(theme::ButtonHeight, theme::ButtonHeight);
        connect(button, &QToolButton::clicked, this, click);
        column.addWidget(button);
    };
    add(Qt::RightArrow, cUnitPriceTitleModeAddButtonHint, [this] { AddColumns(); });
    add(Qt::LeftArrow, cUnitPriceTitleModeRemoveButtonHint, [this] { RemoveColumns(); });
    add(Qt::UpArrow, cUnitPriceTitleModeUpButtonHint, [this] { MoveRow(-1); });
    add(Qt::DownArrow, cUnitPriceTitleModeDownButtonHint, [this] { MoveRow(1); });
}

bool TColumnLists::IsOffered(int column) const {
    const int category = categories_->currentIndex() - 1;
    return !GetCaption(column).isEmpty() && std::ranges::find(notNeeded_, column) == notNeeded_.end() &&
           (!isArbitrage_ || IsArbitrageColumn(column)) &&
           (category < 0 || ColumnCategory(column) == category) && EditFilter->Accepts(GetCaption(column));
}

void TColumnLists::ListOfferedColumns() {
    ListBox1->clear();
    for (int column = 1; column < ColumnCount; ++column) {
        if (!IsOffered(column)) continue;
        auto* item = new QListWidgetItem(GetCaption(column), ListBox1);
        item->setData(ColumnRole, column);
    }
    ListBox1->setCurrentRow(0);
}

void TColumnLists::SetLayout(const TTitleLayout& layout) {
    layout_ = layout;
    ShowLayout();
}

void TColumnLists::ShowLayout() {
    const int row = ListBox2->currentRow();
    ListBox2->clear();
    for (const int column : GetTitleColumnOrder(layout_)) {
        const QString remark = Remark ? Remark(column) : QString();
        ListBox2->addItem(remark.isEmpty() ? GetCaption(column)
                                           : QStringLiteral("%1(%2)").arg(GetCaption(column), remark));
    }
    ListBox2->setCurrentRow(row >= 0 && row < ListBox2->count() ? row : 0);
}

int TColumnLists::GetCurrentColumn() const {
    const int row = ListBox2->currentRow();
    return row < 0 ? -1 : GetTitleColumnOrder(layout_)[size_t(row)];
}

// ---- Edits ----

void TColumnLists::Edited() {
    if (model_.Reminders.MemoColumnLast) MoveMemoColumnLast(layout_);
    ShowLayout();
    Q_EMIT LayoutEdited();
}

void TColumnLists::AddColumns() {
    bool isAdded = false;
    for (int row = 0; row < ListBox1->count(); ++row) {
        const QListWidgetItem* item = ListBox1->item(row);
        if (item->isSelected()) isAdded |= AppendTitleColumn(layout_, item->data(ColumnRole).toInt());
    }
    if (isAdded) Edited();
}

void TColumnLists::RemoveColumns() {
    bool isRemoved = false;
    for (int row = ListBox2->count() - 1; row > 0; --row)
        if (ListBox2->item(row)->isSelected()) isRemoved |= HideTitleColumn(layout_, row);
    if (isRemoved) Edited();
}

void TColumnLists::MoveRow(int step) {
    const int row = ListBox2->currentRow();
    if (row < 1 || row + step < 1 || row + step >= ListBox2->count()) return;
    if (!MoveTitleColumn(layout_, row, row + step)) return;
    Edited();
    ListBox2->setCurrentRow(row + step);
}

}  // namespace quotetable
