#include "quotetable/group/ZorvanPriceGroup.h"

#include <QApplication>
#include <QFileInfo>

#include "platform/XmlFile.h"
#include "quotetable/menus/GroupMenus.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

using platform::XmlBool;
using platform::XmlInt;

namespace {

/// Names of elements and attributes in the settings file Price.XML.
const QString ValueKey = QStringLiteral("value");
const QString GridKey = QStringLiteral("PriceGrid");
const QString TitleTabsKey = QStringLiteral("TitleTabs");
const QString MarketTabsKey = QStringLiteral("MarketTabs");
const QString TitlePanelKey = QStringLiteral("MarketTitlePanel");
const QString NewStyleKey = QStringLiteral("isNewStyle");

QDomElement Child(QDomElement node, const QString& name) {
    QDomElement child = node.firstChildElement(name);
    if (child.isNull()) {
        child = node.ownerDocument().createElement(name);
        node.appendChild(child);
    }
    return child;
}

}  // namespace

TZorvanPriceGroup::TZorvanPriceGroup(datacenter::TMarketServices& services, QWidget* parent)
    : TPriceGroup(services, parent) {
    Model().RegisterViewer(this);
    AttachMenus(*this);
    connect(this, &TPriceGroup::Activated, this, &TZorvanPriceGroup::MakeActiveViewer);
    connect(&Grid(), &TPriceGrid::MarketEdited, this, [this](EPriceNotice notice) {
        if (const TMarketInfo* market = Grid().GetMarket())
            Model().NotifyViewers(this, market->Handle, notice);
    });
}

TZorvanPriceGroup::~TZorvanPriceGroup() {
    Grid().RememberPosition();
    if (Model().HasSingleViewer()) Model().SaveAll();
    Model().UnregisterViewer(this);
}

// ---- The shared model ----

void TZorvanPriceGroup::RefreshVisibleCodes(const TPriceCode* code) {
    if (!code || Grid().RowOfCode(*code) > 0) Grid().RequestRefresh(true, false);
}

void TZorvanPriceGroup::Notify(TMarketHandle handle, EPriceNotice notice) {
    const TMarketInfo* market = Grid().GetMarket();
    const bool isShown = market && market->Handle == handle;
    switch (notice) {
        case EPriceNotice::Codes:
            if (!isShown) break;
            Grid().RememberPosition();
            Grid().LoadMarket();
            break;
        case EPriceNotice::MarketList:
            ReloadTabs();
            break;
        case EPriceNotice::Renamed:
            RenameMarket(handle);
            break;
        case EPriceNotice::TitleModes:
            if (isShown) FillTitleModeTabs(true);
            break;
        case EPriceNotice::Totals:
            Grid().RequestRefresh(false, false);
            break;
        case EPriceNotice::PanelTitle:
            if (isShown) ShowMarketTitle();
            break;
    }
}

void TZorvanPriceGroup::ShowMarket(int marketId, const QString& name) {
    TMarketRegistry& registry = Model().Markets();
    const QString sector = marketId < 0 ? QFileInfo(name).completeBaseName() : QString();
    TMarketInfo* market = registry.FindMarketRecord(marketId, sector);
    if (!market) {
        QApplication::beep();
        return;
    }
    if (!market->IsSector() && market->Codes.empty()) return;
    market->Visible = true;
    market->SubMarketFlags.set();
    const qsizetype subMarket = Model().Data().GetSubMarketNames(marketId).indexOf(name);
    if (subMarket >= 0) {
        market->SubMarketFlags.reset();
        market->SubMarketFlags.set(size_t(Model().Data().GetSubMarketIds(marketId)[size_t(subMarket)]));
    }
    market->Modified = true;
    OpenMarket({registry.GetMarketDisplayName(*market), market->Id}, true);
    Model().SaveModified();
}

// ---- Settings ----

void TZorvanPriceGroup::LoadSettings(const QDomElement& node) {
    const platform::TIniFile file(Model().GetSettingsFile());
    TGridSettings grid = Grid().GetSettings();
    LoadGridOptions(file, grid);
    Grid().SetSettings(grid);
    LoadTabSetOptions(file, MarketTabs());
    LoadTabSetOptions(file, TitleTabs());
    controls::TColorFont titleFont = GetMarketTitleFont();
    LoadTitlePanelFont(file, titleFont);
    SetMarketTitleFont(titleFont);

    acceptSetPage_ = XmlBool(node.firstChildElement(QStringLiteral("AcceptSetPage")), ValueKey, true);
    hasMax_ = XmlBool(node.firstChildElement(QStringLiteral("HasMax")), ValueKey, true);
    const QDomElement scroll = node.firstChildElement(QStringLiteral("AutoScroll"));
    const TAutoScroll usual;
    SetAutoScroll({XmlBool(scroll, QStringLiteral("Enabled")),
                   XmlInt(scroll, QStringLiteral("Type"), usual.Type),
                   XmlInt(scroll, QStringLiteral("Row"), usual.Rows),
                   XmlInt(scroll, QStringLiteral("Interval"), usual.Interval)});

    const QDomElement gridNode = node.firstChildElement(GridKey);
    const auto flag = [&](const char* name, bool usually) {
        return XmlBool(gridNode, QString::fromLatin1(name), usually);
    };
    keepsFilter_ = !flag("MarketFilterNotRestored", true);
    isFrozen_ = flag("Frozened", false);
    SetMarketBarVisible(flag("MarketSetVisible", true));
    SetTitleModeTabsVisible(flag("TitleModeSetVisible", false));
    SetMarketTitleVisible(flag("MarketTitleNeedVisible", false));
    SetTotalsRowVisible(flag("MarketCalculatorVisible", false));
    // All quote tables share these, so a page that is opened later keeps what the user has chosen meanwhile.
    if (Model().HasSingleViewer()) {
        Model().PriceUnits.Enabled = flag("PriceUnitEnabled", true);
        Model().PriceUnits.UseFixedRates = flag("PriceUnitUseFixed", false);
    }

    LoadLook(node);
    LoadPosition(gridNode);
    SetVisibleMarketsText(node.firstChildElement(QStringLiteral("VisibleMarkets")).attribute(ValueKey));
}

