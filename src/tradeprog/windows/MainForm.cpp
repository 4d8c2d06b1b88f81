#include "tradeprog/windows/MainForm.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QFile>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QPushButton>
#include <QScreen>
#include <QShortcut>
#include <QSplitter>
#include <QStackedWidget>
#include <QStyleOptionTab>
#include <QTabBar>
#include <QToolButton>
#include <QWindow>

#include "controls/FontText.h"
#include "controls/skin/ColorCheckBox.h"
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
constexpr int FollowTime = 1000;  // one request for a burst of reports
constexpr int LeastWithBoard = 460;
constexpr int SmallestBoard = 10, BoardShare = 450;  // of 1000
constexpr int FixedStatusWidth = 80;
constexpr int BoardBid = 14, BoardAsk = 16;  // fields of the board's columns; each has its volume behind it
const QString HelpMenu = QStringLiteral("帮助(&H)"), OptionsCaption = QStringLiteral("选项");

/// One line for each list: its name, "=", the widths of its columns.
QString WidthsFile() {
    return platform::AppPath(QStringLiteral("Tillbrook.LVS.Dat"));
}

/// A page without a tab may be the current one.
class TPageTabs : public QTabBar {
protected:
    void initStyleOption(QStyleOptionTab* option, int index) const override {
        QTabBar::initStyleOption(option, index);
        if (!isTabVisible(index)) *option = QStyleOptionTab();
    }
};

}  // namespace

