#pragma once

#include <QDomDocument>
#include <QString>

/// XML files in the form that all installations can read: GBK text with a GB2312 declaration, and attributes
/// in the order of their names. They are written through `WriteFileSafely`.
namespace platform {

enum class EXmlLoad { Loaded, Missing, Damaged };

struct TXmlLoadResult {
    EXmlLoad State = EXmlLoad::Missing;
    QDomDocument Document;
    QString Error;  // a sentence for the user, with line and column, if the file is damaged
};

/// Reads the file, whose path goes through `ResolvePath`; an empty one counts as missing. The encoding is
/// that of the declaration. GB2312, or none, means GBK, unless the bytes begin with a byte-order mark.
TXmlLoadResult LoadXmlFile(const QString& path);
TXmlLoadResult ParseXml(const QByteArray& bytes);

/// Characters that GBK lacks become character references, so nothing is lost. A document that declares UTF-8
/// stays UTF-8.
QByteArray XmlToBytes(const QDomDocument& document);
bool SaveXmlFile(const QString& path, const QDomDocument& document, QString* error = nullptr);

/// "TRUE" in any letter case is true, "FALSE" is false, anything else gives the fallback.
bool XmlBool(const QDomElement& element, const QString& attribute, bool fallback = false);
QString XmlBoolText(bool value);
/// The attribute as a whole number; the fallback if it is missing or no number.
int XmlInt(const QDomElement& element, const QString& attribute, int fallback = 0);

}  // namespace platform
