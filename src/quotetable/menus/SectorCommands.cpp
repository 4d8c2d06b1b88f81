#include "quotetable/menus/SectorCommands.h"

#include <QDir>
#include <QFileInfo>

#include "foundation/Dialogs.h"
#include "platform/Paths.h"
#include "quotetable/dialogs/CodePicker.h"
#include "quotetable/dialogs/FileFilter.h"
#include "quotetable/dialogs/MarketSelection.h"
#include "quotetable/dialogs/Prompts.h"
#include "quotetable/dialogs/SectorEditor.h"
#include "quotetable/dialogs/SpreadEditor.h"
#include "quotetable/export/GridExport.h"
#include "quotetable/model/CodeLists.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

TPriceCode SelectedCode(const TPriceGroup& group) {
    return group.Grid().GetPriceCode(group.Grid().Row());
}

void AppendCode(TPriceGroup& group, TMarketInfo* target, const TPriceCode& code) {
    if (target && !code.IsEmpty() && InsertSectorCodes(*target, {code}, {}))
        group.Model().NotifyViewers(nullptr, target->Handle, EPriceNotice::Codes);
}

bool HoldsCode(const TMarketInfo& market, const TPriceCode& code) {
    return IndexOfPriceCode(code, market.Codes) >= 0 || IndexOfPriceCode(code, market.SubMarketCodes) >= 0;
}

QString ShownName(const TPriceGroup& group) {
    return group.Model().Markets().GetMarketDisplayName(*group.Grid().GetMarket());
}

void TakeContents(const TMarketInfo& source, TMarketInfo& target, const TDataFacade& data) {
    target.SubMarkets = source.SubMarkets;
    target.SubMarketCodes = source.SubMarketCodes;
    const bool isFiltered = !source.IsSector() && !source.Types.Grouped;
    target.Codes = isFiltered ? BuildMarketRows(source, data).Codes : source.Codes;
    target.Types = source.Types;
    target.Types.Modified = true;
    target.TitleModes = source.TitleModes;
    target.TitleModeName = source.TitleModeName;
    target.Visible = true;
    target.Modified = true;
}

/// The name of a sector for a file name, without the extension.
QString SectorNameOfFile(const QString& file) {
    QString name = QFileInfo(file).fileName();
    for (const char* ending : {".BK", ".BK2", ".BK"})
        if (name.endsWith(QLatin1String(ending), Qt::CaseInsensitive)) name.chop(qsizetype(strlen(ending)));
    return name.trimmed();
}

bool IsInFolder(const QString& folder, const QString& root) {
    const QString path = QDir::cleanPath(folder) + u'/';
    return path.startsWith(QDir::cleanPath(root) + u'/', Qt::CaseInsensitive);
}

}  // namespace

// ---- One code ----

void AddToWatchList(TPriceGroup& group) {
    AppendCode(group, group.Model().Markets().FindMarketByName(PriceText(cDefaultCustomMarketName)),
               SelectedCode(group));
}

TMarketHandle AskForSector(TPriceGroup& group) {
    return ShowSelectMarketDialog(group.Model(), &group);
}

void CopyCodeToSector(TPriceGroup& group, TMarketHandle target) {
    AppendCode(group, group.Model().Markets().Find(target), SelectedCode(group));
}

void MoveCodeToSector(TPriceGroup& group, TMarketHandle target) {
    const TPriceCode code = SelectedCode(group);
    TMarketInfo* shown = group.Grid().GetMarket();
    TMarketInfo* market = group.Model().Markets().Find(target);
    if (!market || market == shown) return;
    AppendCode(group, market, code);
    if (!HoldsCode(*market, code)) return;
    if (!shown->Types.Grouped) return group.Grid().DeleteRow(group.Grid().Row());  // keeps sorting and place
    if (DeleteSectorCode(*shown, code))
        group.Model().NotifyViewers(nullptr, shown->Handle, EPriceNotice::Codes);
}

void LinkSectorToCode(TPriceGroup& group) {
    const TPriceCode code = SelectedCode(group);
    const TMarketInfo* market = group.Model().Markets().Find(AskForSector(group));
    if (code.IsEmpty() || !market) return;
    TCodeLinkBook& links = group.Model().CodeLinks;
    const TCodeLink* link = links.Find(code);
    const TCodeLink present = link ? *link : TCodeLink{code, PriceText(cDefaultCustomMarketName)};
    // A code stays linked to a sector of the same kind.
    if (market->Id != present.SectorId || market->Name == present.SectorName) return;
    links.Set(code, market->Name, market->Id);
    group.Model().SaveSoon();
}

