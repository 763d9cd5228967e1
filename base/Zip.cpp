/*
 * Writes and reads zip containers wholly in memory through libzip. Writing adds each file to an
 * archive over a growing buffer, closes the archive, and reads the buffer back. Reading opens the
 * container, checks the entries' number and declared sizes before any content is unpacked, and
 * then takes single entries out against a budget that all reads share. Failures of libzip become
 * exceptions, while smart pointers release what is still held.
 */
#include "base/Zip.h"

#include <zip.h>

#include <algorithm>

#include <sys/stat.h>

namespace Quillmere {

namespace {

/// libzip compares names that its digest doesn't tell apart with one another. A directory of 127,000 such names took it
/// 25 seconds, one of so many takes a quarter of a second.
constexpr qsizetype MostDirectoryMarks = 16'384;

using Archive = std::unique_ptr<zip, void (*)(zip*)>;
using Source = std::unique_ptr<zip_source, void (*)(zip_source*)>;

// As a default argument, the place is that of the caller, so the exception names the step that
// failed.
[[noreturn]] void ThrowZipError(zip_error* error, std::source_location place = std::source_location::current())
{
    throw Exception(ErrorKind::InvalidData, QString("zip: ") + zip_error_strerror(error), place);
}

Archive Open(zip_source* source, int flags)
{
    zip_error error{};
    // `zip_discard` drops an archive without writing it, so an exception on the way leaves no
    // half-made container.
    Archive archive(zip_open_from_source(source, flags, &error), zip_discard);
    if (!archive) {
        // libzip takes over the source only when opening succeeds; after a failure it still
        // belongs to this function.
        zip_source_free(source);
        ThrowZipError(&error);
    }
    return archive;
}

Archive OpenForReading(const QByteArray& container)
{
    // Counted before libzip sees the container, as opening is the slow part. The bytes are the
    // signature of a directory entry. They are counted in the content too, so a stored zip inside
    // this one adds its own entries to the sum.
    if (container.count("PK\x01\x02") > MostDirectoryMarks)
        throw ZipLimitException();
    // The 0 after the size leaves the bytes with the caller: they must stay in place as long as
    // the archive is open.
    return Open(zip_source_buffer_create(container.constData(), zip_uint64_t(container.size()), 0, nullptr),
                ZIP_RDONLY);
}

// The attributes of a file are those of DOS, and above them those of Unix.
constexpr int UnixAttributes = 16;
constexpr zip_uint32_t DosFolder = 0x10, DosLink = 0x400;
constexpr zip_uint32_t AnyoneExecutes = S_IXUSR | S_IXGRP | S_IXOTH;

void Describe(zip* archive, zip_uint64_t index, bool isProgram)
{
    constexpr zip_uint16_t firstDay = 1 << 5 | 1; // of 1980, when the time of DOS begins
    const zip_uint32_t mode = S_IFREG | 0644 | (isProgram ? AnyoneExecutes : 0);
    // A fixed date keeps the time of the call out of the container, which would otherwise differ
    // from one call to the next.
    zip_file_set_dostime(archive, index, 0, firstDay, 0);
    // A program gets the mode 0755, another file 0644, each with the mark of a regular file, in
    // the upper 16 bits.
    zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, mode << UnixAttributes);
}

ZipReader::Entry EntryOf(zip* archive, zip_uint64_t index, const zip_stat_t& status)
{
    zip_uint8_t system = 0;
    zip_uint32_t attributes = 0;
    zip_file_get_external_attributes(archive, index, 0, &system, &attributes);
    const zip_uint32_t mode = attributes >> UnixAttributes, kind = mode & S_IFMT;
    const QString name = QString::fromUtf8(status.name);
    // A container made without Unix modes has the kind 0; then the DOS flags and a slash at the
    // end of the name tell folders and links apart from files. The size fits into `qint64` because
    // the caller has already held it against the limit.
    return {.Name = name,
            .Size = qint64(status.size),
            .IsFile = (kind == 0 || kind == S_IFREG) && !(attributes & (DosFolder | DosLink)) && !name.endsWith('/'),
            .IsProgram = (mode & AnyoneExecutes) != 0};
}

QByteArray ReadAll(zip_source* source)
{
    zip_stat_t status{};
    zip_source_stat(source, &status);
    QByteArray content(qsizetype(status.size), Qt::Uninitialized);
    if (zip_source_open(source) != 0 || zip_source_read(source, content.data(), status.size) != content.size())
        ThrowZipError(zip_source_error(source));
    return content;
}

}

