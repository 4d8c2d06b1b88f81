#pragma once

#include <QBasicTimer>
#include <QDeadlineTimer>
#include <QLabel>
#include <QScrollBar>
#include <QWidget>

#include "controls/skin/CheckListEdit.h"
#include "controls/tabs/TabSet.h"
#include "quotetable/grid/PriceGrid.h"
#include "quotetable/group/AutoScroll.h"
#include "quotetable/model/VisibleMarkets.h"

namespace controls {
class TSkinControl2013;
}

namespace quotetable {

class TTotalGrid;

/// One complete quote table: tabs of the market's layouts above the grid, below it the tabs of the markets
/// with the filter by sub-markets and a bar that scrolls the columns.
class TPriceGroup : public QWidget {
    Q_OBJECT

public:
    explicit TPriceGroup(datacenter::TMarketServices& services, QWidget* parent = nullptr);
    ~TPriceGroup() override;

    TPriceGlobalData& Model() const { return *model_; }
    TPriceGrid& Grid() const { return *grid_; }
    TTotalGrid& TotalsRow() const { return *totalsRow_; }
    controls::TTabSet& MarketTabs() const { return *marketTabs_; }
    controls::TTabSet& TitleTabs() const { return *titleTabs_; }
    controls::TCheckListEdit& CategoryBox() const { return *categoryBox_; }
    QLabel& MarketTitlePanel() const { return *marketTitle_; }

    /// Updates the market tabs. The market on the screen stays.
    void ReloadTabs(bool keepFilter = false);
    /// Shows a market, and adds a tab for it if there is none.
    void OpenMarket(const TMarketName& market, bool keepFilter = false);
    const TMarketName& GetCurrentMarket() const { return current_; }
    QString GetVisibleMarketsText() const { return visibleMarkets_.ToText(); }
    void SetVisibleMarketsText(const QString& text);
    /// Removes a market's tab and shows the market before it. "自选" always stays.
    void HideMarket(TMarketHandle market);

    /// Inserts a code before the selected row. If it is shown already, it is only selected.
    void InsertCode(const datacenter::TQuoteCode& code);

    /// Whether the settings of the page hide the market tabs, regardless of `IsMarketBarVisible`.
    bool IsFrozen() const { return isFrozen_; }
    bool IsMarketBarVisible() const { return isMarketBarVisible_; }
    void SetMarketBarVisible(bool on);
    bool IsTitleModeTabsVisible() const { return isTitleModeTabsVisible_; }
    void SetTitleModeTabsVisible(bool on);
    bool IsMarketTitleVisible() const { return isMarketTitleVisible_; }
    void SetMarketTitleVisible(bool on);

    bool IsTotalsRowVisible() const;
    void SetTotalsRowVisible(bool on);

    const TAutoScroll& GetAutoScroll() const { return autoScroll_; }
    void SetAutoScroll(const TAutoScroll& autoScroll);

    bool IsNewStyle() const { return isNewStyle_; }
    /// The dark look "2013风格".
    void SetNewStyle(bool on);
    void SetMarketTitleFont(const controls::TColorFont& font);
    const controls::TColorFont& GetMarketTitleFont() const { return marketTitleFont_; }

Q_SIGNALS:
    /// The user has clicked in the group, or it has received the focus.
    void Activated();
    /// The user has clicked the last tab, which opens the menu of the markets.
    void MarketMenuWanted(const QPoint& point);
    /// A spread was renamed, and has another code now.
    void CodeReplaced(const datacenter::TQuoteCode& former, const datacenter::TQuoteCode& code);

protected:
    /// Updates the tabs with the layouts of the market. If the market is still the same, the layout in use
    /// stays.
    void FillTitleModeTabs(bool isSameMarket);
    void ShowMarketTitle();
    /// The next `ReloadTabs` shows this market.
    void SetCurrentMarket(const TMarketName& market) { current_ = market; }
    void RenameMarket(TMarketHandle market);

    void timerEvent(QTimerEvent* event) override;
    bool eventFilter(QObject* watched, QEvent* event) override;

    bool keepsFilter_ = false;  // a market opens with the sub-markets that were ticked last
    bool isFrozen_ = false;

private:
    void BuildTop(QLayout& column);
    void BuildBottom(QLayout& column);
    void SwitchMarket(TMarketInfo& market, bool keepFilter);
    void FillCategoryBox(TMarketInfo& market);
    void ApplyCategoryFilter();
    void MarketTabChange(int tab, bool& allow);
    void TitleTabChange(int tab);
    bool DragMarketTab(QEvent& event);

    void ArrangeBars();
    void UpdateScrollBar();
    void ApplyColors();
    void AutoScrollStep();

    std::shared_ptr<TPriceGlobalData> model_;
    TVisibleMarkets visibleMarkets_;
    TMarketName current_;  // chosen by the user; if it doesn't exist, another one is shown
    bool busy_ = false;    // tabs and filter are being filled

    QWidget* top_ = nullptr;
    QLabel* marketTitle_ = nullptr;
    controls::TColorFont marketTitleFont_;
    controls::TTabSet* titleTabs_ = nullptr;
    TPriceGrid* grid_;
    QWidget* noteEditor_ = nullptr;
    TTotalGrid* totalsRow_;
    QWidget* marketBar_ = nullptr;
    controls::TTabSet* marketTabs_ = nullptr;
    controls::TCheckListEdit* categoryBox_ = nullptr;
    QScrollBar* columnBar_ = nullptr;
    std::vector<std::unique_ptr<controls::TSkinControl2013>> skins_;

    bool isMarketBarVisible_ = true;
    bool isTitleModeTabsVisible_ = false;
    bool isMarketTitleVisible_ = false;
    bool isNewStyle_ = false;
    int draggedTab_ = -1;
    QPointF dragStart_;
    TAutoScroll autoScroll_;
    QBasicTimer autoScrollTimer_;
    QDeadlineTimer usedLately_;
};

}  // namespace quotetable
