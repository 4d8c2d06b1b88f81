#pragma once

#include <QStringList>

namespace foundation {

/// What automatic trading watches, one line for each position or order. It ends with the program, however
/// that ends: the next run tells what nobody watches any more, and whoever ends programs can ask before.
/// Each user of the computer has a list of his own.
class TArmedFile {
public:
    TArmedFile();

    /// What the run before had armed in the end; empty when it is asked for again.
    QStringList TakeLeft();
    /// What is armed now. Until the old lines are taken, they stay.
    void Write(const QStringList& armed);

    /// What these processes watch, of any user who has the program folder.
    static QStringList Read(const QString& programFolder, const QList<qint64>& processes);

private:
    const QString path_;
    QStringList written_;
    bool isTaken_ = false;
};

}  // namespace foundation
