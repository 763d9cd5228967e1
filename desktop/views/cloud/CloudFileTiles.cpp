/*
 * Lays out a cloud file as a tile: an icon, the name with its extension beside it, and the kind or
 * size below. MakeTile builds the elements once and returns them with a function that fills them
 * from the bound file, so whatever differs between files has to be set in that function.
 */
#include "desktop/views/cloud/CloudFileTiles.h"

#include "core/service/Display.h"
#include "desktop/shell/FileCells.h"
#include "desktop/shell/FilePresentation.h"
#include "ui/Border.h"

#include <algorithm>

namespace Quillmere {

namespace {

constexpr int TextWidth = 128;
constexpr int ExtensionWidth = 40;

ListCell MakeTile(Bound<CloudFile> file)
{
    const Properties quiet{.FontSize = 12, .Foreground = Colors::Secondary, .V = Center};
    auto* icon = new FileTypeIcon(32);
    auto* name = new TextBlock({}, {.FontSize = 14, .Foreground = Colors::Text, .V = Center});
    auto* extension = new TextBlock({}, quiet);
    auto* detail = new TextBlock({}, quiet);
    extension->Set({.MaxWidth = ExtensionWidth});
    auto* texts = new Rows("19,16", {.V = Center}, {new Columns("auto,auto", {name, extension}), detail});
    auto* tile = new Border({.Padding = {8, 0}}, new Columns("32,*", {.Spacing = 8}, {icon, texts}));
    return {tile, [=] {
                const FileNameParts parts = FileNameParts::From(file->Name, file->IsDirectory);
                icon->Bind(file->IsDirectory, parts.Extension);
                name->SetText(parts.Name);
                // The name gives up about 8 pixels for each character of the extension, at most
                // 40. With 4 characters it keeps 128 - 32 = 96, with 5 or more 88.
                name->Set({.MaxWidth = TextWidth - std::min(ExtensionWidth, 8 * int(parts.Extension.size()))});
                extension->SetText(parts.Extension);
                // Set both ways, as the same tile may have shown a file with an extension before.
                extension->Show(!parts.Extension.isEmpty());
                detail->SetText(file->IsDirectory ? "文件夹" : Display::Size(file->SizeBytes));
                tile->Set({.ToolTip = file->Name});
            }};
}

}

CloudFileTiles::CloudFileTiles(ListItems<CloudFile>& files)
    : TileView(files, {184, 56}, MakeTile, {.Background = Colors::White, .Padding = 4})
{
}

}
