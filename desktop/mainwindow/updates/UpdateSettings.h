#pragma once

namespace Quillmere {

class StackPanel;
class UpdateController;

/// Adds to the settings which version runs, how far its update is, and what the user can do about that.
void AddUpdateSettings(StackPanel& content, UpdateController& updates);

}
