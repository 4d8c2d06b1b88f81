#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::later {

/// Prepared and conditional orders.
void AddPages(TMainForm& form);

}  // namespace tradeprog::later
