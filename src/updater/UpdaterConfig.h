#pragma once

#include <QString>

namespace updater {

/// The settings in config_uprover.xml.
struct TUpdaterConfig {
    QString Host;
    int Port = 8090;
    QString CompanyName = QStringLiteral("ZV");
    QString MainExe;  // file name of the terminal, which is in the updater's folder
    /// Certificate file. If set, only archives that its owner has signed are installed.
    QString Publisher;
};

/// `problem` gets a text for the user if the file is missing or damaged. Settings that couldn't be read keep
/// their defaults.
TUpdaterConfig LoadUpdaterConfig(const QString& path, QString* problem);

}  // namespace updater
