#include "spreads/SpreadFile.h"

#include <QFileInfo>
#include <QSet>

#include <zlib.h>

#include <algorithm>
#include <cstring>
#include <tuple>

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/XmlFile.h"

namespace spreads {

using datacenter::TQuoteCode;

namespace {

const QString ItemName = QStringLiteral("TLItem");
const QString MainName = QStringLiteral("Maincode");
const QString MemberName = QStringLiteral("PZParam");
const QString FormulasName = QStringLiteral("GSParams");

QString FilePath() {
    return platform::GetUserFolder() + QStringLiteral("TL.XML");
}

/// The name of the element without its namespace. That is the name of the spread, which child elements
/// inherit.
QString LocalName(const QDomElement& element) {
    return element.localName().isEmpty() ? element.tagName() : element.localName();
}

platform::TXmlLoadResult LoadDocument() {
    platform::TXmlLoadResult file = platform::LoadXmlFile(FilePath());
    const QFileInfo info(platform::ResolvePath(FilePath()));
    if (file.State == platform::EXmlLoad::Missing && info.exists()) {
        file.State = platform::EXmlLoad::Damaged;
        file.Error = QStringLiteral("文件 %1 是空的。").arg(info.filePath());
    }
    return file;
}

QString DamageText(const platform::TXmlLoadResult& file) {
    if (file.State != platform::EXmlLoad::Damaged) return {};
    return file.Error + QStringLiteral("修复或删除该文件之前，套利品种不能使用，也不能保存。");
}

void ReadFormulas(const QDomElement& element, TTLItem& item) {
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i) {
        const QString line = attributes.item(i).nodeValue();
        const qsizetype equals = line.indexOf(u'=');
        bool isNumber = false;
        const int field = QStringView(line).first(std::max<qsizetype>(equals, 0)).trimmed().toInt(&isNumber);
        const QString formula = isNumber ? DecodeFormula(line.sliced(equals + 1)).trimmed() : QString();
        if (!formula.isEmpty()) item.Formulas.emplace(field, formula);
    }
}

TTLItem ReadItem(const QDomElement& element) {
    TTLItem item;
    item.Name = element.namespaceURI();
    item.Memo = element.attribute(QStringLiteral("memo"));
    item.Decimals = platform::XmlInt(element, QStringLiteral("dot"), -1);
    item.HasOwnDecimals = platform::XmlBool(element, QStringLiteral("hasDot"));
    if (item.Decimals < 0 || item.Decimals > MaxDecimals) {
        item.Problem = QStringLiteral("套利“%1”的小数位无效，不能使用。").arg(item.Name);
        item.Decimals = 0;
    }
    for (QDomElement child = element.firstChildElement(); !child.isNull();
         child = child.nextSiblingElement()) {
        const QString code = child.attribute(QStringLiteral("code"));
        const QString letter = child.attribute(QStringLiteral("name")).trimmed().toUpper();
        if (LocalName(child) == MainName) item.MainCode = datacenter::ParseCodeKey(code);
        if (LocalName(child) == MemberName && !letter.isEmpty())
            item.Members.push_back({letter.front(), datacenter::ParseCodeKey(code)});
        if (LocalName(child) == FormulasName) ReadFormulas(child, item);
    }
    return item;
}

QDomElement WriteItem(QDomDocument& document, const TTLItem& item,
                      const std::function<QString(int)>& titleOf) {
    QDomElement element = document.createElementNS(item.Name, ItemName);
    element.setAttribute(QStringLiteral("memo"), item.Memo);
    element.setAttribute(QStringLiteral("dot"), item.Decimals);
    element.setAttribute(QStringLiteral("hasDot"), platform::XmlBoolText(item.HasOwnDecimals));
    element.setAttribute(QStringLiteral("MarketName"), QStringLiteral("套利"));
    const auto add = [&](const QString& name) {
        return element.appendChild(document.createElement(name)).toElement();
    };
    add(MainName).setAttribute(QStringLiteral("code"), datacenter::MakeCodeKey(item.MainCode));
    for (const TSpreadMember& member : item.Members) {
        QDomElement child = add(MemberName);
        child.setAttribute(QStringLiteral("name"), member.Letter);
        child.setAttribute(QStringLiteral("code"), datacenter::MakeCodeKey(member.Code));
    }
    // Two columns may have the same title, and XML reserves names that begin with "xml".
    QSet<QString> used;
    QDomElement formulas = add(FormulasName);
    for (const auto& [field, formula] : item.Formulas) {
        QString name = titleOf(field);
        if (name.isEmpty() || name.startsWith(QLatin1String("xml"), Qt::CaseInsensitive)) name.prepend(u'_');
        while (used.contains(name))
            name += QString::number(field);
        used.insert(name);
        formulas.setAttribute(name, QStringLiteral("%1=%2").arg(field).arg(EncodeFormula(formula)));
    }
    return element;
}

/// Finds the element of a spread, even if it was changed in the meantime; null if there is none.
QDomElement FindItem(const QDomElement& root, const TTLItem& item) {
    QDomElement ofThisName;
    for (QDomElement element = root.firstChildElement(); !element.isNull();
         element = element.nextSiblingElement()) {
        if (element.namespaceURI() != item.Name) continue;
        if (IsSameSpread(ReadItem(element), item)) return element;
        if (ofThisName.isNull()) ofThisName = element;
    }
    return ofThisName;  // changed in the meantime
}

/// Reads the file, lets `edit` change the document, and writes it.
template <typename TEdit>
bool EditFile(QString* error, const TEdit& edit) {
    platform::TXmlLoadResult file = LoadDocument();
    if (file.State == platform::EXmlLoad::Damaged) {
        *error = DamageText(file);
        return false;
    }
    QDomDocument& document = file.Document;
    if (document.documentElement().isNull())
        document.appendChild(document.createElement(QStringLiteral("root")));
    edit(document);
    const QByteArray bytes = platform::XmlToBytes(document);
    if (platform::ParseXml(bytes).State != platform::EXmlLoad::Loaded) {
        *error = QStringLiteral("该名称不能使用，请换一个名称。");  // XML reserves some names
        return false;
    }
    return platform::WriteFileSafely(FilePath(), bytes, error);
}

}  // namespace

