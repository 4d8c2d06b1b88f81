#include "spreads/RegisterParts.h"

namespace spreads {

void RegisterParts(pages::TPartRegistry&) {}

}  // namespace spreads
