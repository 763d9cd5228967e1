#pragma once

#include "base/Http.h"
#include "base/Json.h"
#include "core/service/LibraryException.h"

namespace Quillmere {

/// What a partial file holds.
struct PartialContent
{
    qint64 Size = 0;
    QString Sha256; // of so many bytes, in lower-case hexadecimal
};

/// How a file is fetched from one of the user's drives, as far as the drives differ in that.
class DownloadSource
{
public:
    enum class Fault {
        Overrun,   // the server sends more than the whole file
        Incomplete // the server has ended early
    };

    virtual ~DownloadSource() = default;

    virtual qint64 Size() const = 0;
    /// Whether the server is asked even for a file that has no content.
    virtual bool IsAskedForWhenEmpty() const = 0;
    /// Asks for the file from byte `start` on, and refuses a reply that brings anything else.
    virtual std::unique_ptr<HttpReply> Request(qint64 start, std::stop_token stop) const = 0;

    /// The record that lies beside the partial file.
    virtual QByteArray WriteCheckpoint(const PartialContent& content) const = 0;
    /// Reads that record. Nothing when it is damaged, or belongs to another file or version.
    virtual std::optional<PartialContent> ReadCheckpoint(const QByteArray& json) const = 0;

    virtual LibraryException Refusal(Fault fault) const = 0;
};

/// Reads the record that lies beside a partial file. A damaged one is as good as none.
template <class Checkpoint>
std::optional<Checkpoint> ParseCheckpoint(const QByteArray& json, JsonNames names = JsonNames::SnakeCase)
{
    try {
        return ReadJson<Checkpoint>(json, names);
    } catch (const Exception&) {
        return {};
    }
}

}
