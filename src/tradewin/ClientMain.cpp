#include "tradewin/ClientMain.h"

#include <QAction>
#include <QBoxLayout>
#include <QScreen>
#include <QTextDocument>
#include <QToolButton>

#include <algorithm>

#include "controls/skin/ColorCheckBox.h"
#include "controls/skin/Theme.h"
#include "dialogs/Note.h"
#include "dialogs/ReachedFields.h"
#include "foundation/Times.h"
#include "platform/Paths.h"
#include "tradewin/AccountPages.h"
#include "tradewin/ClientLogin.h"
#include "tradewin/CounterPages.h"
#include "tradewin/OrderPage.h"
#include "tradewin/UsualTrans.h"
#include "tradewin/WaitForAnswer.h"
#include "trading/BusinessLog.h"

namespace tradewin {

namespace theme = controls::theme;

namespace {

constexpr int MaxLogLines = 500, LogHeight = 75;
constexpr int LogWait = 50;     // ms; one layout for lines that come together
constexpr int OwnLastTabs = 2;  // password and bill

QWidget* MakeToolButton(QAction& tool) {
    auto* button = new QToolButton;
    button->setDefaultAction(&tool);
    button->setAutoRaise(true);
    return button;
}

QWidget* MakeCheckBox(QAction& tool) {
    auto* box = new controls::TColorCheckBox(tool.text());
    const auto follow = [box, &tool] {
        box->setChecked(tool.isChecked());
        box->setEnabled(tool.isEnabled());
        box->setToolTip(tool.toolTip());
        // Without a parent, the box would become a window of its own.
        if (!tool.isVisible() || box->parentWidget()) box->setVisible(tool.isVisible());
    };
    follow();
    QObject::connect(&tool, &QAction::changed, box, follow);
    QObject::connect(box, &QCheckBox::clicked, &tool, &QAction::trigger);
    return box;
}

}  // namespace

TfrmClient::TfrmClient(datacenter::TMarketServices& services, const tradedesk::TDeskRegistry& registry,
                       QWidget* parent)
    : QWidget(parent),
      services_(services),
      PageControl1(new QTabWidget),
      TabSheetUT(new TCounterPages(*this)),
      lstLog(new QListWidget) {
    setWindowTitle(QStringLiteral("交易客户端"));
    dialogs::PreferFreeOfNotes(*this);
    PageControl1->setMinimumHeight(120);  // leaves room for the lists while the log is open
    PageControl1->setDocumentMode(true);
    PageControl1->addTab(TabSheetUT, QStringLiteral("交易"));
    PageControl1->addTab(MakePasswordPage(*this), QStringLiteral("密码修改"));
    PageControl1->addTab(MakeBillPage(*this), QStringLiteral("结算帐单"));
    lstLog->setFixedHeight(LogHeight);
    lstLog->setUniformItemSizes(true);
    lstLog->hide();
    showLog_.setSingleShot(true);
    connect(&showLog_, &QTimer::timeout, this, &TfrmClient::ShowNewLines);

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(MakeToolBar());
    column->addWidget(PageControl1, 1);
    column->addWidget(lstLog);

    connect(PageControl1, &QTabWidget::currentChanged, this, &TfrmClient::RefreshShownPages);
    connect(&session_, &trading::TTradeSession::AccountAdded, this, &TfrmClient::RefreshShownPages);
    connect(&session_.Hub(), &trading::TCounterHub::Reconnected, this, &TfrmClient::RefreshShownPages);
    connect(
        TabSheetUT, &TCounterPages::CloseWanted, this,
        [this](const QString& account, const QString& code, trading::EBuySell side, const QString& amount) {
            auto* const window = new TfrmUsualTrans(*this, this->window());
            window->PresetClose(account, code, side, amount);
            ShowOrderWindow(window);
        });
    session_.Hub().SetWait(WaitForAnswer);
    for (int type = 0; type < trading::CounterTypeCount; ++type)
        session_.Hub().RegisterCallback(
            trading::ECounterType(type), this,
            [this](const trading::TCounterEvent& event) { OnAdapterEvent(event); });
    for (const tradedesk::TDeskRegistry::TBuild& build : registry.GetAll())
        build(*this);
}

TfrmClient::~TfrmClient() {
    // Logged, as an update or an end signal ends the program without a question.
    if (const QString warning = GetEndWarning(); !warning.isEmpty())
        AddLog(QStringLiteral("程序退出时：") + warning);
    // These objects use the window, so they are destroyed before it.
    delete usual_;
    delete orderWindow_;
    delete closingWindow_;
    joined_.clear();
    delete PageControl1;
}

QWidget* TfrmClient::MakeToolBar() {
    auto* bar = new QWidget;
    auto* row = new QHBoxLayout(bar);
    tools_ = row;
    row->setContentsMargins(4, 2, 5, 2);
    row->setSpacing(4);
    const auto add = [&](const QString& caption, auto click) {
        auto* button = new QToolButton;
        button->setText(caption);
        button->setAutoRaise(true);
        button->setFocusPolicy(Qt::TabFocus);
        connect(button, &QToolButton::clicked, this, click);
        row->addWidget(button);
        return button;
    };
    auto* const order = add(QStringLiteral("普通交易"), [this] { OpenOrderWindow(); });
    dialogs::KeepFreeOfNotes(*order);  // else an order could be typed into the form of another server
    add(QStringLiteral("交易帐户"), [this] { LoginAccount(); });
    row->addStretch();  // `AddTool` inserts the tools of other libraries before it
    btnShowLog = add(QStringLiteral("操作流水"), [this] {
        lstLog->setVisible(!lstLog->isVisible());
        btnShowLog->setPalette({});
        btnShowLog->setToolTip({});
    });
    add(QStringLiteral("隐   藏"), [this] { Q_EMIT HideWanted(); });
    return bar;
}

void TfrmClient::ShowTradePanel() {
    if (session_.Accounts().empty()) return LoginAccount();
    RefreshShownPages();
}

void TfrmClient::LoginAccount() {
    TfrmClientLogin(session_, window()).exec();
}

TfrmUsualTrans* TfrmClient::OpenOrderWindow() {
    auto* window = qobject_cast<TfrmUsualTrans*>(usual_);
    if (!window) usual_ = window = new TfrmUsualTrans(*this, this->window());
    ShowOrderWindow(window);
    return window;
}

void TfrmClient::ShowOrderWindow(tradedesk::TOrderForm* window) {
    QPointer<QWidget>& shown = window->IsPreset() ? closingWindow_ : orderWindow_;
    if (shown != window && window->IsPreset()) delete shown;
    if (shown && shown != window) shown->hide();  // keeps its input until it is opened again
    shown = window;
    window->setAttribute(Qt::WA_DeleteOnClose);
    const bool isBeside = window->IsPreset() && orderWindow_ && orderWindow_->isVisible();
    if (isBeside) dialogs::SelectOnReturn(*orderWindow_);
    if (!window->isVisible()) {
        constexpr QPoint Aside(40, 40);
        window->adjustSize();
        const QRect screen = this->window()->screen()->availableGeometry();
        QRect place = window->rect();
        place.moveCenter(screen.center());
        if (isBeside) place.moveTopLeft(orderWindow_->pos() + Aside);
        place.moveRight(std::min(place.right(), screen.right()));
        place.moveBottom(std::min(place.bottom(), screen.bottom()));
        window->move(place.topLeft());
    }
    window->show();
    dialogs::BringToFront(*window);
}

void TfrmClient::AddService(std::unique_ptr<QObject> service) {
    joined_.push_back(std::move(service));
}

void TfrmClient::AddPages(const QString& caption, QWidget* pages) {
    PageControl1->insertTab(PageControl1->count() - OwnLastTabs, pages, caption);
}

QWidget* TfrmClient::AddTool(QAction* tool) {
    QWidget* const button = tool->isCheckable() ? MakeCheckBox(*tool) : MakeToolButton(*tool);
    button->setFocusPolicy(Qt::TabFocus);
    int stretch = 0;
    while (stretch < tools_->count() && !tools_->itemAt(stretch)->spacerItem())
        ++stretch;
    tools_->insertWidget(stretch, button);
    return button;
}

void TfrmClient::AddEndWarning(QObject* owner, std::function<QString()> warning) {
    endWarnings_.emplace_back(owner, std::move(warning));
}

QString TfrmClient::GetEndWarning() const {
    QStringList lines;
    if (session_.Hub().RequestsUnderWay() > 0)
        lines += QStringLiteral("还有委托或撤单没有收到柜台答复，现在退出就不知道是否已经受理。");
    for (const auto& [owner, warning] : endWarnings_)
        if (const QString line = owner ? warning() : QString(); !line.isEmpty()) lines += line;
    return lines.join(u'\n');
}

void TfrmClient::RefreshShownPages() {
    if (auto* pages = dynamic_cast<tradedesk::ITradePages*>(PageControl1->currentWidget())) pages->Refresh();
}

void TfrmClient::AddLog(const QString& text) {
    const QString line = QStringLiteral("[ %1 ] %2")
                             .arg(foundation::BeijingTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")),
                                  QString(text).replace(QStringLiteral("\r\n"), QStringLiteral(" ")));
    // Written at once, as the program may be killed.
    trading::AppendBusinessLog(platform::GetAppFolder() + QStringLiteral("log/"), line);
    newLines_ += line;
    if (!showLog_.isActive()) showLog_.start(LogWait);
}

void TfrmClient::ShowNewLines() {
    const qsizetype room = MaxLogLines - lstLog->count();
    if (newLines_.size() > room) lstLog->clear();
    lstLog->addItems(newLines_.last(std::min<qsizetype>(newLines_.size(), MaxLogLines)));
    newLines_.clear();
    lstLog->scrollToBottom();
}

void TfrmClient::ShowFailure(const QString& text) {
    AddLog(text);
    if (lstLog->isVisible()) return;
    // The log stays closed: opening it would move tabs and rows under the mouse.
    QPalette palette;
    palette.setColor(QPalette::ButtonText, theme::ErrorText);
    btnShowLog->setPalette(palette);
    btnShowLog->setToolTip(Qt::convertFromPlainText(text));
}

void TfrmClient::Watch(QObject* owner, const QList<datacenter::TQuoteCode>& codes) {
    if (!watched_.contains(owner))
        connect(owner, &QObject::destroyed, this, [this, owner] {
            watched_.remove(owner);
            CollectWatchedCodes();
        });
    watched_[owner] = codes;
    CollectWatchedCodes();
}

void TfrmClient::CollectWatchedCodes() {
    watchedCodes_.clear();
    for (const QList<datacenter::TQuoteCode>& codes : std::as_const(watched_))
        for (const datacenter::TQuoteCode& code : codes)
            if (!code.IsEmpty()) watchedCodes_ += code;
}

QList<datacenter::TQuoteCode> TfrmClient::GetCodes() {
    return watchedCodes_.values();
}

datacenter::TQuoteCode TfrmClient::QuoteCodeOfTradeCode(const QString& tradeCode) const {
    if (!session_.TradeCodes().contains(tradeCode)) return {};
    return trading::FindQuoteCodeOfTradeCode(services_.Codes, tradeCode);
}

void TfrmClient::AddPlacedOrder(const trading::TPlacedOrder& order) {
    TabSheetUT->Orders().AddPlacedOrder(order);
}

void TfrmClient::AskOrders() {
    TabSheetUT->Orders().Refresh();
}

void TfrmClient::OnAdapterEvent(const trading::TCounterEvent& event) {
    // Quotes are not logged: orders and deals would be hard to find among them.
    if (event.Cap != QStringLiteral("HQ")) AddLog(event.ResultStr);
    if (event.Cap != QStringLiteral("HB")) return;
    for (int i = 0; i < PageControl1->count(); ++i)
        if (auto* pages = dynamic_cast<tradedesk::ITradePages*>(PageControl1->widget(i)))
            pages->ApplyReport(event);
}

void TfrmClient::OnRealHQ(const datacenter::TDailyHQ& change) {
    if (watchedCodes_.contains(change.Code)) Q_EMIT quotes_.Changed(change);
}

void TfrmClient::OnQuotesUpdated() {
    Q_EMIT quotes_.Updated();
}

}  // namespace tradewin
