/*
 * Sorts a command's words into options and positionals in one pass of the constructor, then
 * answers typed questions about them. The constructor refuses unknown, repeated and valueless
 * options and a wrong number of positionals. Number formats and ranges are checked only when a
 * command asks for the option, so it has to ask before it acts.
 */
#include "cli/Arguments.h"

#include "base/Text.h"
#include "cli/CliException.h"

#include <algorithm>

namespace Quillmere {

namespace {

bool IsOption(const QString& word)
{
    return word.startsWith("--");
}

/// Reads a number that consists of digits alone. Qt's own reading allows signs and white space, too.
std::optional<qint64> ParseNumber(const QString& text)
{
    // Each test catches what the other lets through: "+5" converts but isn't plain, while an empty
    // text or one of 20 nines is plain but doesn't convert.
    const bool isPlain = std::ranges::all_of(text, [](QChar c) { return c >= '0' && c <= '9'; });
    bool fits = false;
    const qint64 number = text.toLongLong(&fits);
    return isPlain && fits ? std::optional(number) : std::nullopt;
}

CliException Missing(const QString& option)
{
    return CliException::Usage("请提供 " + option + "。");
}

}

Arguments::Arguments(const QStringList& words, qsizetype leastWords, qsizetype mostWords,
                     const QStringList& valueOptions, const QStringList& flags)
{
    const QStringList allFlags = flags + QStringList{"--json", "--non-interactive"};
    for (qsizetype i = 0; i < words.size(); i++) {
        const QString& word = words[i];
        // Has to come before `IsOption`, which "--" would pass as well. All words behind it are
        // positionals, even "--json".
        if (word == "--") {
            m_positionals += words.sliced(i + 1);
            break;
        }
        if (!IsOption(word)) {
            m_positionals += word;
        } else if (valueOptions.contains(word)) {
            // Takes the next word as the value, so "--page 2" uses up two words and "--page
            // --json" fails. A value of "-5" passes here and is refused by `ParseNumber`.
            if (++i == words.size() || IsOption(words[i]))
                throw CliException::Usage(word + " 需要参数值。");
            AddOption(word, words[i]);
        } else if (allFlags.contains(word)) {
            AddOption(word, {});
        } else {
            throw CliException::Usage("存在无法识别的选项。请运行 tarvane-cli --help。");
        }
    }
    if (m_positionals.size() < leastWords || m_positionals.size() > mostWords)
        throw CliException::Usage("位置参数数量有误。请运行 tarvane-cli --help。");
}

void Arguments::AddOption(const QString& name, const QString& value)
{
    if (Has(name))
        throw CliException::Usage(name + " 只能出现一次。");
    m_options[name] = value;
}

QString Arguments::Require(const QString& option) const
{
    const QString value = m_options.value(option);
    if (value.isEmpty())
        throw Missing(option);
    return value;
}

std::optional<int> Arguments::Integer(const QString& option, int minimum, int maximum) const
{
    // Empty means only that the option is absent; a malformed value throws. Callers can thus use
    // `value_or` without hiding a typing error.
    if (!Has(option))
        return {};
    const std::optional<qint64> number = ParseNumber(m_options[option]);
    if (!number || number < minimum || number > maximum)
        throw CliException::Usage(QString("%1 需要 %2 至 %3 之间的整数。").arg(option).arg(minimum).arg(maximum));
    // The cast loses nothing, as the number lies between two ints.
    return int(*number);
}

int Arguments::RequireInteger(const QString& option, int minimum, int maximum) const
{
    if (const std::optional<int> number = Integer(option, minimum, maximum))
        return *number;
    throw Missing(option);
}

std::optional<qint64> Arguments::Long(const QString& option) const
{
    if (!Has(option))
        return {};
    if (const std::optional<qint64> number = ParseNumber(m_options[option]))
        return number;
    throw CliException::Usage(option + " 需要非负整数。");
}

QUuid Arguments::ParseGuid(const QString& value, const QString& name)
{
    const std::optional<QUuid> id = Quillmere::ParseGuid(value);
    // The hyphenated form has 32 digits and 4 hyphens, so one in braces, with 38 characters, is
    // refused. White space around it doesn't count.
    if (!id || id->isNull() || value.trimmed().size() != 36)
        throw CliException::Usage(name + " 需要有效的 UUID。");
    return *id;
}

}
