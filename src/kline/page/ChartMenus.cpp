#include "kline/page/ChartMenus.h"

#include <QMenu>

#include "formula/IndicatorEntry.h"
#include "foundation/Texts.h"
#include "foundation/TextTables.h"
#include "foundation/ZBManager.h"
#include "kline/page/ChartCommands.h"
#include "kline/page/ChartPanel.h"
#include "pages/ChartPeriods.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace kline {

using foundation::K;
using foundation::MenuText;

namespace {

QAction* AddCommand(QMenu& menu, TChartPanel& page, int command, const QString& caption) {
    QAction* item = menu.addAction(MenuText(caption));
    if (command == AxisSideCommand) item->setEnabled(!page.Model().Compares());  // two codes need both sides
    if (command == GradientCommand) item->setEnabled(!page.State().OtherStyle);  // which has no gradient
    if (const std::optional<bool> on = IsCommandOn(page, command, caption)) {
        item->setCheckable(true);
        item->setChecked(*on);
    }
    QObject::connect(item, &QAction::triggered, &page,
                     [&page, command, caption] { RunCommand(page, command, caption); });
    return item;
}

QMenu& AddSubMenu(QMenu& menu, const char* caption) {
    return *menu.addMenu(MenuText(K(caption)));
}

QDomElement Groups() {
    return foundation::KLineIndicators().GetRoot().firstChildElement();
}

void AddIndicator(QMenu& menu, TChartPanel& page, const QDomElement& entry, bool withKey) {
    const QString name = entry.attribute(QStringLiteral("Name"));
    const QString caption = IndicatorCaption(name, entry.attribute(QStringLiteral("Key")));
    QObject::connect(menu.addAction(MenuText(withKey ? caption : name)), &QAction::triggered, &page,
                     [&page, name, caption] { page.ChooseIndicator(name, caption); });
}

void FillUsualIndicators(QMenu& menu, TChartPanel& page) {
    for (QDomElement group = Groups(); !group.isNull(); group = group.nextSiblingElement())
        for (QDomElement entry = group.firstChildElement(); !entry.isNull();
             entry = entry.nextSiblingElement())
            if (formula::ReadFlag(entry, QStringLiteral("DefZB"))) AddIndicator(menu, page, entry, false);
    menu.menuAction()->setVisible(!menu.isEmpty());
}

void FillChartMenu(QMenu& menu, TChartPanel& page) {
    FillLayoutMenu(AddSubMenu(menu, "StrConst65"), page);
    AddCommand(menu, page, RefreshCommand, K("StrConst76"));
    if (page.Model().Compares()) {
        AddCommand(menu, page, SharedScaleCommand, K("StrConst916"));
        AddCommand(menu, page, EndCompareCommand, K("StrConst67"));
    }
    AddCommand(menu, page, InvertCommand, K("StrConst70"));
    if (page.IsMini()) AddCommand(menu, page, OwnCodeCommand, K("StrConst895"));
    menu.addSeparator();
    FillPeriodMenu(AddSubMenu(menu, "StrConst949"), page);
    FillIndicatorMenu(AddSubMenu(menu, "StrConst78"), page);
    FillUsualIndicators(AddSubMenu(menu, "StrConst79"), page);
    AddCommand(menu, page, CatalogueCommand, K("StrConst80"));
    AddCommand(menu, page, AdjustCommand, K("StrConst930").trimmed());
    AddCommand(menu, page, LocalTimeCommand, K("StrConst902"));
    AddCommand(menu, page, RangeCommand, K("StrConst903"));
}

/// The user's own menu (User\KlineMenu.xml).
void FillCaptionMenu(QMenu& menu, TChartPanel& page) {
    const platform::TXmlLoadResult file =
        platform::LoadXmlFile(platform::GetUserFolder() + QStringLiteral("KlineMenu.xml"));
    for (QDomElement item = file.Document.documentElement().firstChildElement(QStringLiteral("Menu"));
         !item.isNull(); item = item.nextSiblingElement(QStringLiteral("Menu"))) {
        const int command = platform::XmlInt(item, QStringLiteral("tag"), 0);
        QAction* action = AddCommand(menu, page, command, item.attribute(QStringLiteral("Caption")));
        const QString picture = item.attribute(QStringLiteral("ico"));
        const QIcon icon(picture.isEmpty() ? QString()
                                           : platform::AppPath(QStringLiteral("Image/") + picture));
        if (!icon.isNull()) action->setIcon(icon);
    }
}

}  // namespace

QString IndicatorCaption(const QString& name, const QString& key) {
    return key.isEmpty() ? name : name + u'(' + key + u')';
}

void FillMenu(QMenu& menu, TChartPanel& page, EChartMenu which) {
    switch (which) {
        case EChartMenu::Chart:
            return FillChartMenu(menu, page);
        case EChartMenu::SignalBox:
            AddCommand(menu, page, SignalBoxByItselfCommand, K("StrConst946"));
            menu.addSeparator();
            AddCommand(menu, page, SignalBoxByItselfCommand + 1, K("StrConst944"));
            AddCommand(menu, page, SignalBoxBottomCommand, K("StrConst945"));
            return;
        case EChartMenu::IndicatorList:
            AddCommand(menu, page, DeleteListItemCommand, K("str75"));
            return;
        case EChartMenu::Caption:
            return FillCaptionMenu(menu, page);
    }
}

void FillPeriodMenu(QMenu& menu, TChartPanel& page) {
    for (const pages::TPeriod& period : pages::ChartPeriods()) {
        if (!*period.Caption) continue;
        QAction* item = menu.addAction(MenuText(K(period.Caption)));
        item->setCheckable(true);
        item->setChecked(period.Kind == page.State().Kind && period.Multiplier == page.State().Multiplier);
        QObject::connect(item, &QAction::triggered, &page, [&page, &period] {
            page.SetPeriod(period.Kind, period.Multiplier);
            page.Load();
        });
    }
}

void FillIndicatorMenu(QMenu& menu, TChartPanel& page) {
    for (QDomElement group = Groups(); !group.isNull(); group = group.nextSiblingElement()) {
        const QString caption = group.attribute(QStringLiteral("Name"), group.namespaceURI());
        QMenu* entries = menu.addMenu(MenuText(caption));
        for (QDomElement entry = group.firstChildElement(); !entry.isNull();
             entry = entry.nextSiblingElement())
            AddIndicator(*entries, page, entry, true);
    }
}

void FillLayoutMenu(QMenu& menu, TChartPanel& page) {
    for (const TPaneLayouts::TEntry& layout : page.State().Layouts.Entries()) {
        QAction* item = menu.addAction(MenuText(layout.Name));
        item->setCheckable(true);
        item->setChecked(layout.Name == page.State().LayoutName);
        QObject::connect(item, &QAction::triggered, &page,
                         [&page, name = layout.Name] { page.ApplyLayout(name); });
    }
}

void PopupMenu(TChartPanel& page, void (*fill)(QMenu&, TChartPanel&)) {
    auto* menu = new QMenu(&page);
    menu->setAttribute(Qt::WA_DeleteOnClose);
    fill(*menu, page);
    if (menu->isEmpty())
        delete menu;
    else
        menu->popup(QCursor::pos());
}

}  // namespace kline
