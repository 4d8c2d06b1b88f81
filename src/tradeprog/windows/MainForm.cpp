#include "tradeprog/windows/MainForm.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QLabel>
#include <QPushButton>
#include <QScreen>
#include <QShortcut>
#include <QStackedWidget>
#include <QTabBar>
#include <QToolButton>

#include "controls/FontText.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "tradeprog/core/DayLog.h"
#include "tradeprog/core/Operations.h"
#include "tradeprog/windows/OptionsPage.h"
#include "tradeprog/windows/OrderWindows.h"
#include "tradeprog/windows/QuoteLadder.h"

namespace tradeprog {
namespace {

constexpr QSize SmallestSize{480, 290};

/// One line for each list: its name, "=", the widths of its columns.
QString WidthsFile() {
    return platform::AppPath(QStringLiteral("Tillbrook.LVS.Dat"));
}

}  // namespace

TMainForm::TMainForm(TTradeServer& server, const TLogon& logon)
    : server_(server), desk_(server, logon, LoadLocalParams()), prices_(server.GetPushAddress()) {
    const TClientSettings& settings = desk_.Settings();
    server_.SetLogging(settings.NeedTradeLog);
    setWindowTitle(
        QStringLiteral("%1(版本  %2)").arg(settings.ExchangeName, QApplication::applicationVersion()));
    setWindowFlag(Qt::Window);
    if (!settings.Font.isEmpty()) {
        controls::TColorFont font{this->font(), {}};
        controls::TextToFont(settings.Font, font);
        setFont(font.Font);
    }

    PageControl1 = new QTabBar;
    PageControl1->setDrawBase(false);
    PageControl1->setExpanding(false);
    PageControl1->setFocusPolicy(Qt::NoFocus);
    pages_ = new QStackedWidget;
    pages_->setMinimumSize(200, 100);  // not that of the widest page
    BuildPages();
    auto* middle = new QHBoxLayout;
    middle->setSpacing(0);
    middle->addWidget(pages_, 1);
    middle->addWidget(BuildOrderSide());
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(PageControl1);
    layout->addLayout(middle, 1);
    layout->addWidget(BuildStatusBar());
    resize(
        QSize(settings.Width, settings.Height).expandedTo(SmallestSize).boundedTo(screen()->availableSize()));
    if (settings.FormMaxFlog) setWindowState(Qt::WindowMaximized);
    ShowUser();

    connect(&prices_, &TPriceServer::Arrived, this, [this](const QString& line) {
        if (desk_.Settings().NeedPriceLog) AppLog().Write(QStringLiteral("收到行情回报: ") + line);
        desk_.TakePushLine(line);
    });
    connect(&prices_, &TPriceServer::Reconnected, this, [this] {
        if (PanelResponse->text().startsWith(QStringLiteral("服务器地址错误"))) ShowResponse({});
        ShowStatus();
        desk_.CheckAgain();
    });
    connect(&prices_, &TPriceServer::Lost, this, [this] {
        PanelFutureStatus->setText(QStringLiteral("行情中断"));  // prices and states on the screen are old
        PanelFutureStatus->setStyleSheet(QStringLiteral("color:%1").arg(controls::theme::ErrorText.name()));
    });
    connect(&prices_, &TPriceServer::Failed, this, &TMainForm::ShowResponse);
    prices_.SetSubscription(logon.User + QStringLiteral("|ALL"));

    connect(&desk_, &TOrderDesk::Answered, this, &TMainForm::ShowResponse);
    connect(&desk_, &TOrderDesk::QuoteArrived, this, [this](const QString& code) {
        if (code.compare(panel_->GetCode(), Qt::CaseInsensitive) != 0) return;
        const TClientQuote& quote = *desk_.Quotes().Find(code);
        ladder_->ShowQuote(&quote);
        PanelHint->setText(QStringLiteral("%1 最新:%2 涨跌:%3 持货:%4")
                               .arg(code, quote.Text(TClientQuote::Last), quote.Text(TClientQuote::Change),
                                    quote.Text(TClientQuote::OpenInterest)));
    });
    connect(&desk_, &TOrderDesk::StatusChanged, this, [this](const QString& status) {
        status_ = status;
        ShowStatus();
    });
    connect(&desk_, &TOrderDesk::Noticed, this,
            [](const QString& text) { foundation::GetDialogs().ShowMessage(text); });
    connect(
        &desk_, &TOrderDesk::LoggedOut, this,
        [this] {
            foundation::GetDialogs().ShowMessage(QStringLiteral("该客户号在别的地址登录，您被强迫下线"));
            End();
        },
        Qt::QueuedConnection);
    BuildKeys();
    desk_.LoadCodes();
    PageControl1->setCurrentIndex(3);  // the funds
    for (QToolButton* scroll : PageControl1->findChildren<QToolButton*>())
        scroll->setFocusPolicy(Qt::NoFocus);
    connect(PageControl1, &QTabBar::currentChanged, this, &TMainForm::ShowPage);
    ShowPage();
}

TMainForm::~TMainForm() = default;

void TMainForm::AddPage(const QString& caption, TQueryPage* page) {
    PageControl1->addTab(caption);
    pages_->addWidget(page);
    connect(page, &TQueryPage::Failed, this, &TMainForm::ShowResponse);
    connect(page, &TQueryPage::ExportWanted, this, &TMainForm::Export);
    connect(page, &TQueryPage::Typed, this, [this](const QString& text) { panel_->FocusCode(text); });
    connect(page, &TQueryPage::CloseWanted, this, [this](TOrderDraft order) {
        order.PositionNo.clear();  // an ordinary order, whichever position it closes
        panel_->Fill(order);
        panel_->FocusPrice();
    });
    connect(page, &TQueryPage::PositionChosen, this, [this, page](const TOrderDraft& position) {
        if (TUnitAppoint(desk_, position, this).exec() == QDialog::Accepted) page->Query();
    });
}

void TMainForm::BuildPages() {
    const QStringList orders = OrderTitles();
    const QString all = QStringLiteral("1000");
    const QStringList closes =
        QStringLiteral(
            "委托号;转让日期;转让时间;合约;买入/卖出;订货价;转让价;转让数量;转让盈亏;订货日期;订货时间")
            .split(u';');
    AddPage(QStringLiteral("F3 委托查询"), new TOrdersPage(desk_));
    AddPage(QStringLiteral("F4 成交查询"), new TFillsPage(desk_));
    AddPage(QStringLiteral("F6 订货查询"), new TPositionsPage(desk_));
    AddPage(QStringLiteral("F7 资金查询"), new TFundsPage(desk_));
    AddPage(QStringLiteral("F8 撤单查询"),
            new TListPage(desk_, QStringLiteral("ListViewWDOrder"), orders, {}, OpOrders,
                          {{}, QStringLiteral("34"), {}, {}, all}, true));
    AddPage(QStringLiteral("转让查询"),
            new TListPage(desk_, QStringLiteral("ListViewQueryDrop"), closes,
                          SideColor(closes, QStringLiteral("买入/卖出")), OpCloses, {}));
    AddPage(QStringLiteral("历史成交"), new THistoryPage(desk_));
    AddPage(QStringLiteral("当日明细"),
            new TListPage(desk_, QStringLiteral("ListView1"), orders, OrderColor(orders), OpOrders,
                          {{}, QStringLiteral("123456789ABC"), {}, {}, all}));
    auto* options = new TOptionsPage(desk_.Settings());
    PageControl1->addTab(QStringLiteral("选项"));
    pages_->addWidget(options);
    connect(options, &TOptionsPage::Changed, this, [this] {
        panel_->ApplyInputOrder();
        server_.SetLogging(desk_.Settings().NeedTradeLog);
        ShowUser();
        Store();
    });

    const platform::TIniFile widths =
        platform::TIniFile::FromBytes("[Widths]\r\n" + platform::ReadWholeFile(WidthsFile()));
    for (TClientList* list : pages_->findChildren<TClientList*>())
        list->ApplyWidths(widths.ReadString(QStringLiteral("Widths"), list->objectName()));
}

QWidget* TMainForm::BuildOrderSide() {
    orderSide_ = new QWidget;
    panel_ = new TOrderPanel(desk_, TOrderPanel::EKind::Main);
    ladder_ = new TQuoteLadder;
    auto* quick = new QPushButton(QStringLiteral("下单模式"));
    quick->setToolTip(QStringLiteral("只显示下单窗口"));
    quick->setFocusPolicy(Qt::NoFocus);
    toggleLadder_ = new QToolButton;
    toggleLadder_->setText(QStringLiteral("<"));
    toggleLadder_->setToolTip(QStringLiteral("显示 /  隐藏"));
    toggleLadder_->setFocusPolicy(Qt::NoFocus);
    toggleLadder_->setFixedWidth(12);
    toggleLadder_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
    connect(toggleLadder_, &QToolButton::clicked, this, [this] {
        showLadder_ = !showLadder_;
        ladder_->setVisible(showLadder_);
    });
    panel_->setFixedWidth(176);
    auto* left = new QVBoxLayout;
    left->setContentsMargins(0, 0, 0, 4);
    left->setSpacing(0);
    left->addWidget(panel_);
    left->addWidget(quick, 0, Qt::AlignHCenter);
    left->addStretch();
    auto* layout = new QHBoxLayout(orderSide_);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(left);
    layout->addWidget(toggleLadder_);
    layout->addWidget(ladder_);
    connect(quick, &QPushButton::clicked, this, &TMainForm::OpenQuickWindow);
    connect(panel_, &TOrderPanel::CodeChosen, this,
            [this](const QString& code) { ladder_->ShowQuote(desk_.Quotes().Find(code)); });
    connect(panel_, &TOrderPanel::Hinted, this, [this](const QString& text) { PanelHint->setText(text); });
    connect(ladder_, &TQuoteLadder::AskClicked, this, [this] { TakeLadder(ESide::Buy); });
    connect(ladder_, &TQuoteLadder::BidClicked, this, [this] { TakeLadder(ESide::Sell); });
    return orderSide_;
}

QWidget* TMainForm::BuildStatusBar() {
    auto* bar = new QWidget;
    auto* layout = new QHBoxLayout(bar);
    layout->setContentsMargins(8, 2, 8, 2);
    layout->setSpacing(16);
    for (QLabel** label : {&PanelUser, &PanelFutureStatus, &PanelResponse, &PanelHint}) {
        *label = new QLabel;
        (*label)->setTextFormat(Qt::PlainText);
        layout->addWidget(*label, label == &PanelResponse ? 1 : 0);
    }
    PanelResponse->setMinimumWidth(0);
    PanelResponse->setSizePolicy(QSizePolicy::Ignored, QSizePolicy::Preferred);
    PanelHint->setText(QStringLiteral("F5 刷新数据"));
    return bar;
}

void TMainForm::ShowUser() {
    const TLogon& logon = desk_.Logon();
    const QString text = desk_.Settings().ShowUserName
                             ? QStringLiteral("%1[%2]").arg(logon.DisplayName, logon.User)
                             : logon.User;
    PanelUser->setText(text);
    QApplication::setApplicationDisplayName(text);
}

TQueryPage* TMainForm::ActivePage() const {
    return qobject_cast<TQueryPage*>(pages_->currentWidget());
}

void TMainForm::ShowPage() {
    const bool orders = orderSide_->isAncestorOf(focusWidget());
    pages_->setCurrentIndex(PageControl1->currentIndex());
    TQueryPage* page = ActivePage();
    if (page && !(orders && page->TakesOrders())) page->ExportList()->setFocus();
    orderSide_->setVisible(page && page->TakesOrders());
    const bool isOrders = qobject_cast<TOrdersPage*>(page) != nullptr;
    toggleLadder_->setVisible(isOrders);
    ladder_->setVisible(isOrders && showLadder_);
    if (qobject_cast<THistoryPage*>(page) == nullptr) Refresh();
}

void TMainForm::Refresh() {
    TQueryPage* page = ActivePage();
    if (page == nullptr) return;
    ShowResponse({});  // of an earlier request
    page->ForgetSorting();
    page->Query();
}

void TMainForm::ShowStatus() {
    PanelFutureStatus->setStyleSheet({});
    PanelFutureStatus->setText(status_);
    PanelFutureStatus->setToolTip(QStringLiteral("交易所状态: ") + status_);
}

void TMainForm::ShowResponse(const QString& text) {
    PanelResponse->setText(text.simplified());
    PanelResponse->setToolTip(text);
}

void TMainForm::TakeLadder(ESide side) {
    TOrderDraft order;
    order.Side = side;
    order.OpenClose = EOpenClose::Open;
    order.Price = desk_.CounterPrice(panel_->GetCode(), side);
    order.Quantity = QStringLiteral("1");
    if (order.Price.isEmpty()) {
        PanelHint->setText(QStringLiteral("无此代码：") + panel_->GetCode());
        return;
    }
    panel_->Fill(order);
    panel_->FocusAmount();
}

void TMainForm::OpenQuickWindow() {
    if (!easy_) {
        easy_ = std::make_unique<TUnitEasy>(desk_);
        connect(easy_.get(), &TUnitEasy::Closed, this, [this] {
            if (!ended_) show();
        });
    }
    hide();
    dialogs::BringToFront(*easy_);
}

void TMainForm::Export() {
    const TQueryPage* page = ActivePage();
    if (page == nullptr || page->ExportList() == nullptr) return;
    const QString path =
        foundation::GetDialogs().AskSaveFile(QStringLiteral("导出"), {}, QStringLiteral("文本 (*.txt)"));
    QString error;
    if (!path.isEmpty() &&
        !platform::WriteFileSafely(path, platform::ToGbk(page->ExportList()->ToText()), &error))
        foundation::GetDialogs().ShowMessage(error);
}

void TMainForm::BuildKeys() {
    // Shortcuts, because the boxes have a use of their own for some of these keys.
    const auto key = [this](const QKeySequence& keys, auto act) {
        connect(new QShortcut(keys, this), &QShortcut::activated, this, [this, act] {
            PanelHint->setText(QStringLiteral("F5 刷新数据"));
            act();
        });
    };
    int page = 0;
    for (const Qt::Key pageKey : {Qt::Key_F3, Qt::Key_F4, Qt::Key_F6, Qt::Key_F7, Qt::Key_F8})
        key(pageKey, [this, page = page++] {
            if (PageControl1->currentIndex() == page)
                Refresh();
            else
                PageControl1->setCurrentIndex(page);
        });
    key(Qt::Key_F5, [this] { Refresh(); });
    key(Qt::CTRL | Qt::Key_E, [this] { Export(); });
}

void TMainForm::keyPressEvent(QKeyEvent* event) {
    event->ignore();  // Escape closes no trading window
}

void TMainForm::closeEvent(QCloseEvent* event) {
    event->ignore();
    if (ended_) return event->accept();
    const QString pending = desk_.IsSending() ? QStringLiteral("还有一笔委托没有得到答复。\n") : QString();
    if (foundation::GetDialogs().AskYesNo(pending + QStringLiteral("要退出%1吗？").arg(windowTitle()))) End();
}

void TMainForm::Store() {
    TClientSettings& settings = desk_.Settings();
    settings.FormMaxFlog = isMaximized();
    if (!isMaximized()) {
        settings.Width = width();
        settings.Height = height();
    }
    QString text, error;
    for (const TClientList* list : pages_->findChildren<TClientList*>())
        text += list->objectName() + u'=' + list->WidthsText() + QStringLiteral("\r\n");
    if (!SaveLocalParams(settings, &error) ||
        !platform::WriteFileSafely(WidthsFile(), platform::ToGbk(text), &error))
        foundation::ReportUnsaved(error);
}

void TMainForm::End() {
    if (std::exchange(ended_, true)) return;
    Store();
    hide();
    if (easy_) easy_->hide();
    server_.Logout(desk_.Logon().User);
    Q_EMIT Ended();
}

}  // namespace tradeprog
