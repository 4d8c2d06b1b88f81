#include "tradewin/ClientMain.h"

#include <QBoxLayout>
#include <QDateTime>
#include <QToolButton>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "tradewin/AccountPages.h"
#include "tradewin/ClientLogin.h"
#include "tradewin/CounterPages.h"
#include "tradewin/UsualTrans.h"
#include "tradewin/WaitForAnswer.h"
#include "trading/BusinessLog.h"

namespace tradewin {

namespace theme = controls::theme;

namespace {

constexpr int MaxLogLines = 500, LogHeight = 75;

QString LogText(const QListWidget& list) {
    QStringList lines;
    for (int i = 0; i < list.count(); ++i)
        lines += list.item(i)->text();
    return lines.join(QStringLiteral("\r\n"));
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
    setMinimumHeight(150);
    PageControl1->setDocumentMode(true);
    PageControl1->addTab(TabSheetUT, QStringLiteral("交易"));
    PageControl1->addTab(new TPasswordPage(*this), QStringLiteral("密码修改"));
    PageControl1->addTab(new TBillPage(*this), QStringLiteral("结算帐单"));
    lstLog->setFixedHeight(LogHeight);
    lstLog->hide();

    auto* column = new QVBoxLayout(this);
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    column->addWidget(MakeToolBar());
    column->addWidget(PageControl1, 1);
    column->addWidget(lstLog);

    connect(PageControl1, &QTabWidget::currentChanged, this, &TfrmClient::RefreshShownPages);
    connect(&session_, &trading::TTradeSession::AccountAdded, this, &TfrmClient::RefreshShownPages);
    connect(&session_.Hub(), &trading::TCounterHub::Reconnected, this, &TfrmClient::RefreshShownPages);
    connect(TabSheetUT, &TCounterPages::CloseWanted, this,
            [this](int account, const QString& code, int side, const QString& amount) {
                if (!orderWindow_) OpenOrderWindow()->PresetClose(account, code, side, amount);
            });
    session_.Hub().SetWait(WaitForAnswer);
    for (int type = 0; type < trading::CounterTypeCount; ++type)
        session_.Hub().RegisterCallback(
            trading::ECounterType(type),
            [this](const trading::TCounterEvent& event) { OnAdapterEvent(event); });
    for (const tradedesk::TDeskRegistry::TBuild& build : registry.GetAll())
        build(*this);
}

TfrmClient::~TfrmClient() {
    delete orderWindow_;  // it uses this one
    if (lstLog->count() > 0) trading::AppendBusinessLog(platform::GetAppFolder(), LogText(*lstLog));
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
    };
    add(QStringLiteral("普通交易"), [this] { OpenOrderWindow(); });
    add(QStringLiteral("交易帐户"), [this] { LoginAccount(); });
    row->addStretch();  // tools of other libraries come before it
    add(QStringLiteral("操作流水"), [this] { lstLog->setVisible(!lstLog->isVisible()); });
    add(QStringLiteral("隐   藏"), [this] { Q_EMIT HideWanted(); });
    return bar;
}

void TfrmClient::ShowTradePanel() {
    if (session_.Accounts().empty()) LoginAccount();
}

void TfrmClient::LoginAccount() {
    TfrmClientLogin(session_, window()).exec();
}

TfrmUsualTrans* TfrmClient::OpenOrderWindow() {
    auto* shown = qobject_cast<TfrmUsualTrans*>(orderWindow_);
    if (!shown) shown = new TfrmUsualTrans(*this, window());
    ShowOrderWindow(shown);
    return shown;
}

void TfrmClient::ShowOrderWindow(QWidget* window) {
    if (orderWindow_ != window) delete orderWindow_;
    orderWindow_ = window;
    window->setAttribute(Qt::WA_DeleteOnClose);
    window->show();
    dialogs::BringToFront(*window);
}

void TfrmClient::AddPages(const QString& caption, QWidget* pages) {
    PageControl1->addTab(pages, caption);
}

void TfrmClient::AddTool(QAction* tool) {
    auto* button = new QToolButton;
    button->setDefaultAction(tool);
    button->setAutoRaise(true);
    button->setFocusPolicy(Qt::TabFocus);
    int stretch = 0;
    while (stretch < tools_->count() && !tools_->itemAt(stretch)->spacerItem())
        ++stretch;
    tools_->insertWidget(stretch, button);
}

void TfrmClient::AddEndWarning(QObject* owner, std::function<QString()> warning) {
    endWarnings_.emplace_back(owner, std::move(warning));
}

QString TfrmClient::GetEndWarning() const {
    QStringList lines;
    for (const auto& [owner, warning] : endWarnings_)
        if (const QString line = owner ? warning() : QString(); !line.isEmpty()) lines += line;
    return lines.join(u'\n');
}

void TfrmClient::RefreshShownPages() {
    if (auto* pages = dynamic_cast<tradedesk::ITradePages*>(PageControl1->currentWidget())) pages->Refresh();
}

void TfrmClient::AddLog(const QString& text) {
    if (lstLog->count() > MaxLogLines) {
        trading::AppendBusinessLog(platform::GetAppFolder() + QStringLiteral("log/"), LogText(*lstLog));
        lstLog->clear();
    }
    lstLog->addItem(
        QStringLiteral("[ %1 ] %2")
            .arg(QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss")), text));
    lstLog->scrollToBottom();
}

void TfrmClient::ShowFailure(const QString& text) {
    lstLog->show();
    AddLog(text);
}

void TfrmClient::Watch(QObject* owner, const QList<datacenter::TQuoteCode>& codes) {
    if (!watched_.contains(owner))
        connect(owner, &QObject::destroyed, this, [this, owner] { watched_.remove(owner); });
    watched_[owner] = codes;
}

QList<datacenter::TQuoteCode> TfrmClient::GetCodes() {
    QList<datacenter::TQuoteCode> codes;
    for (const QList<datacenter::TQuoteCode>& watched : std::as_const(watched_))
        codes += watched;
    return codes;
}

datacenter::TQuoteCode TfrmClient::QuoteCodeOfTradeCode(const QString& tradeCode) const {
    if (!session_.TradeCodes().contains(tradeCode)) return {};
    return trading::FindQuoteCodeOfTradeCode(services_.Codes, tradeCode);
}

void TfrmClient::AddPlacedOrder(const trading::TPlacedOrder& order) {
    TabSheetUT->AddPlacedOrder(order);
}

void TfrmClient::OnAdapterEvent(const trading::TCounterEvent& event) {
    // Quotes come all the time: orders and deals would drown in them.
    if (event.Cap != QStringLiteral("HQ")) AddLog(event.ResultStr);
    if (event.Cap != QStringLiteral("HB")) return;
    for (int i = 0; i < PageControl1->count(); ++i)
        if (auto* pages = dynamic_cast<tradedesk::ITradePages*>(PageControl1->widget(i)))
            pages->ApplyReport(event);
}

void TfrmClient::OnRealHQ(const datacenter::TDailyHQ& change) {
    for (const QList<datacenter::TQuoteCode>& watched : std::as_const(watched_))
        if (watched.contains(change.Code)) return Q_EMIT quotes_.Changed(change);
}

void TfrmClient::OnQuotesUpdated() {
    Q_EMIT quotes_.Updated();
}

}  // namespace tradewin