TMainForm::TMainForm(TTradeServer& server, const TLogon& logon)
    : server_(server),
      desk_(server, logon, LoadLocalParams()),
      prices_(server.GetPushAddress()),
      title_(QStringLiteral("%1(版本  %2)")
                 .arg(desk_.Settings().ExchangeName, QApplication::applicationVersion())),
      widths_(platform::TIniFile::FromBytes("[Widths]\r\n" + platform::ReadWholeFile(WidthsFile()))) {
    const TClientSettings& settings = desk_.Settings();
    server_.SetLogging(settings.NeedTradeLog);
    setWindowTitle(title_);
    setWindowFlag(Qt::Window);
    if (settings.Font.size() == controls::FontTextLength) {
        controls::TColorFont font{this->font(), {}};
        controls::TextToFont(settings.Font, font);
        setFont(font.Font);
    }

    PageControl1 = new TPageTabs;
    PageControl1->setDrawBase(false);
    PageControl1->setExpanding(false);
    PageControl1->setFocusPolicy(Qt::NoFocus);
    pages_ = new QStackedWidget;
    pages_->setMinimumSize(200, 100);  // not that of the widest page
    BuildPages();
    auto* lower = new QWidget;
    auto* middle = new QHBoxLayout;
    middle->setSpacing(0);
    middle->addWidget(pages_, 1);
    middle->addWidget(BuildOrderSide());
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    auto* column = new QVBoxLayout(lower);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(PageControl1);
    column->addLayout(middle, 1);
    splitter_ = new QSplitter(Qt::Vertical);
    splitter_->setChildrenCollapsible(false);
    splitter_->addWidget(lower);
    layout->addWidget(BuildTopBar());
    layout->addWidget(splitter_, 1);
    layout->addWidget(BuildStatusBar());
    resize(
        QSize(settings.Width, settings.Height).expandedTo(SmallestSize).boundedTo(screen()->availableSize()));
    if (settings.FormMaxFlog) setWindowState(Qt::WindowMaximized);
    ShowUser();
    Panel_del = new QLabel(this);
    Panel_del->setFrameShape(QFrame::Box);
    Panel_del->setAutoFillBackground(true);
    Panel_del->setMargin(controls::theme::Margin);
    Panel_del->hide();

    connect(&prices_, &TPriceServer::Arrived, this, [this](const QString& line) {
        // Quotes come all the time: reports and notices would drown in them.
        if (desk_.Settings().NeedPriceLog && !line.startsWith(u'0'))
            AppLog().Write(QStringLiteral("收到行情回报: ") + line);
        desk_.TakePushLine(line);
    });
    connect(&prices_, &TPriceServer::Reconnected, this, [this] {
        if (PanelResponse->text().startsWith(QStringLiteral("服务器地址错误"))) ShowResponse({});
        ShowStatus();
        desk_.CheckAgain();
        desk_.QueryQuote(panel_->GetCode());
    });
    connect(&prices_, &TPriceServer::Lost, this, [this] {
        desk_.LoseQuotes();
        ShowLadder();
        PanelFutureStatus->setText(QStringLiteral("行情中断"));  // prices and states on the screen are old
        PanelFutureStatus->setStyleSheet(QStringLiteral("color:%1").arg(controls::theme::ErrorText.name()));
    });
    connect(&prices_, &TPriceServer::Failed, this, [this](const QString& error) {
        if (desk_.Settings().NeedPriceLog) AppLog().Write(QStringLiteral("行情线程发生意外: ") + error);
        ShowResponse(error);
    });
    prices_.SetSubscription(logon.User + QStringLiteral("|ALL"));

    connect(&desk_, &TOrderDesk::Answered, this, &TMainForm::ShowResponse);
    connect(&desk_, &TOrderDesk::Reported, this, &TMainForm::ShowResponse);
    connect(&desk_, &TOrderDesk::Downloading, this, &TMainForm::ShowDownload);
    followOrders_.setSingleShot(true);
    connect(&desk_, &TOrderDesk::OrdersChanged, this, [this] {
        if (!followOrders_.isActive()) followOrders_.start(FollowTime);
    });
    connect(&followOrders_, &QTimer::timeout, this, [this] {
        if (TQueryPage* page = ActivePage(); page && page->isVisible()) page->Follow();
    });
    connect(&desk_, &TOrderDesk::QuoteArrived, this, [this](const QString& code) {
        if (code.compare(panel_->GetCode(), Qt::CaseInsensitive) != 0) return;
        const TClientQuote& quote = *desk_.Quotes().Find(code);
        ShowLadder();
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
            foundation::GetDialogs().ShowMessage(
                (QStringLiteral("该客户号在别的地址登录，您被强迫下线\n") + desk_.GetUnanswered()).trimmed());
            End();
        },
        Qt::QueuedConnection);
    BuildKeys();
    desk_.LoadCodes();
    PageControl1->setCurrentIndex(3);  // the funds
    for (QToolButton* scroll : PageControl1->findChildren<QToolButton*>())
        scroll->setFocusPolicy(Qt::NoFocus);
    connect(PageControl1, &QTabBar::currentChanged, this, &TMainForm::ShowActivePage);
    ShowActivePage();
}

TMainForm::~TMainForm() = default;

void TMainForm::SetBoard(QWidget* board) {
    board->setMinimumHeight(std::max(board->minimumHeight(), SmallestBoard));
    splitter_->insertWidget(0, board);
    splitter_->setSizes({BoardShare, 1000 - BoardShare});
    // The size that older installations have was made for the pages alone.
    resize(size().expandedTo({0, LeastWithBoard}).boundedTo(screen()->availableSize()));
    CheckBox1->show();
    connect(CheckBox1, &QCheckBox::toggled, board, &QWidget::setHidden);
}

void TMainForm::TakeBoardCode(const QString& code, int field) {
    const bool isBid = field == BoardBid || field == BoardBid + 1,
               isAsk = field == BoardAsk || field == BoardAsk + 1;
    TOrderDraft order;
    order.Code = code;
    order.Side = isBid ? EBuySell::Sell : isAsk ? EBuySell::Buy : EBuySell::None;
    order.OpenClose = EOpenClose::Open;
    order.Quantity = QStringLiteral("1");
    panel_->Fill(order);
    panel_->TakePriceOnce();
    PageControl1->setCurrentIndex(0);
    panel_->FocusAmount();
}

