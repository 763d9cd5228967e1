#pragma once

#include "cli/Program.h"
#include "core/LibraryClient.h"
#include "sampleservice/SampleService.h"
#include "tests/core/ServiceFixture.h"

#include <QTemporaryDir>

#include <unistd.h>

namespace Quillmere {

/// Runs commands in this process, on streams in memory and a home of their own. The service gives `Answer`.
class CliFixture : public ServiceFixture
{
public:
    explicit CliFixture(const std::optional<HttpClients>& http = {})
        : Client(http.value_or(HttpClients{Http, Http, Http, Http}), Settings, Time)
    {
        qputenv("XDG_STATE_HOME", Home.filePath("state").toUtf8());
    }
    ~CliFixture() override { qunsetenv("XDG_STATE_HOME"); }

    /// Returns the exit code. In the line, ␣ is a space within a word, and ∅ an empty word.
    int Run(const QString& line, const QByteArray& input = {})
    {
        int pipe[2];
        EXPECT_EQ(::pipe(pipe), 0);
        EXPECT_EQ(::write(pipe[1], input.constData(), size_t(input.size())), input.size());
        ::close(pipe[1]);
        const int code = Run(line, ConsoleInput(pipe[0]));
        ::close(pipe[0]);
        return code;
    }

    int Run(const QString& line, const ConsoleInput& input)
    {
        QStringList words = line.split(' ');
        words.replaceInStrings("␣", " ");
        words.replaceInStrings("∅", "");
        Output.clear();
        Errors.clear();
        const CliOutput output([this](const QByteArray& text) { Output += text; },
                               [this](const QByteArray& text) { Errors += text; });
        return Program{Client, Session, input, output, Stop.get_token()}.Run(words);
    }

    /// What the last command's error says.
    CliError Error() const { return ReadJson<CliFailure>(Errors)->Error.value(); }

    QTemporaryDir Home;
    const SessionStore Session{[this] { return Home.path(); }};
    const LibraryClient Client;
    std::stop_source Stop;
    QByteArray Output;
    QByteArray Errors;
};

/// The same on the sample service, with a signed-in user.
class CliOnSampleService : public CliFixture
{
public:
    CliOnSampleService()
        : CliOnSampleService(std::make_shared<SampleService>(Deployment::OfBuild(), SampleOptions{.Session = "s"}))
    {
    }

    const std::shared_ptr<SampleService> Service;

private:
    explicit CliOnSampleService(const std::shared_ptr<SampleService>& service)
        : CliFixture(service->ConnectAll()), Service(service)
    {
        Session.Save("s");
    }
};

}
