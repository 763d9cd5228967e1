/*
 * Puts a sample service behind the library clients, with the fixture's own Answer as its override.
 * The first Connect makes the service, and later clients share it.
 */
#include "desktop/review/Fixture.h"

#include "base/Errors.h"
#include "core/LibraryClient.h"
#include "ui/Tasks.h"

#include <QScopeGuard>

namespace Quillmere {

std::shared_ptr<LibraryClient> Fixture::Connect()
{
    const Deployment deployment = Deployment::OfBuild();
    if (!m_service) {
        // Held weakly, since the fixture owns the service and the service is given this function:
        // a strong pointer could keep both alive for ever.
        const auto answer = [self = weak_from_this()](Sample::Call& call,
                                                      const Wait& wait) -> std::optional<Sample::Answer> {
            const std::shared_ptr<Fixture> fixture = self.lock();
            if (!fixture)
                Disconnect("The review has ended");
            // Runs when Answer has returned or thrown. The fixture may be gone by the time the UI
            // thread gets to it, hence the second lock.
            const auto tell = qScopeGuard([self] {
                PostToUiThread([self] {
                    if (const std::shared_ptr<Fixture> fixture = self.lock())
                        fixture->Answered();
                });
            });
            return fixture->Answer(call, wait);
        };
        m_service = std::make_shared<SampleService>(deployment, SampleOptions{.Override = answer}, m_clock);
    }
    return std::make_shared<LibraryClient>(m_service->ConnectAll(), deployment);
}

QUuid Fixture::Id(int number)
{
    // Padded to 12 digits: 7 ends in 000000000007.
    return QUuid(QString("00000000-0000-0000-0000-%1").arg(number, 12, 10, QChar('0')));
}

void Fixture::Disconnect(const char* reason)
{
    throw Exception(ErrorKind::Network, reason);
}

}
