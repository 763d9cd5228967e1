#include "base/Files.h"
#include "tests/core/ServiceFixture.h"
#include "tests/core/pipelines/TransferSample.h"

#include <QDir>

namespace Quillmere {

namespace {

const std::vector<Sample::SampleFile> Tree = {
    {"项目/图纸/a.pdf", 1000}, {"项目/图纸/b.bin", 1'500'000}, {"项目/空文件.txt", 0}, {"项目/空/"}, {"项目/c.pdf", 10}};

/// Connections that lose the answers to some requests, and don't let others through. Requests count from 1.
class BadNetwork
{
public:
    explicit BadNetwork(const TransferSample& sample, const Clock& clock)
        : Client({Connect(sample), Connect(sample), Connect(sample)}, Deployment::OfBuild(), clock)
    {
    }

    std::set<int> Lost, Unsent;
    int Count = 0;
    QByteArray LastLost;
    const LibraryClient Client;

private:
    class Connection : public HttpClient
    {
    public:
        Connection(BadNetwork& network, std::shared_ptr<HttpClient> inner)
            : m_network(network), m_inner(std::move(inner))
        {
        }

        std::unique_ptr<HttpReply> Send(const HttpRequest& request, std::stop_token stop) override
        {
            const int number = ++m_network.Count;
            if (m_network.Unsent.contains(number))
                throw Exception(ErrorKind::Network, "Offline");
            auto reply = m_inner->Send(request, stop);
            if (!m_network.Lost.contains(number))
                return reply;
            m_network.LastLost = request.Method + " " + request.Url;
            throw Exception(ErrorKind::Network, "The answer is lost");
        }

        void Dispose() override { m_inner->Dispose(); }

    private:
        BadNetwork& m_network;
        const std::shared_ptr<HttpClient> m_inner;
    };

    std::shared_ptr<HttpClient> Connect(const TransferSample& sample)
    {
        return std::make_shared<Connection>(*this, sample.Service->Connect());
    }
};

class CloudTransfersTest : public testing::TestWithParam<const char*>
{
public:
    const TestClock Time;
};

}

TEST_P(CloudTransfersTest, CopiesAFolderWithAllThatItHolds)
{
    const TransferSample sample(GetParam(), Tree, Time);
    sample.Begin();
    sample.Run(sample.Client);
    sample.ExpectDone();
}

/// Each answer in turn. Then the next run fails too, each time at another request.
TEST_P(CloudTransfersTest, GoesOnWhateverAnswerIsLost)
{
    bool isLost = true;
    for (int lost = 1; isLost; lost++) {
        const TransferSample sample(GetParam(), Tree, Time);
        BadNetwork network(sample, Time);
        network.Lost = {lost};
        sample.Begin();
        int runs = 0;
        while (runs++ < 5 && Failure([&] { sample.Run(network.Client); })) {
            network.Lost.clear();
            network.Unsent = runs == 1 ? std::set<int>{network.Count + 1 + lost % 6} : std::set<int>{};
        }
        SCOPED_TRACE(QString("%1 %2").arg(lost).arg(network.LastLost).toStdString());
        sample.ExpectDone();
        isLost = !network.LastLost.isEmpty();
    }
}

INSTANTIATE_TEST_SUITE_P(, CloudTransfersTest, testing::Values("baidu", "quark"),
                         [](const auto& test) { return test.param; });

}
