#pragma once

namespace Quillmere {

/// Lets screen readers read and press the kit's elements.
void DescribeElementsToScreenReaders();

}
