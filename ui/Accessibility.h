#pragma once

class QString;
class QWidget;

namespace Quillmere {

/// Lets screen readers read and press the kit's elements.
void DescribeElementsToScreenReaders();

/// Lets screen readers say what has appeared without the user going there, such as a notice or how an operation ended.
void Announce(const QWidget* window, const QString& text);

}
