// Only these functions of OpenSSL let one look at a digest that isn't complete.
#define OPENSSL_SUPPRESS_DEPRECATED

#include "core/quark/QuarkSha1PartState.h"

#include "core/service/LibraryException.h"

#include <openssl/sha.h>

namespace Quillmere {

QuarkSha1PartState::QuarkSha1PartState() : m_state(std::make_unique<SHA_CTX>())
{
    SHA1_Init(m_state.get());
}

QuarkSha1PartState::~QuarkSha1PartState() = default;

void QuarkSha1PartState::Append(std::span<const char> bytes)
{
    SHA1_Update(m_state.get(), bytes.data(), bytes.size());
}

List<quint32> QuarkSha1PartState::Snapshot() const
{
    if (m_state->num != 0)
        throw LibraryException("QUARK_UNSUPPORTED", "分片哈希边界无效");
    return {m_state->h0, m_state->h1, m_state->h2, m_state->h3, m_state->h4};
}

}
