#pragma once

namespace tradeprog {

class TMainForm;

/// The pages that ask the trade server for lists.
void AddStandardPages(TMainForm& form);

}  // namespace tradeprog
