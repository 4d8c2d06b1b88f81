#pragma once

#include <QString>

namespace updater {

/// config_uprover.xml.
struct TUpdaterConfig {
    QString Host;
    int Port = 8090;
    QString CompanyName = QStringLiteral("ZV");
    QString MainExe;  // the terminal's file in the updater's folder
    /// A certificate file. Given: only archives that its owner signed are installed.
    QString Publisher;
};

/// `problem` gets what the user shall read when the file is missing or damaged; what was read before stays in
/// force.
TUpdaterConfig LoadUpdaterConfig(const QString& path, QString* problem);

}  // namespace updater
