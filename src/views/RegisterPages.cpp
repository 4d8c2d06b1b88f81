#include "views/RegisterPages.h"

namespace views {

void RegisterPages(pages::TPageRegistry&) {}

}  // namespace views
