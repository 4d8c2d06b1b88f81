#include "quotetable/dialogs/SectorEditor.h"

#include <QBoxLayout>
#include <QComboBox>
#include <QPushButton>
#include <QScrollBar>
#include <QShortcut>
#include <QSplitter>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "dialogs/OkCancelForm.h"
#include "foundation/Dialogs.h"
#include "quotetable/dialogs/CodeList.h"
#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/MarketTreeView.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

/// Replaces the items of `present` by the chosen ones. Old items keep their order, and new ones follow. An
/// item for which `isOutOfSight` returns true stays: the tree doesn't show it, so the user can't have
/// unchecked it.
template <typename TItem, typename TIsOutOfSight>
void Merge(std::vector<TItem>& present, std::vector<TItem> chosen, TIsOutOfSight isOutOfSight) {
    std::erase_if(present,
                  [&](const TItem& item) { return std::erase(chosen, item) == 0 && !isOutOfSight(item); });
    present.insert(present.end(), chosen.begin(), chosen.end());
}

class TCustomMarketForm : public dialogs::TOkCancelForm {
public:
    TCustomMarketForm(TPriceGlobalData& model, const QString& sector, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitCustomMarketCaption), parent),
          Sectors(CopyUserSectors(model)),
          model_(model),
          tree_(new TFrmMyTreeView),
          ComboBoxCustomMarkets(new QComboBox),
          ListBoxCustomCodes(new TCodeList),
          AddMode(new QPushButton(QStringLiteral("＋"))),
          DeleteMode(new QPushButton(QStringLiteral("－"))) {
        BuildWindow();
        for (const TSectorCopy& copy : Sectors)
            ComboBoxCustomMarkets->addItem(copy.Name);
        ComboBoxCustomMarkets->setCurrentIndex(std::max(ComboBoxCustomMarkets->findText(sector), 0));
        for (QWidget* control : {static_cast<QWidget*>(AddMode), static_cast<QWidget*>(DeleteMode)})
            control->setVisible(sector.isEmpty());
        ComboBoxCustomMarkets->setEnabled(sector.isEmpty());
        std::vector<TMarketNode> markets = BuildMarketTree(model.Markets(), model.Data());
        for (const TMarketNode& market : markets)
            inTree_.unite({market.Data.Codes.begin(), market.Data.Codes.end()});
        tree_->SetNodes(std::move(markets));
        ShowSector();

        connect(ComboBoxCustomMarkets, &QComboBox::currentIndexChanged, this, &TCustomMarketForm::ShowSector);
        connect(tree_, &TFrmMyTreeView::CheckChanged, this, &TCustomMarketForm::ApplyTree);
        connect(ListBoxCustomCodes, &QListView::doubleClicked, this, &TCustomMarketForm::RemoveCodes);
        connect(AddMode, &QPushButton::clicked, this, &TCustomMarketForm::AddSector);
        connect(DeleteMode, &QPushButton::clicked, this, &TCustomMarketForm::DeleteSector);
    }

    std::vector<TSectorCopy> Sectors;  // one for each line of the combo box
    std::vector<TSectorCopy> Deleted;
    const TSectorCopy* Current() const {
        const int index = ComboBoxCustomMarkets->currentIndex();
        return index < 0 ? nullptr : &Sectors[size_t(index)];
    }

    void reject() override {
        if (!isChanged_ ||
            foundation::GetDialogs().AskBeforeDestroying(QStringLiteral("板块已经修改，是否放弃修改？")))
            TOkCancelForm::reject();
    }

protected:
    void OkClick() override {
        QStringList names;
        for (const TSectorCopy& sector : Deleted)
            names += sector.Name;
        if (ConfirmSectorDelete(model_, names, this)) done(isChanged_ ? Accepted : Rejected);
    }

