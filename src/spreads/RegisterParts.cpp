#include "spreads/RegisterParts.h"

#include "foundation/Dialogs.h"
#include "spreads/QYManager.h"

namespace spreads {

namespace {

class TSpreadPart : public pages::IProgramPart {
public:
    explicit TSpreadPart(pages::IPartHost& host) : book_(host.GetServices(), host.GetListeners()) {
        if (book_.GetDamage().isEmpty()) return;
        // Shown after the pages have been opened.
        QMetaObject::invokeMethod(
            &book_, [this] { foundation::GetDialogs().ShowMessage(book_.GetDamage()); },
            Qt::QueuedConnection);
    }

private:
    TQYManager book_;
};

}  // namespace

void RegisterParts(pages::TPartRegistry& registry) {
    registry.Add([](pages::IPartHost& host) { return std::make_unique<TSpreadPart>(host); });
}

}  // namespace spreads
