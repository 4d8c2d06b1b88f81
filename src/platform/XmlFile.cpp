#include "platform/XmlFile.h"

#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QFile>
#include <QMap>
#include <QRegularExpression>
#include <QStringDecoder>
#include <QXmlStreamReader>
#include <QXmlStreamWriter>

namespace platform {

namespace {

/// Deeper documents are refused: Qt frees a document by recursion, which could exhaust the stack.
constexpr int MaxDepth = 500;

QString DeclaredEncoding(const QString& declaration) {
    static const QRegularExpression pattern(QStringLiteral(R"(\bencoding\s*=\s*["']([A-Za-z0-9._-]+)["'])"));
    return pattern.match(declaration).captured(1).toUpper();
}

QString DecodeXml(const QByteArray& bytes) {
    if (const auto marked = QStringConverter::encodingForData(bytes)) return QStringDecoder(*marked)(bytes);
    const QString encoding = bytes.startsWith("<?xml")
                                 ? DeclaredEncoding(QString::fromLatin1(bytes.first(bytes.indexOf('>') + 1)))
                                 : QString();
    if (encoding == QLatin1String("UTF-8")) return QString::fromUtf8(bytes);
    if (encoding.isEmpty() || encoding.startsWith(QLatin1String("GB"))) return FromGbk(bytes);
    QStringDecoder decoder(encoding.toLatin1().constData());
    return decoder.isValid() ? QString(decoder(bytes)) : FromGbk(bytes);
}

bool IsTooDeep(const QString& text) {
    QXmlStreamReader reader(text);
    int depth = 0;
    while (!reader.atEnd()) {
        reader.readNext();
        if (reader.isStartElement() && ++depth > MaxDepth) return true;
        if (reader.isEndElement()) --depth;
    }
    return false;
}

bool IsXmlCharacter(char32_t character) {
    return character >= 0x20 ? character < 0xD800 || (character > 0xDFFF && (character & 0xFFFE) != 0xFFFE)
                             : character == '\t' || character == '\n' || character == '\r';
}

/// Replaces characters that GBK lacks by "_": a character reference in a name would make the file unreadable.
QString WritableName(QString name, bool utf8) {
    for (QChar& character : name) {
        if (!utf8 && !IsInGbk(character.unicode())) character = QLatin1Char('_');
    }
    return name;
}

/// Writes a node with sorted attributes. `QDomDocument` itself writes them in another order in each run.
void WriteNode(QXmlStreamWriter& writer, const QDomNode& node, bool utf8) {
    if (const QDomElement element = node.toElement(); !element.isNull()) {
        QMap<QString, QString> attributes;
        const auto declareNamespace = [&attributes](const QDomNode& owner) {
            if (owner.namespaceURI().isEmpty()) return;
            const QString prefix = owner.prefix().isEmpty() ? QString() : QLatin1Char(':') + owner.prefix();
            attributes.insert(QStringLiteral("xmlns") + prefix, owner.namespaceURI());
        };
        declareNamespace(element);
        const QDomNamedNodeMap given = element.attributes();
        for (int i = 0; i < given.size(); ++i) {
            const QDomNode attribute = given.item(i);
            declareNamespace(attribute);
            attributes.insert(WritableName(attribute.nodeName(), utf8), attribute.nodeValue());
        }
        writer.writeStartElement(WritableName(element.nodeName(), utf8));
        for (auto attribute = attributes.cbegin(); attribute != attributes.cend(); ++attribute)
            writer.writeAttribute(attribute.key(), attribute.value());
        for (QDomNode child = element.firstChild(); !child.isNull(); child = child.nextSibling())
            WriteNode(writer, child, utf8);
        writer.writeEndElement();
    } else if (node.isCDATASection()) {
        writer.writeCDATA(node.nodeValue());
    } else if (node.isText()) {
        writer.writeCharacters(node.nodeValue());
    } else if (node.isComment()) {
        writer.writeComment(node.nodeValue());
    } else if (node.isProcessingInstruction()) {
        writer.writeProcessingInstruction(node.nodeName(), node.nodeValue());
    }
}

}  // namespace

TXmlLoadResult ParseXml(const QByteArray& bytes) {
    TXmlLoadResult result;
    result.State = EXmlLoad::Damaged;
    const QString text = DecodeXml(bytes);
    if (IsTooDeep(text)) {
        result.Error = QStringLiteral("元素嵌套过深。");
        return result;
    }
    QString message;
    int line = 0;
    int column = 0;
    if (result.Document.setContent(text, true, &message, &line, &column)) {
        result.State = EXmlLoad::Loaded;
    } else {
        result.Document = QDomDocument();
        result.Error = QStringLiteral("第 %1 行第 %2 列有错误：%3").arg(line).arg(column).arg(message);
    }
    return result;
}

TXmlLoadResult LoadXmlFile(const QString& path) {
    const QString file = ResolvePath(path);
    bool ok = false;
    const QByteArray bytes = ReadWholeFile(file, &ok);
    TXmlLoadResult result;
    if (ok && bytes.isEmpty()) return result;  // an empty file has nothing to lose
    if (ok) {
        result = ParseXml(bytes);
        if (result.State == EXmlLoad::Damaged)
            result.Error = QStringLiteral("文件 %1 已损坏：%2").arg(file, result.Error);
    } else if (QFile::exists(file)) {
        result.State = EXmlLoad::Damaged;
        result.Error = QStringLiteral("文件 %1 无法读取。").arg(file);
    }
    return result;
}

QByteArray XmlToBytes(const QDomDocument& document) {
    const QDomProcessingInstruction declaration = document.firstChild().toProcessingInstruction();
    const bool utf8 = DeclaredEncoding(declaration.data()) == QLatin1String("UTF-8");

    QString text;
    QXmlStreamWriter writer(&text);
    writer.setAutoFormatting(true);
    writer.setAutoFormattingIndent(1);
    for (QDomNode node = document.firstChild(); !node.isNull(); node = node.nextSibling()) {
        if (node != declaration) WriteNode(writer, node, utf8);
    }

    QString writable = QStringLiteral("<?xml version=\"1.0\" encoding=\"%1\"?>\n")
                           .arg(utf8 ? QStringLiteral("UTF-8") : QStringLiteral("GB2312"));
    writable.reserve(writable.size() + text.size());
    const QList<uint> characters = text.trimmed().toUcs4();
    for (const char32_t character : characters) {
        if (!IsXmlCharacter(character)) continue;  // it would make the whole file unreadable
        if (character != '\r' && (utf8 || IsInGbk(character))) {
            writable += QStringView(QChar::fromUcs4(character));
        } else {
            writable += QStringLiteral("&#%1;").arg(uint(character));
        }
    }
    writable += QLatin1Char('\n');
    return utf8 ? writable.toUtf8() : ToGbk(writable);
}

bool SaveXmlFile(const QString& path, const QDomDocument& document, QString* error) {
    return WriteFileSafely(path, XmlToBytes(document), error);
}

bool XmlBool(const QDomElement& element, const QString& attribute, bool fallback) {
    const QString value = element.attribute(attribute).trimmed();
    if (value.compare(QLatin1String("TRUE"), Qt::CaseInsensitive) == 0) return true;
    if (value.compare(QLatin1String("FALSE"), Qt::CaseInsensitive) == 0) return false;
    return fallback;
}

QString XmlBoolText(bool value) {
    return value ? QStringLiteral("TRUE") : QStringLiteral("FALSE");
}

int XmlInt(const QDomElement& element, const QString& attribute, int fallback) {
    bool ok = false;
    const int value = element.attribute(attribute).trimmed().toInt(&ok);
    return ok ? value : fallback;
}

}  // namespace platform
