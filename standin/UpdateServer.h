#pragma once

#include "standin/Certificate.h"
#include "standin/HttpServer.h"

namespace standin {

/// The update server: the newest version's text and its archive, in the ranges that the updater asks for.
/// Content may change while it runs.
class TUpdateServer {
public:
    TUpdateServer();

    void SetVersion(const QByteArray& text);
    /// The exchange's web site: what it calls the newest version, and the archive with its setup program.
    void SetWebVersion(const QByteArray& version);
    void SetSetup(const QByteArray& archive);
    void SetArchive(const QByteArray& name, const QByteArray& bytes);
    /// That archive as the newest version, signed; the answer is its text.
    QByteArray Offer(const QByteArray& name, const QByteArray& archive, const TCertificate& publisher);
    /// As servers do that know nothing of ranges.
    void IgnoreRanges(bool on);

    /// Ports, faults and requests.
    TFaultyServer& Server() { return server_; }

private:
    struct TContent;
    static THttpReply Answer(const TContent& content, const THttpQuery& query);

    std::shared_ptr<TContent> content_;
    TFaultyServer server_;
};

}  // namespace standin
