#pragma once

#include <QWidget>

#include "tools/SetupPackage.h"

class QLabel;
class QProgressBar;
class QPushButton;

namespace tools {

/// config_versioncheck.ini.
struct TVersionCheckConfig {
    QStringList Servers;  // "host:port", in the order in which they are asked; the first has the web site
    QString Publisher;    // certificate file of the setup program's publisher
};
TVersionCheckConfig LoadVersionCheckConfig(const QString& folder);

/// Compares the installed version with the exchange's web server and then starts the terminal, or brings and
/// starts the setup program of the new version.
class TfrmVersionCheck : public QWidget {
    Q_OBJECT
public:
    /// Looks for the version at once. `folder` holds the terminal and its version file.
    TfrmVersionCheck(const QString& folder, const QString& setupFolder);

Q_SIGNALS:
    /// Something else was started in its place.
    void Ended();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    /// The first server's answer of that many characters, or any longer one where `orMore`; else empty.
    void Ask(const QString& page, int length, bool orMore, std::function<void(const QString&)> then);
    void CheckClientVersion();
    void TakeLatestVersion(const QString& local, const QString& latest);
    void StartUpgrade();
    void StartSetupDownload(const QString& address);
    void FinishSetupDownload(const QString& error);
    void StartTerminal();
    void OpenWebSite();
    void ShowWebSiteButton(const QString& status);
    void Advance();

    QString folder_;
    TVersionCheckConfig config_;
    TSetupPackage setup_;
    QLabel *status_, *local_, *comparison_, *latest_, *percent_;
    QProgressBar* progress_;
    QPushButton *upgrade_, *webSite_, *later_;
};

}  // namespace tools
