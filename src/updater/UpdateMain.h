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
/// terminal is ended only for an archive that is there and good. The window stays hidden until an update is
/// forced, is installed or needs the user, and never takes the focus from somebody who trades.
class TfrmUpdateMain : public dialogs::TFormVSkin {
    Q_OBJECT
public:
    explicit TfrmUpdateMain(const TUpdateFiles& files, const TTimings& timings = {});
    ~TfrmUpdateMain() override;

Q_SIGNALS:
    /// Nothing is left to do: the program ends.
    void Ended();

protected:
    void btnCloseClick() override;

private:
    void BuildControls();
    void Check();
    void TakeVersion(const TVersionText& version);
    void StartDownload();
    void PauseDownload();
    void FinishDownload(const TDownload& download);
    void OfferInstall();
    /// Ends the terminal, politely at first, then calls `then`.
    void StopMainProgram(std::function<void()> then);
    void StartInstall();
    void Install();
    void FinishInstall(const QString& error);
    void ReportDamagedArchive();

    TUpdateFiles files_;
    TTimings timings_;
    TUpdaterConfig config_;
    TVersionText version_;
    std::shared_ptr<platform::TCancelFlag> stop_;  // of the download under way, or of the last one
    platform::TInstanceLock lock_;                 // no terminal starts while its files change
    QLabel* line_;                                 // what is going on
    QProgressBar* progress_;
    QPushButton *btnUpdate, *btnDownLoad, *btnStop;
};

}  // namespace updater
