#pragma once

#include <exception>
#include <functional>

namespace Quillmere {

struct MainWindowState;

/// Runs an action that changes the settings. When it fails, the user reads why.
void SettingsAction(MainWindowState& state, const std::function<void()>& action);

/// Tells the user why an action has failed, as `SettingsAction` does. For actions that run as tasks.
void TellSettingsFailure(MainWindowState& state, const std::exception_ptr& error);

}
