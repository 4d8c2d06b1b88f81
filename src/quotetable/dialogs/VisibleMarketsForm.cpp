#include "quotetable/dialogs/VisibleMarketsForm.h"

#include <QAction>
#include <QBoxLayout>

#include <algorithm>

#include "dialogs/OkCancelForm.h"
#include "quotetable/dialogs/MarketPane.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/model/PriceTexts.h"
#include "quotetable/model/VisibleMarkets.h"

namespace quotetable {

namespace {

bool IsFixedEntry(const TMarketChoice& choice) {
    return choice.Id == ArbitrageSector ||
           (choice.Id < 0 && choice.Name == PriceText(cDefaultCustomMarketName));
}

class TFormSelectVisibleMarkets : public dialogs::TOkCancelForm {
public:
    TFormSelectVisibleMarkets(TPriceGlobalData& model, const QString& markets, QWidget* parent)
        : TOkCancelForm(PriceText(cUnitVisibleMarketsCaption), parent),
          Choices(BuildMarketSelection(model, SectorFolder(model), true, true)),
          model_(model),
          pane_(new TMarketPane(model, Choices, true)) {
        const TVisibleMarkets visible(markets);
        for (TMarketChoice& choice : Choices) {
            const auto& entries = visible.GetEntries();
            choice.Visible = std::any_of(entries.begin(), entries.end(), [&](const auto& entry) {
                return entry.Market == TMarketName{choice.Name, choice.Id};
            });
        }
        pane_->Decorate = [](QListWidgetItem& item, const TMarketChoice& choice) {
            item.setCheckState(choice.Visible || IsFixedEntry(choice) ? Qt::Checked : Qt::Unchecked);
            if (IsFixedEntry(choice)) item.setFlags(Qt::ItemIsSelectable);
        };
        pane_->List->setSelectionMode(QAbstractItemView::ExtendedSelection);
        pane_->FillList();
        connect(pane_->List, &QListWidget::itemChanged, this, [this](const QListWidgetItem* item) {
            pane_->ChoiceOf(item)->Visible = item->checkState() == Qt::Checked;
            isChanged_ = true;
        });
        AddActions();
        Contents->addWidget(pane_);
        IgnoreEnter();
        resize(606, 400);
    }

    std::vector<TMarketChoice> Choices;

protected:
    void OkClick() override {
        QStringList deleted;
        for (const TMarketChoice& choice : Choices)
            if (choice.Delete) deleted += choice.Name;
        if (ConfirmSectorDelete(model_, deleted, this)) done(isChanged_ ? Accepted : Rejected);
    }

private:
    void AddActions() {
        const auto add = [this](EPriceText caption, const QKeySequence& keys, const auto& run) {
            auto* action = new QAction(PriceText(caption), this);
            action->setShortcut(keys);
            // While the filter has the focus, Delete edits its text and deletes no sector.
            action->setShortcutContext(keys == QKeySequence(Qt::Key_Delete) ? Qt::WidgetShortcut
                                                                            : Qt::WindowShortcut);
            connect(action, &QAction::triggered, this, run);
            pane_->List->addAction(action);
        };
        const auto check = [this](Qt::CheckState state) {
            for (int row = 0; row < pane_->List->count(); ++row) {
                QListWidgetItem* item = pane_->List->item(row);
                if (!IsFixedEntry(*pane_->ChoiceOf(item))) item->setCheckState(state);
            }
        };
        pane_->List->setContextMenuPolicy(Qt::ActionsContextMenu);
        add(cUnitVisibleMarketsN1Caption, Qt::CTRL | Qt::ALT | Qt::Key_A, [check] { check(Qt::Checked); });
        add(cUnitVisibleMarketsN2Caption, Qt::CTRL | Qt::ALT | Qt::Key_C, [check] { check(Qt::Unchecked); });
        add(cUnitVisibleMarketsN4Caption, Qt::Key_Delete, [this] { MarkForDeletion(); });
    }

    void MarkForDeletion() {
        for (const QListWidgetItem* item : pane_->List->selectedItems()) {
            TMarketChoice& choice = *pane_->ChoiceOf(item);
            if (choice.Id >= 0 || IsFixedEntry(choice)) continue;
            choice.Delete = true;
            isChanged_ = true;
        }
        const int row = pane_->List->currentRow();
        pane_->FillList();
        pane_->List->setCurrentRow(std::min(row, pane_->List->count() - 1));
    }

    TPriceGlobalData& model_;
    TMarketPane* pane_;
    bool isChanged_ = false;
};

}  // namespace

bool ShowVisibleMarketsDialog(TPriceGlobalData& model, QString& markets, QWidget* parent) {
    TFormSelectVisibleMarkets form(model, markets, parent);
    if (form.exec() != QDialog::Accepted) return false;
    // Markets that stay keep their order, and new ones follow.
    QStringList texts;
    std::vector<TMarketName> added;
    for (const TMarketChoice& choice : form.Choices)
        if (choice.Visible && !choice.Delete) added.push_back({choice.Name, choice.Id});
    const TVisibleMarkets before(markets);
    for (const TVisibleMarkets::TEntry& entry : before.GetEntries())
        if (std::erase(added, entry.Market) > 0) texts += entry.Market.ToText();
    for (const TMarketName& market : added)
        texts += market.ToText();
    ApplyMarketSelection(model, form.Choices);
    markets = texts.join(u',');
    model.SaveMarketsAndNotify();
    return true;
}

}  // namespace quotetable
