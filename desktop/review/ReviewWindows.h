#pragma once

#include "desktop/mainwindow/LibraryWindow.h"

namespace Quillmere {

/// Runs in which people and test drivers look at the program's windows, in every state, without a service, an account
/// or money. The command line chooses them. Null when it doesn't. `setup` is what the main window has in other runs.
/// `clock` is that of the fixtures, and `connect` makes new connections to the real service.
///
/// What a driver sees is a contract: switches, keys, scenarios, and the files that tell what is shown.
std::unique_ptr<Window> CreateReviewWindow(const QStringList& arguments, const LibraryWindow::Setup& setup,
                                           const Clock& clock, const std::function<HttpClients()>& connect = {});

/// Whether that window has folders of its own, so that the user's home needn't exist.
bool IsReviewWithoutHome(const QStringList& arguments);

}
