#include "base/Digest.h"

#include "base/Errors.h"

#include <QRegularExpression>

#include <openssl/evp.h>

namespace Quillmere {

Digest::Digest(Kind kind) : m_kind(kind), m_context(EVP_MD_CTX_new(), EVP_MD_CTX_free)
{
    Restart();
}

void Digest::Add(std::span<const char> bytes)
{
    EVP_DigestUpdate(m_context.get(), bytes.data(), bytes.size());
}

QByteArray Digest::Value() const
{
    const decltype(m_context) ended(EVP_MD_CTX_new(), EVP_MD_CTX_free);
    QByteArray result(EVP_MAX_MD_SIZE, Qt::Uninitialized);
    unsigned size = 0;
    if (!EVP_MD_CTX_copy_ex(ended.get(), m_context.get()) ||
        !EVP_DigestFinal_ex(ended.get(), reinterpret_cast<unsigned char*>(result.data()), &size))
        throw Exception(ErrorKind::Crypto, "This digest has no value");
    return result.first(size);
}

QByteArray Digest::Take()
{
    const QByteArray result = Value();
    Restart();
    return result;
}

void Digest::Restart()
{
    const EVP_MD* const kinds[] = {EVP_md5(), EVP_sha1(), EVP_sha256()};
    if (!EVP_DigestInit_ex(m_context.get(), kinds[m_kind], nullptr))
        throw Exception(ErrorKind::Crypto, "This digest isn't available");
}

QByteArray Digest::Of(Kind kind, std::span<const char> bytes)
{
    Digest digest(kind);
    digest.Add(bytes);
    return digest.Value();
}

bool IsSha256(const QString& text)
{
    static const QRegularExpression form("^[0-9a-fA-F]{64}\\z");
    return form.match(text).hasMatch();
}

}
