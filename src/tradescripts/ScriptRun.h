#pragma once

#include "platform/TcpConnection.h"
#include "tradescripts/ScriptHost.h"

namespace tradescripts {

/// `wasSent` is false if the order certainly reached no counter.
using TAnswered = std::function<void(bool wasSent)>;

/// The functions that a run needs. They are called on the script's thread.
struct TScriptRunPort {
    /// Saves the counts. If it returns false, the order must not be sent.
    std::function<bool(QString& error)> SaveCounts;
    /// Sends the order. `answered` is called from any thread when all counters have answered; once, or never.
    std::function<void(const TScriptOrder& order, TAnswered answered)> Send;
    /// Tells the user that the order wasn't sent, as the script has reached its limit.
    std::function<void(const TScriptOrder& order)> TellLimit;
};

/// Runs the program once for the quote. Each order is counted in the entry, up to its limit, and the count is
/// saved before the order is sent. If an order wasn't sent, the script's next one waits a second. `cancel`
/// ends the run soon, even while it waits for a counter. Returns the error that ended the run early, if there
/// was one.
std::optional<script::TContext::TError> RunScript(const std::shared_ptr<const script::TProgram>& program,
                                                  const std::shared_ptr<TScriptEntry>& entry,
                                                  const TScriptHQ& quote, const TScriptRunPort& port,
                                                  const platform::TCancelFlag& cancel);

}  // namespace tradescripts
