#include "tradeprog/windows/MainForm.h"

#include <QApplication>
#include <QBoxLayout>
#include <QCloseEvent>
#include <QFile>
#include <QLabel>
#include <QMenu>
#include <QMenuBar>
#include <QScreen>
#include <QSplitter>
#include <QWindow>

#include "controls/FontText.h"
#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "tradeprog/core/DayLog.h"
#include "tradeprog/windows/OptionsPage.h"
#include "tradeprog/windows/OrderSidebar.h"
#include "tradeprog/windows/OrderWindows.h"
#include "tradeprog/windows/PageControl.h"
#include "tradeprog/windows/StandardPages.h"
#include "tradeprog/windows/StatusBar.h"
#include "tradeprog/windows/TrayIcon.h"

namespace tradeprog {
namespace {

constexpr QSize SmallestSize{480, 290};
constexpr int FollowTime = 1000;  // in ms, so that a burst of reports causes only one request
constexpr int LeastWithBoard = 460;
constexpr int SmallestBoard = 10;
/// In thousandths of the height. With more, the tabs would move when 自动单 opens, which needs the room.
constexpr int BoardShare = 440;
constexpr int FundsPage = 3;
constexpr int BoardBid = 14, BoardAsk = 16;  // columns of the board; the next one has the volume
const QString HelpMenu = QStringLiteral("帮助(&H)"), OptionsCaption = QStringLiteral("选项");

}  // namespace

TMainForm::TMainForm(TTradeServer& server, const TLogon& logon, const TPushTimes& times)
    : server_(server),
      desk_(server, logon, LoadLocalParams()),
      prices_(server.GetPushAddress(), times),
      title_(QStringLiteral("%1(版本  %2)")
                 .arg(desk_.Settings().ExchangeName, QApplication::applicationVersion())),
      keys_(*this),
      sidebar_(new TOrderSidebar(desk_)),
      pages_(new TPageControl(sidebar_)),
      statusBar_(new TStatusBar(desk_.Settings())),
      stored_(desk_.Settings()) {
    const TClientSettings& settings = desk_.Settings();
    server_.SetLogging(settings.NeedTradeLog);
    setWindowTitle(title_);
    setWindowFlag(Qt::Window);
    if (settings.Font.size() == controls::FontTextLength) {
        controls::TColorFont font{this->font(), {}};
        controls::TextToFont(settings.Font, font);
        setFont(font.Font);
    }
    splitter_ = new QSplitter(Qt::Vertical);
    splitter_->setChildrenCollapsible(false);
    splitter_->addWidget(pages_);
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(0, 0, 0, 0);
    layout->setSpacing(0);
    layout->addWidget(BuildTopBar());
    layout->addWidget(splitter_, 1);
    layout->addWidget(statusBar_);
    resize(
        QSize(settings.Width, settings.Height).expandedTo(SmallestSize).boundedTo(screen()->availableSize()));
    if (settings.FormMaxFlog) setWindowState(Qt::WindowMaximized);
    Panel_del = new QLabel(this);
    Panel_del->setFrameShape(QFrame::Box);
    Panel_del->setAutoFillBackground(true);
    Panel_del->setMargin(controls::theme::Margin);
    Panel_del->hide();
    AddTrayIcon(*this);
    connect(qApp, &QApplication::focusChanged, this, &TMainForm::TypeOn);

    BuildPages();
    ShowUser();
    FollowPrices();
    FollowDesk();
    desk_.LoadCodes();
    ShowAwaited();
    ShowActivePage();
}

void TMainForm::FollowPrices() {
    connect(&prices_, &TPriceServer::Arrived, this, [this](const QString& line) {
        // Quotes aren't logged: there are so many that reports and notices would be hard to find.
        if (desk_.Settings().NeedPriceLog && !line.startsWith(u'0'))
            AppLog().Write(QStringLiteral("收到行情回报: ") + line);
        desk_.TakePushLine(line);
    });
    connect(&prices_, &TPriceServer::Renewing, &desk_, &TOrderDesk::BeginQuotes);
    connect(&prices_, &TPriceServer::Checked, &desk_, &TOrderDesk::DropOldQuotes);
    connect(&prices_, &TPriceServer::Reconnected, this, [this](bool wasLost) {
        ForgetFailure();
        desk_.GoOn(wasLost);
        desk_.QueryQuote(sidebar_->Panel().GetCode());
    });
    connect(&desk_, &TOrderDesk::Stalled, &prices_, &TPriceServer::PassBacklog);
    connect(&prices_, &TPriceServer::Failed, &desk_, &TOrderDesk::QuotesLost);
    connect(&prices_, &TPriceServer::Failed, this, [this](const QString& error) {
        if (desk_.Settings().NeedPriceLog) AppLog().Write(QStringLiteral("行情线程发生意外: ") + error);
        ShowResponse(error);
    });
    prices_.SetSubscription(desk_.Logon().User + QStringLiteral("|ALL"));
}

void TMainForm::FollowDesk() {
    connect(&desk_, &TOrderDesk::Answered, this, &TMainForm::ShowResponse);
    connect(&desk_, &TOrderDesk::Reported, this, &TMainForm::ShowResponse);
    connect(&desk_, &TOrderDesk::Downloading, this, &TMainForm::ShowDownload);
    connect(&desk_, &TOrderDesk::DayBegun, this,
            [this] { ShowResponse({}); });  // has yesterday's order number
    followOrders_.setSingleShot(true);
    connect(&desk_, &TOrderDesk::OrdersChanged, this, [this] {
        if (!followOrders_.isActive()) followOrders_.start(FollowTime);
    });
    connect(&followOrders_, &QTimer::timeout, this, &TMainForm::FollowActivePage);
    connect(&desk_, &TOrderDesk::Renewed, this, &TMainForm::FollowActivePage);
    const auto showStatus = [this] { statusBar_->ShowExchange(status_, !desk_.HasQuotes()); };
    connect(&desk_, &TOrderDesk::QuotesChecked, this, showStatus);
    connect(&desk_, &TOrderDesk::StatusChanged, this, [this, showStatus](const QString& status) {
        if (std::exchange(status_, status) != status) showStatus();
    });
    for (const auto signal : {&TOrderDesk::CurrentChanged, &TOrderDesk::CodesLoaded})
        connect(&desk_, signal, this, &TMainForm::ShowAwaited);
    connect(&desk_, &TOrderDesk::CurrentChanged, this, [this] {
        if (const TQueryPage* page = pages_->Active(); page && desk_.IsCurrent(page->GetOperation()))
            ForgetFailure();
    });
    connect(&desk_, &TOrderDesk::Noticed, this,
            [](const QString& text) { foundation::GetDialogs().Tell(text); });
    connect(&desk_, &TOrderDesk::LoggedOut, this, [this] {
        // The warnings are collected before the pages handle this signal and stop, and shown afterwards.
        const QStringList texts =
            QStringList(QStringLiteral("该客户号在别的地址登录，您被强迫下线")) + GetLosses();
        const auto tell = [this, texts] {
            foundation::GetDialogs().ShowMessage(texts.join(u'\n'));
            End();
        };
        QMetaObject::invokeMethod(this, tell, Qt::QueuedConnection);
    });
}

TMainForm::~TMainForm() {
    disconnect(qApp, nullptr, this, nullptr);  // losing the focus must not call `TypeOn` any more
}

void TMainForm::SetBoard(QWidget* board) {
    board->setMinimumHeight(std::max(board->minimumHeight(), SmallestBoard));
    splitter_->insertWidget(0, board);
    splitter_->setSizes({BoardShare, 1000 - BoardShare});
    // The size saved by older versions has no room for the board.
    resize(size().expandedTo({0, LeastWithBoard}).boundedTo(screen()->availableSize()));
    statusBar_->SetBoard(board);
}

void TMainForm::TakeBoardCode(const QString& code, int field) {
    const bool isBid = field == BoardBid || field == BoardBid + 1,
               isAsk = field == BoardAsk || field == BoardAsk + 1;
    TOrderDraft order;
    order.Code = code;
    order.Side = isBid ? EBuySell::Sell : isAsk ? EBuySell::Buy : EBuySell::None;
    order.OpenClose = EOpenClose::Open;
    order.Quantity = QStringLiteral("1");
    sidebar_->Panel().Fill(order);
    sidebar_->Panel().TakePriceOnce();
    pages_->Show(0);
    sidebar_->Panel().FocusAmount();
}

void TMainForm::AddPage(const QString& caption, TQueryPage* page, const QKeySequence& key, bool hasTab,
                        const QString& before) {
    // Before the options, so that the last tab is always visible: the tab bar scrolls by its position.
    pages_->Add(caption, page, hasTab, before.isEmpty() ? OptionsCaption : before);
    if (!key.isEmpty()) keys_.Add(key, [this, page] { ShowPage(page); });
    connect(page, &TQueryPage::Failed, this, &TMainForm::ShowResponse);
    for (const auto signal : {&TQueryPage::Refreshed, &TQueryPage::NoticeChanged})
        connect(page, signal, this, &TMainForm::ShowAwaited);
    connect(page, &TQueryPage::Hinted, statusBar_, &TStatusBar::ShowHint);
    connect(page, &TQueryPage::Working, this, &TMainForm::ShowWorking);
    connect(page, &TQueryPage::ExportWanted, this, &TMainForm::Export);
    connect(page, &TQueryPage::Typed, &sidebar_->Panel(), &TOrderPanel::FocusCode);
    connect(page, &TQueryPage::CloseWanted, this, [this](TOrderDraft order, bool isClicked) {
        order.PositionNo.clear();  // an ordinary closing order, not for this position in particular
        if (order.Price.isEmpty()) order.Price = QStringLiteral("0");  // not that of an earlier order
        sidebar_->Panel().Fill(order);
        if (isClicked) sidebar_->Panel().FocusPrice();
    });
    connect(page, &TQueryPage::PositionChosen, this, [this](const TOrderDraft& position) {
        TUnitAppoint window(desk_, position, this);
        window.exec();
        sidebar_->Panel().FocusCode();  // so that another Enter doesn't close the position again
        typedAhead_ = std::move(window.KeysBehind);
        TypeOn();
    });
}

void TMainForm::SetTabVisible(const TQueryPage* page, bool on) {
    pages_->SetTabVisible(page, on);
}

void TMainForm::ShowPage(TQueryPage* page) {
    if (pages_->Active() == page)
        Refresh();
    else
        pages_->Show(page);
}

void TMainForm::AddCommand(const QString& menu, QAction* action) {
    addAction(action);  // the shortcut also works while the menu bar is hidden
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

void TMainForm::AddListCommand(QAction* action) {
    for (TReportList* list : pages_->findChildren<TReportList*>())
        list->addAction(action);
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
    menuBar_->setMinimumWidth(1);  // else the window grows when the progress of a download is shown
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
    const QString file = platform::AppPath(QStringLiteral("客户端说明文档.chm"));
    if (QFile::exists(file))
        command(HelpMenu, QStringLiteral("交易系统说明(&X)"), [file] {
            foundation::IDialogs& dialogs = foundation::GetDialogs();
            if (!dialogs.OpenDocument(file))
                dialogs.ShowMessage(QStringLiteral("没有程序可以打开 %1").arg(file));
        });
    return bar;
}

void TMainForm::BuildPages() {
    options_ = new TOptionsPage(desk_.Settings());
    pages_->Add(OptionsCaption, options_);
    AddStandardPages(*this);
    pages_->Show(FundsPage);
    connect(pages_, &TPageControl::Changed, this, &TMainForm::ShowActivePage);
    connect(options_, &TOptionsPage::Changed, this, [this] {
        sidebar_->Panel().ApplyInputOrder();
        server_.SetLogging(desk_.Settings().NeedTradeLog);
        ShowUser();
        Store();
    });
    connect(sidebar_, &TOrderSidebar::Hinted, statusBar_, &TStatusBar::ShowHint);
    connect(sidebar_, &TOrderSidebar::QuickWanted, this, &TMainForm::OpenQuickWindow);
    connect(&keys_, &TKeyCommands::Pressed, statusBar_, &TStatusBar::ShowUsualHint);
    keys_.Add(Qt::Key_F5, [this] { Refresh(); });
    keys_.Add(Qt::CTRL | Qt::Key_E, [this] { Export(); });
    keys_.Add(Qt::CTRL | Qt::Key_Tab, [this] { pages_->Step(1); });
    keys_.Add(Qt::CTRL | Qt::SHIFT | Qt::Key_Tab, [this] { pages_->Step(-1); });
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
        Panel_del->move(pages_->Stack()->mapTo(this, pages_->Stack()->rect().center()) -
                        Panel_del->rect().center());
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
    statusBar_->ShowUser(text);
    QApplication::setApplicationDisplayName(text);
}

void TMainForm::ShowActivePage() {
    const bool orders = sidebar_->isAncestorOf(focusWidget());
    TQueryPage* page = pages_->Active();
    if (page && page->ExportList() && !(orders && page->TakesOrders())) page->ExportList()->setFocus();
    sidebar_->Follow(page);
    ShowAwaited();
    if (page && page->QueriesWhenShown()) Refresh();
}

void TMainForm::FollowActivePage() {
    if (TQueryPage* page = pages_->Active(); page && page->isVisible()) page->Follow();
}

void TMainForm::Refresh() {
    TQueryPage* page = pages_->Active();
    if (page == nullptr) return;
    ShowResponse({});  // clears the message about an earlier request
    page->Refresh();
}

void TMainForm::ShowAwaited() {
    statusBar_->ShowAwaited(
        desk_.Codes().Codes().empty() ? QStringLiteral("正在等待服务器的合约表，收到后才能下单") : QString());
    const TQueryPage* page = pages_->Active();
    pages_->ShowNotice(page == nullptr ? QString()
                       : desk_.IsCurrent(page->GetOperation())
                           ? page->GetNotice()
                           : QStringLiteral("这里不是最新的：服务器没有送来新内容。按 F5 重新查询"));
}

void TMainForm::ShowResponse(const QString& text) {
    statusBar_->ShowResponse(text);
}

void TMainForm::ForgetFailure() {
    if (statusBar_->GetResponse().startsWith(NoServerText())) ShowResponse({});
}

TUnitEasy& TMainForm::QuickWindow() {
    if (!easy_) {
        easy_ = std::make_unique<TUnitEasy>(desk_);
        connect(easy_.get(), &TUnitEasy::Closed, this, [this] {
            if (ended_) return;
            TOrderDraft order;
            order.Code = easy_->GetCode();
            sidebar_->Panel().Fill(order);
            show();
            // Orders may have changed while this window was hidden.
            FollowActivePage();
            sidebar_->Panel().FocusCode();  // the other fields were filled in for another code
        });
    }
    return *easy_;
}

void TMainForm::OpenQuickWindow() {
    TUnitEasy& window = QuickWindow();
    window.PlaceOver(*this);
    hide();
    dialogs::BringToFront(window);
}

void TMainForm::Export() {
    const TQueryPage* page = pages_->Active();
    if (page == nullptr || page->ExportList() == nullptr) return;
    const QString path =
        foundation::GetDialogs().AskSaveFile(QStringLiteral("导出"), {}, QStringLiteral("文本 (*.txt)"));
    QString error;
    if (!path.isEmpty() && !platform::WriteFileSafely(path, platform::ToGbk(page->GetExport()), &error))
        foundation::GetDialogs().ShowMessage(error);
}

bool TMainForm::eventFilter(QObject* watched, QEvent* event) {
    // The empty part of the menu bar moves the window like the title.
    if (const auto* mouse = dynamic_cast<QMouseEvent*>(event);
        mouse && watched == menuBar_ &&
        (event->type() != QEvent::MouseButtonPress || !menuBar_->actionAt(mouse->position().toPoint())))
        Drag(*mouse);
    return TFormVSkin::eventFilter(watched, event);
}

void TMainForm::keyPressEvent(QKeyEvent* event) {
    if (BeginsOrder(*event)) sidebar_->Panel().FocusCode(event->text());
    event->ignore();  // Escape doesn't close the trading window
}

void TMainForm::TypeOn() {
    if (!isActiveWindow()) return;
    for (const auto& press : std::exchange(typedAhead_, {}))
        QApplication::sendEvent(focusWidget(), press.get());
}

QStringList TMainForm::GetLosses() const {
    QStringList losses{desk_.GetUnanswered()};
    for (const auto& warning : endWarnings_)
        losses.append(warning());
    losses.removeAll(QString());
    return losses;
}

void TMainForm::closeEvent(QCloseEvent* event) {
    event->ignore();
    if (ended_) return event->accept();
    const QStringList asked = GetLosses();
    const auto getChange = [&] {
        QStringList newer = GetLosses();
        newer.removeIf([&asked](const QString& loss) { return asked.contains(loss); });
        return newer.isEmpty() ? QString() : QStringLiteral("没有退出：\n%1").arg(newer.join(u'\n'));
    };
    const QString question = (asked + QStringList(QStringLiteral("要退出%1吗？").arg(title_))).join(u'\n');
    if (foundation::AskAndRecheck(
            question, getChange,
            asked.isEmpty() ? foundation::EAnswers::YesNo : foundation::EAnswers::NoByDefault, this))
        End();
}

void TMainForm::Store() {
    TClientSettings& settings = desk_.Settings();
    settings.FormMaxFlog = isMaximized();
    const QSize size = isMaximized() ? normalGeometry().size() : this->size();
    settings.Width = size.width();
    settings.Height = size.height();
    QString error;
    const bool isSaved = SaveLocalParams(settings, stored_, &error);
    if (isSaved) stored_ = settings;
    if (!isSaved || !pages_->StoreWidths(&error)) foundation::ReportUnsaved(error);
}

void TMainForm::End() {
    if (std::exchange(ended_, true)) return;
    AppLog().Write(desk_.GetUnanswered());
    foundation::ForgetUnsaved();
    Store();
    hide();
    if (easy_) easy_->hide();
    // After a logon elsewhere, a logout would end that one.
    if (!desk_.IsLoggedOut()) server_.Logout(desk_.Logon().User);
    Q_EMIT Ended();
}

}  // namespace tradeprog
