#pragma once

#include "base/List.h"

#include <QtGlobal>

#include <memory>
#include <span>

struct SHAstate_st;

namespace Quillmere {

/// A running SHA-1 that shows what it has come to between the parts of an upload. It never becomes a digest.
class QuarkSha1PartState
{
public:
    QuarkSha1PartState();
    ~QuarkSha1PartState();

    void Append(std::span<const char> bytes);

    /// The five words after all that was appended. That must be a multiple of 64 bytes, else it throws
    /// "QUARK_UNSUPPORTED".
    List<quint32> Snapshot() const;

private:
    const std::unique_ptr<SHAstate_st> m_state;
};

}
