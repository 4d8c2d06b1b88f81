#pragma once

#include <QString>
#include <QStringList>

namespace platform {

/// Replaces many files of a folder by new ones, either all or none, even if a crash or a power cut interrupts
/// it.
///
/// Put the new files into `NewFolder()`, then call `Commit`. If that was interrupted, the next `Recover`
/// restores the old files. Every program calls it before it reads anything in such a folder.
class TFileSwap {
public:
    explicit TFileSwap(const QString& folder);
    /// Undoes an unfinished swap, and deletes all temporary files.
    ~TFileSwap();

    /// An empty folder for the new files, on the same disk as the folder itself.
    QString NewFolder() const;
    /// Whether the files can be replaced, as far as that can be checked in advance; else `error` gets a
    /// sentence.
    bool CanCommit(const QStringList& files, QString* error) const;
    /// Replaces the files in this order; `files` are paths below `NewFolder()`. If one can't be replaced, all
    /// changes are undone, `error` gets a sentence, and the result is false.
    bool Commit(const QStringList& files, QString* error);

    /// Whether a swap of this folder is running or was interrupted.
    static bool IsPending(const QString& folder);
    static void Recover(const QString& folder);

private:
    QString folder_;
};

}  // namespace platform
