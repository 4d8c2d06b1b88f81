#pragma once

#include <QString>

#include <functional>

#include "platform/HttpClient.h"

class QFile;

namespace updater {

struct TDownload {
    enum class EEnd { Complete, Paused, Failed };
    EEnd End = EEnd::Failed;
    qint64 Held = 0;   // bytes in the file
    qint64 Total = 0;  // of the whole archive; 0: the server never told
    QString Error;     // why the file can't be written; empty after a failure of the network
};

/// Fetches the update archive piece by piece and goes on where an earlier run stopped. The file always holds
/// the archive's beginning and nothing else.
class TRangedDownload {
public:
    /// `archiveName` as the server calls it. Beside the file, "<file>.name" tells to which archive a part
    /// belongs.
    TRangedDownload(const QString& host, int port, const QString& archiveName, const QString& file);

    /// Blocks; for a thread of its own. `stop` is looked at between the pieces.
    TDownload Run(const platform::TCancelFlag& stop, const std::function<void(qint64, qint64)>& progress);

private:
    enum class EPiece { Good, Last, Failed, Unwritable };
    EPiece FetchPiece(QFile& file);
    void DropOtherArchive() const;

    QByteArray url_;
    QString archiveName_;
    QString file_;
    TDownload state_;
};

}  // namespace updater
