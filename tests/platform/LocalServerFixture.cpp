#include "platform/LocalServer.h"

#include <memory>

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

namespace platform_test {

namespace {

constexpr int Patience = 10000;

class TSocketServer : public QTcpServer {
protected:
    void incomingConnection(qintptr handle) override {
        auto* socket = new QSslSocket(this);
        socket->setSocketDescriptor(handle);
        addPendingConnection(socket);
    }
};

template <typename TWrite>
QByteArray ToPem(TWrite write) {
    const std::unique_ptr<BIO, decltype(&BIO_free)> memory(BIO_new(BIO_s_mem()), &BIO_free);
    write(memory.get());
    char* data = nullptr;
    const long size = BIO_get_mem_data(memory.get(), &data);
    return {data, size};
}

}  // namespace

TCertificate MakeCertificate() {
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(EVP_EC_gen("P-256"), &EVP_PKEY_free);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(X509_new(), &X509_free);
    X509* const x509 = certificate.get();
    X509_set_version(x509, 2);
    ASN1_INTEGER_set(X509_get_serialNumber(x509), 1);
    X509_gmtime_adj(X509_getm_notBefore(x509), -3600);
    X509_gmtime_adj(X509_getm_notAfter(x509), 3600);
    X509_set_pubkey(x509, key.get());
    X509_NAME* const name = X509_get_subject_name(x509);
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const uchar*>("test"), -1, -1, 0);
    X509_set_issuer_name(x509, name);
    X509_EXTENSION* const address =
        X509V3_EXT_conf_nid(nullptr, nullptr, NID_subject_alt_name, "IP:127.0.0.1");
    X509_add_ext(x509, address, -1);
    X509_EXTENSION_free(address);
    X509_sign(x509, key.get(), EVP_sha256());
    return {ToPem([&](BIO* out) { PEM_write_bio_X509(out, x509); }), ToPem([&](BIO* out) {
                PEM_write_bio_PrivateKey(out, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
            })};
}

TLocalServer::TLocalServer(THandler handler, int connections, std::optional<TCertificate> certificate) {
    std::promise<quint16> port;
    auto listening = port.get_future();
    thread_ = std::thread([port = std::move(port), handler = std::move(handler), connections,
                           certificate = std::move(certificate)]() mutable {
        TSocketServer server;
        server.listen(QHostAddress::LocalHost);
        port.set_value(server.serverPort());
        for (int i = 0; i < connections && server.waitForNewConnection(Patience); ++i) {
            const std::unique_ptr<QSslSocket> socket(
                static_cast<QSslSocket*>(server.nextPendingConnection()));
            if (certificate) {
                socket->setLocalCertificate(QSslCertificate(certificate->CertPem));
                socket->setPrivateKey(QSslKey(certificate->KeyPem, QSsl::Ec));
                socket->startServerEncryption();
                if (!socket->waitForEncrypted(Patience)) continue;
            }
            handler(*socket);
            socket->disconnectFromHost();
            if (socket->state() != QAbstractSocket::UnconnectedState) socket->waitForDisconnected(Patience);
        }
    });
    Port = listening.get();
}

TLocalServer::~TLocalServer() {
    thread_.join();
}

QByteArray ReadBytes(QSslSocket& socket, qsizetype count) {
    while (socket.bytesAvailable() < count && socket.waitForReadyRead(Patience)) {
    }
    return socket.read(count);
}

QByteArray ReadTextLine(QSslSocket& socket) {
    while (!socket.canReadLine() && socket.waitForReadyRead(Patience)) {
    }
    return socket.readLine();
}

void Answer(QSslSocket& socket, const QByteArray& bytes) {
    socket.write(bytes);
    while (socket.bytesToWrite() + socket.encryptedBytesToWrite() > 0 &&
           socket.waitForBytesWritten(Patience)) {
    }
}

void WaitForEnd(QSslSocket& socket) {
    while (socket.waitForReadyRead(Patience))
        socket.readAll();
}

}  // namespace platform_test
