#pragma once

#include "pages/PageRegistry.h"
#include "pages/ProgramParts.h"

namespace shell {

/// The terminal from its command line to its exit code, with the pages that its desktops may hold and the
/// parts that stand beside them.
int RunProgram(int argc, char** argv, const pages::TPageRegistry& registry,
               const pages::TPartRegistry& parts);

}  // namespace shell
