#include "platform/Processes.h"

#include "platform/Paths.h"

#include <QCoreApplication>
#include <QDir>
#include <QFile>
#include <QFileInfo>
#include <QProcess>

#include <sys/resource.h>
#include <unistd.h>

#include <algorithm>
#include <csignal>

namespace platform {
namespace {

/// Removes ".exe": settings files have the program names of Windows.
QString WithoutEnding(const QString& program) {
    const QString ending = QStringLiteral(".exe");
    return program.endsWith(ending, Qt::CaseInsensitive) ? program.chopped(ending.size()) : program;
}

/// Sends a signal to the processes of a program, except for this one. True if the last one could be reached.
bool SendSignal(const QString& folder, const QString& program, int signal) {
    bool taken = false;
    const QList<TProcess> processes = FindProcesses(folder, program);
    for (const TProcess& process : processes)
        if (process.Id != QCoreApplication::applicationPid()) taken = kill(pid_t(process.Id), signal) == 0;
    return taken;
}

}  // namespace

bool StartProgram(const QString& program, const QStringList& arguments, const QString& workingFolder) {
    QString path = ResolvePath(program);
    if (!QFileInfo::exists(path)) path = ResolvePath(WithoutEnding(program));
    const QString folder = workingFolder.isEmpty() ? QFileInfo(path).path() : ResolvePath(workingFolder);
    close_range(3, ~0U, CLOSE_RANGE_CLOEXEC);  // else the new program would keep our locks and sockets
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
        const QString replaced = QStringLiteral(" (deleted)");  // an update has replaced the file
        if (path.endsWith(replaced)) path.chop(replaced.size());
        const QString fileName = path.section(QLatin1Char('/'), -1);
        if (!fileName.isEmpty()) processes += {id, fileName, path};
    }
    return processes;
}

QList<TProcess> FindProcesses(const QString& folder, const QString& program) {
    const QString root = QFileInfo(ResolvePath(folder)).canonicalFilePath();
    if (root.isEmpty()) return {};
    QString path = program;
    const QString name = path.replace(QLatin1Char('\\'), QLatin1Char('/')).section(QLatin1Char('/'), -1);
    QList<TProcess> found;
    const QList<TProcess> processes = ListProcesses();
    for (const TProcess& process : processes) {
        if (WithoutEnding(process.FileName).compare(WithoutEnding(name), Qt::CaseInsensitive) == 0 &&
            process.Path.startsWith(root + QLatin1Char('/')))
            found += process;
    }
    return found;
}

bool IsRunning(const QString& file) {
    const QString path = QFileInfo(ResolvePath(file)).canonicalFilePath();
    const QList<TProcess> processes = ListProcesses();
    return !path.isEmpty() && std::any_of(processes.begin(), processes.end(),
                                          [&](const TProcess& process) { return process.Path == path; });
}

void AskProcessesToEnd(const QString& folder, const QString& program) {
    SendSignal(folder, program, SIGTERM);
}

bool EndProcesses(const QString& folder, const QString& program) {
    return SendSignal(folder, program, SIGKILL);
}

void LowerThreadPriority() {
    constexpr int Niceness = 10;
    setpriority(PRIO_PROCESS, id_t(gettid()), Niceness);
}

}  // namespace platform
