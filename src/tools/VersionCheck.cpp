#include "tools/VersionCheck.h"

#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QLabel>
#include <QMouseEvent>
#include <QPainter>
#include <QPointer>
#include <QProgressBar>
#include <QPushButton>
#include <QStorageInfo>
#include <QWindow>

#include "controls/skin/Theme.h"
#include "foundation/Dialogs.h"
#include "platform/Gbk.h"
#include "platform/HttpClient.h"
#include "platform/IniFile.h"
#include "platform/Paths.h"
#include "platform/Processes.h"
#include "platform/WriteAll.h"

namespace tools {
namespace {

constexpr int VersionLength = 8;
constexpr int ShortestAddress = 39;  // a shorter answer isn't the address of a setup program
constexpr int Step = 20;             // percent by which the bar advances with each answer

const QString NoServerText = QStringLiteral("请检查网络或去官网下载安装最新版本！");

QString FetchText(const QString& server, const QString& page, const platform::TCancelFlag& cancel) {
    platform::THttpRequest request;
    request.Url = QStringLiteral("http://%1%2").arg(server, page).toUtf8();
    request.ConnectTimeout = request.ReadTimeout = 5000;
    request.MaxSize = 64 * 1024;
    const platform::THttpAnswer answer = platform::SendHttpRequest(request, &cancel);
    return answer.IsOk() ? platform::FromGbk(answer.Body) : QString();
}

/// Downloads the address into a new file. Returns an error message, or an empty text.
QString Download(const QString& address, const QString& path, const platform::TCancelFlag& cancel,
                 const std::function<void(int)>& percent) {
    QFile file(path);
    const auto unsaved = [&file] { return QStringLiteral("无法保存下载的文件：") + file.errorString(); };
    if (!file.open(QIODevice::WriteOnly | QIODevice::NewOnly)) return unsaved();
    qint64 held = 0;
    platform::THttpRequest request;
    request.Url = address.toUtf8();
    request.ReadTimeout = 20000;
    request.MaxSize = qint64(2) * 1024 * 1024 * 1024;
    const qint64 room = QStorageInfo(QFileInfo(path).path()).bytesAvailable();
    bool isTooLarge = false;
    request.OnData = [&](QByteArrayView piece, qint64 total) {
        isTooLarge = room >= 0 && total > room;
        if (isTooLarge) return false;
        held += piece.size();
        if (total > 0) percent(int(held * 100 / total));
        return platform::WriteAll(file, piece);
    };
    const platform::THttpAnswer answer = platform::SendHttpRequest(request, &cancel);
    if (isTooLarge) return QStringLiteral("磁盘空间不足，无法下载！");
    if (file.error() != QFile::NoError) return unsaved();
    return answer.IsOk() ? QString() : QStringLiteral("下载失败，请检查网络后重试！");
}

}  // namespace

TVersionCheckConfig LoadVersionCheckConfig(const QString& folder) {
    const platform::TIniFile file(folder + QStringLiteral("config_versioncheck.ini"));
    TVersionCheckConfig config;
    const QString servers = QStringLiteral("Servers");
    for (const QString& key : file.ReadSection(servers))
        config.Servers.append(file.ReadString(servers, key));
    config.Servers.removeAll(QString());
    config.Publisher = folder + file.ReadString(QStringLiteral("Setup"), QStringLiteral("Publisher"));
    return config;
}

TfrmVersionCheck::TfrmVersionCheck(const QString& folder, const QString& setupFolder)
    : folder_(folder), config_(LoadVersionCheckConfig(folder)), setup_{setupFolder, config_.Publisher} {
    setWindowTitle(QStringLiteral("Oxbow Produce Exchange客户端版本检测程序"));
    setWindowFlags(Qt::Window | Qt::FramelessWindowHint);
    setFixedSize(380, 180);
    move(50, 50);

    const auto label = [this](const QRect& place, const QString& text, Qt::Alignment alignment) {
        auto* made = new QLabel(text, this);
        made->setGeometry(place);
        made->setAlignment(alignment);
        made->setAttribute(Qt::WA_TransparentForMouseEvents);  // so that dragging a label moves the window
        return made;
    };
    QLabel* title = label({41, 8, 298, 32}, QStringLiteral("Oxbow Produce Exchange"), Qt::AlignCenter);
    QFont large = title->font();
    large.setPixelSize(20);
    large.setBold(true);
    title->setFont(large);
    status_ =
        label({11, 50, 358, 27}, QStringLiteral("客户端程序版本检测中...请稍候！！！"), Qt::AlignCenter);
    progress_ = new QProgressBar(this);
    progress_->setGeometry(18, 84, 344, 16);
    progress_->setRange(0, 100);
    progress_->setTextVisible(false);
    percent_ = label({118, 84, 144, 16}, {}, Qt::AlignCenter);
    local_ = label({18, 106, 155, 24}, QStringLiteral("本地版本："), Qt::AlignCenter);
    comparison_ = label({176, 106, 28, 24}, {}, Qt::AlignCenter);
    latest_ = label({207, 106, 155, 24}, QStringLiteral("最新版本："), Qt::AlignCenter);

    const auto button = [this](const QRect& place, const QString& text, void (TfrmVersionCheck::*click)()) {
        auto* made = new QPushButton(text, this);
        made->setGeometry(place);
        made->hide();
        connect(made, &QPushButton::clicked, this, click);
        return made;
    };
    upgrade_ = button({38, 136, 104, 32}, QStringLiteral("立即升级(推荐)"), &TfrmVersionCheck::StartUpgrade);
    webSite_ = button({148, 136, 84, 32}, QStringLiteral("去官网下载"), &TfrmVersionCheck::OpenWebSite);
    later_ = button({238, 136, 104, 32}, QStringLiteral("下次再说"), &TfrmVersionCheck::StartTerminal);
    QMetaObject::invokeMethod(this, &TfrmVersionCheck::CheckClientVersion, Qt::QueuedConnection);
}

void TfrmVersionCheck::paintEvent(QPaintEvent*) {
    QPainter painter(this);
    painter.setPen(controls::theme::Border);
    painter.drawRect(rect().adjusted(0, 0, -1, -1));
}

void TfrmVersionCheck::mousePressEvent(QMouseEvent* event) {
    if (event->button() == Qt::LeftButton && windowHandle()) windowHandle()->startSystemMove();
}

void TfrmVersionCheck::Advance() {
    progress_->setValue(progress_->value() + Step);
}

void TfrmVersionCheck::Ask(const QString& page, int length, bool orMore,
                           std::function<void(const QString&)> then) {
    platform::RunInBackground(
        this,
        [servers = config_.Servers, page, length, orMore](const platform::TCancelFlag& cancel) {
            for (const QString& server : servers) {
                const QString text = FetchText(server, page, cancel);
                if (text.size() == length || (orMore && text.size() > length)) return text;
            }
            return QString();
        },
        std::move(then));
}

void TfrmVersionCheck::CheckClientVersion() {
    const QString local =
        platform::FromGbk(platform::ReadWholeFile(folder_ + QStringLiteral("Thegeneralversion3.ini")));
    if (local.size() != VersionLength) {
        local_->setText(QStringLiteral("本地版本：未知"));
        ShowWebSiteButton(QStringLiteral("未知版本，请到官网下载安装最新版本！"));
        return;
    }
    local_->setText(QStringLiteral("本地版本：") + local);
    Advance();
    Ask(QStringLiteral("/Thegeneralversion3.asp"), VersionLength, false,
        [this, local](const QString& latest) { TakeLatestVersion(local, latest); });
}

void TfrmVersionCheck::TakeLatestVersion(const QString& local, const QString& latest) {
    if (latest.isEmpty()) {
        latest_->setText(QStringLiteral("最新版本：未知"));
        ShowWebSiteButton(NoServerText);
        return;
    }
    latest_->setText(QStringLiteral("最新版本：") + latest);
    Advance();
    const bool same = latest == local;
    status_->setStyleSheet(same ? QStringLiteral("color: rgb(0, 128, 0)")
                                : QStringLiteral("color: rgb(255, 0, 0)"));
    status_->setText(same ? QStringLiteral("检测完成，客户端已是最新版本！")
                          : QStringLiteral("检测完成，发现新版本客户端！"));
    comparison_->setText(same ? QStringLiteral("=") : QStringLiteral("≠"));
    if (same) {
        StartTerminal();
        return;
    }
    upgrade_->show();
    later_->show();
    progress_->setValue(100);
}

void TfrmVersionCheck::StartUpgrade() {
    for (QPushButton* button : {upgrade_, webSite_, later_})
        button->hide();
    progress_->setValue(0);
    Ask(QStringLiteral("/NewFileDownAddr3.asp"), ShortestAddress, true, [this](const QString& address) {
        if (address.isEmpty())
            ShowWebSiteButton(NoServerText);
        else
            StartSetupDownload(address);
    });
}

void TfrmVersionCheck::StartSetupDownload(const QString& address) {
    status_->setText(QStringLiteral("正在下载..."));
    QDir().mkpath(setup_.Folder);
    setup_.Clear();
    const auto percent = [window = QPointer(this), last = std::make_shared<int>(-1)](int value) {
        if (std::exchange(*last, value) == value) return;
        platform::PostToUserInterface([window, value] {
            if (!window) return;
            window->progress_->setValue(value);
            window->percent_->setText(QStringLiteral("%1% ").arg(value));
        });
    };
    platform::RunInBackground(
        this,
        [address, setup = setup_, percent](const platform::TCancelFlag& cancel) {
            const QString error = Download(address, setup.Archive(), cancel, percent);
            if (!error.isEmpty()) return error;
            return setup.Unpack() ? QString() : QStringLiteral("下载的安装程序未通过校验，未运行！");
        },
        [this](const QString& error) { FinishSetupDownload(error); });
}

void TfrmVersionCheck::FinishSetupDownload(const QString& error) {
    if (!error.isEmpty()) {
        setup_.Clear();
        ShowWebSiteButton(error);
        upgrade_->show();
        return;
    }
    status_->setText(QStringLiteral("下载完成..."));
    if (platform::StartProgram(setup_.Program()))
        Q_EMIT Ended();
    else
        ShowWebSiteButton(QStringLiteral("安装程序无法启动！"));
}

void TfrmVersionCheck::StartTerminal() {
    if (platform::StartProgram(folder_ + QStringLiteral("Quillonqz.exe"))) {
        Q_EMIT Ended();
        return;
    }
    ShowWebSiteButton(QStringLiteral("客户端程序无法启动！"));
    upgrade_->hide();
    later_->hide();
}

void TfrmVersionCheck::OpenWebSite() {
    if (!config_.Servers.isEmpty()) {
        const QString page = QStringLiteral("http://%1/article.asp?c_id=79").arg(config_.Servers.first());
        if (!foundation::GetDialogs().OpenDocument(page))
            foundation::GetDialogs().ShowMessage(QStringLiteral("没有程序可以打开 %1").arg(page));
    }
    Q_EMIT Ended();
}

void TfrmVersionCheck::ShowWebSiteButton(const QString& status) {
    status_->setStyleSheet({});
    status_->setText(status);
    webSite_->show();
    later_->show();
}

}  // namespace tools
