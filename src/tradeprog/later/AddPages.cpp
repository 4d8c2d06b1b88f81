#include "tradeprog/later/AddPages.h"

namespace tradeprog::later {

void AddPages(TMainForm&) {}

}  // namespace tradeprog::later
