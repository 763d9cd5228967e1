/*
 * Seals a text for the owner of an RSA key in two layers. Seal draws a fresh key and nonce,
 * encrypts the text with them by AES-256-GCM, and encrypts only the small AES key by RSA, since
 * RSA can't take a long text. OpenSSL objects sit in smart pointers with their own free functions,
 * so a throw half way leaks nothing. Each failed step ends in Require, which throws a Refusal, so
 * no half-made envelope gets out.
 */
#include "sampleservice/Sealing.h"

#include "sampleservice/Routes.h"

#include <openssl/evp.h>
#include <openssl/pem.h>
#include <openssl/rand.h>
#include <openssl/rsa.h>

namespace Quillmere::Sample {

namespace {

constexpr int TagSize = 16;

// On a QByteArray that shares its data, the non-const data() detaches it first, so writing through
// this pointer leaves other copies as they were.
uchar* Bytes(QByteArray& text)
{
    return reinterpret_cast<uchar*>(text.data());
}

void Require(bool condition)
{
    if (!condition)
        throw Refusal{422, "INVALID_ARGUMENT", "公钥无效"};
}

QByteArray RandomBytes(int count)
{
    QByteArray bytes(count, 0);
    Require(RAND_bytes(Bytes(bytes), count) == 1);
    return bytes;
}

/// Encrypts by RSA-OAEP with SHA-256.
QByteArray EncryptKey(QByteArray secret, const QString& publicKey)
{
    // BIO_new_mem_buf doesn't copy, so this array must outlive the BIO that reads from it.
    QByteArray pem = publicKey.toLatin1();
    const std::unique_ptr<BIO, int (*)(BIO*)> text(BIO_new_mem_buf(pem.data(), int(pem.size())), BIO_free);
    const std::unique_ptr<EVP_PKEY, void (*)(EVP_PKEY*)> key(PEM_read_bio_PUBKEY(text.get(), nullptr, nullptr, nullptr),
                                                             EVP_PKEY_free);
    // The key is null when the PEM can't be parsed. With 2048 bits, OAEP with SHA-256 has room for
    // 256 - 2 * 32 - 2 = 190 bytes, plenty for the 32 of an AES key.
    Require(key && EVP_PKEY_get_bits(key.get()) == 2048);
    const std::unique_ptr<EVP_PKEY_CTX, void (*)(EVP_PKEY_CTX*)> context(EVP_PKEY_CTX_new(key.get(), nullptr),
                                                                         EVP_PKEY_CTX_free);
    QByteArray sealed(EVP_PKEY_get_size(key.get()), 0);
    size_t size = size_t(sealed.size());
    Require(EVP_PKEY_encrypt_init(context.get()) > 0 &&
            EVP_PKEY_CTX_set_rsa_padding(context.get(), RSA_PKCS1_OAEP_PADDING) > 0 &&
            EVP_PKEY_CTX_set_rsa_oaep_md(context.get(), EVP_sha256()) > 0 &&
            EVP_PKEY_encrypt(context.get(), Bytes(sealed), &size, Bytes(secret), size_t(secret.size())) > 0);
    return sealed;
}

/// Encrypts by AES-GCM, with the tag at the end.
QByteArray Encrypt(QByteArray text, QByteArray key, QByteArray nonce, QByteArray context)
{
    const std::unique_ptr<EVP_CIPHER_CTX, void (*)(EVP_CIPHER_CTX*)> cipher(EVP_CIPHER_CTX_new(), EVP_CIPHER_CTX_free);
    QByteArray sealed(text.size(), 0), tag(TagSize, 0);
    int size = 0;
    // The order is fixed: the context goes in first, with a null output because it is
    // authenticated but not encrypted, then the text; the tag exists only after the final step. A
    // nonce of 12 bytes is GCM's default length, so none is set.
    Require(EVP_EncryptInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, Bytes(key), Bytes(nonce)) > 0 &&
            EVP_EncryptUpdate(cipher.get(), nullptr, &size, Bytes(context), int(context.size())) > 0 &&
            EVP_EncryptUpdate(cipher.get(), Bytes(sealed), &size, Bytes(text), int(text.size())) > 0 &&
            EVP_EncryptFinal_ex(cipher.get(), Bytes(sealed) + size, &size) > 0 &&
            EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_GCM_GET_TAG, TagSize, tag.data()) > 0);
    return sealed + tag;
}

}

UploadEnvelope Seal(const QByteArray& text, const QString& publicKey, const QString& context)
{
    const QByteArray key = RandomBytes(32), nonce = RandomBytes(12);
    const QByteArray sealed = Encrypt(text, key, nonce, context.toUtf8());
    const auto base64 = [](const QByteArray& bytes) { return QString::fromLatin1(bytes.toBase64()); };
    return {base64(EncryptKey(key, publicKey)), base64(nonce), base64(sealed)};
}

}
