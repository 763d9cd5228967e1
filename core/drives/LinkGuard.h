#pragma once

#include <QString>

namespace Quillmere {

/// Throws `message` when the path, or a folder above it, is a link: what comes from a drive must not end up elsewhere
/// than it says.
void RefuseLinks(const QString& path, const QString& message = "保存位置包含链接，请选择实际文件夹。");

}
