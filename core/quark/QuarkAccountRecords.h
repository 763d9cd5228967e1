#pragma once

#include "base/Records.h"

namespace Quillmere {

/// The Quark drive that is bound to the user's account.
struct QuarkAccount
{
    QString Status; // "bound" or "unbound"; anything else: bound, but to be authorised anew
    QString Nickname;

    RECORD(QuarkAccount, Status, Nickname)
};

/// A code to scan with the drive's phone app, which binds the drive, and how far that has come.
struct QuarkAuthorization
{
    QString FlowId;
    QString
        Status; // "starting", "pending", "exchanging", "authorized", "expired", "denied", "cancelled", "uncertain" …
    QString AuthorizeUrl;
    QString QrPngBase64;
    int ExpiresIn = 0; // seconds, like the next one
    int Interval = 3;  // between polls

    RECORD(QuarkAuthorization, Secret(FlowId), Status, Secret(AuthorizeUrl), Secret(QrPngBase64), ExpiresIn, Interval)
};

}
