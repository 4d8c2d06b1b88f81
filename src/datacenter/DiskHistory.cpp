#include "datacenter/DiskHistory.h"

#include <QDir>

#include <algorithm>

#include "foundation/Files.h"
#include "foundation/Log.h"
#include "platform/Paths.h"

namespace datacenter {

namespace {

QString MarketFolder(int market) {
    return platform::AppPath(QStringLiteral("DiskCache_His/%1").arg(market));
}

QString FilePath(const TDataID& id, foundation::TSec1900 day) {
    const bool isKept = id.Kind == EPeriodKind::Ticks || id.Kind == EPeriodKind::Minutes;
    if (!isKept || id.Code.IsEmpty()) return {};
    const QString ending = id.Kind == EPeriodKind::Ticks ? QStringLiteral("acc") : QStringLiteral("acm");
    return QStringLiteral("%1/%2/%3.%4")
        .arg(MarketFolder(id.Code.Market), foundation::SafeFileName(id.Code.Code),
             QString::number(foundation::Sec1900ToYmd(day)), ending);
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
    std::optional<THisData> data = ReadHistory(id.Kind, 0, platform::ReadWholeFile(path));
    // The first record is a header. If there are no others, the server may not have had the day's data yet.
    if (data && std::max(data->Ticks.size(), data->Minutes.size()) <= 1) return std::nullopt;
    return data;
}

void SaveDiskHistory(const TDataID& id, foundation::TSec1900 day, const QByteArray& records) {
    const QString path = FilePath(id, day);
    QString error;
    if (!path.isEmpty() && !records.isEmpty() && !platform::WriteFileSafely(path, records, &error))
        foundation::WriteLog(error);
}

void RemoveDiskHistory(const TDataID& id, foundation::TSec1900 day) {
    QFile::remove(FilePath(id, day));
}

void ClearDiskHistory(const std::vector<TQuoteCode>& codes) {
    // A new code table may have thousands of codes, and most of them have no folder.
    QHash<int, QStringList> folders;
    for (const TQuoteCode& code : codes) {
        if (!folders.contains(code.Market))
            folders[code.Market] =
                QDir(MarketFolder(code.Market)).entryList(QDir::Dirs | QDir::NoDotAndDotDot);
        const QString name = foundation::SafeFileName(code.Code);
        if (folders[code.Market].contains(name))
            platform::ClearFolder(MarketFolder(code.Market) + u'/' + name);
    }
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
