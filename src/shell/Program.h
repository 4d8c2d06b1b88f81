#pragma once

#include "pages/PageRegistry.h"
#include "pages/ProgramParts.h"

namespace shell {

/// Runs the terminal and returns its exit code. The registries hold the pages for its desktops, and the parts
/// beside them.
int RunProgram(int argc, char** argv, const pages::TPageRegistry& registry,
               const pages::TPartRegistry& parts);

}  // namespace shell