void TZorvanPriceGroup::LoadLook(const QDomElement& node) {
    ReadTabSetNode(node.firstChildElement(TitleTabsKey), TitleTabs());
    ReadTabSetNode(node.firstChildElement(MarketTabsKey), MarketTabs());
    controls::TColorFont titleFont = GetMarketTitleFont();
    ReadTitlePanelNode(node.firstChildElement(TitlePanelKey), titleFont);
    SetMarketTitleFont(titleFont);
    TGridSettings grid = Grid().GetSettings();
    const QDomElement gridNode = node.firstChildElement(GridKey);
    if (!gridNode.isNull()) ReadGridNode(gridNode, grid);
    Grid().SetSettings(grid);
    SetNewStyle(XmlBool(node, NewStyleKey, true));
}

void TZorvanPriceGroup::LoadPosition(const QDomElement& grid) {
    const QString name = grid.attribute(QStringLiteral("DefaultMarket"), PriceText(cDefaultCustomMarketName));
    TMarketName market = TMarketName::FromText(name);
    TMarketInfo* record = Model().Markets().FindMarketRecord(market.Id, market.Name);
    if (!record) record = Model().Markets().FindMarketByName(market.Name);
    if (record) market = {Model().Markets().GetMarketDisplayName(*record), record->Id};
    SetCurrentMarket(market);
    const QStringList row = grid.attribute(QStringLiteral("DefaultMarketRow")).split(u',');
    if (!record || row.size() != 3) return;
    TGridStore& store = record->CurrentLayoutStore();
    store.SelectedCode = QuoteCodeToPriceCode({quint16(row[0].toUInt()), row[1]}, Model().Data());
    store.TopRow = row[2].toInt();
}

void TZorvanPriceGroup::SaveSettings(QDomElement node) {
    const auto text = [](bool value) { return platform::XmlBoolText(value); };
    Child(node, QStringLiteral("AcceptSetPage")).setAttribute(ValueKey, text(acceptSetPage_));
    Child(node, QStringLiteral("HasMax")).setAttribute(ValueKey, text(hasMax_));
    QDomElement scroll = Child(node, QStringLiteral("AutoScroll"));
    scroll.setAttribute(QStringLiteral("Type"), GetAutoScroll().Type);
    scroll.setAttribute(QStringLiteral("Interval"), GetAutoScroll().Interval);
    scroll.setAttribute(QStringLiteral("Row"), GetAutoScroll().Rows);
    scroll.setAttribute(QStringLiteral("Enabled"), text(GetAutoScroll().Enabled));
    Child(node, QStringLiteral("VisibleMarkets")).setAttribute(ValueKey, GetVisibleMarketsText());
    SaveLook(node);

    QDomElement grid = Child(node, GridKey);
    const auto write = [&](const char* name, const QString& value) {
        grid.setAttribute(QString::fromLatin1(name), value);
    };
    write("MarketFilterNotRestored", text(!keepsFilter_));
    write("MarketCalculatorVisible", text(IsTotalsRowVisible()));
    write("MarketSetVisible", text(IsMarketBarVisible()));
    write("TitleModeSetVisible", text(IsTitleModeTabsVisible()));
    write("MarketTitleNeedVisible", text(IsMarketTitleVisible()));
    write("Frozened", text(isFrozen_));
    write("PriceUnitEnabled", text(Model().PriceUnits.Enabled));
    write("PriceUnitUseFixed", text(Model().PriceUnits.UseFixedRates));
    write("DefaultMarket", GetCurrentMarket().ToText());
    const datacenter::TQuoteCode& code = Grid().GetSelectedCode();
    write("DefaultMarketRow",
          code.IsEmpty() || Grid().CodeCount() == 0
              ? QString()
              : QStringLiteral("%1,%2,%3").arg(code.Market).arg(code.Code).arg(Grid().TopRow()));
    Model().SaveModified();
}

void TZorvanPriceGroup::SaveLook(QDomElement node) {
    node.setAttribute(NewStyleKey, platform::XmlBoolText(IsNewStyle()));
    WriteTabSetNode(Child(node, TitleTabsKey), TitleTabs());
    WriteTabSetNode(Child(node, MarketTabsKey), MarketTabs());
    WriteTitlePanelNode(Child(node, TitlePanelKey), GetMarketTitleFont());
    WriteGridNode(Child(node, GridKey), Grid().GetSettings());
}

}  // namespace quotetable
