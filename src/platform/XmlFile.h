#pragma once

#include <QDomDocument>
#include <QString>

/// XML files in the form that every installation reads: GBK bytes under a GB2312 declaration, attributes in
/// the order of their names, written through WriteFileSafely.
namespace platform {

enum class EXmlLoad { Loaded, Missing, Damaged };

struct TXmlLoadResult {
    EXmlLoad State = EXmlLoad::Missing;
    QDomDocument Document;
    QString Error;  // one sentence with line and column when damaged
};

/// Reads the file through ResolvePath; an empty one counts as missing. The declaration's encoding counts;
/// GB2312 and none are read as GBK unless the bytes begin with a byte-order mark.
TXmlLoadResult LoadXmlFile(const QString& path);
TXmlLoadResult ParseXml(const QByteArray& bytes);

/// Characters that GBK lacks are written as character references, so nothing is lost. A document whose own
/// declaration says UTF-8 stays UTF-8.
QByteArray XmlToBytes(const QDomDocument& document);
bool SaveXmlFile(const QString& path, const QDomDocument& document, QString* error = nullptr);

/// "TRUE" in any case is true, "FALSE" false, anything else the fallback.
bool XmlBool(const QDomElement& element, const QString& attribute, bool fallback = false);
QString XmlBoolText(bool value);
/// The attribute as a whole number; the fallback when it is missing or none.
int XmlInt(const QDomElement& element, const QString& attribute, int fallback = 0);

}  // namespace platform
