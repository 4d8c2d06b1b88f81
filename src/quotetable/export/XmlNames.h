#pragma once

#include <QString>

/// XML that every reader takes: those that know nothing of GBK, and those that keep to the older, narrower
/// rules for names.
namespace quotetable {

/// A caption as the name of an element: what can't stand in a name becomes "_".
QString XmlElementName(const QString& caption);
/// For contents and attributes. Characters that GB2312 lacks become references.
QString XmlText(const QString& text);

/// The stylesheet beside the exported files, which shows them as a table in a browser.
inline constexpr QLatin1StringView XmlStyleName{"Export.Default.xsl"};
QByteArray XmlStyle();

}  // namespace quotetable
