#include "pages/TestPanel.h"
#include "quotetable/RegisterPages.h"
#include "shell/Program.h"

int main(int argc, char** argv) {
    pages::TPageRegistry registry;
    pages::RegisterTestPanel(registry);
    quotetable::RegisterPages(registry);
    return shell::RunProgram(argc, argv, registry);
}
