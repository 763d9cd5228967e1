#pragma once

#include "base/Records.h"

namespace Quillmere {

/// One file of a release.
struct UpdateFile
{
    QString Path; // in the version's folder
    qint64 Size = 0;
    QString Sha256; // 64 hexadecimal digits

    RECORD(UpdateFile, Path, Size, Sha256)
};

/// What the publisher says of a release.
struct UpdateManifest
{
    int Schema = 0;
    QString Product;
    QString Version;     // for people
    qint64 Sequence = 0; // orders the releases
    QString Rid;         // the system that it is for
    int Protocol = 0;
    int DataSchema = 0;
    QString Url; // of the package, a zip container with all files
    qint64 Size = 0;
    QString Sha256;
    DateTime IssuedAt;
    DateTime ExpiresAt; // until then it is accepted from the feed
    QString Notes;      // for the user
    List<UpdateFile> Files;

    RECORD(UpdateManifest, Schema, Product, Version, Sequence, Rid, Protocol, DataSchema, Url, Size, Sha256, IssuedAt,
           ExpiresAt, Notes, Files)
};

/// How a manifest travels and is kept. The same text is the feed, lies beside a package and in each version's folder,
/// and is verified wherever it is read.
struct SignedUpdate
{
    QString Payload;   // the manifest's JSON in Base64
    QString Signature; // over exactly those bytes, likewise

    RECORD(SignedUpdate, Payload, Signature)
};

}
