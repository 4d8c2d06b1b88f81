#include "datacenter/DiskHistory.h"

#include "foundation/Files.h"
#include "foundation/Log.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

QString CodeFolder(const TQuoteCode& code) {
    if (code.IsEmpty()) return {};
    return platform::AppPath(QStringLiteral("DiskCache_His/%1/%2")
                                 .arg(QString::number(code.Market), foundation::SafeFileName(code.Code)));
}

QString FilePath(const TDataID& id, foundation::TSec1900 day) {
    const bool isKept = id.Kind == EPeriodKind::Ticks || id.Kind == EPeriodKind::Minutes;
    const QString folder = isKept ? CodeFolder(id.Code) : QString();
    if (folder.isEmpty()) return {};
    const QString ending = id.Kind == EPeriodKind::Ticks ? QStringLiteral("acc") : QStringLiteral("acm");
    return QStringLiteral("%1/%2.%3").arg(folder).arg(foundation::Sec1900ToYmd(day)).arg(ending);
}

template <typename TRecord>
bool Take(QByteArrayView bytes, std::vector<TRecord>& out) {
    std::optional<std::vector<TRecord>> records = ReadRecords<TRecord>(bytes);
    if (records) out = std::move(*records);
    return records.has_value();
}

}  // namespace

std::optional<THisData> LoadDiskHistory(const TDataID& id, foundation::TSec1900 day) {
    const QString path = FilePath(id, day);
    if (path.isEmpty()) return std::nullopt;
    const QByteArray bytes = platform::ReadWholeFile(path);
    return bytes.isEmpty() ? std::nullopt : ReadHistory(id.Kind, 0, bytes);
}

void SaveDiskHistory(const TDataID& id, foundation::TSec1900 day, const QByteArray& records) {
    const QString path = FilePath(id, day);
    QString error;
    if (!path.isEmpty() && !records.isEmpty() && !platform::WriteFileSafely(path, records, &error))
        foundation::WriteLog(error);
}

void ClearDiskHistory(const TQuoteCode& code) {
    const QString folder = CodeFolder(code);
    if (!folder.isEmpty()) platform::ClearFolder(folder);
}

std::optional<THisData> ReadHistory(EPeriodKind kind, qint32 position, QByteArrayView records) {
    THisData data;
    data.Position = position;
    const bool fits = kind == EPeriodKind::Ticks     ? Take(records, data.Ticks)
                      : kind == EPeriodKind::Minutes ? Take(records, data.Minutes)
                      : kind == EPeriodKind::News    ? Take(records, data.News)
                                                     : Take(records, data.Bars);
    return fits ? std::optional(std::move(data)) : std::nullopt;
}

}  // namespace datacenter
