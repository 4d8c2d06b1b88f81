#pragma once

#include <QString>

#include "foundation/Times.h"

namespace datacenter {

enum class ESessionState { Offline, Connecting, LoggingIn, Loading, Ready };

/// One line of the network status window.
struct TSessionStatus {
    int Type = 0;  // server type from the login answer
    QString Name;
    QString Address;  // host:port
    ESessionState State = ESessionState::Offline;
    foundation::TSec1900 LastFrame = 0;  // on this computer's clock; 0: none yet
    int Retries = 0;                     // since it was last ready
    QString Loss = {};                   // why it was lost since then, or the server's refusal
    bool HasBadTable = false;            // the server's code table can't be used
};

}  // namespace datacenter
