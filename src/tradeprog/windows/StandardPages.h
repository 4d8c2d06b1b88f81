#pragma once

namespace tradeprog {

class TMainForm;

/// Adds the pages with lists from the trade server.
void AddStandardPages(TMainForm& form);

}  // namespace tradeprog
