#pragma once

#include <QWidget>

#include "tools/SetupPackage.h"

class QLabel;
class QProgressBar;
class QPushButton;

namespace tools {

/// The settings in config_versioncheck.ini.
struct TVersionCheckConfig {
    QStringList Servers;  // "host:port", tried in this order; the first one also has the web site
    QString Publisher;    // certificate file of the setup program's publisher
};
TVersionCheckConfig LoadVersionCheckConfig(const QString& folder);

/// The window of QZVersionCheck. Compares the installed version with the one on the exchange's web server.
/// Then starts the terminal or, if the user wants it, downloads and starts the setup program of the new one.
class TfrmVersionCheck : public QWidget {
    Q_OBJECT
public:
    /// Starts the check at once. `folder` contains the terminal and its version file.
    TfrmVersionCheck(const QString& folder, const QString& setupFolder);

Q_SIGNALS:
    /// Another program was started or the web site opened, so this program can end.
    void Ended();

protected:
    void paintEvent(QPaintEvent* event) override;
    void mousePressEvent(QMouseEvent* event) override;

private:
    /// Asks the servers one by one. `then` gets the first answer with `length` characters, or at least as
    /// many if `orMore`; otherwise an empty text.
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
