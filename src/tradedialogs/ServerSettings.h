#pragma once

#include "trading/ServerList.h"

class QWidget;

namespace tradedialogs {

/// Lets the user keep the trade servers and the proxy; true when they confirmed. `name` is the server chosen
/// before and after.
bool ShowServerSettings(trading::TServerList& servers, QString& name, QWidget* parent);

/// One server of the list; its name can only be given to a new one. `withKinds`: the user says which kind
/// of counter it is.
bool EditServerEntry(trading::TServerParam& server, bool withKinds, QWidget* parent);

}  // namespace tradedialogs
