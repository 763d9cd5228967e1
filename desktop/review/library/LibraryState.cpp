#include "desktop/review/library/LibraryState.h"

#include "desktop/review/library/ReviewedLibrary.h"

#include <QCoreApplication>

namespace Quillmere {

LibraryState LibraryState::Of(ReviewedLibrary& window)
{
    const LibraryFixtures& fixtures = window.Fixtures();
    return {.ProcessId = QCoreApplication::applicationPid(),
            .Handle = HandleOf(&window),
            .CloudContextMenuRequests = window.CloudMenus(),
            .Download = DownloadState::Of(window, fixtures.Downloads.get()),
            .Cloud = CloudState::Of(window),
            .CloudFixture = fixtures.Drives ? std::optional(CloudServiceState::Of(*fixtures.Drives)) : std::nullopt,
            .Connection = window.State().Status};
}

}
