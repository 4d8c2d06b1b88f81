#pragma once

#include "standin/Certificate.h"
#include "standin/HttpServer.h"

namespace standin {

/// The update server: the text that describes the newest version, and its archive, which the updater loads in
/// ranges. The content may be changed while the server runs.
class TUpdateServer {
public:
    TUpdateServer();

    void SetVersion(const QByteArray& text);
    /// For the exchange's web site: the name of the newest version, and the archive with its setup program.
    void SetWebVersion(const QByteArray& version);
    void SetSetup(const QByteArray& archive);
    void SetArchive(const QByteArray& name, const QByteArray& bytes);
    /// Signs an archive and offers it as the newest version. Returns the version's text.
    QByteArray Offer(const QByteArray& name, const QByteArray& archive, const TCertificate& publisher);
    /// Answers requests for a range with the whole archive, as servers without support for ranges do.
    void IgnoreRanges(bool on);

    /// For its port, faults and requests.
    TFaultyServer& Server() { return server_; }

private:
    struct TContent;
    static THttpReply Answer(const TContent& content, const THttpQuery& query);

    std::shared_ptr<TContent> content_;
    TFaultyServer server_;
};

}  // namespace standin
