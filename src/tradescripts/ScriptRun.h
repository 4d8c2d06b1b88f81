#pragma once

#include "platform/TcpConnection.h"
#include "tradescripts/ScriptHost.h"

namespace tradescripts {

/// False: the order certainly reached no counter.
using TAnswered = std::function<void(bool wasSent)>;

/// What a run needs of the world; each is called on the script's thread.
struct TScriptRunPort {
    /// Writes the counts to the disk. False: the order must not leave.
    std::function<bool(QString& error)> SaveCounts;
    /// Sends the order; `answered` is called once when every counter has, from any thread, or never.
    std::function<void(const TScriptOrder& order, TAnswered answered)> Send;
};

/// Runs the program once for the quote. Each order is counted in the entry, up to its limit, and the count
/// saved, before it is sent. After one that was not sent, the script's next order waits a second. The flag
/// ends the run soon, even while it waits for a counter. The answer is why the run ended early.
std::optional<script::TContext::TError> RunScript(const std::shared_ptr<const script::TProgram>& program,
                                                  const std::shared_ptr<TScriptEntry>& entry,
                                                  const TScriptHQ& quote, const TScriptRunPort& port,
                                                  const platform::TCancelFlag& cancel);

}  // namespace tradescripts
