#pragma once

#include "trading/ServerList.h"

class QWidget;

namespace tradedialogs {

/// Shows the dialog with the trade servers and the proxy. Returns true if the user confirmed it. `name` is
/// the chosen server, before and after.
bool ShowServerSettings(trading::TServerList& servers, QString& name, QWidget* parent);

/// Shows the dialog for one server. Only a new server can be given a name. `withKinds` adds the choice of the
/// kind of counter.
bool EditServerEntry(trading::TServerParam& server, bool withKinds, QWidget* parent);

}  // namespace tradedialogs
