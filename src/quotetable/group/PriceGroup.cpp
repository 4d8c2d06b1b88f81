#include "quotetable/group/PriceGroup.h"

#include <QApplication>
#include <QBoxLayout>
#include <QMouseEvent>
#include <QScopedValueRollback>

#include <algorithm>

#include "controls/skin/SkinControl2013.h"
#include "datacenter/StockColors.h"
#include "quotetable/grid/InplaceEditors.h"
#include "quotetable/grid/TotalsRow.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

using controls::TTabSet;

namespace {

constexpr int MenuTab = -1;  // value of the last tab, which opens a menu

}  // namespace

TPriceGroup::TPriceGroup(datacenter::TMarketServices& services, QWidget* parent)
    : QWidget(parent),
      model_(TPriceGlobalData::Share(services)),
      grid_(new TPriceGrid(*model_, this)),
      totalsRow_(new TTotalGrid(*grid_, this)) {
    auto* column = new QVBoxLayout(this);
    column->setContentsMargins({});
    column->setSpacing(0);
    BuildTop(*column);
    column->addWidget(grid_, 1);
    column->addWidget(totalsRow_);
    BuildBottom(*column);
    noteEditor_ = new TInplaceEdit(*grid_);

    const datacenter::TStockColors colors;
    grid_->SetStateColors({colors.Get(0), colors.Get(1), colors.Get(2), colors.Get(3)});
    connect(grid_, &TPriceGrid::LayoutChanged, this, &TPriceGroup::UpdateScrollBar);
    connect(grid_, &TPriceGrid::ColorsChanged, this, &TPriceGroup::ApplyColors);
    connect(grid_, &TPriceGrid::DisplayModeChanged, this, [this] {
        const datacenter::TQuoteCode chosen = grid_->GetChosenCode();
        SwitchMarket(*grid_->GetMarket(), true);
        grid_->ShowChosenCode(chosen);
    });
    for (QObject* watched : {static_cast<QObject*>(grid_), static_cast<QObject*>(grid_->viewport()),
                             static_cast<QObject*>(marketTabs_), static_cast<QObject*>(titleTabs_)})
        watched->installEventFilter(this);
}

TPriceGroup::~TPriceGroup() = default;

void TPriceGroup::BuildTop(QLayout& column) {
    top_ = new QWidget(this);
    auto* layout = new QVBoxLayout(top_);
    layout->setContentsMargins(0, 0, 0, 2);
    layout->setSpacing(0);
    marketTitle_ = new QLabel(top_);
    marketTitle_->setTextFormat(Qt::PlainText);
    titleTabs_ = new TTabSet(top_);
    titleTabs_->OnChange = [this](int tab, bool&) { TitleTabChange(tab); };
    connect(titleTabs_, &TTabSet::FontChanged, this, &TPriceGroup::ArrangeBars);
    layout->addWidget(marketTitle_);
    layout->addWidget(titleTabs_);
    column.addWidget(top_);
}

void TPriceGroup::BuildBottom(QLayout& column) {
    marketBar_ = new QWidget(this);
    auto* layout = new QHBoxLayout(marketBar_);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    marketTabs_ = new TTabSet(marketBar_);
    marketTabs_->OnChange = [this](int tab, bool& allow) { MarketTabChange(tab, allow); };
    connect(marketTabs_, &TTabSet::FontChanged, this, &TPriceGroup::ArrangeBars);
    categoryBox_ = new controls::TCheckListEdit(marketBar_);
    categoryBox_->Drop.AutoDropWidthSize = true;
    categoryBox_->setFocusPolicy(Qt::ClickFocus);
    connect(categoryBox_, &QLineEdit::textChanged, this, &TPriceGroup::ApplyCategoryFilter);
    connect(categoryBox_, &controls::TCheckListEdit::Close, grid_, qOverload<>(&QWidget::setFocus));
    columnBar_ = new QScrollBar(Qt::Horizontal, marketBar_);
    columnBar_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Fixed);
    connect(columnBar_, &QScrollBar::valueChanged, grid_, &TPriceGrid::SetLeftCol);
    layout->addWidget(marketTabs_, 1);
    layout->addWidget(categoryBox_);
    layout->addWidget(columnBar_);
    column.addWidget(marketBar_);
}

