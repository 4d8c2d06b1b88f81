#pragma once

namespace tradeprog {
class TMainForm;
}

namespace tradeprog::papers {

/// Bills, client information, exchange guide, calendar.
void AddPages(TMainForm& form);

}  // namespace tradeprog::papers
