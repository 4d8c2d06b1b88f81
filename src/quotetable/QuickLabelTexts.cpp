#include "quotetable/QuickLabelTexts.h"

#include <QRegularExpression>

#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace quotetable {

TQuickLabelTexts LoadQuickLabelTexts(const QString& file) {
    TQuickLabelTexts result;
    const platform::TXmlLoadResult loaded = platform::LoadXmlFile(file);
    const QDomElement texts = loaded.Document.documentElement().firstChildElement(QStringLiteral("const"));
    if (texts.isNull()) return result;
    result.CaptionFont = result.ValueFont = QStringLiteral("Arial");
    for (const char* name : {"word",        "DDText",   "DDCap",      "CNCap",
                             "CNL",         "CNS",      "CNC",        "DbClickMsg",
                             "KX",          "ZS",       "QL",         "ChangeTitle",
                             "AddTitle",    "DelTitle", "ChangeCode", "ChangeCodeName",
                             "DefaultName", "del",      "yi",         "wan",
                             "name",        "Market"}) {
        const QString key = QString::fromLatin1(name);
        const QDomElement text = texts.firstChildElement(key);
        if (!text.isNull()) result.Texts.insert(key, text.text());
    }
    // Commas and blanks separate names; a name in double quotes stays whole.
    static const QRegularExpression item(QStringLiteral(R"re(\s*(?:"([^"]*)"|([^,\s"]*))(?:\s*,|\s+|$))re"));
    const QString names = texts.firstChildElement(QStringLiteral("PriceTitleName")).text().trimmed();
    auto match = item.globalMatch(names);
    for (QString& title : result.TitleNames) {
        if (!match.hasNext()) break;
        const QRegularExpressionMatch found = match.next();
        title = found.captured(1) + found.captured(2);
    }
    return result;
}

const TQuickLabelTexts& QuickLabelTexts() {
    static const TQuickLabelTexts texts =
        LoadQuickLabelTexts(platform::GetUserFolder() + QStringLiteral("PriceLabel/QuickLabel.xml"));
    return texts;
}

}  // namespace quotetable
