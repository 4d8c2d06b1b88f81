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

/// Those of the program; a folder in front of the name, letter case and the ending ".exe" don't count.
QList<TProcess> FindProcesses(const QString& program);

/// Whether a process runs exactly this file, not one of the same name in another folder.
bool IsRunning(const QString& file);

/// Lets every process of the program but this one save and end by itself. True when there was one.
bool AskProcessesToEnd(const QString& program);

/// Ends every process of the program but this one at once, without asking it. True when the last attempt
/// succeeded, false when there was none.
bool EndProcesses(const QString& program);

/// For work that would compete with the windows: the calling thread stands back behind them from now on. It
/// doesn't become an idle one, which would wait for other programs too, perhaps with a lock that the windows
/// need.
void LowerThreadPriority();

}  // namespace platform
