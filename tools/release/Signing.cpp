/*
 * Signs a manifest with a private key and wraps both into one JSON text. Sign makes an ECDSA
 * signature over SHA-256, which OpenSSL delivers as DER, and FromDer turns it into two numbers of
 * fixed width. A key that can't be read or is of another kind ends in a Crypto exception.
 */
#include "tools/release/Signing.h"

#include "base/Errors.h"
#include "base/Json.h"

#include <openssl/ecdsa.h>
#include <openssl/pem.h>

namespace Quillmere {

namespace {

void Check(bool done, const char* what)
{
    if (!done)
        throw Exception(ErrorKind::Crypto, what);
}

/// The signature as two numbers, with as many bytes each as the curve has; 32 on the one that the programs accept.
QByteArray FromDer(const std::vector<unsigned char>& der, int bits)
{
    const unsigned char* data = der.data();
    // The call moves the pointer that it is given, hence the separate variable. It returns null
    // for bytes that aren't an ECDSA signature, such as those of an RSA key.
    const std::unique_ptr<ECDSA_SIG, decltype(&ECDSA_SIG_free)> numbers(d2i_ECDSA_SIG(nullptr, &data, long(der.size())),
                                                                        ECDSA_SIG_free);
    Check(numbers != nullptr, "The key makes no signatures of this kind");
    // Rounds up to whole bytes: 256 bits give 32, 521 give 66.
    const int half = (bits + 7) / 8;
    QByteArray result(2 * half, 0);
    auto* bytes = reinterpret_cast<unsigned char*>(result.data());
    // DER leaves out leading zeros, so each number is padded on the left. Otherwise the second
    // wouldn't start at the middle.
    BN_bn2binpad(ECDSA_SIG_get0_r(numbers.get()), bytes, half);
    BN_bn2binpad(ECDSA_SIG_get0_s(numbers.get()), bytes + half, half);
    return result;
}

QByteArray Sign(const QByteArray& payload, const QByteArray& privateKey)
{
    const std::unique_ptr<BIO, decltype(&BIO_free)> text(
        BIO_new_mem_buf(privateKey.constData(), int(privateKey.size())), BIO_free);
    const std::unique_ptr<EVP_PKEY, decltype(&EVP_PKEY_free)> key(
        PEM_read_bio_PrivateKey(text.get(), nullptr, nullptr, nullptr), EVP_PKEY_free);
    Check(key != nullptr, "This is no private key");
    const std::unique_ptr<EVP_MD_CTX, decltype(&EVP_MD_CTX_free)> context(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    const auto* bytes = reinterpret_cast<const unsigned char*>(payload.constData());
    // First the most that a signature can take, then, after signing, its real length, which varies
    // from one signature to the next.
    size_t size = size_t(EVP_PKEY_get_size(key.get()));
    std::vector<unsigned char> der(size);
    Check(EVP_DigestSignInit(context.get(), nullptr, EVP_sha256(), nullptr, key.get()) == 1 &&
              EVP_DigestSign(context.get(), der.data(), &size, bytes, size_t(payload.size())) == 1,
          "Signing failed");
    der.resize(size);
    return FromDer(der, EVP_PKEY_get_bits(key.get()));
}

}

QByteArray SignUpdate(const QByteArray& manifest, const QByteArray& privateKey)
{
    const auto text = [](const QByteArray& bytes) { return QString::fromLatin1(bytes.toBase64()); };
    // The payload carries the very bytes that were signed. As Base64 they pass through JSON
    // unchanged.
    return WriteJson(SignedUpdate{.Payload = text(manifest), .Signature = text(Sign(manifest, privateKey))},
                     JsonNames::AsDeclared);
}

}
