#include "quotetable/RegisterPages.h"

#include "pages/CodePicker.h"
#include "quotetable/dialogs/CodePicker.h"
#include "quotetable/group/PriceManager.h"
#include "quotetable/model/PriceTexts.h"

namespace quotetable {

namespace {

/// Loads the user's texts for the first window. Earlier, the program folder isn't known.
void LoadTextsOnce() {
    static const bool texts = (LoadPriceConst(PriceConstFile()), true);
    Q_UNUSED(texts);
}

}  // namespace

void RegisterPages(pages::TPageRegistry& registry) {
    registry.Add(QStringLiteral("TZorvanPriceManager"),
                 {.Create = [](QWidget* parent, datacenter::TMarketServices& services) -> QWidget* {
                      LoadTextsOnce();
                      return new TZorvanPriceManager(services, parent);
                  },
                  .SettingsFile = QStringLiteral("Price.XML"),
                  .SettingsNode =
                      [](const QDomDocument& document) {
                          return document.documentElement().firstChildElement().firstChildElement();
                      },
                  .ReloadAfterSettings = true});
    pages::SetCodePicker([](datacenter::TMarketServices& services, QWidget* parent) {
        LoadTextsOnce();
        const auto model = TPriceGlobalData::Share(services);
        return SelectPriceCode(*model, parent).Code;
    });
}

}  // namespace quotetable
