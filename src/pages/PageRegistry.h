#pragma once

#include <QDomDocument>
#include <QStringList>

#include <functional>
#include <map>
#include <memory>

#include "pages/PageInterfaces.h"
#include "pages/SharedState.h"

namespace pages {

/// Where a page finds its settings in its file.
struct TPageClass {
    /// Creates the page inside the parent; it must implement IPageComponent.
    std::function<QWidget*(QWidget* parent, datacenter::TMarketServices& services)> Create;
    QString SettingsFile = {};                                          // empty: none
    std::function<QDomElement(const QDomDocument&)> SettingsNode = {};  // default: the document element
    bool ReloadAfterSettings = false;
    bool ReloadOnCode = true;      // part of the code hand-out
    bool ReloadOnRefresh = false;  // a code that it shows already asks the servers for nothing
};

/// Page classes by the names that page files use. Each library of pages adds its own in one function
/// (quotetable::RegisterPages and its sisters), called once at the program's start.
class TPageRegistry {
public:
    const std::shared_ptr<TLastChart> LastChart = std::make_shared<TLastChart>();

    void Add(const QString& name, TPageClass pageClass) { classes_[name] = std::move(pageClass); }
    const TPageClass* Find(const QString& name) const {
        const auto at = classes_.find(name);
        return at == classes_.end() ? nullptr : &at->second;
    }
    QStringList Names() const {
        QStringList names;
        for (const auto& [name, pageClass] : classes_)
            names.append(name);
        return names;
    }

private:
    std::map<QString, TPageClass> classes_;
};

}  // namespace pages
