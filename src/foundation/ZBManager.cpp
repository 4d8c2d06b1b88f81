#include "foundation/ZBManager.h"

#include "foundation/Log.h"
#include "platform/Paths.h"

namespace foundation {

namespace {
const QString NameAttribute = QStringLiteral("Name"), OldNamesAttribute = QStringLiteral("OldNames");
}

TZBManager::TZBManager(const QString& fileName) : path_(QStringLiteral("User/") + fileName) {
    Load();
}

void TZBManager::Load() {
    const platform::TXmlLoadResult file = platform::LoadXmlFile(platform::AppPath(path_));
    document_ = file.Document;
    damage_ = file.Error;
    if (!damage_.isEmpty()) WriteLog(damage_);
    if (document_.documentElement().isNull())
        document_.appendChild(document_.createElement(QStringLiteral("Root")));
}

bool TZBManager::Save(QString* error) {
    if (damage_.isEmpty()) {
        isUnsaved_ = !platform::SaveXmlFile(platform::AppPath(path_), document_, error);
        return !isUnsaved_;
    }
    if (error) *error = damage_;
    return false;
}

QDomElement TZBManager::FindByName(const QString& name) const {
    const QString wanted = name.trimmed();
    QDomElement renamed;
    for (QDomElement group = GetRoot().firstChildElement(); !group.isNull();
         group = group.nextSiblingElement()) {
        for (QDomElement entry = group.firstChildElement(); !entry.isNull();
             entry = entry.nextSiblingElement()) {
            if (entry.attribute(NameAttribute).trimmed() == wanted) return entry;
            if (renamed.isNull() && entry.attribute(OldNamesAttribute).split(u'|').contains(wanted))
                renamed = entry;
        }
    }
    return wanted.isEmpty() ? QDomElement() : renamed;
}

void TZBManager::Rename(QDomElement entry, const QString& name) {
    const QString before = entry.attribute(NameAttribute).trimmed();
    entry.setAttribute(NameAttribute, name);
    if (before.isEmpty() || before == name.trimmed()) return;
    QStringList oldNames = entry.attribute(OldNamesAttribute).split(u'|', Qt::SkipEmptyParts);
    oldNames.removeAll(before);
    entry.setAttribute(OldNamesAttribute, (oldNames << before).join(u'|'));
}

TZBManager& KLineIndicators() {
    static TZBManager catalogue(QStringLiteral("klinezbnewver.xml"));
    return catalogue;
}

}  // namespace foundation
