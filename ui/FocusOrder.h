#pragma once

class QWidget;

namespace Quillmere {

/// Where Tab and Shift+Tab lead: through the fields and buttons of a window in the order in which they stand in its
/// elements, whenever they were made. Null when there is none.
QWidget* NextTabStop(const QWidget* window, bool next);

bool MoveFocus(const QWidget* window, bool next);

}
