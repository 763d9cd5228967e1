/*
 * Makes the RSA key pair of an upload, writes out its public half and opens the envelope that
 * comes back. The envelope is sealed in two layers: RSA unwraps a short content key, and AES-GCM
 * decrypts the descriptor with it. So the pair whose public half was sent has to be kept until the
 * envelope is opened. Checks of the envelope go through `RequestFrame`, so that they fail as
 * upload errors.
 */
#include "core/pipelines/submissions/UploadEnvelopes.h"

#include "base/Text.h"
#include "core/service/RequestFrame.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rsa.h>

#include <QScopeGuard>

namespace Quillmere {

namespace {

constexpr int TagSize = 16;

uchar* Bytes(QByteArray& text)
{
    return reinterpret_cast<uchar*>(text.data());
}

const uchar* Bytes(const QByteArray& text)
{
    return reinterpret_cast<const uchar*>(text.constData());
}

QByteArray FromBase64(const QString& text)
{
    const auto decoded = QByteArray::fromBase64Encoding(text.toUtf8(), QByteArray::AbortOnBase64DecodingErrors);
    RequestFrame::RequireForUpload(bool(decoded));
    return *decoded;
}

/// Decrypts by RSA-OAEP with SHA-256.
QByteArray Decrypt(const QByteArray& sealed, const UploadKey& key)
{
    const std::unique_ptr<EVP_PKEY_CTX, void (*)(EVP_PKEY_CTX*)> context(EVP_PKEY_CTX_new(key.get(), nullptr),
                                                                         EVP_PKEY_CTX_free);
    // The buffer is as long as the key's modulus, 256 bytes for 2048 bits, which is the most that
    // can come out. OpenSSL then sets `size` to the real length, and the rest is cut off.
    QByteArray text(EVP_PKEY_get_size(key.get()), 0);
    size_t size = size_t(text.size());
    RequestFrame::RequireForUpload(
        EVP_PKEY_decrypt_init(context.get()) > 0 &&
        EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) > 0 &&
        EVP_PKEY_CTX_set_rsa_oaep_md(context.get(), EVP_sha256()) > 0 &&
        EVP_PKEY_decrypt(context.get(), Bytes(text), &size, Bytes(sealed), size_t(sealed.size())) > 0);
    text.truncate(qsizetype(size));
    return text;
}

const EVP_CIPHER* CipherFor(const QByteArray& key)
{
    // The length of the unwrapped key chooses the cipher: 32 bytes mean AES-256. Any other length
    // than these three is refused before OpenSSL reads the key.
    switch (key.size()) {
    case 16: return EVP_aes_128_gcm();
    case 24: return EVP_aes_192_gcm();
    case 32: return EVP_aes_256_gcm();
    default: throw RequestFrame::UploadError().Answered();
    }
}

/// Decrypts by AES-GCM. The text ends with its tag; `context` was sealed along with it.
QByteArray Decrypt(QByteArray sealed, const QByteArray& key, const QByteArray& nonce, const QByteArray& context)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    // The caller must have checked that there are at least `TagSize` bytes. Of 100 bytes, the last
    // 16 are the tag and the first 84 the ciphertext.
    QByteArray tag = sealed.last(TagSize);
    sealed.chop(TagSize);
    QByteArray text(sealed.size(), 0);
    int size = 0;
    const bool isGenuine = EVP_DecryptInit_ex(cipher.get(), CipherFor(key), nullptr, Bytes(key), Bytes(nonce)) > 0 &&
                           EVP_DecryptUpdate(cipher.get(), nullptr, &size, Bytes(context), int(context.size())) > 0 &&
                           EVP_DecryptUpdate(cipher.get(), Bytes(text), &size, Bytes(sealed), int(sealed.size())) > 0 &&
                           EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_SET_TAG, TagSize, tag.data()) > 0 &&
                           EVP_DecryptFinal_ex(cipher.get(), Bytes(text) + size, &size) > 0;
    if (!isGenuine)
        Wipe(text);
    RequestFrame::RequireForUpload(isGenuine);
    return text;
}

}

UploadKey MakeUploadKey()
{
    UploadKey key(EVP_RSA_gen(2048), EVP_PKEY_free);
    if (!key)
        throw Exception(ErrorKind::Crypto, "No RSA key could be made");
    return key;
}

QString PublicText(const UploadKey& key)
{
    const std::unique_ptr<BIO, int (*)(BIO*)> text(BIO_new(BIO_s_mem()), BIO_free);
    char* start = nullptr;
    if (PEM_write_bio_PUBKEY(text.get(), key.get()) <= 0)
        throw Exception(ErrorKind::Crypto, "An RSA key can't be written");
    const long size = BIO_get_mem_data(text.get(), &start);
    // Copies the text, since its memory belongs to the BIO and goes with it.
    return QString::fromLatin1(start, size);
}

SubmissionDescriptor OpenUploadEnvelope(const SubmissionTicket& ticket, const UploadKey& key)
{
    RequestFrame::RequireForUpload(ticket.Envelope.has_value());
    const QByteArray nonce = FromBase64(ticket.Envelope->Nonce), sealed = FromBase64(ticket.Envelope->Ciphertext);
    // 12 bytes is the nonce length that GCM expects by default, so `Decrypt` sets none.
    RequestFrame::RequireForUpload(nonce.size() == 12 && sealed.size() >= TagSize && sealed.size() <= 32'768);
    QByteArray contentKey = Decrypt(FromBase64(ticket.Envelope->Key), key), text;
    // Stands before the second decryption, so that the key and the text are wiped also when that
    // or the parsing throws.
    const auto wipe = qScopeGuard([&] {
        Wipe(contentKey);
        Wipe(text);
    });
    // The ticket's id was authenticated along with the text, so an envelope that was sealed for
    // another ticket doesn't open.
    text = Decrypt(sealed, contentKey, nonce, ticket.Id.toUtf8());
    return RequestFrame::ReadForUpload<SubmissionDescriptor>(text);
}

}
