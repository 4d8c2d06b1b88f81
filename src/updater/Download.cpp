#include "updater/Download.h"

#include <QFile>
#include <QFileInfo>
#include <QRegularExpression>
#include <QStorageInfo>

#include "platform/Paths.h"
#include "platform/WriteAll.h"

namespace updater {
namespace {

constexpr qint64 PieceLength = 40960;
constexpr int MostFailures = 10;  // in a row
constexpr int ReadTimeout = 30000;

struct TRange {
    qint64 First = 0, End = 0, Total = 0;  // End: the byte behind the range, unlike in usual HTTP
};

std::optional<TRange> ParseContentRange(const QByteArray& value) {
    static const QRegularExpression form(QStringLiteral("^\\s*bytes\\s+(\\d+)-(\\d+)/(\\d+)\\s*$"),
                                         QRegularExpression::CaseInsensitiveOption);
    const auto match = form.match(QString::fromLatin1(value));
    if (!match.hasMatch()) return {};
    return TRange{match.captured(1).toLongLong(), match.captured(2).toLongLong(),
                  match.captured(3).toLongLong()};
}

}  // namespace

TRangedDownload::TRangedDownload(const QString& host, int port, const QString& archiveName,
                                 const QString& file)
    : url_(QStringLiteral("http://%1:%2/%3?a=1&b=2&c=123")
               .arg(host)
               .arg(port)
               .arg(archiveName)
               .toLatin1()
               .replace(' ', "%20")),
      archiveName_(archiveName),
      file_(platform::ResolvePath(file)) {}

TDownload TRangedDownload::Run(const platform::TCancelFlag& stop,
                               const std::function<void(qint64, qint64)>& progress) {
    DropOtherArchive();
    QFile file(file_);
    if (!file.open(QIODevice::ReadWrite | QIODevice::Append)) {
        state_.Error = file.errorString();
        return state_;
    }
    state_.Held = file.size();

    for (int failures = 0; failures <= MostFailures;) {
        if (stop) {
            state_.End = TDownload::EEnd::Paused;
            return state_;
        }
        const EPiece piece = FetchPiece(file);
        failures = piece == EPiece::Failed ? failures + 1 : 0;
        if (piece == EPiece::Last) {
            state_.End = TDownload::EEnd::Complete;
            return state_;
        }
        if (piece == EPiece::Unwritable) break;  // a retry would find the disk just as full
        progress(state_.Held, state_.Total);
    }
    state_.End = TDownload::EEnd::Failed;
    return state_;
}

TRangedDownload::EPiece TRangedDownload::FetchPiece(QFile& file) {
    platform::THttpRequest request;
    request.Url = url_;
    request.Headers = {{"Range", "bytes=" + QByteArray::number(state_.Held) + '-' +
                                     QByteArray::number(state_.Held + PieceLength)}};
    request.ReadTimeout = ReadTimeout;
    request.MaxSize = PieceLength;  // a longer answer than requested is an error
    const platform::THttpAnswer answer = platform::SendHttpRequest(request);
    if (!answer.IsOk()) return EPiece::Failed;
    // An empty answer means the end if the archive is complete; before that, it is an error.
    if (answer.Body.isEmpty())
        return state_.Held > 0 && state_.Held >= state_.Total ? EPiece::Last : EPiece::Failed;

    const std::optional<TRange> range = ParseContentRange(answer.GetHeader("Content-Range"));
    if (!range || range->First != state_.Held || range->End != state_.Held + answer.Body.size())
        return EPiece::Failed;
    const QStorageInfo disk(QFileInfo(file_).path());
    if (state_.Total == 0 && disk.isValid() && disk.bytesAvailable() < range->Total - state_.Held) {
        state_.Error = QStringLiteral("磁盘空间不足，需要 %1 MB").arg((range->Total >> 20) + 1);
        return EPiece::Unwritable;
    }
    if (!platform::WriteAll(file, answer.Body)) {
        state_.Error = file.errorString();
        file.close();
        QFile::resize(file_, state_.Held);  // drops the part that was written before the disk was full
        return EPiece::Unwritable;
    }
    state_.Held = range->End;
    state_.Total = range->Total;
    return EPiece::Good;
}

void TRangedDownload::DropOtherArchive() const {
    const QString nameFile = file_ + QStringLiteral(".name");
    const QByteArray name = archiveName_.toLatin1();
    if (platform::ReadWholeFile(nameFile) == name) return;
    QFile::remove(file_);
    platform::WriteFileSafely(nameFile, name);
}

}  // namespace updater
