#pragma once

#include <QByteArray>
#include <QStringList>

namespace Quillmere {

/// The servers and the update key that the build sets. Programs read them at their start and pass them on.
struct Deployment
{
    QByteArray ServiceOrigin;       // "https://host/", always port 443
    QStringList FileServerSuffixes; // domains of the drive's file servers, each with its leading dot
    QByteArray FileServerUserAgent;
    QString BaiduShareHost; // of public share links
    QString QuarkShareHost;
    QStringList AvatarDomains; // where the users' pictures in the Baidu drive lie, also on hosts inside them
    QByteArray UpdateKey;      // the publisher's public key in PEM; empty: there are no updates

    static Deployment OfBuild();
};

/// The address without its path: "https://host/".
QByteArray OriginOf(const QByteArray& address);

}
