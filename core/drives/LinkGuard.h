#pragma once

#include <QString>

namespace Quillmere {

/// Throws "保存位置包含链接，请选择实际文件夹。" when the path, or a folder above it, is a link: what a share brings
/// must not end up elsewhere than it says.
void RefuseLinks(const QString& path);

}
