#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::money {

/// Adds bank transfers, the change of passwords, and the options for opacity, skins and favourite codes.
void AddPages(TMainForm& form);

}  // namespace tradeprog::money
