#pragma once

#include "standin/FaultyServer.h"

namespace standin {

struct THttpQuery {
    QByteArray Method;
    /// The request target byte for byte. It may contain unencoded blanks and GBK bytes.
    QByteArray Target;
    QByteArray Head;  // the whole head, for GetHeader
    QByteArray Body;

    /// The name's case doesn't matter. Empty if there is no such header.
    QByteArray GetHeader(QByteArrayView name) const;
    /// The decoded value behind "name=" in the target. A "+" stands for a blank.
    QByteArray GetValue(QByteArrayView name) const;
};

struct THttpReply {
    QByteArray Body;
    QByteArray Type = "text/html; charset=gb2312";
    int Status = 200;
    QByteArrayList Headers = {};  // further ones, "Name: value"
};

/// Rules for a `TFaultyServer` that speaks HTTP/1.1, with one request for each connection.
TServerRules HttpRules(std::function<THttpReply(const THttpQuery&)> answer);

}  // namespace standin