// ---- Codes of a sector ----

void AddCodes(TPriceGroup& group) {
    TPriceGrid& grid = group.Grid();
    const TPriceCodes codes = SelectPriceCodes(group.Model(), &group);
    if (codes.size() == 1)
        grid.InsertCode(codes.front(), grid.Row());
    else if (!codes.empty())
        grid.InsertCodes({codes.rbegin(), codes.rend()}, grid.Row());
}

void EditSectors(TPriceGroup& group) {
    // The one in the table, as the user's choice may be hidden.
    TMarketName sector{ShownName(group), group.Grid().GetMarket()->Id};
    if (ShowCustomMarketForm(group.Model(), sector, &group)) group.OpenMarket(sector);
}

void ClearSector(TPriceGroup& group) {
    const auto getContents = [&group] {
        const TMarketInfo* market = group.Grid().GetMarket();
        return std::pair(market ? market->Handle : TMarketHandle(), group.Grid().GetAllCodes());
    };
    const auto getChange = [&, asked = getContents()] {
        return getContents() == asked ? QString() : QStringLiteral("没有清空：板块已经有了变化，请重新操作");
    };
    if (foundation::AskAndRecheck(QStringLiteral("你确定要清空板块[%1]么？").arg(ShownName(group)), getChange,
                                  foundation::EAnswers::NoByDefault, &group))
        group.Grid().ClearRows();
}

void EditSpreadInstruments(TPriceGroup& group) {
    const auto saved = [&group](const datacenter::TQuoteCode& code, const datacenter::TQuoteCode& former) {
        TMarketRegistry& markets = group.Model().Markets();
        AppendCode(group, markets.FindMarketById(ArbitrageSector), {code, 0});
        AppendCode(group, group.Grid().GetMarket(), {code, 0});
        if (!former.IsEmpty()) Q_EMIT group.CodeReplaced(former, code);
    };
    EditSpreads(group.Model(), &group, group.Grid().GetSelectedCode(), saved);
    // Queued, as the rows may not be updated yet.
    const auto leaveDeleted = [&group] {
        TPriceGrid& grid = group.Grid();
        const datacenter::TQuoteCode& chosen = grid.GetChosenCode();
        if (!chosen.IsEmpty() && !group.Model().Data().Codes().IsValidCode(chosen))
            grid.ChooseRow(grid.Row());
    };
    QMetaObject::invokeMethod(&group, leaveDeleted, Qt::QueuedConnection);
}

// ---- Files ----

void SaveAsSector(TPriceGroup& group) {
    TMarketRegistry& registry = group.Model().Markets();
    const auto findSector = [&registry](const QString& name) {
        TMarketInfo* market = registry.FindMarketByName(name);
        return market
                   ? market
                   : registry.FindMarketRecord(CommonSector, name);  // may be in a file that isn't loaded yet
    };
    QString proposed = ShownName(group);
    for (int number = 2; findSector(proposed); ++number)
        proposed = QStringLiteral("%1(%2)").arg(ShownName(group)).arg(number);
    // Sector files in other folders would never be found again.
    const QString root = platform::ResolvePath(SectorFolder(group.Model()));
    const TMarketHandle shown = group.Grid().GetMarket()->Handle;
    const QString file = foundation::GetDialogs().AskSaveFile(QString(), root + u'/' + proposed,
                                                              FileFilter(cMarketFileFilter));
    const TMarketInfo* source = registry.Find(shown);
    if (file.isEmpty() || !source) return;
    const auto refuse = [](const QString& text) { foundation::GetDialogs().ShowMessage(text); };
    const QString folder = QFileInfo(file).absolutePath();
    if (!IsInFolder(folder, QFileInfo(root).absoluteFilePath()))
        return refuse(FormatPriceText(cInvalidMarketFilePath, QDir::toNativeSeparators(folder),
                                      QDir::toNativeSeparators(root)));

    const QString name = SectorNameOfFile(file);
    TMarketInfo* target = findSector(name);
    if (target == source) return refuse(FormatPriceText(cMarketAlreadyExists, name));
    if (target && (!target->IsSector() || target->Id == ArbitrageSector))
        return refuse(FormatPriceText(cCanNotOverWriteStandMarket, name));
    if (target) {
        const auto getChange = [&registry, shown, other = target->Handle] {
            return registry.Find(shown) && registry.Find(other)
                       ? QString()
                       : QStringLiteral("没有保存：板块已经有了变化，请重新操作");
        };
        if (!foundation::AskAndRecheck(FormatPriceText(cQueryOverWriteOnMarketExists, name), getChange,
                                       foundation::EAnswers::NoByDefault, &group))
            return;
        TakeContents(*source, *target, group.Model().Data());
        group.Model().SaveMarketsAndNotify();
        group.Model().NotifyViewers(nullptr, target->Handle, EPriceNotice::Codes);
        return;
    }
    QString error;
    target = registry.AddSector(name, {}, &error);
    if (!target) return refuse(error);
    TakeContents(*source, *target, group.Model().Data());
    target->FileName = QDir(folder).filePath(name + QStringLiteral(".BK2"));
    group.OpenMarket({target->Name, target->Id});
    group.Model().SaveMarketsAndNotify();
}

