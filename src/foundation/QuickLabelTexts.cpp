#include "foundation/QuickLabelTexts.h"

#include <algorithm>

#include "foundation/Texts.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace foundation {

TQuickLabelTexts LoadQuickLabelTexts(const QString& file) {
    TQuickLabelTexts result;
    const platform::TXmlLoadResult loaded = platform::LoadXmlFile(file);
    const QDomElement texts = loaded.Document.documentElement().firstChildElement(QStringLiteral("const"));
    if (texts.isNull()) return result;
    result.CaptionFont = result.ValueFont = QStringLiteral("Arial");
    for (QDomElement text = texts.firstChildElement(); !text.isNull(); text = text.nextSiblingElement())
        result.Texts.insert(text.tagName(), text.text());
    const QStringList names = SplitListText(result.Texts.take(QStringLiteral("PriceTitleName")));
    std::copy_n(names.begin(), std::min<qsizetype>(names.size(), result.TitleNames.size()),
                result.TitleNames.begin());
    return result;
}

const TQuickLabelTexts& QuickLabelTexts() {
    static const TQuickLabelTexts texts =
        LoadQuickLabelTexts(platform::GetUserFolder() + QStringLiteral("PriceLabel/QuickLabel.xml"));
    return texts;
}

}  // namespace foundation
