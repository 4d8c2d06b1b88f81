#include "shell/MainMenu.h"

#include <QDir>

#include "dialogs/ProxyOption.h"
#include "foundation/Dialogs.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "foundation/ValueFile.h"
#include "platform/Paths.h"
#include "shell/Config.h"
#include "shell/DesktopWizard.h"
#include "shell/MarketMain.h"
#include "shell/OptionWindows.h"
#include "shell/Updater.h"

namespace shell {

namespace {

/// Opens a window, or brings it to the front if it is open already.
template <typename TWindow, typename... TArguments>
void ShowWindow(TfrmMarketMain& mainForm, TArguments&... arguments) {
    auto* window = mainForm.findChild<TWindow*>();
    if (window == nullptr) window = new TWindow(arguments..., &mainForm);
    dialogs::BringToFront(*window);
}

QString Caption(const QString& text) {
    return foundation::GetLanguageText(QStringLiteral("LName_Main_") + text, text);
}

}  // namespace

TMainMenu::TMainMenu(TfrmMarketMain& mainForm) : QMenu(&mainForm), mainForm_(mainForm) {
    TWorkspace& workspace = mainForm.GetWorkspace();

    AddCommand(QStringLiteral("新建桌面..."), {}, [this] { mainForm_.AskNewDesktop(); });
    auto* closed = addMenu(Caption(QStringLiteral("打开桌面")));
    connect(closed, &QMenu::aboutToShow, this, [this, closed] { FillClosedDesktops(closed); });
    connect(this, &QMenu::aboutToShow, this,
            [&workspace, closed] { closed->menuAction()->setVisible(!workspace.GetClosed().isEmpty()); });
    AddCommand(QStringLiteral("桌面向导..."), {}, [this] { EditPage(); });
    auto* styles = addMenu(Caption(QStringLiteral("页面风格")));
    connect(styles, &QMenu::aboutToShow, this, [this, styles] { FillStyles(styles); });

    addSeparator();
    AddCommand(QStringLiteral("键盘精灵"), {}, [this] { mainForm_.OpenKeyboardWizard(); });
    AddCommand(QStringLiteral("上一商品"), Qt::CTRL | Qt::Key_PageUp,
               [this] { mainForm_.StepCode(nullptr, 2); });
    AddCommand(QStringLiteral("下一商品"), Qt::CTRL | Qt::Key_PageDown,
               [this] { mainForm_.StepCode(nullptr, 1); });
    AddCommand(QStringLiteral("刷新"), Qt::CTRL | Qt::Key_R,
               [&workspace] { workspace.GetActive()->Refresh(); });
    AddCommand(QStringLiteral("F10信息"), Qt::Key_F10, [&workspace] {
        QString error;
        if (!workspace.GetActive()->OpenF10(&error)) foundation::GetDialogs().ShowMessage(error);
    });

    addSeparator();
    partsEnd_ = addSeparator();
    AddCommand(QStringLiteral("代理设置..."), {}, [this] { EditProxy(); });
    AddCommand(QStringLiteral("网络状态"), {},
               [this] { ShowWindow<TfrmNetStatus>(mainForm_, mainForm_.GetMarket()); });
    AddCommand(QStringLiteral("网络日志"), {}, [this] { ShowWindow<TfrmNetLog>(mainForm_); });
    if (HasUpdater())
        AddCommand(QStringLiteral("更新信息"), {},
                   [] { foundation::GetDialogs().ShowMessage(UpdateInformation()); });
    AddCommand(QStringLiteral("关于"), {}, [this] { ShowWindow<TfrmAbout>(mainForm_); });

    addSeparator();
    AddCommand(QStringLiteral("重新启动"), {}, [this] { mainForm_.AskToEnd(true); });
    AddCommand(QStringLiteral("退出"), {}, [this] { mainForm_.close(); });
}

void TMainMenu::AddCommand(const QString& text, const QKeySequence& keys, std::function<void()> command) {
    QAction* action = addAction(Caption(text));
    action->setShortcut(keys);
    connect(action, &QAction::triggered, this, std::move(command));
    mainForm_.addAction(action);  // lets the shortcut work while the menu is closed
}

void TMainMenu::FillClosedDesktops(QMenu* menu) {
    menu->clear();
    for (const QString& name : mainForm_.GetWorkspace().GetClosed())
        menu->addAction(foundation::MenuText(TDesktop::CaptionOf(name)), this,
                        [this, name] { mainForm_.GetWorkspace().OpenClosed(name); });
}

void TMainMenu::FillStyles(QMenu* menu) {
    menu->clear();
    const QDir folder(platform::AppPath(QStringLiteral("NewPages_Css")));
    TDesktop* desktop = mainForm_.GetWorkspace().GetActive();
    for (const QString& style : folder.entryList(QDir::Dirs | QDir::NoDotAndDotDot, QDir::Name)) {
        QAction* action = menu->addAction(Caption(style), desktop, [desktop, style] {
            if (style == desktop->GetStyle()) return;  // choosing it again would reset the user's colours
            if (foundation::GetDialogs().AskBeforeDestroying(QStringLiteral(
                    "新风格会替换报价表的颜色和字体。您自己修改过的，换回原来的风格也不会恢复。确定么？")))
                desktop->SetStyle(style);
        });
        action->setCheckable(true);
        action->setChecked(style == desktop->GetStyle());
    }
}

void TMainMenu::EditPage() {
    TDesktop* desktop = mainForm_.GetWorkspace().GetActive();
    const TDeskPage* page = desktop->GetActivePage();
    if (page == nullptr) return foundation::GetDialogs().ShowMessage(QStringLiteral("当前桌面没有页面。"));
    TfrmDesktopWizard wizard(page->GetCaption(), page->GetLayout(desktop->GetName()),
                             mainForm_.GetRegistry().Names(), &mainForm_);
    if (wizard.exec() != QDialog::Accepted) return;
    QString error;
    if (!desktop->SetPageLayout(page->GetName(), wizard.GetLayout(), &error))
        foundation::GetDialogs().ShowMessage(error);
}

void TMainMenu::EditProxy() {
    foundation::TValueFile& settings = foundation::GetConfig();
    dialogs::TProxyOption option{settings.ReadBool(config::ProxyUse), settings.ReadText(config::ProxyHost),
                                 settings.ReadInteger(config::ProxyPort)};
    if (!dialogs::EditProxyOption(option, &mainForm_)) return;
    settings.WriteBool(config::ProxyUse, option.Use);
    settings.WriteText(config::ProxyHost, option.Host);
    settings.WriteInteger(config::ProxyPort, option.Port);
    QString error;
    if (!foundation::SaveConfig(&error)) foundation::GetDialogs().ShowMessage(error);
}

}  // namespace shell