// ---- Markets ----

void TPriceGroup::ReloadTabs(bool keepFilter) {
    visibleMarkets_.Resolve(model_->Markets());
    const auto isHidden = [this](const TVisibleMarkets::TEntry& entry) {
        return (model_->Reminders.NoWatchList && entry.Market.Name == PriceText(cDefaultCustomMarketName)) ||
               (model_->Reminders.NoArbitrage && entry.Market.Id == ArbitrageSector);
    };
    std::vector<TVisibleMarkets::TEntry> entries = visibleMarkets_.GetEntries();
    std::erase_if(entries, [](const auto& entry) { return entry.Handle == TMarketHandle::None; });
    if (!std::all_of(entries.begin(), entries.end(), isHidden)) std::erase_if(entries, isHidden);

    int selected = 0;
    {
        const QScopedValueRollback busy(busy_, true);
        marketTabs_->GetTabs().Clear();
        for (const auto& entry : entries) {
            if (entry.Market == current_) selected = marketTabs_->GetTabs().Count();
            marketTabs_->GetTabs().AddObject(entry.Market.Name, int(entry.Handle));
        }
        if (!model_->Reminders.NoWatchList)
            marketTabs_->GetTabs().AddObject(QStringLiteral("******"), MenuTab);
        marketTabs_->SetTabIndex(selected);
        marketTabs_->RefitFirstVisibleTab();
    }
    TMarketInfo* market = model_->Markets().Find(entries[size_t(selected)].Handle);
    SwitchMarket(*market, keepFilter || market == grid_->GetMarket());
}

void TPriceGroup::SetVisibleMarketsText(const QString& text) {
    visibleMarkets_ = TVisibleMarkets(text);
    ReloadTabs();
}

void TPriceGroup::OpenMarket(const TMarketName& market, bool keepFilter) {
    current_ = market;
    visibleMarkets_.Add(market);
    ReloadTabs(keepFilter);
    grid_->ChooseRow(grid_->Row());
}

void TPriceGroup::HideMarket(TMarketHandle handle) {
    const TMarketInfo* market = model_->Markets().Find(handle);
    if (!market || market->Name == PriceText(cDefaultCustomMarketName)) return;
    const TMarketName before = visibleMarkets_.Remove(handle);
    if (current_ == TMarketName{model_->Markets().GetMarketDisplayName(*market), market->Id})
        current_ = before;
    ReloadTabs();
    grid_->ChooseRow(grid_->Row());
}

void TPriceGroup::MarketTabChange(int tab, bool& allow) {
    if (busy_) return;
    if (marketTabs_->GetTabs().GetObject(tab) == MenuTab) {
        allow = false;
        Q_EMIT MarketMenuWanted(marketTabs_->GetTabRect(tab).center());
        return;
    }
    TMarketInfo* market = model_->Markets().Find(TMarketHandle(marketTabs_->GetTabs().GetObject(tab)));
    if (!market) return;
    current_ = {model_->Markets().GetMarketDisplayName(*market), market->Id};
    SwitchMarket(*market, false);
    grid_->ChooseRow(grid_->Row());
    // Saves changes of the previous market, after the new one is shown.
    QMetaObject::invokeMethod(
        this, [this] { model_->SaveModified(); }, Qt::QueuedConnection);
}

void TPriceGroup::SwitchMarket(TMarketInfo& market, bool keepFilter) {
    if (!keepFilter && !keepsFilter_ && !market.SubMarketFlags.all()) {
        market.SubMarketFlags.set();
        market.Modified = true;
    }
    FillCategoryBox(market);
    const bool isSameMarket = grid_->GetMarket() == &market;
    grid_->SwitchMarket(market.Handle);
    FillTitleModeTabs(isSameMarket);
    ShowMarketTitle();
}

