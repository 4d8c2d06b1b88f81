#include "formula/IndicatorEntry.h"

#include "formula/ParseScript.h"
#include "foundation/Des.h"
#include "foundation/TextTables.h"
#include "foundation/ValueFile.h"
#include "foundation/ZBManager.h"

#include <QLocale>
#include <QRegularExpression>

namespace formula {

namespace {

constexpr const char* KindKeys[]{"StrConst925", "StrConst926", "StrConst927"};

/// The key that enciphers passwords. All installations that share catalogues need the same one, so it can be
/// set in the configuration.
QString PasswordKey() {
    return foundation::GetConfig().ReadText(QStringLiteral("FormulaKey"),
                                            QStringLiteral("Oxbow formulas: 7 reeds, 3 boats"));
}

/// Escapes the text before the XML writer does so again: catalogues contain it escaped twice.
QString EncodeEntities(QString text) {
    return text.replace(u'&', QStringLiteral("&amp;"))
        .replace(u'"', QStringLiteral("&quot;"))
        .replace(u'<', QStringLiteral("&lt;"))
        .replace(u'>', QStringLiteral("&gt;"));
}

QString DecodeEntities(const QString& text) {
    static const QRegularExpression entity(QStringLiteral("&(?:(amp|quot|lt|gt)|#(\\d{1,7}));"));
    static const QMap<QString, QChar> names{{QStringLiteral("amp"), u'&'},
                                            {QStringLiteral("quot"), u'"'},
                                            {QStringLiteral("lt"), u'<'},
                                            {QStringLiteral("gt"), u'>'}};
    QString result;
    qsizetype from = 0;
    for (auto matches = entity.globalMatch(text); matches.hasNext();) {
        const QRegularExpressionMatch match = matches.next();
        result += QStringView(text).sliced(from, match.capturedStart() - from);
        from = match.capturedEnd();
        if (match.hasCaptured(1))
            result += names.value(match.captured(1));
        else
            result += QStringView(QChar::fromUcs4(match.captured(2).toUInt()));
    }
    return result += QStringView(text).sliced(from);
}

QDomElement AppendText(QDomElement parent, const QString& name, const QString& text) {
    QDomDocument document = parent.ownerDocument();
    QDomElement element = document.createElement(name);
    element.appendChild(document.createTextNode(text));
    parent.appendChild(element);
    return element;
}

QString CodeText(const TIndicator& indicator) {
    const QString text = EncodeEntities(indicator.Formula);
    return indicator.IsProtected ? foundation::DesEncryptToHex(text, indicator.Password) : text;
}

QString FlagText(bool value) {
    return value ? QStringLiteral("-1") : QStringLiteral("0");
}

const QString NameAttribute = QStringLiteral("name"), ValueAttribute = QStringLiteral("val"),
              MaxAttribute = QStringLiteral("max"), MinAttribute = QStringLiteral("min"),
              KindAttribute = QStringLiteral("itype"), SourceAttribute = QStringLiteral("isource"),
              AliasAttribute = QStringLiteral("alias");

TIndicatorParam ReadParam(const QDomElement& element) {
    TIndicatorParam param;
    const QDomNamedNodeMap attributes = element.attributes();
    for (int i = 0; i < attributes.size(); ++i)
        param.Others.insert(attributes.item(i).nodeName(), attributes.item(i).nodeValue());
    for (const auto& [attribute, field] : {std::pair(&NameAttribute, &param.Name),
                                           {&ValueAttribute, &param.Value},
                                           {&MaxAttribute, &param.Max},
                                           {&MinAttribute, &param.Min},
                                           {&KindAttribute, &param.Kind},
                                           {&SourceAttribute, &param.Source},
                                           {&AliasAttribute, &param.Alias}})
        *field = param.Others.take(*attribute);
    return param;
}

void WriteParam(QDomElement entry, const TIndicatorParam& param) {
    if (param.Name.trimmed().isEmpty()) return;
    QDomElement element = entry.ownerDocument().createElement(QStringLiteral("Param"));
    for (auto other = param.Others.cbegin(); other != param.Others.cend(); ++other)
        element.setAttribute(other.key(), other.value());
    const auto write = [&element](const QString& attribute, const QString& value, const QString& fallback) {
        element.setAttribute(attribute, value.trimmed().isEmpty() ? fallback : value);
    };
    write(NameAttribute, param.Name, {});
    write(ValueAttribute, param.Value, QStringLiteral("0"));
    write(MaxAttribute, param.Max, QStringLiteral("100"));
    write(MinAttribute, param.Min, QStringLiteral("1"));
    write(KindAttribute, param.Kind, ParamKindText(EParamKind::Number));
    write(SourceAttribute, param.Source, {});
    if (!param.Alias.isEmpty()) element.setAttribute(AliasAttribute, param.Alias);
    entry.appendChild(element);
}

QDomElement FindLine(const QDomElement& entry, const QString& lineName) {
    const QDomElement series = entry.firstChildElement(QStringLiteral("Series"));
    for (QDomElement line = series.firstChildElement(); !line.isNull(); line = line.nextSiblingElement())
        if (line.namespaceURI() == lineName) return line;
    return {};
}

const QString VisibleAttribute = QStringLiteral("Visble");

}  // namespace

EParamKind ParamKindOf(const QString& kindText) {
    if (!kindText.isEmpty())
        for (const EParamKind kind : {EParamKind::Code, EParamKind::File})
            if (kindText == ParamKindText(kind)) return kind;
    return EParamKind::Number;
}

QString ParamKindText(EParamKind kind) {
    return foundation::K(KindKeys[int(kind)]);
}

QString TIndicatorParam::SourceCode() const {
    return Source.section(u'_', 0, Source.count(u'_') > 0 ? -2 : 0);
}

QString TIndicatorParam::SourceField() const {
    return KLineFieldToIdentifier(Source.contains(u'_') ? Source.section(u'_', -1) : foundation::K("str2"));
}

TIndicator ReadIndicator(const QDomElement& entry) {
    TIndicator indicator;
    indicator.Name = entry.attribute(QStringLiteral("Name")).trimmed();
    indicator.Key = entry.attribute(QStringLiteral("Key")).trimmed();
    QString code;
    for (QDomElement child = entry.firstChildElement(); !child.isNull(); child = child.nextSiblingElement()) {
        const QString name = child.localName().isEmpty() ? child.tagName() : child.localName();
        if (name == QLatin1String("Memo")) indicator.Memo = DecodeEntities(child.text());
        if (name == QLatin1String("Code")) code = child.text();
        if (name == QLatin1String("Param")) indicator.Params.push_back(ReadParam(child));
        if (name == QLatin1String("property")) {
            indicator.IsMain = ReadFlag(child, QStringLiteral("ismain"));
            indicator.IsSuper = ReadFlag(child, QStringLiteral("issuper"));
            indicator.IsSystem = ReadFlag(child, QStringLiteral("issystem"));
            indicator.IsProtected = ReadFlag(child, QStringLiteral("issecret"));
            if (indicator.IsProtected)
                indicator.Password =
                    foundation::DesDecryptFromHex(child.attribute(QStringLiteral("psw")), PasswordKey());
        }
    }
    if (indicator.IsProtected) code = foundation::DesDecryptFromHex(code, indicator.Password);
    indicator.Formula = DecodeEntities(code);
    return indicator;
}

void WriteIndicator(QDomElement entry, const TIndicator& indicator) {
    const QDomElement oldProperty = entry.firstChildElement(QStringLiteral("property"));
    QDomElement property = oldProperty.isNull()
                               ? entry.ownerDocument().createElement(QStringLiteral("property"))
                               : oldProperty.cloneNode().toElement();
    for (const char* name : {"Memo", "Code", "Param", "property", "Series"})
        for (QDomElement old = entry.firstChildElement(QString::fromLatin1(name)); !old.isNull();
             old = entry.firstChildElement(QString::fromLatin1(name)))
            entry.removeChild(old);

    foundation::TZBManager::Rename(entry, indicator.Name);
    entry.setAttribute(QStringLiteral("Key"), indicator.Key);
    AppendText(entry, QStringLiteral("Memo"), EncodeEntities(indicator.Memo));
    AppendText(entry, QStringLiteral("Code"), CodeText(indicator));
    for (const TIndicatorParam& param : indicator.Params)
        WriteParam(entry, param);
    property.setAttribute(QStringLiteral("ismain"), FlagText(indicator.IsMain));
    property.setAttribute(QStringLiteral("issuper"), FlagText(indicator.IsSuper));
    property.setAttribute(QStringLiteral("issecret"), FlagText(indicator.IsProtected));
    property.setAttribute(QStringLiteral("psw"),
                          indicator.IsProtected ? EncipherPassword(indicator.Password) : QString());
    property.setAttribute(QStringLiteral("issystem"),
                          indicator.IsSystem ? QStringLiteral("True") : QStringLiteral("False"));
    entry.appendChild(property);
}

void WriteFormula(QDomElement entry, const TIndicator& indicator) {
    const QDomElement old = entry.firstChildElement(QStringLiteral("Code"));
    const QDomElement code = AppendText(entry, QStringLiteral("Code"), CodeText(indicator));
    if (!old.isNull()) entry.replaceChild(code, old);
}

QStringList NumberParams(const TIndicator& indicator) {
    QStringList params;
    for (const TIndicatorParam& param : indicator.Params) {
        const QString name = param.Name.trimmed().toLower();
        if (name.isEmpty() || ParamKindOf(param.Kind) != EParamKind::Number) continue;
        const std::optional<double> value = script::TextToDouble(param.Value);
        params += name + u'=' +
                  (value ? QString::number(*value, 'f', QLocale::FloatingPointShortest) : param.Value);
    }
    return params;
}

QStringList SeriesParams(const TIndicator& indicator) {
    QStringList names;
    for (const TIndicatorParam& param : indicator.Params) {
        const QString name = param.Name.trimmed().toLower();
        if (!name.isEmpty() && ParamKindOf(param.Kind) != EParamKind::Number) names += name;
    }
    return names;
}

bool IsLineVisible(const QDomElement& entry, const QString& lineName) {
    return ReadFlag(FindLine(entry, lineName), VisibleAttribute, true);
}

void SetLineVisible(QDomElement entry, const QString& lineName, bool visible) {
    QDomDocument document = entry.ownerDocument();
    QDomElement line = FindLine(entry, lineName);
    if (line.isNull()) {
        QDomElement series = entry.firstChildElement(QStringLiteral("Series"));
        if (series.isNull())
            series = entry.appendChild(document.createElement(QStringLiteral("Series"))).toElement();
        line = series.appendChild(document.createElementNS(lineName, QStringLiteral("SubItem"))).toElement();
    }
    line.setAttribute(VisibleAttribute, FlagText(visible));
}

QString EncipherPassword(const QString& password) {
    return foundation::DesEncryptToHex(password, PasswordKey());
}

bool ReadFlag(const QDomElement& element, const QString& attribute, bool fallback) {
    const QString text = element.attribute(attribute).trimmed();
    if (text.isEmpty()) return fallback;
    bool isNumber = false;
    const double number = text.toDouble(&isNumber);
    return isNumber ? number != 0 : text.compare(QLatin1String("True"), Qt::CaseInsensitive) == 0;
}

}  // namespace formula
