#include "quotetable/CodeChooser.h"

#include <QAction>
#include <QBoxLayout>
#include <QKeyEvent>
#include <QLineEdit>
#include <QSplitter>

#include "controls/skin/Theme.h"
#include "quotetable/CodeList.h"
#include "quotetable/MarketTreeView.h"
#include "quotetable/PriceTexts.h"

namespace quotetable {

namespace theme = controls::theme;

TCodeChooser::TCodeChooser(TPriceGlobalData& model, bool manyCodes, QWidget* parent)
    : QWidget(parent),
      model_(model),
      TreeViewMarkets(new QTreeWidget),
      ListBoxCodes(new TCodeList),
      EditFilter(new QLineEdit) {
    TreeViewMarkets->setHeaderHidden(true);
    TreeViewMarkets->setUniformRowHeights(true);
    if (manyCodes) ListBoxCodes->setSelectionMode(QAbstractItemView::ExtendedSelection);
    EditFilter->setPlaceholderText(PriceText(cUnitCustomMarketFilterEditHint));
    EditFilter->setClearButtonEnabled(true);

    auto* codes = new QWidget;
    auto* column = new QVBoxLayout(codes);
    column->setContentsMargins({});
    column->setSpacing(theme::Spacing);
    column->addWidget(ListBoxCodes, 1);
    column->addWidget(EditFilter);
    auto* splitter = new QSplitter;
    splitter->setHandleWidth(theme::Spacing);
    splitter->setChildrenCollapsible(false);
    splitter->addWidget(TreeViewMarkets);
    splitter->addWidget(codes);
    splitter->setStretchFactor(1, 1);
    splitter->setSizes({177, 1});
    auto* row = new QHBoxLayout(this);
    row->setContentsMargins({});
    row->addWidget(splitter);
    setFocusProxy(EditFilter);

    for (QWidget* control : {static_cast<QWidget*>(TreeViewMarkets), static_cast<QWidget*>(ListBoxCodes),
                             static_cast<QWidget*>(EditFilter)})
        control->installEventFilter(this);
    connect(TreeViewMarkets, &QTreeWidget::currentItemChanged, this, [this] {
        const QSignalBlocker blocker(EditFilter);
        EditFilter->clear();
        ListCodes();
    });
    connect(EditFilter, &QLineEdit::textChanged, this, &TCodeChooser::ListCodes);
    connect(ListBoxCodes, &QListView::doubleClicked, this, &TCodeChooser::Chosen);
    AddActions();
    FillTree();
}

void TCodeChooser::AddActions() {
    auto* refresh = new QAction(PriceText(cUnitCustomMarketrefresh), this);
    refresh->setShortcut(Qt::Key_F5);
    connect(refresh, &QAction::triggered, this, [this] {
        const TPlace place = GetPlace();
        FillTree();
        SetPlace(place);
    });
    auto* fit = new QAction(PriceText(cUnitCustomMarkSetCodeList), this);
    connect(fit, &QAction::triggered, ListBoxCodes, &TCodeList::FitColumns);
    for (QWidget* control : {static_cast<QWidget*>(TreeViewMarkets), static_cast<QWidget*>(ListBoxCodes)}) {
        control->addActions({refresh, fit});
        control->setContextMenuPolicy(Qt::ActionsContextMenu);
    }
}

void TCodeChooser::FillTree() {
    model_.ReloadMarkets();
    model_.SaveModified();  // the sectors are read from their files
    const QSignalBlocker blocker(TreeViewMarkets);
    TreeViewMarkets->clear();
    auto* markets = new TMarketTreeItem(BuildStandardMarketTree(model_.Markets(), model_.Data()));
    auto* sectors = new TMarketTreeItem(
        {PriceText(cDefaultCustomMarketName),
         EMarketNode::Folder,
         {},
         ListSectorFolder(model_.Markets().GetFolder() + QStringLiteral("Custom/"), model_.Data())});
    TreeViewMarkets->addTopLevelItems({markets, sectors});
    markets->setExpanded(true);
    TreeViewMarkets->setCurrentItem(markets);
    ListCodes();
}

void TCodeChooser::ListCodes() {
    const auto* item = static_cast<const TMarketTreeItem*>(TreeViewMarkets->currentItem());
    const TMarketProperty* property = item ? item->GetProperty() : nullptr;
    ListBoxCodes->SetLines(property ? ListCodesOfProperty(*property, EditFilter->text(), model_.Data())
                                    : std::vector<TCodeLine>());
}

// ---- The user's choice ----

TPriceCode TCodeChooser::GetCode() const {
    const int row = ListBoxCodes->currentIndex().row();
    return row < 0 ? TPriceCode() : ListBoxCodes->GetLines()[size_t(row)].Code;
}

TPriceCodes TCodeChooser::GetSelectedCodes() const {
    QModelIndexList selected = ListBoxCodes->selectionModel()->selectedIndexes();
    std::sort(selected.begin(), selected.end());
    TPriceCodes codes;
    for (const QModelIndex& index : selected) {
        const TPriceCode& code = ListBoxCodes->GetLines()[size_t(index.row())].Code;
        if (!code.IsEmpty()) codes.push_back(code);
    }
    return codes;
}

TCodeChooser::TPlace TCodeChooser::GetPlace() const {
    TPlace place{{}, EditFilter->text(), GetCode()};
    for (const QTreeWidgetItem* item = TreeViewMarkets->currentItem(); item; item = item->parent())
        place.Node.prepend(item->text(0));
    return place;
}

void TCodeChooser::SetPlace(const TPlace& place) {
    QTreeWidgetItem* item = TreeViewMarkets->invisibleRootItem();
    for (const QString& name : place.Node) {
        int child = 0;
        while (child < item->childCount() && item->child(child)->text(0) != name)
            ++child;
        if (child == item->childCount()) return;
        item = item->child(child);
    }
    if (place.Node.isEmpty()) return;
    TreeViewMarkets->setCurrentItem(item);
    EditFilter->setText(place.Filter);
    EditFilter->selectAll();
    const std::vector<TCodeLine>& lines = ListBoxCodes->GetLines();
    const auto line = std::find_if(lines.begin(), lines.end(),
                                   [&](const TCodeLine& candidate) { return candidate.Code == place.Code; });
    if (line != lines.end()) ListBoxCodes->SetCurrentRow(int(line - lines.begin()));
}

// ---- Keys ----

bool TCodeChooser::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() != QEvent::KeyPress) return QWidget::eventFilter(watched, event);
    const auto& key = static_cast<const QKeyEvent&>(*event);
    if (key.key() == Qt::Key_Return || key.key() == Qt::Key_Enter) {
        // From the tree on to the codes; never out of the window without one.
        if (watched == TreeViewMarkets)
            EditFilter->setFocus();
        else if (ListBoxCodes->currentIndex().isValid())
            Q_EMIT Chosen();
        return true;
    }
    return watched == EditFilter ? FilterKey(key) : TypeIntoFilter(key);
}

/// The arrow keys move through the codes while the user types.
bool TCodeChooser::FilterKey(const QKeyEvent& event) {
    const bool isUp = event.key() == Qt::Key_Up;
    if (event.modifiers() & ~Qt::KeypadModifier || (!isUp && event.key() != Qt::Key_Down)) return false;
    ListBoxCodes->SetCurrentRow(ListBoxCodes->currentIndex().row() + (isUp ? -1 : 1));
    return true;
}

bool TCodeChooser::TypeIntoFilter(const QKeyEvent& event) {
    const QString text = event.text();
    if (event.modifiers() & (Qt::ControlModifier | Qt::AltModifier) || text.size() != 1 ||
        !text[0].isLetterOrNumber())
        return false;
    EditFilter->setFocus();
    EditFilter->setText(text);
    return true;
}

}  // namespace quotetable
