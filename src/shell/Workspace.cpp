#include "shell/Workspace.h"

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "foundation/ValueFile.h"
#include "shell/Config.h"

namespace shell {

TWorkspace::TWorkspace(TPageLoader& loader, controls::TTabControlExHead& titles,
                       controls::TTabControlEx& pages)
    : QObject(&titles), loader_(loader), titles_(titles), pages_(pages) {
    titles_.SetTabControl(&pages_);

    using controls::TTabControlExHead;
    connect(&titles_, &TTabControlExHead::ActivePageChange, this, [this] {
        if (GetActive()) GetActive()->SetInUse(false);
    });
    connect(&titles_, &TTabControlExHead::AfterActivePageChange, this, [this] {
        TDesktop* desktop = GetActive();
        if (!desktop->IsOpen()) desktop->Open(loader_.GetRegistry().LastChart->Code);
        desktop->SetInUse(true);
    });
    connect(&titles_, &TTabControlExHead::CloseButtonClick, this,
            [this](auto* sheet) { Close(static_cast<TDesktop*>(sheet)); });
}

TDesktop* TWorkspace::Add(const QString& name) {
    auto* desktop = new TDesktop(name, loader_);
    desktop->hide();
    desktop->setParent(&pages_);
    pages_.UpdateSheets();
    FitTitles();
    return desktop;
}

void TWorkspace::Load() {
    const QStringList saved = TDeskFolders::ListDesks();
    QStringList open = foundation::GetConfig().ReadText(config::Desktops).split(u'|', Qt::SkipEmptyParts);
    open.removeIf([&](const QString& name) { return !saved.contains(name); });
    if (open.isEmpty()) open = saved.isEmpty() ? QStringList(DefaultDesk) : saved;
    open.removeDuplicates();
    for (const QString& name : std::as_const(open))
        Add(name);
    const qsizetype last = open.indexOf(foundation::GetConfig().ReadText(config::Desktop));
    TDesktop* first = GetDesktops().at(qMax<qsizetype>(0, last));
    first->Open(loader_.GetRegistry().LastChart->Code);
    pages_.SetActivePage(first);
}

bool TWorkspace::Save(QString* error) {
    bool ok = true;
    QStringList open;
    for (TDesktop* desktop : GetDesktops()) {
        ok = desktop->Save(ok ? error : nullptr) && ok;
        open.append(desktop->GetName());
    }
    foundation::GetConfig().WriteText(config::Desktops, open.join(u'|'));
    if (GetActive()) foundation::GetConfig().WriteText(config::Desktop, GetActive()->GetName());
    return ok;
}

TDesktop* TWorkspace::GetActive() const {
    return static_cast<TDesktop*>(pages_.GetActivePage());
}

QList<TDesktop*> TWorkspace::GetDesktops() const {
    QList<TDesktop*> found;
    for (controls::TTabControlExSheet* sheet : pages_.GetSheets())
        found.append(static_cast<TDesktop*>(sheet));
    return found;
}

TDesktop* TWorkspace::FindDesktop(const QObject* component) const {
    for (TDesktop* desktop : GetDesktops())
        if (desktop->FindSlot(component).second != nullptr) return desktop;
    return GetActive();
}

void TWorkspace::Activate(TDesktop* desktop) {
    if (desktop == nullptr || desktop == GetActive()) return;
    if (GetActive()) GetActive()->SetInUse(false);
    if (!desktop->IsOpen()) desktop->Open(loader_.GetRegistry().LastChart->Code);
    pages_.SetActivePage(desktop);
    desktop->SetInUse(true);
}

bool TWorkspace::Create(const QString& name, QString* error) {
    if (!TDeskFolders::IsUsableName(name)) {
        *error = QStringLiteral("桌面名称不能为空，也不能包含 \\ / : * ? \" < > | 等字符。");
        return false;
    }
    // The folder "default" holds the default settings for all desktops.
    const QStringList taken = TDeskFolders::ListDesks() << QStringLiteral("default");
    if (taken.contains(name, Qt::CaseInsensitive)) {
        *error = QStringLiteral("桌面“%1”已经存在。").arg(name);
        return false;
    }
    GetActive()->Save();
    if (!TDeskFolders::CopyDesk(GetActive()->GetName(), name, error)) return false;
    Activate(Add(name));
    return true;
}

void TWorkspace::Close(TDesktop* desktop) {
    const QList<TDesktop*> open = GetDesktops();
    if (desktop == nullptr || open.size() < 2) return;
    QString error;
    if (!desktop->Save(&error)) foundation::GetDialogs().ShowMessage(error);
    if (desktop == GetActive()) {
        const qsizetype at = open.indexOf(desktop);
        Activate(open[at > 0 ? at - 1 : 1]);
    }
    pages_.RemoveSheet(desktop);
    FitTitles();
}

QStringList TWorkspace::GetClosed() const {
    QStringList names = TDeskFolders::ListDesks();
    for (const TDesktop* desktop : GetDesktops())
        names.removeAll(desktop->GetName());
    return names;
}

void TWorkspace::OpenClosed(const QString& name) {
    Activate(Add(name));
}

std::vector<datacenter::TQuoteCode> TWorkspace::GetHandedCodes() const {
    std::vector<datacenter::TQuoteCode> codes;
    for (const TDesktop* desktop : GetDesktops())
        for (const TDeskPage* page : desktop->GetPages())
            for (const TPageSlot* slot : page->GetSlots())
                if (!slot->HandedCode.IsEmpty()) codes.push_back(slot->HandedCode);
    return codes;
}

void TWorkspace::FitTitles() {
    const int count = static_cast<int>(GetDesktops().size());
    if ((count > 1) == titles_.GetLook().CloseButtonRect.isEmpty())
        controls::UseThemeTitles(titles_, count > 1);
    titles_.setMaximumWidth(titles_.GetLook().PageTitleWidth * count);
}

}  // namespace shell
