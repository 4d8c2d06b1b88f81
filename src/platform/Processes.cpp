#include "platform/Processes.h"

#include "platform/Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

#include <csignal>

namespace platform {

bool StartProgram(const QString& program, const QStringList& arguments, const QString& workingFolder) {
    const QString path = ResolvePath(program);
    const QString folder = workingFolder.isEmpty() ? QFileInfo(path).path() : ResolvePath(workingFolder);
    return QProcess::startDetached(path, arguments, folder);
}

QList<TProcess> ListProcesses() {
    QList<TProcess> processes;
    const QStringList entries = QDir(QStringLiteral("/proc")).entryList(QDir::Dirs | QDir::NoDotAndDotDot);
    for (const QString& entry : entries) {
        bool isId = false;
        const qint64 id = entry.toLongLong(&isId);
        if (!isId) continue;
        QString path = QFile::symLinkTarget(QStringLiteral("/proc/%1/exe").arg(id));
        const QString replaced = QStringLiteral(" (deleted)");  // an update has put another file in its place
        if (path.endsWith(replaced)) path.chop(replaced.size());
        const QString fileName = path.section(QLatin1Char('/'), -1);
        if (!fileName.isEmpty()) processes += {id, fileName};
    }
    return processes;
}

QList<TProcess> FindProcesses(const QString& program) {
    QString path = program;
    const QString name = path.replace(QLatin1Char('\\'), QLatin1Char('/')).section(QLatin1Char('/'), -1);
    QList<TProcess> found;
    const QList<TProcess> processes = ListProcesses();
    for (const TProcess& process : processes) {
        if (process.FileName.compare(name, Qt::CaseInsensitive) == 0) found += process;
    }
    return found;
}

bool EndProcesses(const QString& program) {
    bool ended = false;
    const QList<TProcess> processes = FindProcesses(program);
    for (const TProcess& process : processes) {
        if (process.Id != QCoreApplication::applicationPid()) ended = kill(pid_t(process.Id), SIGKILL) == 0;
    }
    return ended;
}

}  // namespace platform
