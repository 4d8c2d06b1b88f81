#pragma once

#include <QString>
#include <QStringList>

namespace platform {

/// New versions of many files of a folder, put in place all together or not at all, whatever interrupts it.
///
/// Fill `NewFolder()` with the new files, then call `Commit`. A swap that a crash or a power cut left half
/// done is undone by the next `Recover`, which every program calls before it reads anything in such a folder.
class TFileSwap {
public:
    explicit TFileSwap(const QString& folder);
    /// Leaves nothing of its own behind.
    ~TFileSwap();

    /// Empty, on the disk of the folder itself.
    QString NewFolder() const;
    /// Whether new files can stand there, as far as it shows before anything changes; else a sentence.
    bool CanCommit(const QStringList& files, QString* error) const;
    /// `files` are paths below `NewFolder()`, put in place in this order. False with a sentence when nothing
    /// changed.
    bool Commit(const QStringList& files, QString* error);

    /// One is under way, or was cut off.
    static bool IsPending(const QString& folder);
    static void Recover(const QString& folder);

private:
    QString folder_;
};

}  // namespace platform
