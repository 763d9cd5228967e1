#pragma once

#include "core/service/CloudFiles.h"
#include "ui/TileView.h"

namespace Quillmere {

/// The files of a drive as tiles.
class CloudFileTiles : public TileView<CloudFile>
{
public:
    explicit CloudFileTiles(ListItems<CloudFile>& files);
};

}
