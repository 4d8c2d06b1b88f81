#include "shell/MarketMain.h"

#include <QApplication>
#include <QCloseEvent>
#include <QLabel>
#include <QScreen>
#include <QToolButton>
#include <QVBoxLayout>

#include "controls/skin/Theme.h"
#include "datacenter/SpreadData.h"
#include "dialogs/AskText.h"
#include "foundation/Dialogs.h"
#include "foundation/Log.h"
#include "foundation/TextTables.h"
#include "foundation/ValueFile.h"
#include "shell/Brand.h"
#include "shell/Config.h"
#include "shell/Guard.h"
#include "shell/MainMenu.h"
#include "shell/OptionWindows.h"
#include "shell/StatusStrip.h"

namespace shell {

using datacenter::TQuoteCode;

namespace {
constexpr int SweepInterval = 500;
constexpr QSize NormalSize{1280, 800};
constexpr QSize SmallestSize{760, 480};
}  // namespace

TfrmMarketMain::TfrmMarketMain(datacenter::TMarketData& market, const pages::TPageRegistry& registry,
                               const pages::TPartRegistry& parts)
    : market_(market),
      loader_(registry, market.Services(), *this, [this](QObject* component) { components_.Add(component); }),
      sweep_(market.Services().Codes),
      search_(market.Services().Codes),
      desktopTitles_(new controls::TTabControlExHead(pnlCaptionCenter)),
      desktops_(new controls::TTabControlEx(pnlClient)),
      status_(new TStatusStrip(pnlClient)),
      wizard_(new TKeyboardWizard(search_, pnlClient)),
      workspace_(new TWorkspace(loader_, *desktopTitles_, *desktops_)),
      menu_(new TMainMenu(*this)),
      panels_(new QSplitter(Qt::Vertical)) {
    // Makes it an ordinary window instead of a dialog, so that it gets a button in the task bar.
    setWindowFlags(Qt::Window | Qt::FramelessWindowHint);
    setWindowTitle(QStringLiteral("Quillon"));
    setWindowIcon(Logo(64, 1));
    SetMainForm(this);
    BuildCaptionBar();
    panels_->setChildrenCollapsible(false);
    panels_->addWidget(desktops_);
    panels_->setStretchFactor(0, 1);

    auto* column = new QVBoxLayout(pnlClient);
    column->setContentsMargins({});
    column->setSpacing(0);
    column->addWidget(panels_, 1);
    column->addWidget(status_);
    parts_ = std::make_unique<TProgramParts>(
        parts,
        TProgramParts::TPlaces{*this, market_.Services(), components_, *panels_, *menu_, menu_->GetPartsEnd(),
                               static_cast<QBoxLayout&>(*pnlCaptionCenter->layout()), 2});

    components_.SetDirectDelivery(foundation::GetConfig().ReadBool(config::DirectDelivery, true));
    market_.SetListener(&components_);
    connect(&components_, &TComponentList::TablesReloaded, this, [this] {
        if (auto* spreads = market_.Services().Codes.TLDataIntf) spreads->RegisterCodes();
        RefreshCodeViews();
    });
    connect(&market_, &datacenter::TMarketData::StatusChanged, this,
            [this] { status_->SetStatus(market_.GetStatus()); });

    connect(wizard_, &TKeyboardWizard::CodeChosen, this,
            [this](const TQuoteCode& code) { workspace_->GetActive()->TypeCode(code); });
    connect(wizard_, &TKeyboardWizard::PageChosen, this, [this](const QString& page) {
        workspace_->GetActive()->ActivatePage(workspace_->GetActive()->FindPage(page));
    });
    auto* keys = new TKeyRouter(*this);
    keys->OnKey = [this](int key) { return SendKey(key); };
    keys->OnText = [this](const QString& text) { OpenKeyboardWizard(text); };

    connect(&timer_, &QTimer::timeout, this, [this] {
        TickStatus();
        Sweep();
    });
}

TfrmMarketMain::~TfrmMarketMain() {
    market_.SetListener(nullptr);
}

void TfrmMarketMain::BuildCaptionBar() {
    auto* row = static_cast<QHBoxLayout*>(pnlCaptionCenter->layout());
    LabelCaption->hide();
    auto* logo = new QLabel;
    logo->setPixmap(Logo(20, devicePixelRatioF()));
    auto* menuButton = new QToolButton;
    menuButton->setText(QStringLiteral("菜单"));
    menuButton->setAutoRaise(true);
    menuButton->setFocusPolicy(Qt::NoFocus);
    connect(menuButton, &QToolButton::clicked, menu_,
            [this, menuButton] { menu_->popup(menuButton->mapToGlobal(QPoint(0, menuButton->height()))); });
    desktopTitles_->setFixedHeight(controls::theme::CaptionHeight);
    controls::UseThemeTitles(*desktopTitles_, false);
    row->insertWidget(0, logo);
    row->insertWidget(1, menuButton);
    constexpr int Most = 100;  // stretch factor: the titles get nearly all the room that they need
    row->insertWidget(2, desktopTitles_, Most);
    auto* add = new QToolButton;
    add->setText(QStringLiteral("+"));
    add->setToolTip(QStringLiteral("新建桌面"));
    add->setAutoRaise(true);
    add->setFocusPolicy(Qt::NoFocus);
    connect(add, &QToolButton::clicked, this, &TfrmMarketMain::AskNewDesktop);
    row->addWidget(add);
    row->addStretch(1);
}

void TfrmMarketMain::Start() {
    parts_->Begin();
    workspace_->Load();
    status_->SetUser(GetLoginUser());
    TickStatus();
    // Size and position for when the user ends the maximised state.
    const QRect room = screen()->availableGeometry();
    setMinimumSize(SmallestSize.boundedTo(room.size()));
    resize(NormalSize.boundedTo(room.size() * 0.85));
    move(room.center() - rect().center());
    showMaximized();
    workspace_->GetActive()->SetInUse(true);
    Sweep();
    timer_.start(SweepInterval);
}

void TfrmMarketMain::TickStatus() {
    status_->SetStatus(market_.GetStatus());
    const TQuoteCode& code = workspace_->GetActive()->GetCode();
    // The desktop's code may be a spread that was deleted.
    const bool isKnown = market_.Services().Codes.IsValidCode(code);
    status_->Tick(isKnown ? market_.Services().Center.GetCodeMarketTime(code) : foundation::BeijingNow());
}

void TfrmMarketMain::Sweep() {
    const auto codes = sweep_.Sweep(components_.GetPages(), workspace_->GetHandedCodes());
    if (codes) market_.Services().Center.Subscribe(*codes);
}

void TfrmMarketMain::OpenKeyboardWizard(const QString& text) {
    QStringList pageNames;
    for (const TDeskPage* page : workspace_->GetActive()->GetPages())
        pageNames.append(page->GetCaption());
    wizard_->Open(text, pageNames);
}

void TfrmMarketMain::AskNewDesktop() {
    dialogs::AskText(this, QStringLiteral("新建桌面"), QStringLiteral("新桌面的名称（内容与当前桌面相同）"),
                     [this](const QString& name) {
                         QString error;
                         workspace_->Create(name, &error);
                         return error;
                     });
}

void TfrmMarketMain::AskToEnd(bool restart) {
    const QString reason = parts_->GetReasonToStay();
    if (!reason.isEmpty()) return foundation::GetDialogs().ShowMessage(reason);
    const QString warning = parts_->GetEndWarning();
    const QString question =
        restart ? QStringLiteral("确定要重新启动程序吗？") : QStringLiteral("确定要退出程序吗？");
    const auto getChange = [this, &warning] {
        if (const QString stay = parts_->GetReasonToStay(); !stay.isEmpty()) return stay;
        // Only new warnings are a reason to ask again, not those that no longer apply.
        QStringList news = parts_->GetEndWarning().split(u'\n', Qt::SkipEmptyParts);
        news.removeIf([asked = warning.split(u'\n')](const QString& line) { return asked.contains(line); });
        return news.isEmpty()
                   ? QString()
                   : QStringLiteral("程序没有退出，因为情况有了变化：\n%1\n\n仍要退出，请再操作一次。")
                         .arg(news.join(u'\n'));
    };
    const bool isLoss = !warning.isEmpty();
    if (foundation::AskAndRecheck(isLoss ? warning + QStringLiteral("\n\n") + question : question, getChange,
                                  isLoss ? foundation::EAnswers::NoByDefault : foundation::EAnswers::YesNo,
                                  this))
        Q_EMIT EndWanted(restart);
}

bool TfrmMarketMain::SendKey(int key) {
    // Keys typed in a panel below the desktops stay there. A chart would use them, and take the focus too.
    const QWidget* focus = QApplication::focusWidget();
    if (panels_->isAncestorOf(focus) && !desktops_->isAncestorOf(focus)) return false;
    const TDeskPage* page = workspace_->GetActive() ? workspace_->GetActive()->GetActivePage() : nullptr;
    const TPageSlot* slot = page != nullptr ? page->GetActiveSlot() : nullptr;
    if (slot == nullptr) return false;
    bool handled = false;
    if (auto* page = dynamic_cast<pages::INotification*>(slot->Widget.data()))
        RunGuarded("Notify", [&] { pages::NC_KEY.Send(*page, this, key, &handled); });
    return handled;
}

QList<QObject*> TfrmMarketMain::GetComponentList() {
    return components_.GetComponents();
}

void TfrmMarketMain::RefreshCodeViews() {
    sweep_.Forget();  // codes that were unknown until now may be valid
}

void TfrmMarketMain::SetActiveComponent(QObject* component) {
    const auto [page, slot] = workspace_->FindDesktop(component)->FindSlot(component);
    if (page != nullptr) page->SetActiveSlot(slot);
}

void TfrmMarketMain::StepCode(QObject* component, int direction) {
    workspace_->FindDesktop(component)->StepCode(direction);
}

void TfrmMarketMain::OpenCodeInView(QObject* component, const TQuoteCode& code) {
    workspace_->FindDesktop(component)->OpenCodeInView(component, code);
}

void TfrmMarketMain::ChooseCode(QObject* component, const TQuoteCode& code) {
    workspace_->FindDesktop(component)->ChooseCode(code);
}

void TfrmMarketMain::MaximizeComponent(QWidget* component, bool on) {
    const auto [page, slot] = workspace_->FindDesktop(component)->FindSlot(component);
    if (page != nullptr) page->Maximize(*slot, on);
}

bool TfrmMarketMain::AskYesNo(const QString& text, const QString& title, const QString& yes,
                              const QString& no) {
    const auto either = [](const QString& given, const QString& usual) {
        return given.isEmpty() ? usual : given;
    };
    return foundation::GetDialogs().AskYesNo(text, either(title, QStringLiteral("提示")),
                                             either(yes, QStringLiteral("是")),
                                             either(no, QStringLiteral("否")));
}

QString TfrmMarketMain::GetLangText(const QString& key, const QString& builtIn) {
    return foundation::GetLanguageText(key, builtIn);
}

void TfrmMarketMain::ApplyUIFont(QWidget* widget) {
    widget->setFont(controls::UiFont());
    for (QWidget* child : widget->findChildren<QWidget*>())
        child->setFont(controls::UiFont());
}

QList<QWidget*> TfrmMarketMain::GetAllControls() {
    return findChildren<QWidget*>();
}

bool TfrmMarketMain::GetNewsBig5() {
    return foundation::GetConfig().ReadBool(config::NewsBig5);
}

void TfrmMarketMain::AddNetLog(const QString& text) {
    foundation::AddNetLog(text);
}

void TfrmMarketMain::SetTicker(const QList<pages::TTickerLine>& lines,
                               std::function<void(const QString&)> open) {
    status_->SetTicker(lines, std::move(open));
}

void TfrmMarketMain::ShowInfo(const QString& text) {
    status_->ShowInfo(text);
}

QString TfrmMarketMain::GetLoginUser() {
    return market_.LoginInfo().User;
}

bool TfrmMarketMain::HasRight(const QString& name) {
    return market_.LoginInfo().Rights.contains(name, Qt::CaseInsensitive);
}

void TfrmMarketMain::BroadcastNotification(QObject* target, int code, quintptr data, quintptr param) {
    components_.Broadcast(this, target, code, data, param);
}

void TfrmMarketMain::closeEvent(QCloseEvent* event) {
    event->ignore();  // the window closes when the program ends
    AskToEnd(false);
}

void TfrmMarketMain::keyPressEvent(QKeyEvent* event) {
    event->ignore();  // the base class would press the default button at Enter
}

}  // namespace shell
