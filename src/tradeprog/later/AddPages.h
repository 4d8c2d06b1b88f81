#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::later {

/// Adds the pages with prepared and conditional orders.
void AddPages(TMainForm& form);

}  // namespace tradeprog::later
