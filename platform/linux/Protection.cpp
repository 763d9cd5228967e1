/*
 * Encrypts small secrets for one user on one machine, and opens them again. `Protect` and
 * `Unprotect` both get their key from `KeyOfUser`, which mixes a random key stored in the state
 * folder with the machine's and the user's numbers, and both pass it to `Transform`. Only
 * `Protect` may make a missing key.
 */
#include "platform/Protection.h"

#include "base/Errors.h"
#include "base/Files.h"
#include "base/Text.h"
#include "platform/FileLock.h"
#include "platform/Folders.h"

#include <QFile>
#include <QScopeGuard>
#include <QSysInfo>

#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

#include <memory>
#include <optional>
#include <source_location>

#include <unistd.h>

namespace Quillmere {

namespace {

// Protected data is nonce, tag and cipher text, one after the other.
constexpr int KeyBytes = 32;
// The length that GCM expects unless told otherwise; `Transform` sets no other.
constexpr int NonceBytes = 12;
constexpr int TagBytes = 16;

void Check(bool done, const char* what, std::source_location place = std::source_location::current())
{
    if (!done)
        throw Exception(ErrorKind::Crypto, what, place);
}

QByteArray RandomBytes(int count)
{
    QByteArray bytes(count, Qt::Uninitialized);
    Check(RAND_bytes(reinterpret_cast<unsigned char*>(bytes.data()), count) == 1, "No random bytes");
    return bytes;
}

// Only a missing file counts as no key. Other errors go on to the caller, so that a key which
// can't be read just now isn't replaced.
std::optional<QByteArray> StoredKey(const QString& path)
{
    try {
        return ReadFile(path, 1024);
    } catch (const Exception& error) {
        if (error.Kind() != ErrorKind::NotFound)
            throw;
        return std::nullopt;
    }
}

// The key gets its final name only once it is written and flushed, so that no other process finds
// half of it.
void MakeKey(const QString& path)
{
    QByteArray key = RandomBytes(KeyBytes);
    const auto wiping = qScopeGuard([&] { Wipe(key); });
    FileLock file(path + '.' + GuidText(QUuid::createUuid()));
    try {
        file.Write(key);
        file.Flush();
        file.Rename(path);
    } catch (const Exception& error) {
        file.Remove();
        if (error.Kind() != ErrorKind::AlreadyExists) // else another process was faster
            throw;
    }
}

/// The stored key, tied to machine and user, so that a copy of the key's file is of no use elsewhere.
QByteArray KeyOfUser(bool make)
{
    const QString path = StateFolder() + "/protection.key";
    std::optional<QByteArray> stored = StoredKey(path);
    if (make && (!stored || stored->size() != KeyBytes)) {
        if (stored)
            QFile::remove(path);
        MakeKey(path);
        // Read again instead of taken from `MakeKey`, since another process's key may have won the
        // name.
        stored = StoredKey(path);
    }
    Check(stored && stored->size() == KeyBytes, "The key of protected data is missing");
    const QByteArray place = QSysInfo::machineUniqueId() + '/' + QByteArray::number(::getuid());
    QByteArray key(KeyBytes, Qt::Uninitialized);
    const bool done =
        HMAC(EVP_sha256(), stored->constData(), KeyBytes, reinterpret_cast<const unsigned char*>(place.constData()),
             size_t(place.size()), reinterpret_cast<unsigned char*>(key.data()), nullptr);
    Wipe(*stored);
    Check(done, "No key could be derived");
    return key;
}

/// AES-256-GCM in one direction. Encrypting writes the tag, decrypting checks it.
bool Transform(bool encrypt, QByteArray key, const char* nonce, char* tag, std::span<const char> from, char* into)
{
    // OpenSSL wants unsigned and partly writable pointers, even for what it only reads.
    const auto bytes = [](auto* text) { return reinterpret_cast<unsigned char*>(const_cast<char*>(text)); };
    const std::unique_ptr<EVP_CIPHER_CTX, decltype(&EVP_CIPHER_CTX_free)> cipher(EVP_CIPHER_CTX_new(),
                                                                                 EVP_CIPHER_CTX_free);
    int length = 0;
    const bool started = cipher && EVP_CipherInit_ex(cipher.get(), EVP_aes_256_gcm(), nullptr, bytes(key.constData()),
                                                     bytes(nonce), encrypt);
    Wipe(key);
    // The order matters: decrypting needs the tag before the final step, which fails if it doesn't
    // match, and encrypting has a tag only after it. Decrypted bytes are in `into` before that
    // check, so the caller must discard them on false.
    return started && (encrypt || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_SET_TAG, TagBytes, tag)) &&
           EVP_CipherUpdate(cipher.get(), bytes(into), &length, bytes(from.data()), int(from.size())) &&
           EVP_CipherFinal_ex(cipher.get(), bytes(into) + length, &length) &&
           (!encrypt || EVP_CIPHER_CTX_ctrl(cipher.get(), EVP_CTRL_AEAD_GET_TAG, TagBytes, tag));
}

}

QByteArray Protect(const QByteArray& secret)
{
    // A secret of 5 bytes gives 12 + 16 + 5 = 33. The nonce is new for each call, as GCM must not
    // use one twice with the same key.
    QByteArray data = RandomBytes(NonceBytes) + QByteArray(TagBytes + secret.size(), Qt::Uninitialized);
    char* tag = data.data() + NonceBytes;
    Check(Transform(true, KeyOfUser(true), data.constData(), tag, secret, tag + TagBytes), "Encryption failed");
    return data;
}

QByteArray Unprotect(const QByteArray& data)
{
    // An empty secret still makes 28 bytes. Anything shorter would give a negative size below.
    Check(data.size() >= NonceBytes + TagBytes, "Protected data is incomplete");
    QByteArray secret(data.size() - NonceBytes - TagBytes, Qt::Uninitialized);
    QByteArray tag = data.sliced(NonceBytes, TagBytes);
    // Without a stored key this throws: a new one could not open old data.
    const bool isOpen = Transform(false, KeyOfUser(false), data.constData(), tag.data(),
                                  std::span(data).subspan(NonceBytes + TagBytes), secret.data());
    // Before the check, which throws and would leave the unproven text in memory.
    if (!isOpen)
        Wipe(secret);
    Check(isOpen, "Protected data was altered, or belongs to another user or machine");
    return secret;
}

}