void TPriceGroup::ShowMarketTitle() {
    const TMarketInfo* market = grid_->GetMarket();
    if (!market) return;
    const QString name = model_->Markets().GetMarketDisplayName(*market);
    marketTitle_->setText(market->PanelTitle.isEmpty() ? FormatPriceText(cMarketTitleFormat, name)
                                                       : market->PanelTitle);
}

void TPriceGroup::RenameMarket(TMarketHandle handle) {
    const TMarketInfo* market = model_->Markets().Find(handle);
    if (!market) return;
    const TMarketName name{model_->Markets().GetMarketDisplayName(*market), market->Id};
    for (int tab = 0; tab < marketTabs_->GetTabs().Count(); ++tab) {
        if (TMarketHandle(marketTabs_->GetTabs().GetObject(tab)) != handle) continue;
        if (current_ == TMarketName{marketTabs_->GetTabs()[tab], market->Id}) current_ = name;
        marketTabs_->GetTabs().Put(tab, name.Name);
    }
    visibleMarkets_.Rename(handle, name.Name);
    ShowMarketTitle();
}

void TPriceGroup::InsertCode(const datacenter::TQuoteCode& code) {
    const TPriceCode entry = QuoteCodeToPriceCode(code, model_->Data());
    const TMarketInfo* market = grid_->GetMarket();
    if (!entry.IsEmpty() && market && AcceptsCode(*market, entry)) grid_->InsertCode(entry, grid_->Row());
}

// ---- Sub-markets ----

void TPriceGroup::FillCategoryBox(TMarketInfo& market) {
    const QScopedValueRollback busy(busy_, true);
    const bool isTree = market.Types.Grouped;
    categoryBox_->SetItems(isTree ? QStringList() : model_->Data().GetSubMarketNames(market.Id));
    const std::vector<int> ids = model_->Data().GetSubMarketIds(market.Id);
    for (int i = 0; i < categoryBox_->GetItems().size(); ++i)
        categoryBox_->SetItemChecked(i, market.SubMarketFlags.test(size_t(ids[size_t(i)])));
}

void TPriceGroup::ApplyCategoryFilter() {
    TMarketInfo* market = grid_->GetMarket();
    if (busy_ || !market) return;
    market->SubMarketFlags.set();
    const std::vector<int> ids = model_->Data().GetSubMarketIds(market->Id);
    for (int i = 0; i < categoryBox_->GetItems().size(); ++i)
        market->SubMarketFlags.set(size_t(ids[size_t(i)]), categoryBox_->GetItemChecked(i));
    market->Modified = true;
    grid_->RememberPosition();
    grid_->LoadMarket();
}

// ---- Layouts ----

void TPriceGroup::FillTitleModeTabs(bool isSameMarket) {
    TMarketInfo* market = grid_->GetMarket();
    if (!market) return;
    const TGridStore& store = market->CurrentLayoutStore();
    QString mode = store.TitleModes[size_t(store.CurrentModeIndex())].Name;
    // The group keeps its own layout if another one has chosen a different layout for the same market. A new
    // layout is always shown, as the user has just made it.
    if (isSameMarket && titleTabs_->GetTabs().ToStringList().contains(mode) &&
        FindTitleMode(grid_->GetTitleMode(), store.TitleModes) >= 0)
        mode = grid_->GetTitleMode();
    {
        const QScopedValueRollback busy(busy_, true);
        titleTabs_->GetTabs().Clear();
        for (const TTitleMode& item : store.TitleModes)
            titleTabs_->GetTabs().Add(item.Name);
        titleTabs_->SetTabIndex(FindTitleMode(mode, store.TitleModes));
    }
    ArrangeBars();
    grid_->LoadTitleLayout(mode);
}

void TPriceGroup::TitleTabChange(int tab) {
    if (!busy_ && tab >= 0) grid_->LoadTitleLayout(titleTabs_->GetTabs()[tab]);
}

// ---- Automatic scrolling ----

