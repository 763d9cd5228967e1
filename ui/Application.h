#pragma once

class QApplication;

namespace Quillmere {

/// Gives the program its fonts, its colours and its tool tips. Call it once, before the first window.
void PrepareUi(QApplication& application);

}
