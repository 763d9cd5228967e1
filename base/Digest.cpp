/*
 * Computes digests with OpenSSL, over bytes in memory or over a file read in blocks. One context
 * holds the running state: `Restart` sets it up, `Add` feeds it, `Value` finishes a copy of it,
 * and `Take` is `Value` followed by `Restart`.
 */
#include "base/Digest.h"

#include "base/Errors.h"

#include <QFile>
#include <QRegularExpression>

#include <openssl/evp.h>

#include <cerrno>
#include <vector>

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
    // Finishing a digest ends its context, so a copy is finished and `m_context` can still take
    // more bytes.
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
    // The values of `Kind` are the indexes here, so both must keep the same order: `Sha256` is 2.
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

QString Sha256OfFile(const QString& path, std::stop_token stop)
{
    QFile file(path);
    errno = 0;
    if (!file.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        ThrowSystemError(errno, path);
    Digest digest(Digest::Sha256);
    std::vector<char> buffer(256 * 1024);
    while (const qint64 size = file.read(buffer.data(), qint64(buffer.size()))) {
        ThrowIfCancelled(stop);
        // A failed read gives -1, which isn't zero and so enters the loop; only 0, the end of the
        // file, leaves it.
        if (size < 0)
            ThrowSystemError(errno, path);
        digest.Add({buffer.data(), size_t(size)});
    }
    return QString::fromLatin1(digest.Take().toHex());
}

bool IsSha256(const QString& text)
{
    // `\z` matches only at the very end, while `$` would also accept a line break after the
    // digits.
    static const QRegularExpression form("^[0-9a-fA-F]{64}\\z");
    return form.match(text).hasMatch();
}

}