void TPriceGroup::SetAutoScroll(const TAutoScroll& autoScroll) {
    autoScroll_ = autoScroll;
    autoScroll_.Interval = std::max(autoScroll.Interval, TAutoScroll::ShortestInterval);
    if (autoScroll_.Enabled)
        autoScrollTimer_.start(autoScroll_.Interval, this);
    else
        autoScrollTimer_.stop();
}

void TPriceGroup::timerEvent(QTimerEvent* event) {
    if (event->timerId() == autoScrollTimer_.timerId())
        AutoScrollStep();
    else
        QWidget::timerEvent(event);
}

void TPriceGroup::AutoScrollStep() {
    const int last = grid_->CodeCount();
    const bool isUsed = !usedLately_.hasExpired() || QApplication::activePopupWidget() ||
                        QApplication::activeModalWidget() || noteEditor_->isVisible();
    if (!isVisible() || last == 0 || isUsed) return;
    const int page = grid_->VisibleRowCount();
    const int lastVisible = std::min(grid_->TopRow() + page - 1, last);
    int row = grid_->Row();
    if (row < lastVisible) {
        row = lastVisible;
    } else if (row < last) {
        const int step = autoScroll_.Type == TAutoScroll::ByPage   ? page
                         : autoScroll_.Type == TAutoScroll::ByRows ? autoScroll_.Rows
                                                                   : 1;
        row = std::min(row + std::max(step, 1), last);
    } else {
        row = 1;
    }
    grid_->ChooseRow(row);
}

// ---- Mouse ----

bool TPriceGroup::eventFilter(QObject* watched, QEvent* event) {
    if (event->type() == QEvent::FocusIn || event->type() == QEvent::MouseButtonPress) Q_EMIT Activated();
    // The user acts on the row that he has chosen, not on the one to which the table scrolls meanwhile.
    if (event->type() == QEvent::KeyPress || event->type() == QEvent::MouseButtonPress)
        usedLately_.setRemainingTime(10000);
    return (watched == marketTabs_ && DragMarketTab(*event)) || QWidget::eventFilter(watched, event);
}

/// Lets the user drag a tab to the position of another one.
bool TPriceGroup::DragMarketTab(QEvent& event) {
    const auto movableTab = [&] {
        const QPoint point = static_cast<QMouseEvent&>(event).position().toPoint();
        const int tab = marketTabs_->TabIndexAtPoint(point);
        const controls::TTabList& tabs = marketTabs_->GetTabs();
        const TMarketInfo* market =
            tab < 0 ? nullptr : model_->Markets().Find(TMarketHandle(tabs.GetObject(tab)));
        return market && !HasFixedTab({tabs[tab], market->Id}) ? tab : -1;
    };
    // A click may scroll the tabs, so that another one is under the mouse.
    const auto isDrag = [&] {
        const QPointF way = static_cast<QMouseEvent&>(event).position() - dragStart_;
        return draggedTab_ >= 0 && way.manhattanLength() >= QApplication::startDragDistance();
    };
    switch (event.type()) {
        case QEvent::MouseButtonPress:
            if (static_cast<QMouseEvent&>(event).button() == Qt::LeftButton) draggedTab_ = movableTab();
            dragStart_ = static_cast<QMouseEvent&>(event).position();
            return false;
        case QEvent::MouseMove:
            if (!isDrag()) return false;
            marketTabs_->setCursor(movableTab() < 0              ? Qt::ForbiddenCursor
                                   : movableTab() != draggedTab_ ? Qt::DragMoveCursor
                                                                 : Qt::ArrowCursor);
            return true;
        case QEvent::MouseButtonRelease: {
            marketTabs_->unsetCursor();
            const int to = isDrag() ? movableTab() : -1;
            const int from = std::exchange(draggedTab_, -1);
            if (to < 0 || from == to) return false;
            const auto handle = [this](int tab) {
                return TMarketHandle(marketTabs_->GetTabs().GetObject(tab));
            };
            if (visibleMarkets_.Move(handle(from), handle(to))) ReloadTabs();
            return true;
        }
        default:
            return false;
    }
}

}  // namespace quotetable
