#include "standin/UpdateServer.h"

#include <QCryptographicHash>

#include <algorithm>
#include <mutex>

namespace standin {

constexpr char SetupPath[] = "/setup/newest/Oxbow3SetupNew.zip";

struct TUpdateServer::TContent {
    mutable std::mutex Guard;
    QByteArray Version, WebVersion, Setup, ArchiveName, Archive;
    bool IgnoreRanges = false;
};

TUpdateServer::TUpdateServer()
    : content_(std::make_shared<TContent>()),
      server_(HttpRules([content = content_](const THttpQuery& query) { return Answer(*content, query); })) {}

void TUpdateServer::SetVersion(const QByteArray& text) {
    const std::scoped_lock lock(content_->Guard);
    content_->Version = text;
}

void TUpdateServer::SetWebVersion(const QByteArray& version) {
    const std::scoped_lock lock(content_->Guard);
    content_->WebVersion = version;
}

void TUpdateServer::SetSetup(const QByteArray& archive) {
    const std::scoped_lock lock(content_->Guard);
    content_->Setup = archive;
}

void TUpdateServer::SetArchive(const QByteArray& name, const QByteArray& bytes) {
    const std::scoped_lock lock(content_->Guard);
    content_->ArchiveName = name;
    content_->Archive = bytes;
}

QByteArray TUpdateServer::Offer(const QByteArray& name, const QByteArray& archive,
                                const TCertificate& publisher) {
    const QByteArray text = "FileName=" + name +
                            "\r\nMD5=" + QCryptographicHash::hash(archive, QCryptographicHash::Md5).toHex() +
                            "\r\nSignature=" + Sign(archive, publisher).toBase64();
    SetArchive(name, archive);
    SetVersion(text);
    return text;
}

void TUpdateServer::IgnoreRanges(bool on) {
    const std::scoped_lock lock(content_->Guard);
    content_->IgnoreRanges = on;
}

THttpReply TUpdateServer::Answer(const TContent& content, const THttpQuery& query) {
    const std::scoped_lock lock(content.Guard);
    if (query.Target.startsWith("/latest?")) return {content.Version, "text/plain"};
    if (query.Target == "/Thegeneralversion3.asp") return {content.WebVersion, "text/plain"};
    if (query.Target == "/NewFileDownAddr3.asp" && !content.Setup.isEmpty())
        return {"http://" + query.GetHeader("Host") + SetupPath, "text/plain"};
    if (query.Target == SetupPath) return {content.Setup, "application/zip"};
    const QByteArray path = query.Target.split('?').first();
    if (content.ArchiveName.isEmpty() || path != '/' + content.ArchiveName) return {{}, "text/plain", 404};
    if (content.IgnoreRanges) return {content.Archive, "application/zip"};

    // Unlike in standard HTTP, the end of a range is the position after its last byte, both in the request
    // and in the answer.
    const QByteArray range = query.GetHeader("Range").mid(int(qstrlen("bytes=")));
    const qint64 size = content.Archive.size();
    const qint64 first = std::clamp(range.left(range.indexOf('-')).toLongLong(), 0LL, size);
    const qint64 end = std::clamp(range.mid(range.indexOf('-') + 1).toLongLong(), first, size);
    THttpReply reply{content.Archive.mid(first, end - first), "application/zip"};
    if (!reply.Body.isEmpty())
        reply.Headers.append("Content-Range: bytes " + QByteArray::number(first) + '-' +
                             QByteArray::number(end) + '/' + QByteArray::number(size));
    return reply;
}

}  // namespace standin
