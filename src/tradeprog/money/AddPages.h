#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::money {

/// Bank transfer and everything about passwords, options and skins.
void AddPages(TMainForm& form);

}  // namespace tradeprog::money
