#pragma once

#include <QString>

#include "foundation/Times.h"

namespace datacenter {

enum class ESessionState { Offline, Connecting, LoggingIn, Loading, Ready };

/// One line of the network status window.
struct TSessionStatus {
    int Type = 0;  // server type of the login answer
    QString Name;
    QString Address;  // host:port
    ESessionState State = ESessionState::Offline;
    foundation::TSec1900 LastFrame = 0;  // this computer's clock; 0: none yet
    int Retries = 0;                     // since the last time it was ready
    bool HasBadTable = false;            // the code table that it sent can't be used
};

}  // namespace datacenter
