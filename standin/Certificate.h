#pragma once

#include <QByteArray>

namespace standin {

/// A certificate for 127.0.0.1 that vouches for itself, made anew each time and kept nowhere.
struct TCertificate {
    QByteArray CertPem;
    QByteArray KeyPem;
};
TCertificate MakeCertificate();

/// A detached signature over the bytes, as publishers put it beside their programs.
QByteArray Sign(const QByteArray& content, const TCertificate& by);

}  // namespace standin
