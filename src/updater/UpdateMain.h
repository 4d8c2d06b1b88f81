#pragma once

#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "platform/Background.h"
#include "platform/InstanceLock.h"
#include "updater/Download.h"
#include "updater/Install.h"

class QLabel;
class QProgressBar;
class QPushButton;

namespace updater {

/// Milliseconds; tests can't wait as long.
struct TTimings {
    int Check = 5000;
    int End = 20000;  // in which the terminal may end by itself: an order may wait 15 s for its answer
};

/// Looks for a new version once, a few seconds after its start, and brings it into the program folder. The
/// terminal is ended only for an update that is good, unpacked and wanted, and runs again when it fails. The
/// window stays hidden until an update is forced, is installed or needs the user, and never takes the focus
/// from somebody who trades.
class TfrmUpdateMain : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmUpdateMain(const TUpdateFiles& files, const TTimings& timings = {});
    ~TfrmUpdateMain() override;

    /// Closing the window gives the update up until the next start; not while the terminal ends for it.
    void reject() override;

Q_SIGNALS:
    /// Nothing is left to do: the program ends.
    void Ended();

private:
    void BuildControls();
    void Check();
    void TakeVersion(const TVersionText& version);
    void StartDownload();
    void PauseDownload();
    void FinishDownload(const TDownload& download);
    void OfferInstall();
    bool AskForInstall() const;
    /// What the terminals watch for their users, and nobody would when they have ended.
    QStringList GetArmed() const;
    void StartInstall();
    /// Ends the terminal, politely at first, then calls `then`.
    void StopMainProgram(std::function<void()> then);
    void Install();
    void StartMainProgram();
    void ReportFailure(const QString& error);
    void ReportDamagedArchive();

    TUpdateFiles files_;
    TTimings timings_;
    TUpdaterConfig config_;
    TVersionText version_;
    std::shared_ptr<platform::TCancelFlag> stop_;  // of the download under way, or of the last one
    platform::TInstanceLock lock_;                 // no terminal starts while its files change
    std::shared_ptr<TUnpackedUpdate> update_;      // from the user's consent until it is installed or fails
    bool hasEndedTerminal_ = false;
    QLabel* line_;  // what is going on
    QProgressBar* progress_;
    QPushButton *btnUpdate, *btnDownLoad, *btnStop;
};

}  // namespace updater
