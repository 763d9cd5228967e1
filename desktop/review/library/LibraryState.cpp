#include "desktop/review/library/LibraryState.h"

#include "desktop/review/library/ReviewedLibrary.h"

#include <QCoreApplication>

namespace Quillmere {

LibraryState LibraryState::Of(ReviewedLibrary& window)
{
    const LibraryFixtures& fixtures = window.Fixtures();
    return {.ProcessId = QCoreApplication::applicationPid(),
            .Handle = HandleOf(&window),
            .Account = AccountState::Of(window, *fixtures.Accounts),
            .Download = DownloadState::Of(window, fixtures.Downloads.get()),
            .Connection = window.State().Status};
}

}
