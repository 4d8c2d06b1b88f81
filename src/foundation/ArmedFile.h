#pragma once

#include <QStringList>

namespace foundation {

/// Keeps a list of what automatic trading watches, one line for each position or order. The watching ends
/// with the program, so the next run tells the user what is no longer watched, and a program that wants to
/// end this one can ask him first. Each user of the computer has his own list.
class TArmedFile {
public:
    TArmedFile();

    /// Returns the list that the previous run left; empty from the second call on.
    QStringList TakeLeft();
    /// Replaces the list. Does nothing before `TakeLeft` has read the old one.
    void Write(const QStringList& armed);

    /// Returns what these processes are watching, for all users of the program folder.
    static QStringList Read(const QString& programFolder, const QList<qint64>& processes);

private:
    const QString path_;
    QStringList written_;
    bool isTaken_ = false;
};

}  // namespace foundation