void TMainForm::AddPage(const QString& caption, TQueryPage* page, const QKeySequence& key, bool hasTab,
                        const QString& before) {
    // The last tab must be one that shows: the bar scrolls by its place.
    const QString next = before.isEmpty() ? OptionsCaption : before;
    int place = 0;
    while (place < PageControl1->count() && PageControl1->tabText(place) != next)
        ++place;
    pages_->insertWidget(place, page);
    PageControl1->insertTab(place, caption);
    PageControl1->setTabVisible(place, hasTab);
    ShowWidths(*page);
    if (!key.isEmpty()) AddKey(key, [this, page] { ShowPage(page); });
    connect(page, &TQueryPage::Failed, this, &TMainForm::ShowResponse);
    connect(page, &TQueryPage::Hinted, this, [this](const QString& text) { PanelHint->setText(text); });
    connect(page, &TQueryPage::Working, this, &TMainForm::ShowWorking);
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

void TMainForm::SetTabVisible(const TQueryPage* page, bool on) {
    PageControl1->setTabVisible(pages_->indexOf(page), on);
}

void TMainForm::ShowPage(TQueryPage* page) {
    const int place = pages_->indexOf(page);
    if (PageControl1->currentIndex() == place)
        Refresh();
    else
        PageControl1->setCurrentIndex(place);
}

void TMainForm::AddCommand(const QString& menu, QAction* action) {
    addAction(action);  // its shortcut holds while the bar is hidden too
    if (menu.isEmpty()) return menuBar_->insertAction(helpMenu_->menuAction(), action);
    QMenu* target = nullptr;
    for (QMenu* one : menuBar_->findChildren<QMenu*>(Qt::FindDirectChildrenOnly))
        if (one->title() == menu) target = one;
    if (target == nullptr) {
        target = new QMenu(menu, menuBar_);
        menuBar_->insertMenu(helpMenu_->menuAction(), target);
    }
    target->addAction(action);
}

void TMainForm::AddOptions(QWidget* group) {
    options_->AddGroup(group);
}

void TMainForm::SetDateText(const QString& text) {
    setWindowTitle(title_ + QStringLiteral("      ") + text);
}

void TMainForm::SetOpacity(double opacity) {
    setWindowOpacity(opacity);
    QuickWindow().setWindowOpacity(opacity);
}

QWidget* TMainForm::BuildTopBar() {
    auto* bar = new QWidget;
    menuBar_ = new QMenuBar;
    menuBar_->setNativeMenuBar(false);
    menuBar_->installEventFilter(this);
    helpMenu_ = menuBar_->addMenu(HelpMenu);
    PanelProgressBar = new QLabel;
    PanelProgressBar->setTextFormat(Qt::PlainText);
    PanelProgressBar->hide();
    auto* layout = new QHBoxLayout(bar);
    layout->setContentsMargins(0, 0, 8, 0);
    layout->addWidget(menuBar_, 1);
    layout->addWidget(PanelProgressBar);

    const auto command = [this](const QString& menu, const QString& caption, auto act) {
        auto* action = new QAction(caption, this);
        connect(action, &QAction::triggered, this, act);
        AddCommand(menu, action);
    };
    command({}, QStringLiteral("刷新(&Z)"), &TMainForm::Refresh);
    command({}, QStringLiteral("下单模式(&X)"), &TMainForm::OpenQuickWindow);
    command(HelpMenu, QStringLiteral("交易系统说明(&X)"), [] {
        foundation::IDialogs& dialogs = foundation::GetDialogs();
        const QString file = platform::AppPath(QStringLiteral("客户端说明文档.chm"));
        if (!QFile::exists(file))
            dialogs.ShowMessage(QStringLiteral("未找到说明文件!"), QStringLiteral("确定"));
        else if (!dialogs.OpenDocument(file))
            dialogs.ShowMessage(QStringLiteral("没有程序可以打开 %1").arg(file));
    });
    return bar;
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
    options_ = new TOptionsPage(desk_.Settings());
    PageControl1->addTab(OptionsCaption);
    pages_->addWidget(options_);
    connect(options_, &TOptionsPage::Changed, this, [this] {
        panel_->ApplyInputOrder();
        server_.SetLogging(desk_.Settings().NeedTradeLog);
        ShowUser();
        Store();
    });
}

void TMainForm::ShowWidths(QWidget& page) const {
    for (TReportList* list : page.findChildren<TReportList*>())
        list->ApplyWidths(widths_.ReadString(QStringLiteral("Widths"), list->objectName()));
}

QWidget* TMainForm::BuildOrderSide() {
    orderSide_ = new QWidget;
    panel_ = new TOrderPanel(desk_, TOrderPanel::EKind::Main);
    ladder_ = new TQuoteLadder;
    quickButton_ = new QPushButton(QStringLiteral("下单模式"));
    quickButton_->setToolTip(QStringLiteral("只显示下单窗口"));
    quickButton_->setFocusPolicy(Qt::NoFocus);
    toggleLadder_ = new QToolButton;
    toggleLadder_->setText(QStringLiteral("<"));
    toggleLadder_->setToolTip(QStringLiteral("显示 /  隐藏"));
    toggleLadder_->setFocusPolicy(Qt::NoFocus);
    toggleLadder_->setFixedWidth(12);
    toggleLadder_->setSizePolicy(QSizePolicy::Fixed, QSizePolicy::Ignored);
    connect(toggleLadder_, &QToolButton::clicked, this, [this] {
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
    auto* layout = new QHBoxLayout(orderSide_);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addLayout(left);
    layout->addWidget(toggleLadder_);
    layout->addWidget(ladder_);
    connect(quickButton_, &QPushButton::clicked, this, &TMainForm::OpenQuickWindow);
    connect(panel_, &TOrderPanel::CodeChosen, this, &TMainForm::ShowLadder);
    connect(panel_, &TOrderPanel::Hinted, this, [this](const QString& text) { PanelHint->setText(text); });
    connect(ladder_, &TQuoteLadder::AskClicked, this, [this] { TakeLadder(EBuySell::Buy); });
    connect(ladder_, &TQuoteLadder::BidClicked, this, [this] { TakeLadder(EBuySell::Sell); });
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
    if (!desk_.Settings().FutureStatusWidthAutoAdjust) PanelFutureStatus->setFixedWidth(FixedStatusWidth);
    CheckBox1 = new controls::TColorCheckBox(QStringLiteral("隐藏行情"));
    CheckBox1->setFocusPolicy(Qt::NoFocus);
    CheckBox1->hide();
    layout->addWidget(CheckBox1);
    return bar;
}

void TMainForm::ShowLadder() {
    const TClientCode* code = desk_.Codes().Find(panel_->GetCode());
    ladder_->ShowQuote(code ? desk_.Quotes().Find(code->Code) : nullptr, code);
}

void TMainForm::ShowDownload(const QString& caption, int percent) {
    PanelProgressBar->setVisible(percent < 100);
    PanelProgressBar->setText(caption + u' ' +
                              (percent < 0 ? QStringLiteral("连接...") : QStringLiteral("%%1").arg(percent)));
}

void TMainForm::ShowWorking(const QString& text) {
    if (!text.isEmpty()) {
        focusBefore_ = focusWidget();
        Panel_del->setText(text);
        Panel_del->adjustSize();
        Panel_del->move(pages_->mapTo(this, pages_->rect().center()) - Panel_del->rect().center());
        Panel_del->raise();
    }
    Panel_del->setVisible(!text.isEmpty());
    pnlClient->setEnabled(text.isEmpty());
    if (text.isEmpty() && focusBefore_) focusBefore_->setFocus();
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

void TMainForm::ShowActivePage() {
    const bool orders = orderSide_->isAncestorOf(focusWidget());
    pages_->setCurrentIndex(PageControl1->currentIndex());
    TQueryPage* page = ActivePage();
    if (page && page->ExportList() && !(orders && page->TakesOrders())) page->ExportList()->setFocus();
    orderSide_->setVisible(page && page->TakesOrders());
    const TPanelUse* use = page ? page->GetPanelUse() : nullptr;
    panel_->SetUse(use);
    quickButton_->setHidden(use != nullptr);
    ladder_->setVisible(showLadder_ && qobject_cast<TOrdersPage*>(page) != nullptr);
    if (page && page->QueriesWhenShown()) Refresh();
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

void TMainForm::TakeLadder(EBuySell side) {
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

TUnitEasy& TMainForm::QuickWindow() {
    if (!easy_) {
        easy_ = std::make_unique<TUnitEasy>(desk_);
        connect(easy_.get(), &TUnitEasy::Closed, this, [this] {
            if (ended_) return;
            TOrderDraft order;
            order.Code = easy_->GetCode();
            panel_->Fill(order);
            show();
        });
    }
    return *easy_;
}

void TMainForm::OpenQuickWindow() {
    hide();
    dialogs::BringToFront(QuickWindow());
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
    int page = 0;
    for (const Qt::Key key : {Qt::Key_F3, Qt::Key_F4, Qt::Key_F6, Qt::Key_F7, Qt::Key_F8})
        AddKey(key, [this, page = static_cast<TQueryPage*>(pages_->widget(page++))] { ShowPage(page); });
    AddKey(Qt::Key_F5, [this] { Refresh(); });
    AddKey(Qt::CTRL | Qt::Key_E, [this] { Export(); });
}

void TMainForm::AddKey(const QKeySequence& keys, std::function<void()> act) {
    connect(new QShortcut(keys, this), &QShortcut::activated, this, [this, act] {
        PanelHint->setText(QStringLiteral("F5 刷新数据"));
        act();
    });
}

bool TMainForm::eventFilter(QObject* watched, QEvent* event) {
    if (watched == menuBar_ && event->type() == QEvent::MouseButtonPress && !isMaximized() &&
        windowHandle()) {
        const auto* press = static_cast<QMouseEvent*>(event);
        if (press->button() == Qt::LeftButton && menuBar_->actionAt(press->position().toPoint()) == nullptr)
            windowHandle()
                ->startSystemMove();  // the bar behind its entries moves the window like the caption
    }
    return TFormVSkin::eventFilter(watched, event);
}

void TMainForm::keyPressEvent(QKeyEvent* event) {
    event->ignore();  // Escape closes no trading window
}

void TMainForm::closeEvent(QCloseEvent* event) {
    event->ignore();
    if (ended_) return event->accept();
    QStringList lines{desk_.GetUnanswered()};
    for (const auto& warning : endWarnings_)
        lines.append(warning());
    lines.append(QStringLiteral("要退出%1吗？").arg(title_));
    lines.removeAll(QString());
    if (foundation::GetDialogs().AskYesNo(lines.join(u'\n'))) End();
}

void TMainForm::Store() {
    TClientSettings& settings = desk_.Settings();
    settings.FormMaxFlog = isMaximized();
    if (!isMaximized()) {
        settings.Width = width();
        settings.Height = height();
    }
    QString text, error;
    for (const TReportList* list : pages_->findChildren<TReportList*>())
        text += list->objectName() + u'=' + list->WidthsText() + QStringLiteral("\r\n");
    if (!SaveLocalParams(settings, &error) ||
        !platform::WriteFileSafely(WidthsFile(), platform::ToGbk(text), &error))
        foundation::ReportUnsaved(error);
}

void TMainForm::End() {
    if (std::exchange(ended_, true)) return;
    AppLog().Write(desk_.GetUnanswered());
    Store();
    hide();
    if (easy_) easy_->hide();
    // It would end the newer logon elsewhere.
    if (!desk_.IsLoggedOut()) server_.Logout(desk_.Logon().User);
    Q_EMIT Ended();
}

}  // namespace tradeprog
