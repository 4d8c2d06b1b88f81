#pragma once

#include <QDomDocument>
#include <QStringList>

#include <functional>
#include <map>
#include <memory>

#include "pages/PageInterfaces.h"
#include "pages/SharedState.h"

namespace pages {

/// How a page is created, and where its settings are.
struct TPageClass {
    /// Creates the page as a child of `parent`. It must implement IPageComponent.
    std::function<QWidget*(QWidget* parent, datacenter::TMarketServices& services)> Create;
    QString SettingsFile = {};                                          // empty: none
    std::function<QDomElement(const QDomDocument&)> SettingsNode = {};  // default: the document element
    bool ReloadAfterSettings = false;
    bool ReloadOnCode = true;      // call `Reload` after each `SetCode`
    bool ReloadOnRefresh = false;  // the command 刷新 calls `Reload`, as `SetCode` ignores an unchanged code
};

/// The page classes, by their names in page files. Each library of pages adds its own in a function such as
/// `quotetable::RegisterPages`, which is called once when the program starts.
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
