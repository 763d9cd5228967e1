#include "cli/Password.h"

#include "base/Text.h"
#include "cli/CliException.h"
#include "cli/Program.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

/// A password in UTF-8, counted in UTF-16 units. It grows in one place in memory, which is wiped in any case.
class PasswordText
{
public:
    PasswordText() { m_text.reserve(MostBytes); }
    ~PasswordText() { Wipe(m_text); }

    bool IsFull() const { return m_units > Longest || m_text.size() == MostBytes; }

    void Add(char byte)
    {
        m_text += byte;
        m_units += UnitsBegunBy(byte);
    }

    void RemoveLast()
    {
        for (int units = 0; units == 0 && !m_text.isEmpty(); m_text.chop(1)) {
            units = UnitsBegunBy(m_text.back());
            m_units -= units;
            m_text.back() = 0;
        }
    }

    QString Take()
    {
        if (IsFull())
            throw CliException::Usage("密码长度超出限制。");
        return QString::fromUtf8(m_text);
    }

private:
    /// How many UTF-16 units begin with the byte: none within a character, two when the character is beyond 16 bits.
    static int UnitsBegunBy(char byte) { return (byte & 0xC0) == 0x80 ? 0 : quint8(byte) >= 0xF0 ? 2 : 1; }

    static constexpr int Longest = 256;
    static constexpr int MostBytes = 4 * Longest; // more than the longest has; only what isn't text gets there

    QByteArray m_text;
    int m_units = 0;
};

/// The line end behind the prompt, since that of the user isn't shown.
struct LineEnd
{
    ~LineEnd() { Output.Prompt("\n"); }
    const CliOutput& Output;
};

char ReadKey(const Program& program)
{
    if (const std::optional<char> key = program.Input.Read(program.Stop))
        return *key;
    throw Exception(ErrorKind::Io, "The terminal was closed");
}

/// Skips what arrows and the like send behind Escape; the key Escape comes alone.
void SkipKeySequence(const Program& program)
{
    if (!program.Input.IsReady(20ms))
        return;
    const char kind = ReadKey(program);
    if (kind != '[' && kind != 'O')
        return;
    while (program.Input.IsReady(20ms)) {
        const char next = ReadKey(program);
        if (next >= '@' && next != '[') // the letter that ends it
            return;
    }
}

}

QString ReadPasswordFromTerminal(const Program& program, const Arguments& arguments)
{
    if (!program.Input.IsTerminal() || arguments.Has("--non-interactive"))
        throw CliException::Usage("请在终端输入密码，或用 --password-stdin 从受控输入读取。");
    const auto hiding = program.Input.HideTyping();
    const LineEnd lineEnd{program.Output};
    program.Output.Prompt("密码：");
    for (PasswordText password;;) {
        switch (const char key = ReadKey(program)) {
        case '\r':
        case '\n': return password.Take();
        case 0x03: throw CliException::Canceled(); // Ctrl+C
        case '\b':
        case 0x7F: password.RemoveLast(); break;
        case 0x1B: SkipKeySequence(program); break;
        default:
            if (quint8(key) >= ' ')
                password.Add(key);
            if (password.IsFull())
                return password.Take();
        }
    }
}

QString ReadPasswordFromPipe(const Program& program)
{
    if (program.Input.IsTerminal())
        throw CliException::Usage("--password-stdin 需要重定向标准输入。");
    PasswordText password;
    char last = 0;
    while (!password.IsFull()) {
        const std::optional<char> next = program.Input.Read(program.Stop);
        if (!next || next == '\n')
            break;
        password.Add(last = *next);
    }
    if (last == '\r') // of a line that another system wrote
        password.RemoveLast();
    return password.Take();
}

}
