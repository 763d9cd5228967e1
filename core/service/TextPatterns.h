#pragma once

#include <QRegularExpression>

namespace Quillmere {

struct Deployment;

/// A standard's number in the name of a submitted file, as the groups `prefix`, `kind`, `number` and `year`.
const QRegularExpression& StandardNumberPattern();

/// What stands between the parts of such a name.
const QRegularExpression& FilenameSeparators();

/// The characters that XML, and so a workbook, can't hold.
const QRegularExpression& InvalidXml();

/// Extraction codes beside share links; group 1 is the code.
const QRegularExpression& Codes();

/// Public share links of the drives in free text. Each call makes a new pattern: keep it. The last one takes whatever
/// follows the share's "/s/".
QRegularExpression BaiduShareLinkPattern(const Deployment& deployment);
QRegularExpression QuarkShareLinkPattern(const Deployment& deployment);
QRegularExpression AnyShareLinkPattern(const Deployment& deployment);

}