private:
    void BuildWindow() {
        AddMode->setToolTip(QStringLiteral("增加新的市场"));
        DeleteMode->setToolTip(QStringLiteral("删除当前的市场"));
        ListBoxCustomCodes->setSelectionMode(QAbstractItemView::ExtendedSelection);
        for (const int step : {-1, 1}) {
            const QKeySequence keys(Qt::CTRL | (step < 0 ? Qt::Key_Up : Qt::Key_Down));
            auto* shortcut = new QShortcut(keys, ListBoxCustomCodes, nullptr, nullptr, Qt::WidgetShortcut);
            connect(shortcut, &QShortcut::activated, this, [this, step] { MoveCode(step); });
        }
        auto* right = new QWidget;
        auto* column = new QVBoxLayout(right);
        column->setContentsMargins({});
        auto* row = new QHBoxLayout;
        row->addWidget(AddMode);
        row->addWidget(DeleteMode);
        row->addWidget(ComboBoxCustomMarkets, 1);
        column->addLayout(row);
        column->addWidget(ListBoxCustomCodes, 1);
        auto* splitter = new QSplitter;
        splitter->setHandleWidth(controls::theme::Spacing);
        splitter->setChildrenCollapsible(false);
        splitter->addWidget(tree_);
        splitter->addWidget(right);
        splitter->setSizes({260, 380});
        Contents->addWidget(splitter);
        btnNormal->show();
        IgnoreEnter();
        resize(680, 460);
    }

    TSectorCopy* Edited() { return const_cast<TSectorCopy*>(Current()); }

    /// Updates the list, which stays scrolled as it was: a double click meets the code that is shown there.
    void ShowCodes() {
        const TSectorCopy* sector = Current();
        TMarketProperty property;
        if (sector) {
            property.SubMarketCodes = sector->SubMarketCodes;
            property.Codes = sector->Codes;
        }
        const int row = ListBoxCustomCodes->currentIndex().row();
        const int place = ListBoxCustomCodes->horizontalScrollBar()->value();
        ListBoxCustomCodes->SetLines(ListCodesOfProperty(property, QString(), model_.Data()));
        ListBoxCustomCodes->SetCurrentRow(std::min(row, int(ListBoxCustomCodes->GetLines().size()) - 1));
        ListBoxCustomCodes->horizontalScrollBar()->setValue(place);
    }

    void ShowSector() {
        const TSectorCopy* sector = Current();
        DeleteMode->setEnabled(sector && sector->Name != PriceText(cDefaultCustomMarketName));
        ShowCodes();
        ListBoxCustomCodes->SetCurrentRow(0);
        ShowChecks();
    }

    void ShowChecks() {
        const TSectorCopy* sector = Current();
        tree_->SyncCheckStates([sector](const TMarketProperty& node) {
            if (!sector) return false;
            if (node.IsCode) return IndexOfPriceCode(node.Codes.front(), sector->Codes) >= 0;
            const TSubMarketRef ref{quint16(node.MarketId), quint8(node.SubMarketId)};
            return std::find(sector->SubMarkets.begin(), sector->SubMarkets.end(), ref) !=
                   sector->SubMarkets.end();
        });
    }

    void ApplyTree() {
        TSectorCopy* sector = Edited();
        if (!sector) return;
        TSubMarkets subMarkets;
        TPriceCodes codes;
        const auto isWhole = [sector](const TMarketProperty& node) {
            return std::ranges::any_of(sector->SubMarkets, [&](const TSubMarketRef& ref) {
                return ref.Market == node.MarketId &&
                       (ref.SubMarket == AllSubMarkets || ref.SubMarket == node.SubMarketId);
            });
        };
        for (const TMarketProperty* node : tree_->CollectCheckedNodes(isWhole)) {
            if (node->IsCode)
                codes.push_back(node->Codes.front());
            else
                subMarkets.push_back({quint16(node->MarketId), quint8(node->SubMarketId)});
        }
        const TDataFacade& data = model_.Data();
        Merge(sector->SubMarkets, std::move(subMarkets),
              [&](const TSubMarketRef& ref) { return !data.Codes().IsMarketUsed(ref.Market); });
        sector->SubMarketCodes = GetSubMarketCodes(sector->SubMarkets, data);
        Merge(sector->Codes, std::move(codes),
              [this](const TPriceCode& code) { return !inTree_.contains(code); });
        sector->Edited = isChanged_ = true;
        ShowCodes();
    }

    void RemoveCodes() {
        TSectorCopy* sector = Edited();
        bool isRemoved = false;
        for (const QModelIndex& index : ListBoxCustomCodes->selectionModel()->selectedIndexes())
            isRemoved |=
                DeletePriceCode(ListBoxCustomCodes->GetLines()[size_t(index.row())].Code, sector->Codes);
        if (!isRemoved) return;
        sector->Edited = isChanged_ = true;
        ShowCodes();
        ShowChecks();
    }

    void MoveCode(int step) {
        TSectorCopy* sector = Edited();
        const std::vector<TCodeLine>& lines = ListBoxCustomCodes->GetLines();
        const int row = ListBoxCustomCodes->currentIndex().row();
        const int target = row + step;
        if (!sector || row < 0 || target < 0 || target >= int(lines.size())) return;
        const int from = IndexOfPriceCode(lines[size_t(row)].Code, sector->Codes);
        const int to = IndexOfPriceCode(lines[size_t(target)].Code, sector->Codes);
        // Codes of whole markets come first and can't be moved.
        if (from < 0 || to < 0 || std::min(row, target) < int(sector->SubMarketCodes.size())) return;
        std::swap(sector->Codes[size_t(from)], sector->Codes[size_t(to)]);
        sector->Edited = isChanged_ = true;
        ShowCodes();
        ListBoxCustomCodes->SetCurrentRow(target);
    }

    void AddSector() {
        const std::optional<QString> answer =
            InputQuery2(PriceText(cMarketFormCaption), PriceText(cQueryNewMarketNameCaption),
                        model_.Markets().NewSectorName(), this);
        const QString name = answer.value_or(QString()).trimmed();
        if (name.isEmpty()) return;
        QString error = FormatPriceText(cMarketExistsPrompt, name);
        if (ComboBoxCustomMarkets->findText(name, Qt::MatchFixedString) >= 0 ||
            !model_.Markets().IsNewSectorName(name, &error)) {
            foundation::GetDialogs().ShowMessage(error);
            return;
        }
        TSectorCopy sector;
        sector.Name = name;
        sector.Edited = isChanged_ = true;
        Sectors.push_back(std::move(sector));
        ComboBoxCustomMarkets->addItem(name);
        ComboBoxCustomMarkets->setCurrentIndex(ComboBoxCustomMarkets->count() - 1);
    }

    void DeleteSector() {
        const int index = ComboBoxCustomMarkets->currentIndex();
        if (index < 0 || Sectors[size_t(index)].Name == PriceText(cDefaultCustomMarketName)) return;
        if (Sectors[size_t(index)].Handle != TMarketHandle::None) Deleted.push_back(Sectors[size_t(index)]);
        Sectors.erase(Sectors.begin() + index);
        isChanged_ = true;
        {
            const QSignalBlocker blocker(ComboBoxCustomMarkets);
            ComboBoxCustomMarkets->removeItem(index);
            ComboBoxCustomMarkets->setCurrentIndex(std::min(index, ComboBoxCustomMarkets->count() - 1));
        }
        ShowSector();
    }

    TPriceGlobalData& model_;
    TFrmMyTreeView* tree_;
    QSet<TPriceCode> inTree_;  // all codes in the tree, which has no spreads
    QComboBox* ComboBoxCustomMarkets;
    TCodeList* ListBoxCustomCodes;
    QPushButton* AddMode;
    QPushButton* DeleteMode;
    bool isChanged_ = false;
};

}  // namespace

bool ShowCustomMarketForm(TPriceGlobalData& model, TMarketName& sector, QWidget* parent) {
    TCustomMarketForm form(model, sector.Name, parent);
    if (form.exec() != QDialog::Accepted) return false;
    for (const TSectorCopy& deleted : form.Deleted)
        model.DeleteUserSector(deleted.Handle);
    ApplyUserSectors(model, form.Sectors);
    if (form.Current()) sector = {form.Current()->Name, CommonSector};
    model.SaveMarketsAndNotify();
    return true;
}

}  // namespace quotetable
