#include "kline/page/PaneLayouts.h"

#include "formula/IndicatorEntry.h"
#include "platform/XmlFile.h"

#include <algorithm>

namespace kline {

TPaneTemplate TPaneTemplate::Of(const TSubGraphic& pane) {
    return {pane.IndicatorName, pane.HeightPercent, pane.ShowParams, pane.Inverted};
}

std::unique_ptr<TSubGraphic> TPaneTemplate::MakePane() const {
    auto pane = std::make_unique<TSubGraphic>();
    pane->IndicatorName = Name;
    pane->HeightPercent = HeightPercent;
    pane->Inverted = Inverted;
    return pane;
}

const TPaneLayout* TPaneLayouts::Find(const QString& name) const {
    const auto found = std::ranges::find(entries_, name, &TEntry::Name);
    return found == entries_.end() ? nullptr : &found->Panes;
}

void TPaneLayouts::Set(const QString& name, TPaneLayout panes) {
    const auto found = std::ranges::find(entries_, name, &TEntry::Name);
    if (found == entries_.end())
        entries_.push_back({name, std::move(panes)});
    else
        found->Panes = std::move(panes);
}

void TPaneLayouts::RenameIndicator(const QString& before, const QString& now) {
    for (TEntry& entry : entries_)
        for (TPaneTemplate& pane : entry.Panes)
            if (pane.HasIndicator && pane.Name == before) pane.Name = now;
}

void TPaneLayouts::Write(QDomElement parent, const QString& tag) const {
    QDomDocument document = parent.ownerDocument();
    for (const TEntry& entry : entries_) {
        QDomElement layout = document.createElement(tag);
        layout.setAttribute(QStringLiteral("name"), entry.Name);
        parent.appendChild(layout);
        for (const TPaneTemplate& pane : entry.Panes) {
            QDomElement element = document.createElement(QStringLiteral("Graphic"));
            element.setAttribute(QStringLiteral("name"), pane.Name);
            element.setAttribute(QStringLiteral("bl"), pane.HeightPercent);
            if (pane.HasIndicator) element.setAttribute(QStringLiteral("zb"), pane.Name);
            if (pane.Inverted) element.setAttribute(QStringLiteral("dzshow"), platform::XmlBoolText(true));
            layout.appendChild(element);
        }
    }
}

TPaneLayout TPaneLayouts::ReadPanes(const QDomElement& layout) {
    TPaneLayout panes;
    for (QDomElement element = layout.firstChildElement(); !element.isNull();
         element = element.nextSiblingElement()) {
        if (element.localName().isEmpty() ? element.tagName().toLower() != QStringLiteral("graphic")
                                          : element.localName().toLower() != QStringLiteral("graphic"))
            continue;
        TPaneTemplate pane;
        pane.Name = element.attribute(QStringLiteral("zb"), element.attribute(QStringLiteral("name")));
        pane.HasIndicator = element.hasAttribute(QStringLiteral("zb"));
        pane.HeightPercent = element.attribute(QStringLiteral("bl")).toDouble();
        pane.Inverted = formula::ReadFlag(element, QStringLiteral("dzshow"));
        panes.push_back(std::move(pane));
    }
    return panes;
}

}  // namespace kline
