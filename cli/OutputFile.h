#pragma once

#include <QString>

namespace Quillmere {

/// A new file that takes its name only when it is complete. Until then it lies in a work folder beside it, which goes
/// with this object. Failures are a `CliException::File`.
class OutputFile
{
public:
    /// Refuses a path at which nothing can be saved.
    explicit OutputFile(const QString& path);
    ~OutputFile();
    OutputFile(const OutputFile&) = delete;

    const QString& FinalPath() const { return m_finalPath; }
    /// Where to write. The partial file of a download may lie beside it.
    QString TemporaryPath() const { return m_workFolder + "/content"; }

    void Commit() const;

private:
    QString m_finalPath;
    QString m_workFolder;
};

}
