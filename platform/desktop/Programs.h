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

/// The programs that open the file's kind, or a more general one. Reads many files: call it on a worker.
std::vector<Program> ProgramsFor(const QString& path);

/// Starts the program, and waits a moment to see whether it fails: call it on a worker.
void Start(const Program& program);

}
