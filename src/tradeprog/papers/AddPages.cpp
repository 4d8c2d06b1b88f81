#include "tradeprog/papers/AddPages.h"

namespace tradeprog::papers {

void AddPages(TMainForm&) {}

}  // namespace tradeprog::papers
