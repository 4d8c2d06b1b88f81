#include "tradeprog/board/PriceBoard.h"

#include <QBoxLayout>
#include <QMenu>
#include <QScrollBar>

#include <algorithm>

#include "controls/tabs/TabSet.h"
#include "tradeprog/board/BoardGrid.h"
#include "tradeprog/board/CodeSetForm.h"
#include "tradeprog/order/OrderDesk.h"

namespace tradeprog::board {

namespace {

constexpr int OwnCodes = -1, AllCodes = -2;  // what a tab shows; other values are the number of a group
constexpr int BottomHeight = 24, ScrollBarWidth = 90, TabPoints = 10;
constexpr int SaveDelay = 1000;

}  // namespace

TFrame_PriceGroup::TFrame_PriceGroup(TOrderDesk& desk, QWidget* parent)
    : QWidget(parent),
      desk_(desk),
      grid_(new TBoardGrid(desk.Quotes())),
      tabs_(new controls::TTabSet),
      scrollBar_(new QScrollBar(Qt::Horizontal)),
      own_(LoadOwnCodes()) {
    tabs_->SetBackgroundColor(Qt::black);
    tabs_->SetDitherBackground(false);
    tabs_->SetFont({QFont(QStringLiteral("宋体"), TabPoints), Qt::black});
    tabs_->SetSelectedColor(Qt::white);
    tabs_->SetUnselectedColor(controls::systemcolor::ButtonFace);
    tabs_->SetSelectedFontColor(controls::systemcolor::Navy);
    tabs_->setFixedHeight(BottomHeight);
    tabs_->GetTabs().AddObject(QStringLiteral("自选"), OwnCodes);
    tabs_->SetTabIndex(0);
    scrollBar_->setFixedWidth(ScrollBarWidth);
    scrollBar_->setFocusPolicy(Qt::NoFocus);
    scrollBar_->setPageStep(1);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(grid_, 1);
    auto* row = new QHBoxLayout;
    row->setSpacing(0);
    row->addWidget(tabs_, 1);
    row->addWidget(scrollBar_);
    column->addLayout(row);

    grid_->SetFontSize(LoadFontSize());
    grid_->SetColumns(LoadColumns());
    grid_->setContextMenuPolicy(Qt::CustomContextMenu);

    save_.setSingleShot(true);
    save_.setInterval(SaveDelay);
    connect(&save_, &QTimer::timeout, this, &TFrame_PriceGroup::Save);
    connect(tabs_, &controls::TTabSet::Click, this, &TFrame_PriceGroup::ShowTab);
    connect(grid_, &TBoardGrid::CodeSelected, this, &TFrame_PriceGroup::CodeSelected);
    connect(grid_, &TBoardGrid::Scrolled, this, &TFrame_PriceGroup::UpdateScrollBar);
    connect(grid_, &TBoardGrid::ColumnsChanged, this, [this] {
        columnsChanged_ = true;
        save_.start();
    });
    connect(grid_, &TBoardGrid::FontSizeChanged, this, [this] {
        fontChanged_ = true;
        save_.start();
    });
    connect(grid_, &QWidget::customContextMenuRequested, this, &TFrame_PriceGroup::ShowMenu);
    connect(scrollBar_, &QScrollBar::valueChanged, grid_, &TBoardGrid::SetLeftCol);
    connect(&desk_, &TOrderDesk::CodesLoaded, this, &TFrame_PriceGroup::TakeCodes);
    connect(&desk_, &TOrderDesk::QuoteArrived, grid_, &TBoardGrid::UpdateCode);
    connect(&desk_, &TOrderDesk::QuotesChecked, grid_, &TBoardGrid::InvalidateGrid);
    TakeCodes();
}

TFrame_PriceGroup::~TFrame_PriceGroup() {
    Save();  // also what a full disk has prevented before
}

void TFrame_PriceGroup::Save() {
    columnsChanged_ = columnsChanged_ && !SaveColumns(grid_->Columns());
    ownChanged_ = ownChanged_ && !SaveOwnCodes(own_);
    if (std::exchange(fontChanged_, false)) SaveFontSize(grid_->DisplayOptions().PriceFont.Font.pointSize());
}

void TFrame_PriceGroup::TakeCodes() {
    const QSignalBlocker quiet(tabs_);  // else the rows would change with each tab that is removed
    controls::TTabList& tabs = tabs_->GetTabs();
    // If the user has no codes of his own at this server, the board begins with all codes instead of none.
    const bool isFirst = tabs.Count() == 1 && !desk_.Codes().Codes().empty();
    const bool hasOwn = std::ranges::any_of(own_, [this](const TOwnCode& own) { return FindOwn(own); });
    const int chosen = isFirst && !hasOwn ? AllCodes : tabs.GetObject(tabs_->GetTabIndex());
    while (tabs.Count() > 1)
        tabs.Delete(tabs.Count() - 1);
    QList<int> groups;
    for (const TClientCode& code : desk_.Codes().Codes()) {
        if (code.Group < 0 || groups.contains(code.Group)) continue;
        groups += code.Group;
        tabs.AddObject(code.GroupName, code.Group);
    }
    if (!desk_.Codes().Codes().empty()) tabs.AddObject(QStringLiteral("全部"), AllCodes);
    int index = tabs.Count() - 1;
    while (index > 0 && tabs.GetObject(index) != chosen)
        --index;  // ends at the own codes if the group is gone
    tabs_->SetTabIndex(index);
    tabs_->RefitFirstVisibleTab();
    ShowTab();
}

const TClientCode* TFrame_PriceGroup::FindOwn(const TOwnCode& own) const {
    const TClientCode* const code = desk_.Codes().Find(own.Code);
    return code && code->Code == own.Code ? code : nullptr;
}

void TFrame_PriceGroup::ShowTab() {
    const int shown = tabs_->GetTabs().GetObject(tabs_->GetTabIndex());
    TOwnCodes rows;
    if (shown == OwnCodes) {
        for (TOwnCode& own : own_) {
            const TClientCode* const code = FindOwn(own);
            if (!code) continue;
            own.Name = code->Name;
            rows.push_back(own);
        }
    } else {
        for (const TClientCode& code : desk_.Codes().Codes())
            if (shown == AllCodes || code.Group == shown) rows.push_back({code.Name, code.Code});
    }
    grid_->SetRows(std::move(rows));
}

void TFrame_PriceGroup::ShowOwnCodesTab() {
    if (tabs_->GetTabIndex() == 0) return ShowTab();
    tabs_->SetTabIndex(0);
}

void TFrame_PriceGroup::UpdateScrollBar() {
    const int first = grid_->FixedCols(), last = std::max(first, grid_->MaxLeftCol());
    scrollBar_->setRange(first, last);
    scrollBar_->setValue(grid_->LeftCol());
    scrollBar_->setVisible(last > first);
}

void TFrame_PriceGroup::ShowMenu(const QPoint& position) {
    QMenu menu(this);
    menu.setToolTipsVisible(true);
    QAction* const own = menu.addAction(QStringLiteral("自选设置"), this, &TFrame_PriceGroup::ChooseOwnCodes);
    own->setEnabled(!desk_.Codes().Codes().empty());  // otherwise the dialog would drop all own codes
    own->setToolTip(OwnCodesHint());
    menu.addSeparator();
    menu.addAction(QStringLiteral("抬头宽度自适应"), this, &TFrame_PriceGroup::FitColumns);
    menu.exec(grid_->viewport()->mapToGlobal(position));
}

void TFrame_PriceGroup::ChooseOwnCodes() {
    // Another program in this folder may have changed the file.
    const TOwnCodes before = ownChanged_ ? own_ : LoadOwnCodes();
    TFrmPriceCodeSet form(desk_.Codes().Codes(), before, this);
    if (form.exec() != QDialog::Accepted) return;
    TOwnCodes own = form.GetOwnCodes();
    // Codes of other servers stay.
    std::ranges::copy_if(before, std::back_inserter(own),
                         [this](const TOwnCode& code) { return !FindOwn(code); });
    own_ = std::move(own);
    ownChanged_ = true;
    save_.start();
    ShowOwnCodesTab();
}

void TFrame_PriceGroup::FitColumns() {
    TColumns columns = grid_->Columns();
    for (TColInfo& column : columns)
        column.Width = -1;
    if (columns == grid_->Columns()) return;
    grid_->SetColumns(columns);
    columnsChanged_ = true;
    save_.start();
}

}  // namespace tradeprog::board
