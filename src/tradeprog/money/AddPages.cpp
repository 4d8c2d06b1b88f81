#include "tradeprog/money/AddPages.h"

namespace tradeprog::money {

void AddPages(TMainForm&) {}

}  // namespace tradeprog::money
