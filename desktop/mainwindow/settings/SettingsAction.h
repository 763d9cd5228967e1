#pragma once

#include <exception>
#include <functional>

namespace Quillmere {

struct MainWindowState;

/// What a control of the settings page does. When it fails, the user reads why.
void SettingsAction(MainWindowState& state, const std::function<void()>& action);

/// For actions that take their time.
void TellSettingsFailure(MainWindowState& state, const std::exception_ptr& error);

}
