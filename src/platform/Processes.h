#pragma once

#include <QList>
#include <QString>
#include <QStringList>

namespace platform {

struct TProcess {
    qint64 Id = 0;
    QString FileName;  // of the program file, without the folder
    QString Path;      // of the program file, with the folder
};

/// Starts a program that keeps running when this one ends. "x.exe" also finds a file "x". The working folder
/// is that of the program if none is given.
bool StartProgram(const QString& program, const QStringList& arguments = {},
                  const QString& workingFolder = {});

/// Lists the running processes whose program file this user may see.
QList<TProcess> ListProcesses();

/// Finds the processes of a program in this folder or below it, so not those of another installation. Of
/// `program`, only the file name counts, without regard to letter case and the ending ".exe".
QList<TProcess> FindProcesses(const QString& folder, const QString& program);

/// Whether a process runs exactly this file, not one of the same name in another folder.
bool IsRunning(const QString& file);

/// Asks the processes of `FindProcesses`, except for this one, to save their data and end.
void AskProcessesToEnd(const QString& folder, const QString& program);

/// Ends the same processes at once, without asking. True if the last one could be ended, false if there was
/// none.
bool EndProcesses(const QString& folder, const QString& program);

/// Lowers the priority of the calling thread, for work that would slow down the windows. It doesn't become an
/// idle thread: that would also have to wait for other programs, perhaps with a lock that the windows need.
void LowerThreadPriority();

}  // namespace platform
