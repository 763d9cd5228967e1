#pragma once

#include <QByteArray>
#include <QString>

#include <memory>
#include <span>
#include <stop_token>

struct evp_md_ctx_st;

namespace Quillmere {

/// A running digest.
class Digest
{
public:
    enum Kind { Md5, Sha1, Sha256 };

    explicit Digest(Kind kind);

    void Add(std::span<const char> bytes);
    /// Returns the digest of all that was added so far. More can be added afterwards.
    QByteArray Value() const;
    /// Ends the digest and begins a new one.
    QByteArray Take();
    void Restart();

    static QByteArray Of(Kind kind, std::span<const char> bytes);

private:
    const Kind m_kind;
    const std::unique_ptr<evp_md_ctx_st, void (*)(evp_md_ctx_st*)> m_context;
};

/// The digest in lower-case hexadecimal.
QString Sha256OfFile(const QString& path, std::stop_token stop = {});

/// Whether the text is 64 hexadecimal digits, in either case.
bool IsSha256(const QString& text);

}
