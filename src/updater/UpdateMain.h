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

/// Times in milliseconds, which are shorter in tests.
struct TTimings {
    int Check = 5000;
    int End = 20000;  // for the terminal to end by itself: an order may wait 15 s for its answer
};

/// The window of the updater. A few seconds after the start it looks once for a new version, and installs it
/// in the program folder. It ends the terminal only when the update is verified, unpacked and accepted by the
/// user, and starts it again if the install fails. The window stays hidden until an update is forced, is
/// being installed or needs the user, and never takes the focus.
class TfrmUpdateMain : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmUpdateMain(const TUpdateFiles& files, const TTimings& timings = {});
    ~TfrmUpdateMain() override;

    /// Closing the window postpones the update until the next start. Not possible once the terminal is being
    /// ended.
    void reject() override;

Q_SIGNALS:
    /// There is nothing left to do, so the program can end.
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
    /// What automatic trading watches in the running terminals, and what nobody would watch after their end.
    QStringList GetArmed() const;
    void StartInstall();
    /// Asks the terminal to end, kills it after a timeout, and then calls `then`.
    void StopMainProgram(std::function<void()> then);
    void Install();
    void StartMainProgram();
    void ReportFailure(const QString& error);
    void ReportDamagedArchive();

    TUpdateFiles files_;
    TTimings timings_;
    TUpdaterConfig config_;
    TVersionText version_;
    std::shared_ptr<platform::TCancelFlag> stop_;  // stops the present or last download
    platform::TInstanceLock lock_;                 // keeps terminals from starting while their files change
    std::shared_ptr<TUnpackedUpdate> update_;      // from the user's consent until the install has ended
    bool hasEndedTerminal_ = false;
    QLabel* line_;  // what the updater is doing
    QProgressBar* progress_;
    QPushButton *btnUpdate, *btnDownLoad, *btnStop;
};

}  // namespace updater
