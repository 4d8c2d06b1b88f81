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
    qint64 Total = 0;  // size of the archive; 0 if the server hasn't told it
    QString Error;     // why the file can't be written; empty after a failure of the network
};

/// Downloads the update archive piece by piece, and continues where an earlier run stopped. The file always
/// holds the beginning of the archive and nothing else.
class TRangedDownload {
public:
    /// `archiveName` is the name on the server. It is saved in "<file>.name", so that the beginning of one
    /// archive is never continued with another.
    TRangedDownload(const QString& host, int port, const QString& archiveName, const QString& file);

    /// Blocks, so it needs a thread of its own. `stop` is checked between the pieces.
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
