#pragma once

#include "core/quark/UploadRecords.h"
#include "sampleservice/Content.h"

namespace Quillmere::Sample {

/// SHA-1's five words after some bytes of a file, as the uploads to the Quark drive write them.
QString Sha1StateText(const List<quint32>& words);

/// Whether an upload has the digests that were announced, and those states before its parts. Only small files are read
/// for that: large ones are for measurements, which this would spoil.
bool IsAsAnnounced(const Content& file, const QuarkUploadStart& announced, int partSize,
                   const std::map<int, QString>& states);

}
