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

QDomElement FindOrAdd(QDomElement parent, const QString& name) {
    QDomElement child = parent.firstChildElement(name);
    if (child.isNull()) child = parent.appendChild(parent.ownerDocument().createElement(name)).toElement();
    return child;
}

}  // namespace

void TOXLook::Read(const QDomElement& node) {
    for (const auto& [name, color] : Colors) {
        bool isNumber = false;
        const quint32 value = node.attribute(QLatin1String(name)).toUInt(&isNumber);
        if (isNumber) this->*color = controls::ColorFromRef(value);
    }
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

TOXScale LoadScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code,
                   EOXSource source) {
    TOXScale scale;
    const QDomElement node = platform::LoadXmlFile(ScaleFile())
                                 .Document.documentElement()
                                 .firstChildElement()
                                 .firstChildElement(CodeNode(codes, code))
                                 .firstChildElement(SourceNode(source));
    const auto number = [&](const char16_t* name) {
        bool isNumber = false;
        const double value = node.attribute(QString::fromUtf16(name)).toDouble(&isNumber);
        return isNumber && std::isfinite(value) ? std::optional(value) : std::nullopt;
    };
    const auto point = number(u"Point"), cell = number(u"PriceCell"), columns = number(u"VisCount");
    if (point && *point >= 1 && *point <= TOXScale::MostReversal) scale.Point = int(*point);
    if (cell && *cell > 0) scale.PriceCell = *cell;
    if (columns && *columns >= 2 && *columns <= TOXScale::MostColumns) scale.VisCount = int(*columns);
    const auto highest = number(u"max"), lowest = number(u"min");
    if (highest && lowest && *highest > *lowest) scale.Range = std::pair(*lowest, *highest);
    return scale;
}

void SaveScale(const datacenter::TCodeHandler& codes, const datacenter::TQuoteCode& code, EOXSource source,
               const TOXScale& scale) {
    if (code.IsEmpty()) return;
    platform::TXmlLoadResult file = platform::LoadXmlFile(ScaleFile());
    if (file.State != platform::EXmlLoad::Loaded) return;
    const QDomElement root = FindOrAdd(file.Document.documentElement(), QStringLiteral("OXGraphic"));
    QDomElement node = FindOrAdd(FindOrAdd(root, CodeNode(codes, code)), SourceNode(source));
    node.setAttribute(QStringLiteral("Point"), scale.Point);
    node.setAttribute(QStringLiteral("PriceCell"), QString::number(scale.PriceCell, 'g', 15));
    node.setAttribute(QStringLiteral("VisCount"), scale.VisCount);
    node.removeAttribute(QStringLiteral("max"));
    node.removeAttribute(QStringLiteral("min"));
    if (scale.Range) {
        node.setAttribute(QStringLiteral("min"), QString::number(scale.Range->first, 'g', 15));
        node.setAttribute(QStringLiteral("max"), QString::number(scale.Range->second, 'g', 15));
    }
    QString error;
    if (!platform::SaveXmlFile(ScaleFile(), file.Document, &error)) foundation::ReportUnsaved(error);
}

}  // namespace views
