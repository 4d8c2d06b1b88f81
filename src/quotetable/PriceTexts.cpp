#include "quotetable/PriceTexts.h"

#include <QRegularExpression>

#include <algorithm>
#include <array>

#include "foundation/Log.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"
#include "quotetable/MarketFiles.h"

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
#include "quotetable/PriceTexts.def"
#undef PRICE_TEXT
    }};
    return entries;
}

const QRegularExpression& Placeholder() {
    static const QRegularExpression pattern(QStringLiteral("%[sd]"));
    return pattern;
}

QStringList Placeholders(const QString& text) {
    QStringList found;
    auto match = Placeholder().globalMatch(text);
    while (match.hasNext())
        found += match.next().captured();
    return found;
}

/// Files, sections and keys go by these texts, so not every text will do.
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

bool IsUsable(EPriceText id, const QString& text) {
    return Placeholders(text) == Placeholders(Entries()[id].BuiltIn) &&
           (!IsName(id) || IsValidSectorName(FormatText(text, {QStringLiteral("0")})));
}

/// A new file lists the texts in their order, one a line, so that a person can work in it.
QByteArray BuiltInFile() {
    QString text = QStringLiteral("<?xml version=\"1.0\" encoding=\"UTF-8\"?>\n<Root>\n <PriceConst");
    for (const TEntry& entry : Entries()) {
        QString value = entry.BuiltIn.toHtmlEscaped();
        value.replace(QLatin1Char('\r'), QLatin1String("&#13;"))
            .replace(QLatin1Char('\n'), QLatin1String("&#10;"));
        text += QStringLiteral("\n  %1=\"").arg(QLatin1String(entry.Key)) + value + QLatin1Char('"');
    }
    return (text + QStringLiteral("/>\n</Root>\n")).toUtf8();
}

}  // namespace

const QString& PriceText(EPriceText id) {
    return Entries()[id].Text;
}

QString PriceConstFile() {
    return platform::GetUserFolder() + QStringLiteral("PriceConst.xml");
}

void LoadPriceConst(const QString& file) {
    for (TEntry& entry : Entries())
        entry.Text = entry.BuiltIn;
    platform::TXmlLoadResult loaded = platform::LoadXmlFile(file);
    QString error = loaded.Error;
    if (loaded.State == platform::EXmlLoad::Missing) platform::WriteFileSafely(file, BuiltInFile(), &error);
    // The first element below the root holds the texts, whatever its name.
    QDomElement texts = loaded.Document.documentElement().firstChildElement();
    bool changed = false;
    for (int id = 0; id < PriceTextCount && !texts.isNull(); ++id) {
        TEntry& entry = Entries()[id];
        const QString key = QString::fromLatin1(entry.Key);
        if (!texts.hasAttribute(key)) {
            texts.setAttribute(key, entry.BuiltIn);
            changed = true;
            continue;
        }
        const QString text = texts.attribute(key);
        if (IsUsable(EPriceText(id), text)) {
            entry.Text = text;
        } else {
            foundation::WriteLog(QStringLiteral("文件 %1 中的 %2 不能使用，改用内置文字。").arg(file, key));
        }
    }
    if (changed) platform::SaveXmlFile(file, loaded.Document, &error);
    if (!error.isEmpty()) foundation::WriteLog(error);
}

QString FormatText(const QString& format, const QStringList& arguments) {
    QString text;
    qsizetype at = 0;
    auto match = Placeholder().globalMatch(format);
    for (const QString& argument : arguments) {
        if (!match.hasNext()) break;
        const QRegularExpressionMatch place = match.next();
        text += QStringView(format).mid(at, place.capturedStart() - at);
        text += argument;
        at = place.capturedEnd();
    }
    return text + format.mid(at);
}

}  // namespace quotetable
