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

// Beside the new files in `new` stand links to the old ones in `old`, and a journal while files change
// places: a line for each, "=" before one that was there and "+" before one that comes new.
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

/// Everything written below the folder is on the disk when this returns.
void FlushDisk(const QString& folder) {
    const int handle = open(QFile::encodeName(folder).constData(), O_RDONLY | O_DIRECTORY);
    if (handle < 0) return;
    syncfs(handle);
    close(handle);
}

/// Under the letter case in which the file is there already.
QString Target(const QString& folder, const QString& file) {
    return ResolvePath(QDir(folder).filePath(file));
}

/// Archives made on other systems don't say which of their files are programs.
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
        if (file.section(u'/', 0, 0).compare(SwapFolder, Qt::CaseInsensitive) == 0) {
            if (error) *error = QStringLiteral("更新不能包含文件 %1。").arg(file);  // it could not be undone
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
        if (code) fs::copy_file(ToPath(target), ToPath(old), code);  // a disk without links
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
    // Without its journal the swap is over.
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
            // A rename between two names of one file does nothing, so the old name goes as well.
            if (fs::exists(old, code)) fs::rename(old, ToPath(target), code);
        }
        undone = undone && !code;
    }
    if (!undone) return;  // the next try goes on
    FlushDisk(root);
    QFile::remove(Journal(root));
    RemoveAll(QDir(root).filePath(SwapFolder));
}

}  // namespace platform
