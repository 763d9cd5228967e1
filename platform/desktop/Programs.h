#pragma once

#include <QStringList>

#include <vector>

namespace Quillmere {

/// An installed program that can open files.
struct Program
{
    QString Name;
    QStringList Command; // with the file in its place
};

/// Those that name the file's kind, or one that it belongs to, among theirs. Reads many files: call it on a worker.
std::vector<Program> ProgramsFor(const QString& path);

/// Waits a moment to see whether it fails: call it on a worker.
void Start(const Program& program);

}
