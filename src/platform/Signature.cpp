#include "platform/Signature.h"

#include <openssl/pem.h>

#include <openssl/cms.h>  // declares its PEM functions only after pem.h

#include <QFile>

#include <memory>

#include "platform/Paths.h"

namespace platform {
namespace {

template <typename T, auto free>
struct TFree {
    void operator()(T* object) const { free(object); }
};
template <typename T, auto free>
using TOwned = std::unique_ptr<T, TFree<T, free>>;
using TBio = TOwned<BIO, &BIO_free_all>;
using TCertificate = TOwned<X509, &X509_free>;
using TCms = TOwned<CMS_ContentInfo, &CMS_ContentInfo_free>;

TBio Memory(const QByteArray& bytes) {
    return TBio(BIO_new_mem_buf(bytes.constData(), int(bytes.size())));
}

}  // namespace

bool IsSignedBy(const QString& file, const QByteArray& signature, const QString& certificateFile) {
    const QByteArray pem = ReadWholeFile(certificateFile);
    const TCertificate certificate(PEM_read_bio_X509(Memory(pem).get(), nullptr, nullptr, nullptr));
    TCms cms(d2i_CMS_bio(Memory(signature).get(), nullptr));
    if (!cms) cms.reset(PEM_read_bio_CMS(Memory(signature).get(), nullptr, nullptr, nullptr));
    const TBio content(BIO_new_file(QFile::encodeName(ResolvePath(file)).constData(), "rb"));
    if (!certificate || !cms || !content) return false;

    STACK_OF(X509)* publishers = sk_X509_new_null();
    sk_X509_push(publishers, certificate.get());
    // Only this certificate is trusted, so neither its issuers nor certificates in the signature are checked.
    const int verified = CMS_verify(cms.get(), publishers, nullptr, content.get(), nullptr,
                                    CMS_BINARY | CMS_DETACHED | CMS_NOINTERN | CMS_NO_SIGNER_CERT_VERIFY);
    sk_X509_free(publishers);
    return verified == 1;
}

}  // namespace platform
