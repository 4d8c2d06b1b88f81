#include "tradeprog/windows/OrderSidebar.h"

#include <QBoxLayout>
#include <QPushButton>
#include <QToolButton>

#include "dialogs/Note.h"
#include "tradeprog/windows/QueryPages.h"
#include "tradeprog/windows/QuoteLadder.h"

namespace tradeprog {

TOrderSidebar::TOrderSidebar(TOrderDesk& desk)
    : desk_(desk),
      panel_(new TOrderPanel(desk, TOrderPanel::EKind::Main)),
      ladder_(new TQuoteLadder),
      quickButton_(new QPushButton(QStringLiteral("下单模式"))) {
    // The rest of the sidebar is empty, and a note there covers less of the page's lists.
    for (QWidget* used : std::initializer_list<QWidget*>{panel_, quickButton_, ladder_})
        dialogs::KeepFreeOfNotes(*used);
    quickButton_->setToolTip(QStringLiteral("只显示下单窗口"));
    quickButton_->setFocusPolicy(Qt::NoFocus);
    auto* toggleLadder = new QToolButton;
    toggleLadder->setText(QStringLiteral("<"));
    toggleLadder->setToolTip(QStringLiteral("显示 /  隐藏"));
    toggleLadder->setFocusPolicy(Qt::NoFocus);
    toggleLadder->setFixedWidth(12);
    toggleLadder->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
    connect(toggleLadder, &QToolButton::clicked, this, [this] {
        showLadder_ = ladder_->isHidden();
        ladder_->setVisible(showLadder_);
    });
    panel_->setFixedWidth(176);
    auto* left = new QVBoxLayout;
    left->setContentsMargins(0, 0, 0, 4);
    left->setSpacing(0);
    left->addWidget(panel_);
    left->addWidget(quickButton_, 0, Qt::AlignHCenter);
    left->addStretch();
    auto* layout = new QHBoxLayout(this);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(left);
    layout->addWidget(toggleLadder);
    layout->addWidget(ladder_);
    connect(quickButton_, &QPushButton::clicked, this, &TOrderSidebar::QuickWanted);
    connect(panel_, &TOrderPanel::CodeChosen, this, &TOrderSidebar::ShowLadder);
    connect(panel_, &TOrderPanel::Hinted, this, &TOrderSidebar::Hinted);
    connect(ladder_, &TQuoteLadder::AskClicked, this, [this] { TakeLadder(EBuySell::Buy); });
    connect(ladder_, &TQuoteLadder::BidClicked, this, [this] { TakeLadder(EBuySell::Sell); });
    connect(&desk_, &TOrderDesk::QuoteArrived, this, &TOrderSidebar::TakeQuote);
    for (const auto signal : {&TOrderDesk::QuotesChecked, &TOrderDesk::CodesLoaded})
        connect(&desk_, signal, this, &TOrderSidebar::ShowLadder);
}

void TOrderSidebar::Follow(const TQueryPage* page) {
    setVisible(page && page->TakesOrders());
    const TPanelUse* use = page ? page->GetPanelUse() : nullptr;
    panel_->SetUse(use);
    quickButton_->setHidden(use != nullptr);
    ladder_->setVisible(showLadder_ && qobject_cast<const TOrdersPage*>(page) != nullptr);
}

void TOrderSidebar::ShowLadder() {
    const TClientCode* code = desk_.Codes().Find(panel_->GetCode());
    ladder_->ShowQuote(code ? desk_.Quotes().Find(code->Code) : nullptr,
                       code ? desk_.GetLimits(*code) : TPriceLimits());
}

void TOrderSidebar::TakeQuote(const QString& code) {
    if (code.compare(panel_->GetCode(), Qt::CaseInsensitive) != 0) return;
    const TClientQuote& quote = *desk_.Quotes().Find(code);
    ShowLadder();
    Q_EMIT Hinted(QStringLiteral("%1 最新:%2 涨跌:%3 持货:%4")
                      .arg(code, quote.Text(TClientQuote::Last), quote.Text(TClientQuote::Change),
                           quote.Text(TClientQuote::OpenInterest)));
}

void TOrderSidebar::TakeLadder(EBuySell side) {
    TOrderDraft order;
    order.Side = side;
    order.OpenClose = EOpenClose::Open;
    order.Price = desk_.CounterPrice(panel_->GetCode(), side);
    order.Quantity = QStringLiteral("1");
    if (order.Price.isEmpty()) {
        const bool isKnown = desk_.Codes().Find(panel_->GetCode()) != nullptr;
        Q_EMIT Hinted((isKnown ? QStringLiteral("没有最新行情：") : QStringLiteral("无此代码：")) +
                      panel_->GetCode());
        return;
    }
    panel_->Fill(order);
    panel_->FocusAmount();
}

}  // namespace tradeprog
