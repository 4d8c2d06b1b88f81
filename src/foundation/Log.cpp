#include "foundation/Log.h"

#include "foundation/Times.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

#include <QDateTime>
#include <QFile>
#include <QMutex>

#include <cstdio>

namespace foundation {

namespace {

constexpr qint64 MaxLogSize = 2 * 1000 * 1000;
constexpr qsizetype MaxNetLogLines = 1000;

struct TNetLog {
    QStringList Lines;
    std::function<void(const QString&)> Listener;
};

TNetLog& NetLog() {
    static TNetLog log;
    return log;
}

QString OneLine(const QString& text) {
    QString line = text;
    return line.replace(QLatin1Char('\r'), QLatin1Char(' ')).replace(QLatin1Char('\n'), QLatin1Char(' '));
}

/// Deletes the older half of the log, up to the end of a line.
void ShortenLog(const QString& path) {
    const QByteArray content = platform::ReadWholeFile(path);
    const qsizetype start = content.indexOf('\n', content.size() - MaxLogSize / 2) + 1;
    platform::WriteFileSafely(path, content.mid(start));
}

}  // namespace

void WriteLog(const QString& text) {
    static QMutex mutex;
    const QString time = QDateTime::currentDateTime().toString(QStringLiteral("yyyy-MM-dd HH:mm:ss"));
    const QByteArray line =
        platform::ToGbk(time + QStringLiteral("    ") + OneLine(text).left(8000)) + "\r\n";

    const QMutexLocker lock(&mutex);
    const QString path = platform::AppPath(QStringLiteral("log.txt"));
    QFile file(path);
    if (file.size() + line.size() > MaxLogSize) ShortenLog(path);
    if (!file.open(QIODevice::WriteOnly | QIODevice::Append) || file.write(line) != line.size() ||
        !file.flush())
        std::fprintf(stderr, "%s\n", qUtf8Printable(text));  // write-protected folder or full disk
}

void AddNetLog(const QString& text) {
    TNetLog& log = NetLog();
    if (log.Lines.size() >= MaxNetLogLines) log.Lines.removeFirst();
    log.Lines += BeijingTime().toString(QStringLiteral("MM-dd HH:mm:ss  ")) + text;
    if (log.Listener) log.Listener(log.Lines.constLast());
}

QStringList GetNetLog() {
    return NetLog().Lines;
}

void SetNetLogListener(std::function<void(const QString&)> listener) {
    NetLog().Listener = std::move(listener);
}

}  // namespace foundation
