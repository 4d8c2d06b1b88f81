#include "platform/ZipArchive.h"

#include <QDir>
#include <QFile>
#include <QRegularExpression>
#include <QStringDecoder>

#include <zip.h>

#include <algorithm>
#include <memory>
#include <optional>

#include "platform/Gbk.h"
#include "platform/Paths.h"
#include "platform/WriteAll.h"

namespace platform {
namespace {

constexpr int PieceSize = 256 * 1024;
constexpr zip_uint32_t UnixTypeMask = 0170000, UnixFile = 0100000, UnixFolder = 0040000;
constexpr zip_uint32_t WindowsReparsePoint = 0x400;

/// Whether the bytes are valid UTF-8 with a character of three bytes, as Chinese ones are. GBK text hardly
/// ever is.
bool LooksLikeUtf8(const QByteArray& bytes) {
    QStringDecoder decoder(QStringDecoder::Utf8, QStringDecoder::Flag::Stateless);
    const QString text = decoder(bytes);
    return !decoder.hasError() && std::any_of(text.begin(), text.end(),
                                              [](QChar character) { return character.unicode() >= 0x800; });
}

/// Decodes the name of an entry: older packers use GBK, others UTF-8, and not all of them say which.
QString EntryName(zip_t* zip, zip_uint64_t index) {
    const char* raw = zip_get_name(zip, index, ZIP_FL_ENC_RAW);
    const QByteArray bytes(raw);  // a copy, as the next call replaces the text
    const char* marked = zip_get_name(zip, index, ZIP_FL_ENC_STRICT);
    return (marked && bytes == marked) || LooksLikeUtf8(bytes) ? QString::fromUtf8(bytes) : FromGbk(bytes);
}

/// Returns the path with "/"; nullopt if it would lead out of the folder.
std::optional<QString> InnerPath(QString name) {
    name.replace(u'\\', u'/');
    static const QRegularExpression forbidden(QStringLiteral("[:\\x00-\\x1F]"));
    if (name.isEmpty() || name.startsWith(u'/') || name.contains(forbidden)) return {};
    const QStringList parts = name.split(u'/');
    if (parts.contains(QStringLiteral(".."))) return {};
    return QDir::cleanPath(name) + (name.endsWith(u'/') ? QStringLiteral("/") : QString());
}

struct TEntryKind {
    bool Allowed = true;
    bool Program = false;
};

TEntryKind KindOf(zip_t* zip, zip_uint64_t index) {
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    if (zip_file_get_external_attributes(zip, index, 0, &system, &attributes) != 0) return {};
    const zip_uint32_t mode = attributes >> 16, type = mode & UnixTypeMask;
    if (system != ZIP_OPSYS_UNIX && system != ZIP_OPSYS_OS_X) return {!(attributes & WindowsReparsePoint)};
    return {type == 0 || type == UnixFile || type == UnixFolder, type != UnixFolder && (mode & 0111) != 0};
}

QString WriteEntry(zip_t* zip, zip_uint64_t index, const QString& path, bool program) {
    const std::unique_ptr<zip_file_t, int (*)(zip_file_t*)> entry(zip_fopen_index(zip, index, 0),
                                                                  &zip_fclose);
    if (!entry) return QStringLiteral("压缩包已损坏：%1").arg(QString::fromUtf8(zip_strerror(zip)));
    QFile file(path);
    if (!QDir().mkpath(QFileInfo(path).path()) || !file.open(QIODevice::WriteOnly | QIODevice::NewOnly))
        return QStringLiteral("无法写入文件 %1：%2").arg(path, file.errorString());
    QByteArray piece(PieceSize, Qt::Uninitialized);
    zip_int64_t length = 0;
    while ((length = zip_fread(entry.get(), piece.data(), zip_uint64_t(piece.size()))) > 0)
        if (!WriteAll(file, QByteArrayView(piece.constData(), length))) break;
    if (length < 0) return QStringLiteral("压缩包已损坏：%1").arg(path);
    if (length > 0) return QStringLiteral("无法写入文件 %1：%2").arg(path, file.errorString());
    if (program)
        file.setPermissions(file.permissions() | QFile::ExeOwner | QFile::ExeGroup | QFile::ExeOther);
    return {};
}

}  // namespace

TUnpacked UnpackZip(const QString& archive, const QString& folder) {
    int code = 0;
    const std::unique_ptr<zip_t, void (*)(zip_t*)> zip(
        zip_open(QFile::encodeName(ResolvePath(archive)).constData(), ZIP_RDONLY | ZIP_CHECKCONS, &code),
        &zip_discard);
    if (!zip) return {{}, QStringLiteral("无法打开压缩包 %1。").arg(archive)};

    struct TEntry {
        zip_uint64_t Index;
        QString Path;
        bool Program;
    };
    std::vector<TEntry> entries;
    const zip_int64_t count = zip_get_num_entries(zip.get(), 0);
    for (zip_int64_t index = 0; index < count; ++index) {
        const QString name = EntryName(zip.get(), zip_uint64_t(index));
        const std::optional<QString> path = InnerPath(name);
        const TEntryKind kind = KindOf(zip.get(), zip_uint64_t(index));
        if (!path || !kind.Allowed)
            return {{}, QStringLiteral("压缩包含有不安全的条目，已拒绝：%1").arg(name)};
        entries.push_back({zip_uint64_t(index), *path, kind.Program});
    }

    TUnpacked unpacked;
    const QDir target(ResolvePath(folder));
    for (const TEntry& entry : entries) {
        if (entry.Path.endsWith(u'/')) continue;  // folders are created with their files
        unpacked.Error = WriteEntry(zip.get(), entry.Index, target.filePath(entry.Path), entry.Program);
        if (!unpacked.Error.isEmpty()) return unpacked;
        unpacked.Files.append(entry.Path);
    }
    return unpacked;
}

}  // namespace platform
