#include "quotetable/model/PriceTexts.h"

#include <algorithm>
#include <array>

#include "foundation/Log.h"
#include "platform/Paths.h"
#include "quotetable/files/MarketFiles.h"

namespace quotetable {

namespace {

struct TEntry {
    const char* Key;
    QString BuiltIn;
    QString Text;
};

std::array<TEntry, PriceTextCount>& Entries() {
    static std::array<TEntry, PriceTextCount> entries{{
#define PRICE_TEXT(key, text) {#key, QStringLiteral(text), QStringLiteral(text)},
#include "quotetable/model/PriceTexts.def"
#undef PRICE_TEXT
    }};
    return entries;
}

/// Whether the text is used as the name of a file, section or key, which can't have all characters.
bool IsName(EPriceText id) {
    constexpr std::array names{cDefaultCustomMarketName,
                               cDefaultTLMarketName,
                               cNewMarketName,
                               cDefaultTitleModeName,
                               cNoSetTotal,
                               cMarketIniFileName,
                               cCodeMemoFileName,
                               cCodeLinkFileName,
                               cMarketListId1,
                               cNotNeedDefaultCustomMarket,
                               cNotNeedDefaultCustomMarketTL,
                               cPromptSection,
                               cNotNeedPromptBeforeDeleteMarketId,
                               cIsMemoColumnAlwaysStayLastId,
                               cNotNeedPromptIfCustomMarketColumnSortingId,
                               cMarketSetMenuSection,
                               cCreateSubMarketMenu,
                               cMarketListSection,
                               cMarketListId,
                               cTabSetOptionSection};
    return std::find(names.begin(), names.end(), id) != names.end();
}

}  // namespace

const QString& PriceText(EPriceText id) {
    return Entries()[id].Text;
}

QString PriceConstFile() {
    return platform::GetUserFolder() + QStringLiteral("PriceConst.xml");
}

void LoadPriceConst(const QString& file) {
    QList<std::pair<QString, QString>> builtIns;
    for (const TEntry& entry : Entries())
        builtIns.append({QString::fromLatin1(entry.Key), entry.BuiltIn});
    const QHash<QString, QString> texts =
        foundation::LoadTextFile(file, builtIns, {.Element = QStringLiteral("PriceConst")});
    for (int id = 0; id < PriceTextCount; ++id) {
        TEntry& entry = Entries()[id];
        entry.Text = texts.value(builtIns[id].first);
        if (!IsName(EPriceText(id)) || IsValidSectorName(FormatText(entry.Text, {QStringLiteral("0")})))
            continue;
        foundation::WriteLog(
            QStringLiteral("文件 %1 中的 %2 不能使用，改用内置文字。").arg(file, builtIns[id].first));
        entry.Text = entry.BuiltIn;
    }
}

}  // namespace quotetable
