#pragma once

#include "standin/FaultyServer.h"

namespace standin {

struct THttpQuery {
    QByteArray Method;
    /// Byte for byte as it was asked: blanks and GBK bytes may stand in it unencoded.
    QByteArray Target;
    QByteArray Head;  // the whole head, for GetHeader
    QByteArray Body;

    /// Without regard to case; empty when there is none.
    QByteArray GetHeader(QByteArrayView name) const;
    /// The decoded value behind "name=" in the target, where a blank may also be written "+".
    QByteArray GetValue(QByteArrayView name) const;
};

struct THttpReply {
    QByteArray Body;
    QByteArray Type = "text/html; charset=gb2312";
    int Status = 200;
    QByteArrayList Headers = {};  // further ones, "Name: value"
};

/// Rules for a TFaultyServer that speaks HTTP/1.1, one request on each connection.
TServerRules HttpRules(std::function<THttpReply(const THttpQuery&)> answer);

}  // namespace standin
