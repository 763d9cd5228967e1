#pragma once

#include "ui/Tasks.h"

namespace Quillmere {

class Account;
class LibraryClient;
struct RemoteWrites;
class Window;

/// What the dialogs about the user's Quark drive need of the main window.
struct QuarkServices
{
    std::shared_ptr<LibraryClient> Client;
    Account& User;
    RemoteWrites& Writes;
    /// Tells the user what couldn't be done.
    std::function<void(const QString& text)> Notify;
};

// Whoever isn't signed in is asked to sign in instead. The account tells when the drive may be another than before.

/// Binds a drive by a code that the user scans.
Task<> BindQuark(Window* owner, QuarkServices services);
/// Binds a drive for what can't go on without one. Returns whether there is one now, and there was none before: the
/// service may call a drive bound and refuse it all the same.
Task<bool> RequireQuark(Window* owner, QuarkServices services);

/// Unbinds the drive; binds one when there is none.
Task<> QuarkAccountDialog(Window* owner, QuarkServices services);

}
