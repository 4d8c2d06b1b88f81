#include "platform/FileSwap.h"

#include <QDir>
#include <QFile>

#include <fcntl.h>
#include <unistd.h>

#include <filesystem>

#include "platform/Paths.h"

namespace platform {
namespace {

namespace fs = std::filesystem;

// The folder of a swap has the new files in `new` and links to the old ones in `old`. While files are being
// replaced, there is also a journal with a line for each: "=" and the path for a file that is replaced, "+"
// for a new one.
const QString SwapFolder = QStringLiteral("update.swap");

fs::path ToPath(const QString& path) {
    return fs::path(QFile::encodeName(path).toStdString());
}

QString SwapPath(const QString& folder, const QString& name) {
    return QDir(folder).filePath(SwapFolder + u'/' + name);
}

QString Journal(const QString& folder) {
    return SwapPath(folder, QStringLiteral("journal"));
}

void RemoveAll(const QString& path) {
    std::error_code ignored;
    fs::remove_all(ToPath(path), ignored);
}

/// Waits until everything written below the folder is on the disk.
void FlushDisk(const QString& folder) {
    const int handle = open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY);
    if (handle < 0) return;
    syncfs(handle);
    close(handle);
}

/// The path of the file to replace, in the letter case that it has now.
QString Target(const QString& folder, const QString& file) {
    return ResolvePath(QDir(folder).filePath(file));
}

/// Makes the new file executable if the old one is: archives made on other systems don't tell.
void KeepProgram(const QString& present, const QString& next) {
    constexpr auto run = fs::perms::owner_exec | fs::perms::group_exec | fs::perms::others_exec;
    std::error_code code;
    const fs::perms rights = fs::status(ToPath(present), code).permissions();
    if (!code) fs::permissions(ToPath(next), rights & run, fs::perm_options::add, code);
}

bool Fail(QString* error, const QString& path, const QString& reason) {
    if (error) *error = QStringLiteral("无法替换文件 %1：%2").arg(path, reason);
    return false;
}

bool Fail(QString* error, const QString& path, const std::error_code& code) {
    return Fail(error, path, QString::fromStdString(code.message()));
}

}  // namespace

TFileSwap::TFileSwap(const QString& folder) : folder_(ResolvePath(folder)) {
    Recover(folder_);
    QDir().mkpath(NewFolder());
}

TFileSwap::~TFileSwap() {
    Recover(folder_);
}

QString TFileSwap::NewFolder() const {
    return SwapPath(folder_, QStringLiteral("new"));
}

bool TFileSwap::CanCommit(const QStringList& files, QString* error) const {
    if (QFileInfo::exists(Journal(folder_))) {
        if (error) *error = QStringLiteral("上一次中断的更新无法撤销：%1").arg(folder_);
        return false;
    }
    for (const QString& file : files) {
        // The folder of the swap itself can't be changed, as that could not be undone.
        if (file.section(u'/', 0, 0).compare(SwapFolder, Qt::CaseInsensitive) == 0) {
            if (error) *error = QStringLiteral("更新不能包含文件 %1。").arg(file);
            return false;
        }
        const QString target = Target(folder_, file);
        QFileInfo parent(QFileInfo(target).path());
        while (!parent.exists() && !parent.isRoot())
            parent.setFile(parent.path());
        if (QFileInfo(target).isDir()) return Fail(error, target, QStringLiteral("那里有一个同名的文件夹"));
        if (!parent.isDir())
            return Fail(error, target, QStringLiteral("%1不是文件夹").arg(parent.filePath()));
        if (!parent.isWritable()) return Fail(error, target, QStringLiteral("文件夹不能写入"));
    }
    return true;
}

bool TFileSwap::Commit(const QStringList& files, QString* error) {
    if (!CanCommit(files, error)) return false;
    QString journal;
    std::error_code code;
    for (const QString& file : files) {
        const QString target = Target(folder_, file);
        const bool there = QFileInfo::exists(target);
        journal += (there ? u'=' : u'+') + file + u'\n';
        if (!there) continue;
        const QString old = SwapPath(folder_, QStringLiteral("old/") + file);
        QDir().mkpath(QFileInfo(old).path());
        fs::create_hard_link(ToPath(target), ToPath(old), code);
        if (code) fs::copy_file(ToPath(target), ToPath(old), code);  // the disk has no links
        if (code) return Fail(error, target, code);
    }
    FlushDisk(folder_);
    if (!WriteFileSafely(Journal(folder_), journal.toUtf8(), error)) return false;
    FlushDisk(folder_);

    for (const QString& file : files) {
        const QString target = Target(folder_, file);
        KeepProgram(target, QDir(NewFolder()).filePath(file));
        fs::create_directories(ToPath(QFileInfo(target).path()), code);
        if (!code) fs::rename(ToPath(QDir(NewFolder()).filePath(file)), ToPath(target), code);
        if (code) {
            Recover(folder_);
            return Fail(error, target, code);
        }
    }
    FlushDisk(folder_);
    // Deleting the journal completes the swap.
    fs::remove(ToPath(Journal(folder_)), code);
    if (!code) return true;
    Recover(folder_);
    return Fail(error, Journal(folder_), code);
}

bool TFileSwap::IsPending(const QString& folder) {
    return QFileInfo::exists(QDir(ResolvePath(folder)).filePath(SwapFolder));
}

void TFileSwap::Recover(const QString& folder) {
    if (!IsPending(folder)) return;
    const QString root = ResolvePath(folder);
    const QStringList journal =
        QString::fromUtf8(ReadWholeFile(Journal(root))).split(u'\n', Qt::SkipEmptyParts);
    bool undone = true;
    for (const QString& line : journal) {
        const QString file = line.mid(1), target = Target(root, file);
        std::error_code code;
        if (line.startsWith(u'+')) {
            fs::remove(ToPath(target), code);
        } else {
            const fs::path old = ToPath(SwapPath(root, QStringLiteral("old/") + file));
            // If both are links to the same file, the rename does nothing, and the old link is deleted below.
            if (fs::exists(old, code)) fs::rename(old, ToPath(target), code);
        }
        undone = undone && !code;
    }
    if (!undone) return;  // the next call tries again
    FlushDisk(root);
    QFile::remove(Journal(root));
    RemoveAll(QDir(root).filePath(SwapFolder));
}

}  // namespace platform
