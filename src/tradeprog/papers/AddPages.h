#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::papers {

/// Adds bills, client information, the exchange guide and the calendar.
void AddPages(TMainForm& form);

}  // namespace tradeprog::papers
