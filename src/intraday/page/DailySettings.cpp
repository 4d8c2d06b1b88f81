#include "intraday/page/DailySettings.h"

#include "controls/Colors.h"
#include "intraday/ChartTexts.h"
#include "platform/XmlFile.h"

namespace intraday {

using controls::ESeriesKind;

namespace {

/// The numbers that settings files have for the kinds of lines.
constexpr int StoredLine = 0, StoredLineSticks = 1, StoredColorSticks = 2, StoredRightAxis = 200;

ESeriesKind KindOf(int stored) {
    return stored == StoredLineSticks    ? ESeriesKind::LineSticks
           : stored == StoredColorSticks ? ESeriesKind::ColorSticks
           : stored == StoredRightAxis   ? ESeriesKind::RightAxis
                                         : ESeriesKind::Line;
}

int StoredKind(ESeriesKind kind) {
    return kind == ESeriesKind::LineSticks    ? StoredLineSticks
           : kind == ESeriesKind::ColorSticks ? StoredColorSticks
           : kind == ESeriesKind::RightAxis   ? StoredRightAxis
                                              : StoredLine;
}

int StoredColor(const QColor& color) {
    return int(controls::ColorToRef(color));
}

struct TColorKey {
    QString Name;
    QColor TDailyLook::*Color;
};
const std::vector<TColorKey>& ColorKeys() {
    static const std::vector<TColorKey> keys{
        {QStringLiteral("GridColor"), &TDailyLook::GridColor},
        {QStringLiteral("timefontColor"), &TDailyLook::timefontColor},
        {QStringLiteral("Buybigsellcolor"), &TDailyLook::Buybigsellcolor},
        {QStringLiteral("Sellbigbuycolor"), &TDailyLook::Sellbigbuycolor},
        {QStringLiteral("bottomYcolor"), &TDailyLook::bottomYcolor},
        {QStringLiteral("YinColor"), &TDailyLook::YinColor},
        {QStringLiteral("YanColor"), &TDailyLook::YanColor},
        {QStringLiteral("GridXColor"), &TDailyLook::GridXColor},
        {QStringLiteral("ColorBackground"), &TDailyLook::ColorBackground},
        {QStringLiteral("borderColor"), &TDailyLook::borderColor},
        {QStringLiteral("SMouseColor"), &TDailyLook::SMouseColor},
        {QStringLiteral("FCaptionColor"), &TDailyLook::FCaptionColor},
    };
    return keys;
}

struct TFontKey {
    QString Name;
    QString TDailyLook::*Font;
};
const std::vector<TFontKey>& FontKeys() {
    static const std::vector<TFontKey> keys{
        {QStringLiteral("GridXFont"), &TDailyLook::GridXFont},
        {QStringLiteral("GridYFont"), &TDailyLook::GridYFont},
        {QStringLiteral("CaptionFont"), &TDailyLook::CaptionFont},
    };
    return keys;
}

std::vector<QDomElement> Children(const QDomElement& element, const char* tag) {
    std::vector<QDomElement> found;
    for (QDomElement child = element.firstChildElement(); !child.isNull();
         child = child.nextSiblingElement()) {
        if (child.tagName().compare(QLatin1String(tag), Qt::CaseInsensitive) == 0) found.push_back(child);
    }
    return found;
}

QString NameOf(const QDomElement& node) {
    return ConvertName(node.attribute(QStringLiteral("name")));
}

std::unique_ptr<TDailySeries> ReadSeries(const QDomElement& node) {
    const QString name = NameOf(node);
    const int ownType = name == Text(daily::Volume)       ? StoredLineSticks
                        : name == LineName(ELine::Equity) ? StoredRightAxis
                                                          : StoredLine;
    const QString color = node.attribute(QStringLiteral("color"));
    // The colour -1 means the usual one for the line.
    const QColor own = color == QStringLiteral("-1") ? QColor() : controls::ColorFromText(color, {});
    return CreateSeries(name, KindOf(platform::XmlInt(node, QStringLiteral("type"), ownType)),
                        KindOf(platform::XmlInt(node, QStringLiteral("ordtype"))),
                        own.isValid() ? std::optional(own) : std::nullopt);
}

}  // namespace

std::vector<TPaneGroup> ReadGroups(const QDomElement& node) {
    std::vector<TPaneGroup> groups;
    for (const QDomElement& groupNode : Children(node, "ZH")) {
        TPaneGroup group{groupNode.attribute(QStringLiteral("name")), {}};
        for (const QDomElement& paneNode : Children(groupNode, "graphic")) {
            auto pane = std::make_unique<TDailySubGraphic>();
            pane->Caption = NameOf(paneNode);
            pane->ClassifyByCaption();
            pane->HeightPercent = paneNode.attribute(QStringLiteral("bl")).toDouble();
            pane->ZBIndex = platform::XmlInt(paneNode, QStringLiteral("ZBIndex"), pane->ZBIndex);
            pane->Inverted = platform::XmlBool(paneNode, QStringLiteral("dzshow"));
            for (const QDomElement& seriesNode : Children(paneNode, "Series")) {
                if (auto series = ReadSeries(seriesNode)) pane->Series.push_back(std::move(series));
            }
            group.Panes.push_back(std::move(pane));
        }
        // Groups without a price pane are left out, as the chart needs one.
        const bool hasPrice =
            !group.Panes.empty() && group.Panes.front()->Type == TDailySubGraphic::EType::Price;
        if (hasPrice) groups.push_back(std::move(group));
    }
    return groups;
}

void WriteGroups(QDomElement node, const std::vector<TPaneGroup>& groups) {
    while (!node.firstChild().isNull())
        node.removeChild(node.firstChild());
    QDomDocument document = node.ownerDocument();
    const auto add = [&document](QDomElement parent, const char* tag) {
        return parent.appendChild(document.createElement(QLatin1String(tag))).toElement();
    };
    for (const TPaneGroup& group : groups) {
        QDomElement groupNode = add(node, "ZH");
        groupNode.setAttribute(QStringLiteral("name"), group.Name);
        for (const auto& pane : group.Panes) {
            QDomElement paneNode = add(groupNode, "Graphic");
            paneNode.setAttribute(QStringLiteral("name"), ConvertName(pane->Caption, true));
            paneNode.setAttribute(QStringLiteral("bl"), QString::number(pane->HeightPercent, 'g', 6));
            paneNode.setAttribute(QStringLiteral("ZBIndex"), pane->ZBIndex);
            for (const auto& series : pane->Series) {
                QDomElement seriesNode = add(paneNode, "Series");
                seriesNode.setAttribute(QStringLiteral("name"), ConvertName(series->Name, true));
                seriesNode.setAttribute(QStringLiteral("type"), StoredKind(series->Kind));
                seriesNode.setAttribute(QStringLiteral("ordtype"), StoredKind(series->BaseKind));
                seriesNode.setAttribute(QStringLiteral("color"), StoredColor(series->Color));
            }
            paneNode.setAttribute(QStringLiteral("dzshow"), platform::XmlBoolText(pane->Inverted));
        }
    }
}

void ReadLook(const QDomElement& node, TDailyLook& look) {
    for (const TColorKey& key : ColorKeys())
        look.*key.Color = controls::ColorFromText(node.attribute(key.Name), look.*key.Color);
    for (const TFontKey& key : FontKeys())
        look.*key.Font = node.attribute(key.Name, look.*key.Font);
    look.CaptionFontSize =
        std::clamp(platform::XmlInt(node, QStringLiteral("CaptionFontSize"), look.CaptionFontSize), 6, 72);
    look.IscommonBackground =
        platform::XmlBool(node, QStringLiteral("IscommonBackground"), look.IscommonBackground);
}

void WriteLook(QDomElement node, const TDailyLook& look) {
    for (const TColorKey& key : ColorKeys())
        node.setAttribute(key.Name, StoredColor(look.*key.Color));
    for (const TFontKey& key : FontKeys())
        node.setAttribute(key.Name, look.*key.Font);
    node.setAttribute(QStringLiteral("CaptionFontSize"), look.CaptionFontSize);
    node.setAttribute(QStringLiteral("IscommonBackground"), platform::XmlBoolText(look.IscommonBackground));
}

void ReadLineColors(const QDomElement& node, const std::vector<TDailySubGraphic*>& panes) {
    for (const QDomElement& groupNode : Children(node, "ZH")) {
        for (const QDomElement& paneNode : Children(groupNode, "graphic")) {
            for (const QDomElement& seriesNode : Children(paneNode, "Series")) {
                for (const TDailySubGraphic* pane : panes) {
                    if (pane->Caption != NameOf(paneNode)) continue;
                    if (TDailySeries* series = pane->Find(NameOf(seriesNode)))
                        series->Color = controls::ColorFromText(seriesNode.attribute(QStringLiteral("color")),
                                                                series->Color);
                }
            }
        }
    }
}

TDailyLook DefaultLook(bool newStyle) {
    TDailyLook look;
    look.NewStyle = newStyle;
    if (!newStyle) return look;
    look.GridColor = look.GridXColor = look.bottomYcolor = Qt::white;
    look.SMouseColor = look.FCaptionColor = Qt::white;
    return look;
}

}  // namespace intraday
