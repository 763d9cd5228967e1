#pragma once

#include <QMap>
#include <QStringList>
#include <QUuid>

#include <optional>

namespace Quillmere {

/// The words behind a command, taken apart as the command declares them. Every complaint is a `CliException::Usage`.
class Arguments
{
public:
    /// `--json` and `--non-interactive` are flags of every command.
    Arguments(const QStringList& words, qsizetype leastWords, qsizetype mostWords, const QStringList& valueOptions = {},
              const QStringList& flags = {});

    const QMap<QString, QString>& Options() const { return m_options; }
    const QStringList& Positionals() const { return m_positionals; }

    bool Has(const QString& option) const { return m_options.contains(option); }
    /// The option's value; an empty one counts as missing.
    QString Require(const QString& option) const;
    std::optional<int> Integer(const QString& option, int minimum, int maximum) const;
    int RequireInteger(const QString& option, int minimum, int maximum) const;
    std::optional<qint64> Long(const QString& option) const;

    /// Reads a GUID: only in the hyphenated form, and not all zeros. `name` is what the user calls it.
    static QUuid ParseGuid(const QString& value, const QString& name);

private:
    void AddOption(const QString& name, const QString& value);

    QMap<QString, QString> m_options; // a flag's value is null
    QStringList m_positionals;
};

}
