#include "pages/PageInterfaces.h"

namespace pages {

bool HasParentQuoteCode(const QWidget* control) {
    for (QWidget* parent = control->parentWidget(); parent != nullptr; parent = parent->parentWidget()) {
        auto* notification = dynamic_cast<INotification*>(parent);
        if (notification == nullptr) continue;
        datacenter::TQuoteCode code;
        const auto data = reinterpret_cast<quintptr>(&code);
        if (notification->Notify(const_cast<QWidget*>(control), NC_GET_CODE, data, 0) == 1 && !code.IsEmpty())
            return true;
    }
    return false;
}

}  // namespace pages
