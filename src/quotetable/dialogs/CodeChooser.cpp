#include "quotetable/dialogs/CodeChooser.h"

#include <QAction>
#include "quotetable/dialogs/CodeList.h"
#include "quotetable/dialogs/FilterEdit.h"
#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/MarketTreeView.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

TCodeChooser::TCodeChooser(TPriceGlobalData& model, bool manyCodes, QWidget* parent)
    : TCodeChooser(model, new TCodeList, parent) {
    if (manyCodes) ListBoxCodes->setSelectionMode(QAbstractItemView::ExtendedSelection);
}

TCodeChooser::TCodeChooser(TPriceGlobalData& model, TCodeList* list, QWidget* parent)
    : TPickerPane(list, parent), model_(model), ListBoxCodes(list) {
    connect(this, &TPickerPane::ListWanted, this, &TCodeChooser::ListCodes);
    connect(ListBoxCodes->selectionModel(), &QItemSelectionModel::currentChanged, this,
            &TCodeChooser::CodeChanged);
    connect(TreeViewMarkets, &QTreeWidget::currentItemChanged, this, &TCodeChooser::NodeChanged);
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
    model_.SaveModified();  // the tree is made from the files of the sectors
    const QSignalBlocker blocker(TreeViewMarkets);
    TreeViewMarkets->clear();
    auto* markets = new TMarketTreeItem(BuildStandardMarketTree(model_.Markets(), model_.Data()));
    auto* sectors = new TMarketTreeItem({PriceText(cDefaultCustomMarketName),
                                         EMarketNode::Folder,
                                         {},
                                         ListSectorFolder(SectorFolder(model_), model_.Data())});
    TreeViewMarkets->addTopLevelItems({markets, sectors});
    markets->setExpanded(true);
    TreeViewMarkets->setCurrentItem(markets);
    ListCodes();
}

const TMarketProperty* TCodeChooser::GetNode() const {
    const auto* item = static_cast<const TMarketTreeItem*>(TreeViewMarkets->currentItem());
    return item ? item->GetProperty() : nullptr;
}

void TCodeChooser::AddCodeAction(const QString& caption, const std::function<void()>& run) {
    auto* action = new QAction(caption, this);
    connect(action, &QAction::triggered, this, run);
    ListBoxCodes->insertAction(ListBoxCodes->actions().value(0), action);
}

void TCodeChooser::LetCodesBeDragged() {
    ListBoxCodes->setDragEnabled(true);
}

void TCodeChooser::ListCodes() {
    const TMarketProperty* property = GetNode();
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
    SelectLine(place.Code);
}

bool TCodeChooser::SelectLine(const TPriceCode& code) {
    const std::vector<TCodeLine>& lines = ListBoxCodes->GetLines();
    const auto line = std::find_if(lines.begin(), lines.end(),
                                   [&](const TCodeLine& candidate) { return candidate.Code == code; });
    if (code.IsEmpty() || line == lines.end()) return false;
    ListBoxCodes->SetCurrentRow(int(line - lines.begin()));
    return true;
}

void TCodeChooser::SetCode(const TPriceCode& code) {
    if (code.IsEmpty() || SelectLine(code)) return;
    const QTreeWidgetItem* markets = TreeViewMarkets->topLevelItem(0);
    for (int i = 0; i < markets->childCount(); ++i) {
        const TMarketProperty* market = static_cast<TMarketTreeItem*>(markets->child(i))->GetProperty();
        if (!market || market->MarketId != code.Code.Market) continue;
        TreeViewMarkets->setCurrentItem(markets->child(i));
        SelectLine(code);
        return;
    }
}

}  // namespace quotetable
