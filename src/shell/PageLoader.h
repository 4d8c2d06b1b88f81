#pragma once

#include <functional>

#include "shell/CodeHandOut.h"

namespace shell {

/// Where a component is: its desktop and page, with the desktop's style and code.
struct TPagePlace {
    QString Desk;
    QString Page;
    QString Style;
    datacenter::TQuoteCode Code;
};

/// Creates page components from their class names, and reads and writes their settings.
class TPageLoader {
public:
    TPageLoader(const pages::TPageRegistry& registry, datacenter::TMarketServices& services,
                pages::IMainFormV3& mainForm, std::function<void(QObject*)> onCreated)
        : registry_(registry), services_(services), mainForm_(mainForm), onCreated_(std::move(onCreated)) {}

    /// Creates a component, which fills its parent through the parent's layout. For an unknown class it is a
    /// grey cell with the class name. Each component of a desktop has a settings file of its own:
    /// `filesInUse` lists those already taken, and gets this one's.
    std::unique_ptr<TPageSlot> Create(const TPlacedClass& placed, QWidget* parent, const TPagePlace& place,
                                      QSet<QString>& filesInUse);
    /// Writes the settings; brings `slot.Placed` up to date for the page file.
    void Save(TPageSlot& slot, const TPagePlace& place);

    const pages::TPageRegistry& GetRegistry() const { return registry_; }
    /// The title of the class for users, like "K线图" for "TChartPanel".
    static QString ClassCaption(const QString& className);

private:
    void Begin(TPageSlot& slot, const pages::TPageClass& pageClass, const TPagePlace& place,
               QSet<QString>& filesInUse);
    void SaveSettings(TPageSlot& slot, const TPagePlace& place) const;
    void LoadSettings(TPageSlot& slot, const pages::TPageClass& pageClass, const TPagePlace& place);

    const pages::TPageRegistry& registry_;
    datacenter::TMarketServices& services_;
    pages::IMainFormV3& mainForm_;
    std::function<void(QObject*)> onCreated_;
};

}  // namespace shell
