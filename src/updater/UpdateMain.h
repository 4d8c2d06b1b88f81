#pragma once

#include <QTimer>

#include "dialogs/FormVSkin.h"
#include "platform/Background.h"
#include "platform/InstanceLock.h"
#include "updater/Download.h"
#include "updater/Install.h"

class QProgressBar;
class QPushButton;

namespace updater {

/// Milliseconds; tests can't wait as long.
struct TTimings {
    int Check = 5000;
    int End = 3000;  // in which the terminal may end by itself
};

/// Looks for a new version once, a few seconds after its start, and brings it into the program folder. The
/// window stays hidden until an update is forced or needs the user.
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
    QProgressBar* progress_;
    QPushButton *btnUpdate, *btnDownLoad, *btnStop;
};

}  // namespace updater
