#pragma once

#include <QByteArray>

namespace standin {

/// A self-signed certificate for 127.0.0.1. Each call of `MakeCertificate` makes a new one; none is stored.
struct TCertificate {
    QByteArray CertPem;
    QByteArray KeyPem;
};
TCertificate MakeCertificate();

/// Makes a detached signature of the content, like the .p7s file that a publisher puts beside a program.
QByteArray Sign(const QByteArray& content, const TCertificate& by);

}  // namespace standin
