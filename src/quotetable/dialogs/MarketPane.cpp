#include "quotetable/dialogs/MarketPane.h"

#include <QBoxLayout>
#include <QLabel>

#include <algorithm>
#include <numeric>

#include "platform/Gbk.h"
#include "quotetable/dialogs/FilterEdit.h"
#include "quotetable/dialogs/MarketTreeView.h"

namespace quotetable {

namespace {

constexpr int ChoiceRole = Qt::UserRole;

/// Path of a tree node's folder, relative to the folder of the sectors.
QString FolderOf(const QTreeWidgetItem* item) {
    QString path;
    for (; item && item->parent(); item = item->parent())
        path.prepend(item->text(0) + u'/');
    return path;
}

}  // namespace

TMarketPane::TMarketPane(const TPriceGlobalData& model, std::vector<TMarketChoice>& choices, bool withMarkets)
    : TMarketPane(model, choices, withMarkets, new QListWidget) {}

TMarketPane::TMarketPane(const TPriceGlobalData& model, std::vector<TMarketChoice>& choices, bool withMarkets,
                         QListWidget* list)
    : TPickerPane(list), List(list), model_(model), choices_(choices), details_(new QLabel) {
    List->setWrapping(true);
    List->setResizeMode(QListView::Adjust);
    List->setUniformItemSizes(true);
    details_->setTextFormat(Qt::PlainText);
    details_->setWordWrap(true);
    details_->setMinimumHeight(2 * fontMetrics().height());
    Column->insertWidget(1, details_);
    for (TMarketNode& node : BuildSectorFolderTree(SectorFolder(model), withMarkets))
        TreeViewMarkets->addTopLevelItem(new TMarketTreeItem(std::move(node)));
    TreeViewMarkets->setCurrentItem(TreeViewMarkets->topLevelItem(0));
    connect(this, &TPickerPane::ListWanted, this, &TMarketPane::FillList);
    connect(List, &QListWidget::currentItemChanged, this, [this](const QListWidgetItem* item) {
        const TMarketChoice* choice = ChoiceOf(item);
        details_->setText(choice ? Describe(*choice) : QString());
    });
}

TMarketChoice* TMarketPane::ChoiceOf(const QListWidgetItem* item) const {
    return item ? &choices_[size_t(item->data(ChoiceRole).toInt())] : nullptr;
}

void TMarketPane::FillList() {
    const auto* node = static_cast<const TMarketTreeItem*>(TreeViewMarkets->currentItem());
    if (!node) return;
    QStringList inFolder;
    if (node->GetKind() == EMarketNode::Folder)
        for (const TMarketChoice& choice :
             ListSectorsInFolder(SectorFolder(model_) + FolderOf(node), choices_))
            inFolder += choice.Name;
    const auto isListed = [&](const TMarketChoice& choice) {
        switch (node->GetKind()) {
            case EMarketNode::StandardMarkets:
                return choice.Id >= 0;
            case EMarketNode::CommonSectors:
                return choice.Id == CommonSector;
            case EMarketNode::Folder:
                return choice.Id < 0 && inFolder.contains(choice.Name);
            default:
                return choice.Id < 0;
        }
    };
    const QSignalBlocker blocker(List);
    List->clear();
    int widest = 0;
    std::vector<size_t> order(choices_.size());
    std::iota(order.begin(), order.end(), size_t(0));
    // Sectors are sorted by name. Exchange markets stay in the exchange's order.
    const bool isBySector =
        node->GetKind() == EMarketNode::Sectors || node->GetKind() == EMarketNode::CommonSectors;
    if (isBySector)
        std::ranges::stable_sort(order, {}, [this](size_t i) { return platform::ToGbk(choices_[i].Name); });
    for (const size_t i : order) {
        const TMarketChoice& choice = choices_[i];
        if (choice.Delete || !isListed(choice) || !EditFilter->Accepts(choice.Name)) continue;
        auto* item = new QListWidgetItem(choice.Name, List);
        item->setData(ChoiceRole, int(i));
        if (Decorate) Decorate(*item, choice);
        widest = std::max(widest, fontMetrics().horizontalAdvance(choice.Name));
    }
    constexpr int checkBox = 32;
    List->setGridSize({widest + checkBox, fontMetrics().height() + 6});
    List->setCurrentRow(0);
    const TMarketChoice* first = ChoiceOf(List->currentItem());
    details_->setText(first ? Describe(*first) : QString());
}

QString TMarketPane::Describe(const TMarketChoice& choice) const {
    if (choice.Id < 0) return QStringLiteral("%1(%2)").arg(choice.Name, choice.Path);
    const QString ownName = model_.Data().Codes().GetMarketName(choice.Id);
    const QString id = QString::number(choice.Id);
    return QStringLiteral("%1[%2][%3]")
        .arg(choice.Name, ownName == choice.Name ? id : id + u':' + ownName, choice.Path);
}

}  // namespace quotetable