bool IsSameSpread(const TTLItem& a, const TTLItem& b) {
    const auto contents = [](const TTLItem& item) {
        return std::tie(item.Name, item.Memo, item.Decimals, item.HasOwnDecimals, item.MainCode, item.Members,
                        item.Formulas);
    };
    return contents(a) == contents(b);
}

TSpreadFile LoadSpreadFile() {
    const platform::TXmlLoadResult file = LoadDocument();
    TSpreadFile result;
    result.Damage = DamageText(file);
    QHash<TQuoteCode, QString> names;
    for (QDomElement element = file.Document.documentElement().firstChildElement(); !element.isNull();
         element = element.nextSiblingElement()) {
        TTLItem item = ReadItem(element);
        if (item.Name.isEmpty()) continue;
        const TQuoteCode code = SpreadCode(item.Name);
        if (names.contains(code))
            item.Problem = QStringLiteral("套利“%1”与“%2”的代码相同，不能使用，请换一个名称。")
                               .arg(item.Name, names[code]);
        if (item.Problem.isEmpty()) names.insert(code, item.Name);
        result.Items.push_back(std::move(item));
    }
    return result;
}

bool StoreSpread(const TTLItem* old, const TTLItem& item, const std::function<QString(int)>& titleOf,
                 QString* error) {
    return EditFile(error, [&](QDomDocument& document) {
        QDomElement root = document.documentElement();
        const QDomElement place = old ? FindItem(root, *old) : QDomElement();
        const QDomElement element = WriteItem(document, item, titleOf);
        if (place.isNull())
            root.appendChild(element);
        else
            root.replaceChild(element, place);
    });
}

bool RemoveSpread(const TTLItem& item, QString* error) {
    return EditFile(error, [&](QDomDocument& document) {
        QDomElement root = document.documentElement();
        root.removeChild(FindItem(root, item));
    });
}

QString EncodeFormula(const QString& formula) {
    constexpr char plain[] = "@!$'()*-._";
    QString text;
    for (const char byte : platform::ToGbk(formula)) {
        const bool isLetterOrDigit =
            (byte >= '0' && byte <= '9') || (byte >= 'A' && byte <= 'Z') || (byte >= 'a' && byte <= 'z');
        if (isLetterOrDigit || (byte && std::strchr(plain, byte)))
            text += QLatin1Char(byte);
        else if (byte == ' ')
            text += u'+';
        else
            text += QStringLiteral("%%1").arg(static_cast<quint8>(byte), 2, 16, QLatin1Char('0'));
    }
    return text;
}

QString DecodeFormula(const QString& text) {
    const QByteArray coded = platform::ToGbk(text);
    QByteArray bytes;
    for (qsizetype at = 0; at < coded.size(); ++at) {
        const char byte = coded[at];
        if (byte != '%') {
            bytes += byte == '+' ? ' ' : byte;
            continue;
        }
        if (at + 1 < coded.size() && coded[at + 1] == '%') {
            bytes += '%';
            ++at;
            continue;
        }
        bool isNumber = false;
        const int value = coded.mid(at + 1, 2).toInt(&isNumber, 16);
        bytes += isNumber ? static_cast<char>(value) : byte;
        if (isNumber) at += 2;
    }
    return platform::FromGbk(bytes);
}

QString SpreadTradingCode(const QString& name) {
    const QByteArray bytes = platform::ToGbk(name);
    const auto sum = crc32(0, reinterpret_cast<const Bytef*>(bytes.constData()), uInt(bytes.size()));
    return QStringLiteral("%1").arg(quint32(sum), 8, 16, QLatin1Char('0')).toUpper();
}

TQuoteCode SpreadCode(const QString& name) {
    return {datacenter::ArbitrageMarket, QStringLiteral("TL") + SpreadTradingCode(name).first(2)};
}

}  // namespace spreads
