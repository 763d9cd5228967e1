// Only these functions of OpenSSL let one look at a digest that isn't complete.
#define OPENSSL_SUPPRESS_DEPRECATED

#include "sampleservice/drives/UploadCheck.h"

#include "base/Digest.h"

#include <openssl/sha.h>

#include <QStringList>

namespace Quillmere::Sample {

static constexpr qint64 LargestRead = 256 * 1024 * 1024;

QString Sha1StateText(const List<quint32>& words)
{
    QStringList texts;
    for (const quint32 word : words)
        texts.push_back(QString::number(word));
    return texts.join(' ');
}

bool IsAsAnnounced(const Content& file, const QuarkUploadStart& announced, int partSize,
                   const std::map<int, QString>& states)
{
    if (file.Size > LargestRead)
        return true;
    Digest sha256(Digest::Sha256), sha1(Digest::Sha1), md5(Digest::Md5);
    SHA_CTX state;
    SHA1_Init(&state);
    QByteArray buffer(partSize, 0);
    for (const auto& [number, expected] : states) {
        const qint64 offset = qint64(number - 1) * partSize;
        const std::span part(buffer.data(), size_t(std::min<qint64>(partSize, file.Size - offset)));
        file.Copy(offset, part);
        if (number > 1 && expected != Sha1StateText({state.h0, state.h1, state.h2, state.h3, state.h4}))
            return false;
        SHA1_Update(&state, part.data(), part.size());
        for (Digest* digest : {&sha256, &sha1, &md5})
            digest->Add(part);
    }
    return sha256.Take().toHex() == announced.Sha256.toLatin1() && sha1.Take().toHex() == announced.Sha1.toLatin1() &&
           md5.Take().toHex() == announced.Md5.toLatin1();
}

}
