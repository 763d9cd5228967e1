#pragma once

#include <QString>

#include <ostream>

/// Lets failed expectations show texts. Every test program includes this.
inline void PrintTo(const QString& text, std::ostream* out)
{
    *out << '"' << text.toStdString() << '"';
}

inline void PrintTo(const QByteArray& text, std::ostream* out)
{
    *out << '"' << text.toStdString() << '"';
}
