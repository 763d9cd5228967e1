#pragma once

#include "sampleservice/drives/DriveRecords.h"

namespace Quillmere::Sample {

/// A file by its path: "工程资料/图纸.pdf". A path that ends with a slash is an empty folder.
struct SampleFile
{
    QString Path;
    qint64 SizeBytes = 0;
    QString Content = ""; // a description for `Contents`; without one it is noise
};

/// Many small files in one folder.
std::vector<SampleFile> ManyFiles(const QString& folder, int count);

/// The files and their folders, with ids. Each folder comes before what it holds.
std::vector<DriveFile> MakeTree(const std::vector<SampleFile>& files, const DateTime& now);

}
