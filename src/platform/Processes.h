#pragma once

#include <QList>
#include <QString>
#include <QStringList>

namespace platform {

struct TProcess {
    qint64 Id = 0;
    QString FileName;  // of the program file, without its folder
    QString Path;      // with it
};

/// Starts a program that goes on without us (the ending ".exe" doesn't count); its folder is the working
/// folder when none is given.
bool StartProgram(const QString& program, const QStringList& arguments = {},
                  const QString& workingFolder = {});

/// The running processes whose program file this user may see.
QList<TProcess> ListProcesses();

/// Those of the program whose file lies in the folder or below it: another installation is none of ours. A
/// folder in front of the program's name, letter case and the ending ".exe" don't count.
QList<TProcess> FindProcesses(const QString& folder, const QString& program);

/// Whether a process runs exactly this file, not one of the same name in another folder.
bool IsRunning(const QString& file);

/// Lets the processes that FindProcesses gives, but for this one, save and end by themselves.
void AskProcessesToEnd(const QString& folder, const QString& program);

/// Ends them at once, without asking. True when the last attempt succeeded, false when there was none.
bool EndProcesses(const QString& folder, const QString& program);

/// For work that would compete with the windows: the calling thread stands back behind them from now on. It
/// doesn't become an idle one, which would wait for other programs too, perhaps with a lock that the windows
/// need.
void LowerThreadPriority();

}  // namespace platform
