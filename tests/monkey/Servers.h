#pragma once

#include "Monkey.h"
#include "standin/counter/TradeCounter.h"
#include "standin/NewsServer.h"
#include "standin/StandInExchange.h"
#include "standin/till/TillServer.h"

/// All servers of both programs. They run in the program's process, so that a run can be repeated.
class TServers {
public:
    /// Exit code of a process whose ports are taken. The next one may get them.
    static constexpr int PortTaken = 3;

    /// Fills the folder with the delivered files, with the ports of these servers in the settings. If the
    /// program starts again, in another process, the servers get the same ports.
    explicit TServers(const QString& folder);

    /// Lets time pass, orders be dealt, or something go wrong.
    void Change(TMonkey& monkey);

private:
    void ChangeCodes(TMonkey& monkey);

    standin::StandInExchange exchange_;
    standin::TNewsServer news_{exchange_.now()};
    standin::TTillServer till_{exchange_.book()};
    std::vector<std::unique_ptr<standin::TTradeCounter>> counters_;
    std::vector<standin::TFaultyServer*> servers_;  // of all of these
    bool isUp_ = true;
};
