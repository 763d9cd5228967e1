#pragma once

#include "core/service/Patience.h"
#include "desktop/views/ViewContext.h"

#include <memory>

namespace Quillmere {

class Account;
class LibraryClient;
struct RemoteWrites;

/// What the view of the user's cloud drives uses of the main window.
struct CloudContext
{
    ViewContext View;
    std::shared_ptr<LibraryClient> Client;
    Account& User;
    RemoteWrites& Writes;
    /// How long uploads, transfers and the like put up with lost connections.
    Quillmere::Patience Patience;
    /// What the user reads beside the title.
    QString Status = "";
    /// Whether the user looks at files as tiles; kept by the window.
    bool& AsTiles;
};

}
