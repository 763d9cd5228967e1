/*
 * Opens a stored sealed ticket with a stored private key and checks the fields that come out. Then
 * it changes one thing at a time in a copy of the ticket and expects the same refusal code for
 * each change.
 */
#include "core/pipelines/submissions/UploadEnvelopes.h"

#include "base/Files.h"
#include "base/Json.h"
#include "tests/core/ServiceFixture.h"

#include <openssl/pem.h>

namespace Quillmere {

namespace {

const QString Files = TEST_FILES "/pipelines/submissions/";

UploadKey ReadKey()
{
    const QByteArray pem = ReadFile(Files + "SealedUpload.pem");
    // The BIO reads straight from the bytes of pem and doesn't copy them, so pem has to live until
    // the key is parsed.
    const std::unique_ptr<BIO, int (*)(BIO*)> text(BIO_new_mem_buf(pem.constData(), int(pem.size())), BIO_free);
    return {PEM_read_bio_PrivateKey(text.get(), nullptr, nullptr, nullptr), EVP_PKEY_free};
}

}

/// Python's "cryptography" has made key and envelope.
TEST(UploadEnvelopes, OpensWhatAnotherProgramHasSealed)
{
    const UploadKey key = ReadKey();
    const auto ticket = *ReadJson<SubmissionTicket>(ReadFile(Files + "SealedUpload.json"));
    const SubmissionDescriptor upload = OpenUploadEnvelope(ticket, key);
    EXPECT_EQ(upload.UploadId, "N1-标准");
    EXPECT_EQ(upload.AccessToken, "token");
    EXPECT_EQ(upload.MissingParts, List({0, 2}));

    const auto refuses = [&](auto change) {
        SubmissionTicket changed = ticket;
        change(changed);
        return ServiceFixture::Refusal([&] { OpenUploadEnvelope(changed, key); }).Code ==
               "SUBMISSION_UPLOAD_UNAVAILABLE";
    };
    // Gives well-formed Base64 of the wanted number of bytes, so that it's the length that is
    // wrong and not the encoding.
    const auto base64 = [](qsizetype size) { return QString::fromLatin1(QByteArray(size, 'x').toBase64()); };
    // The envelope itself is untouched here. Opening fails because it is bound to the id of the
    // ticket.
    EXPECT_TRUE(refuses([](SubmissionTicket& changed) { changed.Id += "0"; })) << "it was sealed for another one";
    EXPECT_TRUE(refuses([](SubmissionTicket& changed) { changed.Envelope.reset(); }));
    EXPECT_TRUE(refuses([](SubmissionTicket& changed) { changed.Envelope->Ciphertext.replace(0, 1, "A"); }));
    EXPECT_TRUE(refuses([](SubmissionTicket& changed) { changed.Envelope->Key = "?"; }));
    // Sizes are in bytes before the encoding. The last one is a single byte more than 32 KiB.
    for (const qsizetype size : {0, 15, 16, 32'769})
        EXPECT_TRUE(refuses([&](SubmissionTicket& changed) { changed.Envelope->Ciphertext = base64(size); }));
    // One byte less and one byte more than 12.
    for (const qsizetype size : {11, 13})
        EXPECT_TRUE(refuses([&](SubmissionTicket& changed) { changed.Envelope->Nonce = base64(size); }));
}

}
