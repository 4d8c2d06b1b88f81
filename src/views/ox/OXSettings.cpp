#include "views/ox/OXSettings.h"

#include <cmath>

#include "controls/Colors.h"
#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/XmlFile.h"

namespace views {

namespace {

using TNames = std::initializer_list<std::pair<const char*, QColor TOXLook::*>>;
const TNames Colors{{"BackColor", &TOXLook::BackColor},   {"GridColor", &TOXLook::GridColor},
                    {"upColor", &TOXLook::upColor},       {"downColor", &TOXLook::downColor},
                    {"TitleColor", &TOXLook::TitleColor}, {"ValueColor", &TOXLook::ValueColor},
                    {"MouseColor", &TOXLook::MouseColor}};

const QString CodeName = QStringLiteral("Code");

QString ScaleFile() {
    return foundation::GetPageCssPath(QStringLiteral("default"), QStringLiteral("ox.xml"));
}

QString CodeNode(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code) {
    return QStringLiteral("M%1-%2").arg(code.Market).arg(codes.GetCodeKind(code));
}

QString SourceNode(EOXSource source) {
    return source == EOXSource::Ticks     ? QStringLiteral("acc")
           : source == EOXSource::Minutes ? QStringLiteral("acm")
                                          : QStringLiteral("min");
}

/// The element with box size and zoom of one code; null if there is none.
QDomElement FindCode(const QDomElement& node, const datacenter::TQuoteCode& code) {
    QDomElement found = node.firstChildElement(CodeName);
    while (!found.isNull() && found.attribute(CodeName) != datacenter::QuoteCodeToKey(code))
        found = found.nextSiblingElement(CodeName);
    return found;
}

QDomElement FindOrAdd(QDomElement parent, const QString& name) {
    QDomElement child = parent.firstChildElement(name);
    if (child.isNull()) child = parent.appendChild(parent.ownerDocument().createElement(name)).toElement();
    return child;
}

}  // namespace

void TOXLook::Read(const QDomElement& node) {
    for (const auto& [name, color] : Colors)
        this->*color = controls::ColorFromText(node.attribute(QLatin1String(name)), this->*color);
    GridTag = std::clamp(platform::XmlInt(node, QStringLiteral("GridTag"), GridTag), 0, 2);
    UpIsO = platform::XmlBool(node, QStringLiteral("UpIsO"), UpIsO);
    NewStyle = platform::XmlBool(node, QStringLiteral("NewStyle"), NewStyle);
}

void TOXLook::Write(QDomElement node) const {
    for (const auto& [name, color] : Colors)
        node.setAttribute(QLatin1String(name), controls::ColorToRef(this->*color));
    node.setAttribute(QStringLiteral("GridTag"), GridTag);
    node.setAttribute(QStringLiteral("UpIsO"), platform::XmlBoolText(UpIsO));
    node.setAttribute(QStringLiteral("NewStyle"), platform::XmlBoolText(NewStyle));
}

std::optional<std::pair<double, double>> TOXScale::MakeRange(std::optional<double> lowest,
                                                             std::optional<double> highest) {
    constexpr double most = 1e9;  // a price has 32 bits
    const bool isRange = lowest && highest && *highest > *lowest && *lowest >= -most && *highest <= most;
    return isRange ? std::optional(std::pair(*lowest, *highest)) : std::nullopt;
}

void TOXScale::Read(const QDomElement& node) {
    const auto number = [&](const char16_t* name) {
        bool isNumber = false;
        const double value = node.attribute(QString::fromUtf16(name)).toDouble(&isNumber);
        return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt;
    };
    const auto point = number(u"Point"), cell = number(u"PriceCell"), columns = number(u"VisCount");
    if (point && *point >= 1 && *point <= MostReversal) Point = int(*point);
    if (cell && *cell > 0) PriceCell = *cell;
    if (columns && *columns >= 2 && *columns <= MostColumns) VisCount = int(*columns);
    Range = MakeRange(number(u"min"), number(u"max"));
}

void TOXScale::Write(QDomElement node) const {
    node.setAttribute(QStringLiteral("Point"), Point);
    node.setAttribute(QStringLiteral("PriceCell"), QString::number(PriceCell, 'g', 15));
    node.setAttribute(QStringLiteral("VisCount"), VisCount);
    node.removeAttribute(QStringLiteral("max"));
    node.removeAttribute(QStringLiteral("min"));
    if (!Range) return;
    node.setAttribute(QStringLiteral("min"), QString::number(Range->first, 'g', 15));
    node.setAttribute(QStringLiteral("max"), QString::number(Range->second, 'g', 15));
}

TOXScale LoadScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                   EOXSource source, const TOXScale& before) {
    const QDomElement node = platform::LoadXmlFile(ScaleFile())
                                 .Document.documentElement()
                                 .firstChildElement()
                                 .firstChildElement(CodeNode(codes, code))
                                 .firstChildElement(SourceNode(source));
    TOXScale scale, ofCode;
    scale.Point = before.Point;
    scale.Read(node);
    const bool isOld = node.attribute(CodeName) ==
                       datacenter::QuoteCodeToKey(code);  // older versions kept the size of one code
    ofCode.Read(isOld ? node : FindCode(node, code));
    scale.PriceCell = ofCode.PriceCell;
    scale.VisCount = ofCode.VisCount;
    return scale;
}

void SaveScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, EOXSource source,
               TOXScale scale, bool withRange) {
    if (code.IsEmpty()) return;
    platform::TXmlLoadResult file = platform::LoadXmlFile(ScaleFile());
    if (file.State != platform::EXmlLoad::Loaded) return;
    const QDomElement root = FindOrAdd(file.Document.documentElement(), QStringLiteral("OXGraphic"));
    QDomElement node = FindOrAdd(FindOrAdd(root, CodeNode(codes, code)), SourceNode(source));
    TOXScale before;
    before.Read(node);
    if (!withRange) scale.Range = before.Range;
    scale.Write(node);
    node.removeAttribute(CodeName);  // written by older versions, for the last code with a size of its own
    QDomElement ofCode = FindCode(node, code);
    if (ofCode.isNull()) ofCode = node.appendChild(file.Document.createElement(CodeName)).toElement();
    ofCode.setAttribute(CodeName, datacenter::QuoteCodeToKey(code));
    scale.Write(ofCode);
    QString error;
    if (!platform::SaveXmlFile(ScaleFile(), file.Document, &error)) foundation::ReportUnsaved(error);
}

}  // namespace views
