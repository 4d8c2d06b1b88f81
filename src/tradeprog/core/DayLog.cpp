#include "tradeprog/core/DayLog.h"

#include <QCoreApplication>
#include <QDateTime>
#include <QDir>
#include <QTimer>

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace tradeprog {

TQvVerySimpleLog& AppLog() {
    static TQvVerySimpleLog log;
    return log;
}

QString TQvVerySimpleLog::DayFile(const QString& user, const QDate& day) {
    return platform::AppPath(
        QStringLiteral("log/%1.Tillbrook.%2.log")
            .arg(day.toString(QStringLiteral("yyyyMMdd")), foundation::SafeFileName(user)));
}

void TQvVerySimpleLog::SetUser(const QString& user) {
    const std::scoped_lock lock(mutex_);
    user_ = user;
    file_.close();
}

void TQvVerySimpleLog::Write(const QString& text) {
    const std::scoped_lock lock(mutex_);
    if (user_.isEmpty() || text.isEmpty()) return;
    // Trading goes on without a log. The user is told once, and the next line tries again.
    const auto tellUnsaved = [this] {
        const QString error =
            QStringLiteral("无法写入日志 %1：%2").arg(file_.fileName(), file_.errorString());
        QTimer::singleShot(0, qApp, [error] { foundation::ReportUnsaved(error); });
    };
    const QDateTime now = foundation::BeijingTime();
    if (!file_.isOpen() || day_ != now.date()) {
        file_.close();
        day_ = now.date();
        file_.setFileName(DayFile(user_, day_));
        QDir().mkpath(QFileInfo(file_).path());
        if (!file_.open(QIODevice::Append)) return tellUnsaved();
    }
    const QByteArray milliseconds =
        QByteArray::number(QDateTime::currentMSecsSinceEpoch() % 1000).rightJustified(3, '0');
    file_.write("\r\n" + now.toString(QStringLiteral("yyyyMMdd HHmmss")).toLatin1() + milliseconds + ": " +
                platform::ToGbk(text));
    if (!file_.flush()) tellUnsaved();
}

}  // namespace tradeprog
