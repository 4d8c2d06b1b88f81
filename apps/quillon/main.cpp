#include "details/RegisterPages.h"
#include "intraday/RegisterPages.h"
#include "kline/RegisterPages.h"
#include "news/RegisterPages.h"
#include "pages/TestPanel.h"
#include "quotetable/RegisterPages.h"
#include "shell/Program.h"
#include "tradewin/RegisterParts.h"

int main(int argc, char** argv) {
    pages::TPageRegistry registry;
    pages::TPartRegistry parts;
    pages::RegisterTestPanel(registry);
    quotetable::RegisterPages(registry);
    kline::RegisterPages(registry);
    intraday::RegisterPages(registry);
    details::RegisterPages(registry);
    news::RegisterPages(registry);
    news::RegisterParts(parts);
    tradewin::RegisterParts(parts);
    return shell::RunProgram(argc, argv, registry, parts);
}
