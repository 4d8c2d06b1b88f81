#include "pages/PageInterfaces.h"

namespace pages {

bool HasParentQuoteCode(const QWidget* control) {
    for (QWidget* parent = control->parentWidget(); parent != nullptr; parent = parent->parentWidget()) {
        auto* notification = dynamic_cast<INotification*>(parent);
        if (notification == nullptr) continue;
        datacenter::TQuoteCode code;
        if (NC_GET_CODE.Send(*notification, const_cast<QWidget*>(control), &code) == 1 && !code.IsEmpty())
            return true;
    }
    return false;
}

}  // namespace pages
