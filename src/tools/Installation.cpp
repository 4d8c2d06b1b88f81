#include "tools/Installation.h"

#include <QDeadlineTimer>
#include <QDir>
#include <QFile>
#include <QThread>

#include <algorithm>

#include "platform/Processes.h"
#include "platform/UserRegistry.h"

namespace tools {
namespace {

const QString Key = QStringLiteral("Oxbow");
const QString DriveValue = QStringLiteral("安装目录");
const QString Exchange = QStringLiteral("Oxbow Produce Exchange");
constexpr int EndWait = 20000;  // ms for a program to end by itself: an order may wait 15 s for its answer
constexpr int KillWait = 3000;

struct TShortcut {
    bool OnDesktop;
    QString Name;
};

QList<TShortcut> Shortcuts() {
    constexpr bool desktop = true, menu = false;
    return {
        {desktop, QStringLiteral("交易客户端.lnk")},
        {menu, QStringLiteral("交易客户端.lnk")},
        {desktop, QStringLiteral("行情客户端（Tavrin版）.lnk")},
        {menu, QStringLiteral("行情客户端（Tavrin版）.lnk")},
        {desktop, QStringLiteral("行情客户端（Zorvan版）.lnk")},
        {menu, QStringLiteral("行情客户端（Zorvan版）.lnk")},
        {desktop, QStringLiteral("行情客户端（Zorvan2.0）.lnk")},
        {menu, QStringLiteral("行情客户端（Zorvan2.0）.lnk")},
        {desktop, QStringLiteral("行情客户端（Zorvan3.0）.lnk")},
        {menu, QStringLiteral("行情客户端（Zorvan3.0）.lnk")},
        {desktop, QStringLiteral("OPX-信息平台.lnk")},
        {desktop, QStringLiteral("OPX-交易平台.lnk")},
        {menu, QStringLiteral("OPX-信息平台.lnk")},
        {menu, QStringLiteral("OPX-交易平台.lnk")},
        {menu, QStringLiteral("检测更新.lnk")},
        {menu, QStringLiteral("卸载.lnk")},
        {desktop, QStringLiteral("OPX-信息平台Zorvan2.0.lnk")},
        {desktop, QStringLiteral("OPX-信息平台Zorvan3.0.lnk")},
        {desktop, QStringLiteral("OPX-信息平台Tavrin版.lnk")},
        {menu, QStringLiteral("OPX-信息平台Zorvan2.0.lnk")},
        {menu, QStringLiteral("OPX-信息平台Zorvan3.0.lnk")},
        {menu, QStringLiteral("OPX-信息平台Tavrin版.lnk")},
    };
}

struct TFolderSet {
    QString Folder;
    QStringList Files;  // setup files beside the folder
};

QList<TFolderSet> FolderSets() {
    return {
        {Exchange + u'3',
         {QStringLiteral("Oxbow3SetupNew.zip"), Exchange + QStringLiteral("3.zip"),
          QStringLiteral("QZ3Setup.exe")}},
        {Exchange + u'1',
         {QStringLiteral("OxbowqjSetupNew.zip"), Exchange + QStringLiteral("1.zip"),
          QStringLiteral("QZqjSetup.exe")}},
        {Exchange,
         {QStringLiteral("OxbowSetupNew.zip"), Exchange + QStringLiteral(".zip"),
          QStringLiteral("QZSetup.exe")}},
    };
}

/// Removes a file, a link or a folder with its contents. `left` gets the paths that can't be removed.
void Remove(const QString& path, QStringList& left) {
    const QFileInfo item(path);
    if (!item.exists() && !item.isSymLink()) return;
    if (item.isDir() && !item.isSymLink()) {
        const qsizetype before = left.size();
        for (const QString& inner :
             QDir(path).entryList(QDir::AllEntries | QDir::Hidden | QDir::System | QDir::NoDotAndDotDot))
            Remove(path + u'/' + inner, left);
        if (left.size() == before && !QDir().rmdir(path)) left += path;
    } else if (!QFile::remove(path)) {
        left += path;
    }
}

/// Ends the programs that run from these folders. Those of another installation keep running.
void EndPrograms(const QStringList& folders, const QStringList& programs) {
    const auto forEach = [&](auto use) {
        for (const QString& folder : folders)
            for (const QString& program : programs)
                use(folder, program);
    };
    const auto wait = [&forEach](int longest) {
        const QDeadlineTimer limit(longest);
        forEach([&limit](const QString& folder, const QString& program) {
            while (!platform::FindProcesses(folder, program).isEmpty() && !limit.hasExpired())
                QThread::msleep(50);
        });
    };
    forEach(platform::AskProcessesToEnd);
    wait(EndWait);
    forEach(platform::EndProcesses);
    wait(KillWait);
}

}  // namespace

QString InstalledDrive() {
    const QString drive = platform::ReadRegistry(Key, DriveValue);
    return platform::DriveFolder(drive).isEmpty() ? QString() : drive;
}

QStringList ClientPrograms() {
    return {QStringLiteral("Tillbrookxp.exe"), QStringLiteral("Tillbrookwin7.exe"),
            QStringLiteral("Dunholt.exe"),     QStringLiteral("Tillbrook.exe"),
            QStringLiteral("Ombrelqz.exe"),    QStringLiteral("Quillonqz.exe")};
}

QStringList RemoveInstallation(const QString& drive, const QStringList& programs) {
    const QString root = platform::DriveFolder(drive) + QStringLiteral("/oxprodex");
    const bool ownsRoot = !platform::DriveFolder(drive).isEmpty() && !QFileInfo(root).isSymLink();
    QStringList folders;
    for (const TFolderSet& set : FolderSets())
        if (const QString folder = root + u'/' + set.Folder; ownsRoot && !QFileInfo(folder).isSymLink())
            folders += folder;
    EndPrograms(folders, programs);

    QStringList left;
    const QString menuFolder = platform::ProgramsFolder() + u'/' + Exchange;
    const bool ownsMenu = !QFileInfo(menuFolder).isSymLink();
    for (const TShortcut& shortcut : Shortcuts())
        if (shortcut.OnDesktop || ownsMenu)
            Remove((shortcut.OnDesktop ? platform::DesktopFolder() : menuFolder) + u'/' +
                       platform::ShortcutName(shortcut.Name),
                   left);
    Remove(menuFolder, left);

    if (ownsRoot)
        for (const TFolderSet& set : FolderSets())
            for (const QString& item : QStringList(set.Folder) + set.Files)
                Remove(root + u'/' + item, left);
    left.removeDuplicates();
    if (left.isEmpty()) platform::DeleteRegistryKey(Key);
    return left;
}

}  // namespace tools
