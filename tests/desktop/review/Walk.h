#pragma once

#include <ostream>
#include <vector>

namespace Quillmere {

/// The way into one state of a window, for people and for test drivers: start the program, press keys, click where its
/// files say. `tools/review` shows where each one leads.
///
/// A place in a file is a path: "account.buttons.refresh" is the button of that name, text or id. Steps are separated
/// by "; ": a key such as "Ctrl+Shift+F7", "click PLACE", "type TEXT", "choose ITEM" from the open menu, or something
/// that the next step needs: "PLACE=VALUE" waits until the file says so, "PLACE~VALUE" for a text that holds the value,
/// and "see TEXT" until the window shows it.
struct WalkRow
{
    const char* Name;
    const char* Switches;      // behind "./run Quillmere"
    const char* File;          // the window's word in its name; or the name, in the folder behind "--review-output"
    const char* Steps;         // the last ones tell the state
    const char* Reported = ""; // a part of the error that is reported on the way; else there may be none

    friend void PrintTo(const WalkRow& row, std::ostream* stream) { *stream << row.Switches; }
};

/// All ways, in the order of the windows.
const std::vector<WalkRow>& WalkRows();

}
