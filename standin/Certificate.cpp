#include "standin/Certificate.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/x509v3.h>

#include <openssl/cms.h>  // has to be included last to declare its PEM functions

#include <memory>

namespace standin {

namespace {

using TBio = std::unique_ptr<BIO, decltype(&BIO_free)>;

TBio Memory(const QByteArray& bytes) {
    return {BIO_new_mem_buf(bytes.constData(), int(bytes.size())), &BIO_free};
}

template <typename TWrite>
QByteArray Written(TWrite write) {
    const TBio memory(BIO_new(BIO_s_mem()), &BIO_free);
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
    return {Written([&](BIO* out) { PEM_write_bio_X509(out, x509); }), Written([&](BIO* out) {
                PEM_write_bio_PrivateKey(out, key.get(), nullptr, nullptr, 0, nullptr, nullptr);
            })};
}

QByteArray Sign(const QByteArray& content, const TCertificate& by) {
    const TBio data = Memory(content);
    const std::unique_ptr<X509, decltype(&X509_free)> certificate(
        PEM_read_bio_X509(Memory(by.CertPem).get(), nullptr, nullptr, nullptr), &X509_free);
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        PEM_read_bio_PrivateKey(Memory(by.KeyPem).get(), nullptr, nullptr, nullptr), &EVP_PKEY_free);
    const std::unique_ptr<CMS_ContentInfo, decltype(&CMS_ContentInfo_free)> signature(
        CMS_sign(certificate.get(), key.get(), nullptr, data.get(), CMS_BINARY | CMS_DETACHED),
        &CMS_ContentInfo_free);
    return Written([&](BIO* out) { i2d_CMS_bio(out, signature.get()); });
}

}  // namespace standin
