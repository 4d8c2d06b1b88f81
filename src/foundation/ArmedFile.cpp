#include "foundation/ArmedFile.h"

#include <QCoreApplication>
#include <QDir>

#include "foundation/Dialogs.h"
#include "foundation/Files.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace foundation {
namespace {

const QString Folder = QStringLiteral("User/"), Form = QStringLiteral("ArmedOrders.%1.txt"),
              OfAllUsers = QStringLiteral("ArmedOrders.txt");  // written by earlier versions

/// Reads the lines of a list. The first one is the id of the process that wrote it.
QStringList ReadLines(const QString& path) {
    return platform::FromGbk(platform::ReadWholeFile(path)).split(u'\n', Qt::SkipEmptyParts);
}

}  // namespace

TArmedFile::TArmedFile()
    : path_(platform::AppPath(Folder + Form.arg(SafeFileName(QDir::home().dirName())))),
      written_(ReadLines(path_).mid(1)) {}

QStringList TArmedFile::TakeLeft() {
    if (std::exchange(isTaken_, true)) return {};
    const QString before = platform::AppPath(Folder + OfAllUsers);
    const QStringList left = written_ + ReadLines(before);
    QFile::remove(before);
    return left;
}

void TArmedFile::Write(const QStringList& armed) {
    if (!isTaken_ || armed == written_) return;
    const QString text =
        armed.isEmpty() ? QString()
                        : QString::number(QCoreApplication::applicationPid()) + u'\n' + armed.join(u'\n');
    QString error;
    if (platform::WriteFileSafely(path_, platform::ToGbk(text), &error))
        written_ = armed;
    else
        ReportUnsaved(error);
}

QStringList TArmedFile::Read(const QString& programFolder, const QList<qint64>& processes) {
    QStringList armed;
    const QDir folder(platform::ResolvePath(programFolder + u'/' + Folder));
    for (const QString& name : folder.entryList({Form.arg(QChar(u'*'))}, QDir::Files, QDir::Name)) {
        const QStringList lines = ReadLines(folder.filePath(name));
        if (processes.contains(lines.value(0).toLongLong())) armed += lines.mid(1);
    }
    return armed;
}

}  // namespace foundation
