#pragma once

#include <QString>

/// Makes names and texts that all XML readers accept, including those that don't know GBK or follow the
/// older, stricter rules for names.
namespace quotetable {

/// Makes the name of an element from a caption. Characters that aren't allowed become "_".
QString XmlElementName(const QString& caption);
/// Escapes a text for contents and attributes. Characters that GB2312 doesn't have become references.
QString XmlText(const QString& text);

/// The stylesheet beside the exported files, which shows them as a table in a browser.
inline constexpr QLatin1StringView XmlStyleName{"Export.Default.xsl"};
QByteArray XmlStyle();

}  // namespace quotetable