QByteArray MakeZip(const std::vector<ZipFile>& files)
{
    const Source target(zip_source_buffer_create(nullptr, 0, 0, nullptr), zip_source_free);
    zip_source_keep(target.get()); // the archive gives up one hold of it
    Archive archive = Open(target.get(), ZIP_CREATE | ZIP_TRUNCATE);
    for (const ZipFile& file : files) {
        // libzip only keeps a pointer to the content and reads it in `zip_close`, so `files` must
        // stay unchanged until then.
        zip_source* content =
            zip_source_buffer(archive.get(), file.Content.constData(), zip_uint64_t(file.Content.size()), 0);
        const zip_int64_t index = zip_file_add(archive.get(), file.Name.toUtf8(), content, ZIP_FL_ENC_UTF_8);
        // A name that is already in the archive also ends here, since overwriting wasn't asked
        // for. The content's source goes over to the archive only on success.
        if (index < 0) {
            zip_source_free(content);
            ThrowZipError(zip_get_error(archive.get()));
        }
        Describe(archive.get(), zip_uint64_t(index), file.IsProgram);
    }
    // Only now are the entries written. A failed close leaves the archive alive for its smart
    // pointer to discard; a successful one has freed it, hence the `release()` that follows.
    if (zip_close(archive.get()) != 0)
        ThrowZipError(zip_get_error(archive.get()));
    archive.release();
    return ReadAll(target.get());
}

// `m_container` is declared before `m_zip`, so it is set first and destroyed last, and the archive
// never points at bytes that are gone.
ZipReader::ZipReader(const QByteArray& container, const ZipLimits& limits)
    : m_container(container), m_zip(OpenForReading(m_container)), m_bytesLeft(limits.Bytes)
{
    const auto count = size_t(zip_get_num_entries(m_zip.get(), 0));
    if (count > limits.Files)
        throw ZipLimitException();
    zip_uint64_t total = 0;
    for (size_t i = 0; i < count; i++) {
        zip_stat_t status{};
        if (zip_stat_index(m_zip.get(), i, 0, &status) != 0)
            ThrowZipError(zip_get_error(m_zip.get()));
        // Subtracting avoids an overflow: a declared size near 2^64 would wrap a sum around to a
        // small number. With a limit of 100 and 60 so far, 40 passes and 41 throws.
        if (status.size > zip_uint64_t(limits.Bytes) - total)
            throw ZipLimitException();
        total += status.size;
        m_entries.push_back(EntryOf(m_zip.get(), i, status));
    }
}

std::optional<QByteArray> ZipReader::Read(const QString& name)
{
    const auto entry = std::ranges::find(m_entries, name, &Entry::Name);
    return entry == m_entries.end() ? std::nullopt : std::optional(ReadAt(size_t(entry - m_entries.begin())));
}

QByteArray ZipReader::ReadAt(size_t index)
{
    // Charged before anything is unpacked, and again for a repeated read: with a limit of 100, an
    // entry of 60 can be read once, and the second time leaves -20 and throws. The budget stays
    // negative, so later reads fail as well.
    m_bytesLeft -= m_entries[index].Size;
    if (m_bytesLeft < 0)
        throw ZipLimitException();
    const std::unique_ptr<zip_file, int (*)(zip_file*)> file(zip_fopen_index(m_zip.get(), index, 0), zip_fclose);
    if (!file)
        ThrowZipError(zip_get_error(m_zip.get()));
    QByteArray content(qsizetype(m_entries[index].Size), Qt::Uninitialized);
    // Content shorter than declared fails the first comparison below; longer content yields a byte
    // here and fails the second.
    char more = 0;
    // The second call also has libzip compare the checksum.
    if (zip_fread(file.get(), content.data(), zip_uint64_t(content.size())) != content.size() ||
        zip_fread(file.get(), &more, 1) != 0)
        throw Exception(ErrorKind::InvalidData, "zip: A file isn't what the container's directory says");
    return content;
}

}
