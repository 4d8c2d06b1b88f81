#pragma once

#include <QString>

/// The shell's keys in config.xml (foundation::GetConfig).
namespace shell::config {

inline const QString User = QStringLiteral("LastUser");
inline const QString Password = QStringLiteral("LastPassword");  // encrypted; empty: not remembered
inline const QString Server = QStringLiteral("LoginServer");     // name in the list of login servers
inline const QString Desktop = QStringLiteral("CurrentDesktop");
inline const QString Desktops = QStringLiteral("Desktops");  // the open ones, "|" between them
inline const QString BottomPanelHeight = QStringLiteral("BottomPanelHeight");
inline const QString ProxyUse = QStringLiteral("ProxyUse");
inline const QString ProxyHost = QStringLiteral("ProxyHost");
inline const QString ProxyPort = QStringLiteral("ProxyPort");
inline const QString NewsBig5 = QStringLiteral("GNewsBig5");
inline const QString DirectDelivery = QStringLiteral("DirectDelivery");  // see `TComponentList`

}  // namespace shell::config
