#include "shell/Desktop.h"

#include <QVBoxLayout>

#include <algorithm>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/TextTables.h"
#include "pages/TypedCode.h"
#include "shell/Guard.h"
#include "shell/PanelEdit.h"

namespace shell {

using datacenter::TQuoteCode;

namespace {
constexpr int TitleHeight = 28;

template <typename TData>
void Notify(const TPageSlot* slot, const pages::TNotice<TData>& notice,
            std::type_identity_t<TData> data = {}) {
    if (slot == nullptr) return;
    if (auto* notification = dynamic_cast<pages::INotification*>(slot->Widget.data()))
        RunGuarded("Notify", [&] { notice.Send(*notification, nullptr, data); });
}

const QString KLinePage = QStringLiteral("K线");
const QString F10Page = QStringLiteral("F10信息");
const QString SystemPage = QStringLiteral("系统页面");
}  // namespace

QString TDesktop::CaptionOf(const QString& name) {
    return foundation::GetLanguageText(name, name == DefaultDesk ? QStringLiteral("默认桌面") : name);
}

TDesktop::TDesktop(const QString& name, TPageLoader& loader)
    : TTabControlExSheet(CaptionOf(name)),
      name_(name),
      loader_(loader),
      titles_(new controls::TTabControlExHead(this)),
      pages_(new controls::TTabControlEx(this)) {
    setFocusPolicy(Qt::NoFocus);
    titles_->setFixedHeight(TitleHeight);
    titles_->SetTabControl(pages_);
    controls::UseThemeTitles(*titles_, false);
    auto* layout = new QVBoxLayout(this);
    layout->setContentsMargins({});
    layout->setSpacing(0);
    layout->addWidget(titles_);
    layout->addWidget(pages_, 1);

    using controls::TTabControlExHead;
    connect(titles_, &TTabControlExHead::ActivePageChange, this, [this] { Leave(GetActivePage()); });
    connect(titles_, &TTabControlExHead::AfterActivePageChange, this, [this] { Enter(GetActivePage()); });
}

void TDesktop::Open(const TQuoteCode& code) {
    open_ = true;
    config_ = TDeskFolders::LoadConfig(name_);
    if (!config_.Damage.isEmpty()) foundation::GetDialogs().ShowMessage(config_.Damage);
    if (config_.Code.IsEmpty()) config_.Code = code;
    if (LastChart().Code.IsEmpty()) LastChart().Code = config_.Code;
    for (const QString& name : config_.Pages) {
        auto* page = new TDeskPage(name, loader_);
        page->hide();
        page->setParent(pages_);
    }
    pages_->UpdateSheets();
    TDeskPage* active = FindPage(config_.ActivePage);
    if (active == nullptr && !GetPages().isEmpty()) active = GetPages().constFirst();
    if (active != nullptr) OpenPage(*active);
    pages_->SetActivePage(active);
}

void TDesktop::OpenPage(TDeskPage& page) {
    if (page.IsOpen()) return;
    page.Open(PlaceOf(page), settingsInUse_);
    fresh_ = &page;
}

bool TDesktop::Save(QString* error) {
    if (!open_) return true;
    config_.Pages.clear();
    for (TDeskPage* page : GetPages()) {
        config_.Pages.append(page->GetName());
        page->Save(PlaceOf(*page));
    }
    config_.ActivePage = GetActivePage() ? GetActivePage()->GetName() : QString();
    return TDeskFolders::SaveConfig(name_, config_, error);
}

bool TDesktop::SetPageLayout(const QString& page, TPanelLayout layout, QString* error) {
    Save();
    // With a number of an older component, even of one in another page, a new one could take its settings.
    int highest = 0;
    for (const TDeskPage* each : GetPages())
        highest = std::max(highest, HighestNumber(each->GetLayout(name_)));
    NumberNewClasses(layout, highest);
    if (!SavePageLayout(TDeskFolders::PagePath(name_, page), layout, error)) return false;
    SetInUse(false);
    for (TDeskPage* page : GetPages())
        delete page;
    settingsInUse_.clear();
    Open(config_.Code);
    SetInUse(true);
    return true;
}

TPagePlace TDesktop::PlaceOf(const TDeskPage& page) const {
    return {name_, page.GetName(), config_.Style, config_.Code};
}

QList<TDeskPage*> TDesktop::GetPages() const {
    QList<TDeskPage*> found;
    for (controls::TTabControlExSheet* sheet : pages_->GetSheets())
        found.append(static_cast<TDeskPage*>(sheet));
    return found;
}

TDeskPage* TDesktop::GetActivePage() const {
    return static_cast<TDeskPage*>(pages_->GetActivePage());
}

TDeskPage* TDesktop::FindPage(const QString& name) const {
    for (TDeskPage* page : GetPages())
        if (page->GetName() == name || page->GetCaption() == name) return page;
    return nullptr;
}

std::pair<TDeskPage*, TPageSlot*> TDesktop::FindSlot(const QObject* component) const {
    for (TDeskPage* page : GetPages())
        if (TPageSlot* slot = page->FindSlot(component)) return {page, slot};
    return {};
}

void TDesktop::ActivatePage(TDeskPage* page) {
    if (page == nullptr || page == GetActivePage()) return;
    Leave(GetActivePage());
    pages_->SetActivePage(page);
    Enter(page);
}

void TDesktop::SetInUse(bool inUse) {
    if (inUse)
        Enter(GetActivePage());
    else
        Leave(GetActivePage());
}

void TDesktop::Leave(TDeskPage* page) {
    if (page == nullptr || !page->IsOpen()) return;
    for (const TPageSlot* slot : page->GetSlots())
        Notify(slot, pages::NC_HIDE_DEAL_POPUP);
    page->SetInUse(false);
}

void TDesktop::Enter(TDeskPage* page) {
    if (page == nullptr) return;
    OpenPage(*page);
    page->SetInUse(true);
    if (fresh_ != page) RefreshPage();
    fresh_ = nullptr;

    const TPageSlot* active = page->GetActiveSlot();
    // The active component comes last: some take the focus when they are asked for their tools.
    std::vector<TPageSlot*> slots = page->GetSlots();
    std::stable_partition(slots.begin(), slots.end(), [&](const TPageSlot* slot) { return slot != active; });
    for (const TPageSlot* slot : slots) {
        QList<QWidget*> tools;
        Notify(slot, pages::NC_ADD_TOOLS, &tools);
        page->TakeTools(*slot, tools);
    }
    Notify(active, pages::NC_FOCUS);
}

void TDesktop::RefreshPage(const TPageSlot* except) {
    if (GetActivePage() == nullptr) return;
    std::vector<TPageSlot*> targets = GetActivePage()->GetSlots();
    std::erase(targets, except);
    DistributePageCode(targets, config_.Code);
}

void TDesktop::Refresh() {
    if (GetActivePage() != nullptr) RefreshPageCode(GetActivePage()->GetSlots(), config_.Code);
}

void TDesktop::TakeCode(const TQuoteCode& code) {
    config_.Code = code;
    LastChart().Code = code;
}

void TDesktop::ChooseCode(const TQuoteCode& code) {
    if (!code.IsEmpty()) TakeCode(code);
}

void TDesktop::SetCode(const TQuoteCode& code) {
    if (code.IsEmpty()) return;
    TakeCode(code);
    RefreshPage();
}

void TDesktop::TypeCode(const TQuoteCode& code) {
    if (code.IsEmpty() || GetActivePage() == nullptr) return;
    TakeCode(code);
    TPageSlot* active = GetActivePage()->GetActiveSlot();
    if (active != nullptr) GivePageCode(*active, code);
    RefreshPage(active);
    for (const TPageSlot* slot : GetActivePage()->GetSlots())
        if (auto* taker = dynamic_cast<pages::ITypedCode*>(slot->Widget.data()))
            RunGuarded("TakeTypedCode", [&] { taker->TakeTypedCode(code); });
}

void TDesktop::OpenCodeInView(const QObject* component, const TQuoteCode& code) {
    if (code.IsEmpty()) return;
    const TPageSlot* slot = FindSlot(component).second;
    const QString named = slot != nullptr ? slot->Placed.DBClickPage : QString();
    TDeskPage* target = FindPage(named.isEmpty() ? KLinePage : named);
    const bool stay = GetActivePage() != nullptr && GetActivePage()->GetName() == SystemPage;
    if (stay || target == nullptr || target == GetActivePage()) return SetCode(code);

    TakeCode(code);
    ActivatePage(target);  // also gives the page the code
    if (target->GetName() == KLinePage) LastChart().Period = {2, 120};
}

bool TDesktop::OpenF10(QString* error) {
    const TPageSlot* table = FindQuoteTable().first;
    TDeskPage* page = FindPage(F10Page);
    if (table == nullptr || page == nullptr) {
        *error = table == nullptr ? QStringLiteral("未加入报价表控件,请加入报价表控件并选择要查看数据的商品.")
                                  : QStringLiteral("当前桌面没有“F10信息”页面。");
        return false;
    }
    const TQuoteCode code = GetCode().IsEmpty() ? table->Component->GetCode() : GetCode();
    ActivatePage(page);
    SetCode(code);
    return true;
}

std::pair<TPageSlot*, pages::IGridCodes*> TDesktop::FindQuoteTable() {
    const auto tableOf = [](const TDeskPage* page) {
        for (TPageSlot* slot : page->GetSlots())
            if (auto* grid = dynamic_cast<pages::IGridCodes*>(slot->Widget.data()))
                return std::pair(slot, grid);
        return std::pair<TPageSlot*, pages::IGridCodes*>();
    };
    if (GetActivePage() != nullptr)
        if (const auto found = tableOf(GetActivePage()); found.first != nullptr) return found;
    for (TDeskPage* page : GetPages()) {
        OpenPage(*page);
        if (const auto found = tableOf(page); found.first != nullptr) return found;
    }
    return {};
}

void TDesktop::StepCode(int direction) {
    const auto [slot, grid] = FindQuoteTable();
    if (slot == nullptr) return;
    const QList<TQuoteCode> codes = grid->GetGridCodes();
    if (codes.isEmpty()) return;
    // If the active component has a code of its own, the step starts there, and this component shows the new
    // code too.
    TPageSlot* own = GetActivePage() != nullptr ? GetActivePage()->GetActiveSlot() : nullptr;
    if (own != nullptr && (own->Component == nullptr || !own->Component->GetUseSelfCode())) own = nullptr;
    // If the quote table isn't in view, the step starts from the desktop's code, which the user sees.
    const bool inView = slot->Widget->isVisible();
    qsizetype at = own != nullptr ? codes.indexOf(own->Component->GetCode())
                   : inView       ? -1
                                  : codes.indexOf(config_.Code);
    if (at < 0) at = codes.indexOf(slot->Component->GetCode());
    const qsizetype step = direction == 1 ? 1 : -1;
    const TQuoteCode next = codes[at < 0 ? 0 : (at + step + codes.size()) % codes.size()];
    if (!inView) GivePageCode(*slot, next);
    TakeCode(next);
    if (own != nullptr) GivePageCode(*own, next);
    RefreshPage(own);
}

void TDesktop::SetStyle(const QString& style) {
    config_.Style = style;
    for (const TDeskPage* page : GetPages())
        for (const TPageSlot* slot : page->GetSlots())
            if (slot->Component != nullptr) RunGuarded("SetStyle", [&] { slot->Component->SetStyle(style); });
}

}  // namespace shell