void ExportCodeList(TPriceGroup& group) {
    TPriceCodes codes = group.Grid().GetAllCodes();
    const TMarketTypeInfo& types = group.Grid().GetMarket()->Types;
    if (types.Grouped) AddPriceCodes(types.Codes, codes);  // those of closed categories
    const QString file = foundation::GetDialogs().AskSaveFile(
        QString(), ShownName(group) + QStringLiteral(".CDS"), FileFilter(cCodesFileExtFilter));
    QString error;
    if (!file.isEmpty() && !ExportCodeListFile(file, codes, group.Model().Data(), &error))
        foundation::GetDialogs().ShowMessage(error);
}

void ImportCodeList(TPriceGroup& group) {
    const TMarketHandle shown = group.Grid().GetMarket()->Handle;
    const QString file = foundation::GetDialogs().AskOpenFile(
        QString(), ShownName(group) + QStringLiteral(".CDS"), FileFilter(cCodesFileExtFilter));
    if (file.isEmpty()) return;
    const std::optional<TPriceCodes> codes = ImportCodeListFile(file, group.Model().Data());
    if (!codes) {
        foundation::GetDialogs().ShowMessage(PriceText(cInvalidPriceCode));
        return;
    }
    const std::optional<bool> replace = group.Grid().CodeCount() == 0 ? true : AskToReplaceCodes(&group);
    TMarketInfo* market = group.Model().Markets().Find(shown);
    if (replace && market && ImportSectorCodes(*market, *codes, *replace))
        group.Model().NotifyViewers(nullptr, shown, EPriceNotice::Codes);
}

void ExportData(TPriceGroup& group) {
    TPriceGrid& grid = group.Grid();
    const TPriceGrid::TRowRange visible = grid.GetWholeRows();
    const int visibleRows = visible.Last - visible.First + 1;
    EExportRows rows = GetExportRows();
    if (rows == EExportRows::Visible && visibleRows < grid.CodeCount() &&
        foundation::GetDialogs().AskYesNo(QStringLiteral("表格共有 %1 行，屏幕上只有 %2 行。要导出全部吗？")
                                              .arg(grid.CodeCount())
                                              .arg(visibleRows)))
        rows = EExportRows::All;
    const QString file = foundation::GetDialogs().AskSaveFile(
        PriceText(cExportDataSaveDialogTitle), QString(), FileFilter(cExportDataFilterNormalExt));
    if (file.isEmpty()) return;
    const auto write = [&group, &grid, rows, file, shown = grid.GetMarket()->Handle] {
        // On a slow line the user may have chosen another tab before the quotes arrived.
        if (grid.GetMarket() != group.Model().Markets().Find(shown))
            return foundation::GetDialogs().ShowMessage(QStringLiteral("板块已经切换，数据没有导出。"));
        QString error;
        if (!ExportPriceGrid(grid, rows, file, &error))
            foundation::GetDialogs().ShowMessage(error);
        else if (!foundation::GetDialogs().OpenDocument(file))
            foundation::GetDialogs().ShowMessage(QStringLiteral("数据已导出到：%1").arg(file));
    };
    if (rows == EExportRows::Visible) return write();
    grid.RefreshAllQuotes(write);
}

}  // namespace quotetable
