#include "updater/UpdateMain.h"

#include <QBoxLayout>
#include <QDeadlineTimer>
#include <QLabel>
#include <QPointer>
#include <QProgressBar>
#include <QPushButton>

#include "controls/skin/Theme.h"
#include "dialogs/FormPlace.h"
#include "foundation/ArmedFile.h"
#include "foundation/Dialogs.h"
#include "platform/Processes.h"

namespace updater {
namespace {

namespace theme = controls::theme;

constexpr int CheckTimeout = 30000;
constexpr int PollInterval = 100;

}  // namespace

TfrmUpdateMain::TfrmUpdateMain(const TUpdateFiles& files, const TTimings& timings)
    : files_(files), timings_(timings), stop_(std::make_shared<platform::TCancelFlag>(false)) {
    setWindowTitle(QStringLiteral("更新程序 v20131202"));
    BuildControls();
    QString problem;
    config_ = LoadUpdaterConfig(files_.Folder + QStringLiteral("config_uprover.xml"), &problem);
    if (!problem.isEmpty()) foundation::GetDialogs().ShowMessage(problem);
    QTimer::singleShot(timings_.Check, this, &TfrmUpdateMain::Check);
}

TfrmUpdateMain::~TfrmUpdateMain() {
    *stop_ = true;
}

void TfrmUpdateMain::BuildControls() {
    btnNormal->setEnabled(false);
    setWindowFlag(Qt::WindowDoesNotAcceptFocus);  // leaves the focus to order windows
    line_ = new QLabel;
    line_->setAlignment(Qt::AlignCenter);
    progress_ = new QProgressBar;
    progress_->setRange(0, 100);
    progress_->setTextVisible(false);
    progress_->setFixedHeight(25);
    btnUpdate = new QPushButton(QStringLiteral("更新"));
    btnDownLoad = new QPushButton(QStringLiteral("下载"));
    btnStop = new QPushButton(QStringLiteral("暂停"));
    btnUpdate->setEnabled(false);
    btnStop->setEnabled(false);
    connect(btnUpdate, &QPushButton::clicked, this, [this] {
        if (GetArmed().isEmpty() || AskForInstall()) StartInstall();
    });
    connect(btnDownLoad, &QPushButton::clicked, this, &TfrmUpdateMain::StartDownload);
    connect(btnStop, &QPushButton::clicked, this, &TfrmUpdateMain::PauseDownload);

    auto* buttons = new QHBoxLayout;
    buttons->setSpacing(theme::Spacing);
    buttons->addStretch();
    for (QPushButton* button : {btnUpdate, btnDownLoad, btnStop}) {
        button->setMinimumSize(76, theme::ButtonHeight);
        buttons->addWidget(button);
    }
    auto* layout = new QVBoxLayout(pnlClient);
    layout->setContentsMargins(20, theme::Margin, 20, theme::Margin);
    layout->addStretch();
    layout->addWidget(line_);
    layout->addWidget(progress_);
    layout->addStretch();
    layout->addLayout(buttons);
    setFixedSize(556, 212);
    dialogs::MoveAside(*this);
}

void TfrmUpdateMain::reject() {
    if (update_) return;
    hide();
    Q_EMIT Ended();
}

void TfrmUpdateMain::Check() {
    if (isVisible()) return;
    platform::THttpRequest request;
    request.Url = QStringLiteral("http://%1:%2/latest?CompanyName=%3")
                      .arg(config_.Host)
                      .arg(config_.Port)
                      .arg(config_.CompanyName)
                      .toUtf8();
    request.ReadTimeout = CheckTimeout;
    platform::RequestInBackground(this, request, [this](const platform::THttpAnswer& answer) {
        TakeVersion(TVersionText(answer.IsOk() ? answer.Body : QByteArray()));
    });
}

void TfrmUpdateMain::TakeVersion(const TVersionText& version) {
    const bool isInstalled = version.IsSameAs(LoadInstalledVersion(files_));
    if (version.IsEmpty() || version.FileName().isEmpty() || isInstalled) {
        // An archive is left over if the last install was interrupted at its end. The terminal would take it
        // for a newer version.
        if (isInstalled && !version.IsEmpty()) files_.DropArchive();
        Q_EMIT Ended();
        return;
    }
    version_ = version;
    if (version_.IsForced()) show();
    StartDownload();
}

void TfrmUpdateMain::StartDownload() {
    if (version_.FileName().isEmpty()) return;
    btnDownLoad->setEnabled(false);
    btnStop->setEnabled(true);
    line_->setText(QStringLiteral("正在下载更新..."));
    stop_ = std::make_shared<platform::TCancelFlag>(false);
    const auto progress = [window = QPointer(this)](qint64 held, qint64 total) {
        platform::PostToUserInterface([window, held, total] {
            if (window && total > 0) window->progress_->setValue(int(held * 100 / total));
        });
    };
    platform::RunInBackground(
        this,
        [download = TRangedDownload(config_.Host, config_.Port, version_.FileName(), files_.Archive()),
         stop = stop_,
         progress](const platform::TCancelFlag&) mutable { return download.Run(*stop, progress); },
        [this](const TDownload& download) { FinishDownload(download); });
}

void TfrmUpdateMain::PauseDownload() {
    btnStop->setEnabled(false);
    // The current piece is still downloaded. Only then can the user start again, so that two downloads never
    // write to the same file.
    *stop_ = true;
}

void TfrmUpdateMain::FinishDownload(const TDownload& download) {
    btnStop->setEnabled(false);
    line_->clear();
    switch (download.End) {
        case TDownload::EEnd::Failed:
            if (!download.Error.isEmpty()) files_.DropArchive();  // else the archive would keep the disk full
            foundation::GetDialogs().ShowMessage(
                download.Error.isEmpty() ? QStringLiteral("网络异常,请您择时重新下载.")
                                         : QStringLiteral("无法保存下载的更新：%1").arg(download.Error));
            Q_EMIT Ended();
            return;
        case TDownload::EEnd::Paused:
            btnDownLoad->setEnabled(true);
            return;
        case TDownload::EEnd::Complete:
            break;
    }
    progress_->setValue(100);
    platform::RunInBackground(
        this,
        [files = files_, version = version_, config = config_](const platform::TCancelFlag&) {
            return IsArchiveGood(files, version, config);
        },
        [this](bool isGood) { isGood ? OfferInstall() : ReportDamagedArchive(); });
}

void TfrmUpdateMain::OfferInstall() {
    btnUpdate->setEnabled(true);
    if (AskForInstall())
        StartInstall();
    else
        Q_EMIT Ended();
}

bool TfrmUpdateMain::AskForInstall() const {
    foundation::IDialogs& dialogs = foundation::GetDialogs();
    for (;;) {
        const QStringList armed = GetArmed();
        const QString loss = armed.isEmpty() ? QString()
                                             : QStringLiteral(
                                                   "\n\n更新会结束行情程序。自动交易正在监控下面这些，"
                                                   "结束后没有人监控：\n") +
                                                   armed.join(u'\n');
        // The question about a forced update has only an OK button, but closing it still starts no update.
        const bool isWanted =
            version_.IsForced()
                ? dialogs.AskYesNo(QStringLiteral("下载完成,将进行程序更新,请确保原程序已经退出.") + loss,
                                   QStringLiteral("提示"), QStringLiteral("确定"), {})
                : dialogs.AskBeforeDestroying(
                      QStringLiteral("已经为您准备好程序的最新版本,是否现在进行更新?") + loss);
        // The question may have been open for hours: it is repeated if automatic trading has changed.
        if (!isWanted || GetArmed() == armed) return isWanted;
    }
}

QStringList TfrmUpdateMain::GetArmed() const {
    QList<qint64> terminals;
    for (const platform::TProcess& process : platform::FindProcesses(files_.Folder, config_.MainExe))
        terminals.append(process.Id);
    return foundation::TArmedFile::Read(files_.Folder, terminals);
}

void TfrmUpdateMain::StartInstall() {
    btnUpdate->setEnabled(false);
    btnDownLoad->setEnabled(false);
    line_->setText(QStringLiteral("正在准备更新，请稍候..."));
    show();
    platform::RunInBackground(
        this,
        [files = files_, version = version_, config = config_](const platform::TCancelFlag&) {
            return IsArchiveGood(files, version, config) ? std::make_shared<TUnpackedUpdate>(files, version)
                                                         : nullptr;
        },
        [this](std::shared_ptr<TUnpackedUpdate> update) {
            if (!update) return ReportDamagedArchive();
            if (const QString error = update->GetError(); !error.isEmpty()) {
                update.reset();  // deletes the unpacked files now, not when the user has closed the message
                return ReportFailure(error);
            }
            update_ = std::move(update);
            line_->setText(QStringLiteral("正在等待行情程序退出..."));
            StopMainProgram([this] { Install(); });
        });
}

void TfrmUpdateMain::StopMainProgram(std::function<void()> then) {
    hasEndedTerminal_ = !platform::FindProcesses(files_.Folder, config_.MainExe).isEmpty();
    if (!hasEndedTerminal_) return then();
    platform::AskProcessesToEnd(files_.Folder, config_.MainExe);
    auto* poll = new QTimer(this);
    connect(poll, &QTimer::timeout, this,
            [this, poll, then = std::move(then), deadline = QDeadlineTimer(timings_.End)] {
                const bool gone = platform::FindProcesses(files_.Folder, config_.MainExe).isEmpty();
                if (!gone && !deadline.hasExpired()) return;
                poll->stop();
                poll->deleteLater();
                if (!gone) platform::EndProcesses(files_.Folder, config_.MainExe);
                then();
            });
    poll->start(PollInterval);
}

void TfrmUpdateMain::Install() {
    if (lock_.Take(1000) == platform::TInstanceLock::EResult::HeldByAnother) {
        update_.reset();
        line_->clear();
        foundation::GetDialogs().ShowMessage(QStringLiteral("程序正在运行中，请退出后再进行更新！"));
        btnUpdate->setEnabled(true);
        return;
    }
    line_->setText(QStringLiteral("正在安装更新，请稍候..."));
    platform::RunInBackground(
        this, [update = update_](const platform::TCancelFlag&) { return std::optional(update->Install()); },
        [this](const std::optional<QString>& error) {
            update_.reset();
            lock_.Release();
            if (!error || !error->isEmpty()) {
                if (hasEndedTerminal_) StartMainProgram();
                return ReportFailure(error.value_or(QStringLiteral("程序资源不足")));
            }
            line_->clear();
            foundation::GetDialogs().ShowMessage(QStringLiteral("更新完成."));
            StartMainProgram();
            Q_EMIT Ended();
        });
}

void TfrmUpdateMain::StartMainProgram() {
    if (!config_.MainExe.isEmpty()) platform::StartProgram(files_.Folder + config_.MainExe);
}

void TfrmUpdateMain::ReportFailure(const QString& error) {
    line_->clear();
    foundation::GetDialogs().ShowMessage(QStringLiteral("更新失败，原来的版本没有改变。\n%1").arg(error));
    btnUpdate->setEnabled(true);
    show();
}

void TfrmUpdateMain::ReportDamagedArchive() {
    line_->clear();
    foundation::GetDialogs().ShowMessage(QStringLiteral("文件损坏,请重新下载."));
    files_.DropArchive();
    progress_->setValue(0);
    btnDownLoad->setEnabled(true);
    show();
}

}  // namespace updater
