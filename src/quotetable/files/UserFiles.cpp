#include "quotetable/files/UserFiles.h"

#include <QDir>
#include <QDirIterator>
#include <QFileInfo>

#include <utility>

#include "foundation/Dialogs.h"
#include "foundation/Log.h"
#include "platform/Gbk.h"
#include "platform/Paths.h"

namespace quotetable {

namespace {

QString DefaultsFolder() {
    return platform::GetSystemFolder() + QStringLiteral("market/");
}

/// Writes a default file. If that fails, it is only logged, as no data of the user is lost.
bool WriteDefault(const QString& file, const QByteArray& content) {
    QString error;
    if (platform::WriteFileSafely(file, content, &error)) return true;
    foundation::WriteLog(error);
    return false;
}

bool CopyFile(const QString& from, const QString& to) {
    bool ok = false;
    const QByteArray bytes = platform::ReadWholeFile(from, &ok);
    return ok && WriteDefault(to, bytes);
}

}  // namespace

void EnsureUserMarketFolder() {
    const QString target = platform::ResolvePath(platform::GetUserFolder() + QStringLiteral("market"));
    const QString source = platform::ResolvePath(DefaultsFolder() + QStringLiteral("market"));
    if (QFileInfo::exists(target) || !QFileInfo::exists(source)) return;
    QDirIterator files(source, QDir::Files, QDirIterator::Subdirectories);
    while (files.hasNext()) {
        const QString file = files.next();
        // The remaining files are copied when they are read.
        if (!CopyFile(file, target + file.mid(source.size()))) return;
    }
}

QString FindUserFile(const QString& file) {
    const QString path = platform::ResolvePath(file);
    if (QFileInfo::exists(path)) return path;
    const QString user = platform::GetUserFolder();
    if (!path.startsWith(user, Qt::CaseInsensitive)) return {};
    const QString source = platform::ResolvePath(DefaultsFolder() + path.mid(user.size()));
    if (!QFileInfo(source).isFile()) return {};
    return CopyFile(source, path) ? path : source;
}

void BeginUserFile(const QString& file, const QByteArray& content) {
    if (!QFileInfo::exists(platform::ResolvePath(file))) WriteDefault(file, content);
}

bool UpdateUserFile(const QString& file, const QByteArray& content, QString* error) {
    bool found = false;
    const QByteArray present = platform::ReadWholeFile(file, &found);
    return (found && present == content) || platform::WriteFileSafely(file, content, error);
}

QStringList ReadLines(const QString& file, bool* found) {
    QString text = platform::FromGbk(platform::ReadWholeFile(file, found));
    return text.remove(QLatin1Char('\r')).split(QLatin1Char('\n'));
}

QString FindFileInTree(const QString& folder, const QString& name) {
    const QDir dir(platform::ResolvePath(folder));
    const QFileInfoList files = dir.entryInfoList(QDir::Files, QDir::Name);
    for (const QFileInfo& file : files) {
        if (file.fileName().compare(name, Qt::CaseInsensitive) == 0) return file.filePath();
    }
    const QFileInfoList folders =
        dir.entryInfoList(QDir::Dirs | QDir::NoDotAndDotDot | QDir::NoSymLinks, QDir::Name);
    for (const QFileInfo& child : folders) {
        const QString found = FindFileInTree(child.filePath(), name);
        if (!found.isEmpty()) return found;
    }
    return {};
}

int TextToInt(const QString& text, int fallback) {
    bool isNumber = false;
    const int number = text.trimmed().toInt(&isNumber);
    return isNumber ? number : fallback;
}

std::vector<int> TextToInts(const QString& text, QChar separator) {
    std::vector<int> numbers;
    const QStringList items = text.split(separator);
    for (const QString& item : items) {
        bool isNumber = false;
        const int number = item.trimmed().toInt(&isNumber);
        if (isNumber) numbers.push_back(number);
    }
    return numbers;
}

QString ReadShortField(datacenter::TByteReader& reader, int size) {
    const int length = reader.U8();
    const QByteArrayView text = reader.Bytes(size - 1);
    return platform::FromGbk(text.first(std::min<qsizetype>(length, text.size())));
}

void WriteShortField(datacenter::TByteWriter& writer, const QString& text, int size) {
    const QByteArray bytes = platform::ToGbk(platform::CutToGbkBytes(text, size - 1));
    writer.U8(static_cast<quint8>(bytes.size())).Bytes(bytes);
    writer.Bytes(QByteArray(size - 1 - bytes.size(), '\0'));
}

std::optional<int> ReadCount(datacenter::TByteReader& reader, int recordSize) {
    const qint32 count = reader.I32();
    if (!reader.Ok() || count < 0 || count > reader.Left() / recordSize) return std::nullopt;
    return count;
}

}  // namespace quotetable
