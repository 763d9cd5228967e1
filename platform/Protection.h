#pragma once

#include <QByteArray>

namespace Quillmere {

/// Encrypts a secret to be stored, so that only this user on this machine can read it again.
QByteArray Protect(const QByteArray& secret);

/// Data that was altered, or comes from another user or machine, is `ErrorKind::Crypto`. The caller wipes the result.
QByteArray Unprotect(const QByteArray& data);

}
