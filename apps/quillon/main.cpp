#include "autotrade/Register.h"
#include "details/RegisterPages.h"
#include "intraday/RegisterPages.h"
#include "kline/RegisterPages.h"
#include "news/RegisterPages.h"
#include "pages/TestPanel.h"
#include "quotetable/RegisterPages.h"
#include "shell/Program.h"
#include "spreads/RegisterParts.h"
#include "tradescripts/Register.h"
#include "tradesets/Register.h"
#include "tradewin/RegisterParts.h"
#include "views/RegisterPages.h"

int main(int argc, char** argv) {
    pages::TPageRegistry registry;
    pages::TPartRegistry parts;
    pages::RegisterTestPanel(registry);
    quotetable::RegisterPages(registry);
    kline::RegisterPages(registry);
    intraday::RegisterPages(registry);
    details::RegisterPages(registry);
    views::RegisterPages(registry);
    news::RegisterPages(registry);
    spreads::RegisterParts(parts);  // before the others, which show its codes
    news::RegisterParts(parts);
    tradedesk::TDeskRegistry desk;
    autotrade::RegisterDesk(desk);
    tradescripts::RegisterDesk(desk);
    tradesets::RegisterDesk(desk);
    tradewin::RegisterParts(parts, std::move(desk));
    return shell::RunProgram(argc, argv, registry, parts);
}
