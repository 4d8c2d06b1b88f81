#pragma once

#include <QString>

class QWidget;

namespace dialogs {

/// The program's HTTP proxy.
struct TProxyOption {
    bool Use = false;
    QString Host;
    int Port = 0;

    bool operator==(const TProxyOption&) const = default;
};

/// Lets the user change the proxy in a dialog. Returns true if he has changed it; the caller then has to save
/// the new one.
bool EditProxyOption(TProxyOption& option, QWidget* parent = nullptr);

}  // namespace dialogs
