// Bars, heights and colours around the grid of a quote table.

#include <algorithm>

#include "controls/skin/SkinControl2013.h"
#include "controls/TextFont.h"
#include "quotetable/grid/TotalsRow.h"
#include "quotetable/group/PriceGroup.h"

namespace quotetable {

namespace {

constexpr int RightBarWidth = 160;
constexpr int SmallestBarWidth = 44;
constexpr int ColumnBarWidth = 90;  // beside the filter

int FontHeight(const QFont& font) {
    return controls::TTextFont::Get(font)->Height();
}

void SetBackground(QWidget& widget, const QColor& color) {
    QPalette palette = widget.palette();
    palette.setColor(QPalette::Window, color);
    widget.setPalette(palette);
    widget.setAutoFillBackground(true);
}

}  // namespace

void TPriceGroup::ArrangeBars() {
    constexpr int titleRoom = 8;
    constexpr int marketRoom = 9;
    marketTitle_->setFixedHeight(FontHeight(marketTitleFont_.Font) + titleRoom);
    marketTitle_->setVisible(isMarketTitleVisible_);
    titleTabs_->setFixedHeight(FontHeight(titleTabs_->GetFont().Font) + titleRoom);
    titleTabs_->setVisible(isTitleModeTabsVisible_ && titleTabs_->GetTabs().Count() > 1);
    marketBar_->setFixedHeight(FontHeight(marketTabs_->GetFont().Font) + marketRoom);
    marketBar_->setVisible(isMarketBarVisible_ && !isFrozen_);
    UpdateScrollBar();
}

void TPriceGroup::UpdateScrollBar() {
    const int first = grid_->FixedCols();
    const int last = std::max(grid_->MaxLeftCol(), first);
    {
        const QSignalBlocker blocker(columnBar_);
        columnBar_->setRange(first, last);
        columnBar_->setPageStep(std::max(grid_->VisibleColCount(), 1));
        columnBar_->setValue(grid_->LeftCol());
    }
    const bool hasFilter = categoryBox_->GetItems().size() > 1;
    const bool hasBar = last > first;
    categoryBox_->setVisible(hasFilter);
    columnBar_->setVisible(hasBar);
    categoryBox_->setFixedWidth(RightBarWidth - (hasBar ? ColumnBarWidth : 0));
    // In a narrow page the market tabs get most of the room.
    const int barRoom = width() / 3 - (hasFilter ? categoryBox_->width() : 0);
    columnBar_->setFixedWidth(
        std::clamp(barRoom, SmallestBarWidth, hasFilter ? ColumnBarWidth : RightBarWidth));
}

void TPriceGroup::ApplyColors() {
    const QColor color = grid_->FixedColor();
    for (QWidget* widget :
         {static_cast<QWidget*>(this), top_, marketBar_, static_cast<QWidget*>(marketTitle_)})
        SetBackground(*widget, color);
    QPalette palette = marketTitle_->palette();
    palette.setColor(QPalette::WindowText, marketTitleFont_.Color);
    marketTitle_->setPalette(palette);

    palette = categoryBox_->palette();
    const QColor base = isNewStyle_ ? QColor(Qt::black) : marketTabs_->GetUnselectedColor();
    palette.setColor(QPalette::Base, base);
    palette.setColor(QPalette::Text, isNewStyle_ ? QColor(Qt::white) : marketTabs_->GetFont().Color);
    categoryBox_->setPalette(palette);
    categoryBox_->setFont(marketTabs_->GetFont().Font);
}

void TPriceGroup::SetMarketTitleFont(const controls::TColorFont& font) {
    marketTitleFont_ = font;
    marketTitle_->setFont(controls::SubstituteFont(font.Font));
    ApplyColors();
    ArrangeBars();
}

void TPriceGroup::SetNewStyle(bool on) {
    if (on == isNewStyle_) return;
    isNewStyle_ = on;
    skins_.clear();
    if (on) {
        auto bars = std::make_unique<controls::TSkinScrollBar2013>(this);
        bars->AttachScrollBars(grid_);
        skins_.push_back(std::move(bars));
        auto columnBar = std::make_unique<controls::TSkinScControl2013>(this);
        columnBar->AttachScrollBar(columnBar_);
        skins_.push_back(std::move(columnBar));
        auto filter = std::make_unique<controls::TSkinEdit2013>(this);
        filter->AttachControl(categoryBox_);
        skins_.push_back(std::move(filter));
    }
    // The dark scroll bar fills the whole height of the strip. A plain one would be too thick then.
    columnBar_->setSizePolicy(QSizePolicy::Fixed, on ? QSizePolicy::Expanding : QSizePolicy::Fixed);
    grid_->SetStyle2013(on);
    marketTabs_->SetImageStyle(on);
    titleTabs_->SetImageStyle(on);
    categoryBox_->SetButtonImageVisible(on);
    ApplyColors();
    ArrangeBars();
}

bool TPriceGroup::IsTotalsRowVisible() const {
    return !totalsRow_->isHidden();
}

void TPriceGroup::SetTotalsRowVisible(bool on) {
    totalsRow_->setVisible(on);
}

void TPriceGroup::SetMarketBarVisible(bool on) {
    isMarketBarVisible_ = on;
    ArrangeBars();
}

void TPriceGroup::SetTitleModeTabsVisible(bool on) {
    isTitleModeTabsVisible_ = on;
    ArrangeBars();
}

void TPriceGroup::SetMarketTitleVisible(bool on) {
    isMarketTitleVisible_ = on;
    ArrangeBars();
}

}  // namespace quotetable
