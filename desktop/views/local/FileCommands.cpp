#include "desktop/views/local/FileCommands.h"

#include <algorithm>

namespace Quillmere {

using enum FileCommand;

namespace {

const MenuItem Separator;

MenuItem Item(FileCommand command, const char* text, bool isEnabled = true)
{
    return {int(command), text, isEnabled};
}

MenuItem ItemForNewFolder()
{
    return Item(NewFolder, "新建文件夹\tCtrl+Shift+N");
}

void Append(std::vector<MenuItem>& menu, const std::vector<MenuItem>& items)
{
    menu.insert(menu.end(), items.begin(), items.end());
}

std::vector<MenuItem> ItemsForEntries(const FileChoice& choice, const FileMenuState& state)
{
    const bool isOne = choice.IsOne(), isOneFile = choice.IsOneFile();
    std::vector<MenuItem> menu = {Item(Open, "打开\tEnter", isOne),
                                  Item(OpenWith, "打开方式…", isOneFile),
                                  Item(Reveal, "在文件夹中显示", isOne),
                                  Separator,
                                  Item(Cut, "剪切\tCtrl+X"),
                                  Item(Copy, "复制\tCtrl+C"),
                                  Item(Paste, "粘贴\tCtrl+V", state.CanPaste && !choice.Folder.isEmpty()),
                                  Item(CopyPath, "复制完整路径"),
                                  Separator,
                                  Item(Rename, "重命名\tF2", isOne),
                                  Separator,
                                  Item(Recycle, "移到回收站\tDelete"),
                                  Separator};
    if (state.CanUpload)
        menu.push_back(Item(Upload, "上传到网盘…"));
    if (state.CanSubmit)
        menu.push_back(Item(Submit, "投稿所选文件…", !choice.FilePaths().isEmpty()));
    if (state.CanUpload || state.CanSubmit)
        menu.push_back(Separator);
    Append(menu,
           {Item(EditNotes, "编辑标签与备注…", isOneFile), Item(Properties, "属性\tAlt+Enter", isOne), Separator});
    if (state.IsSuggested && !choice.Folder.isEmpty())
        menu.push_back(ItemForNewFolder());
    return menu;
}

std::vector<MenuItem> ItemsForPlace(const FileChoice& choice, const FileMenuState& state)
{
    std::vector<MenuItem> menu;
    if (!choice.Folder.isEmpty())
        menu = {Item(Paste, "粘贴\tCtrl+V", state.CanPaste), ItemForNewFolder(), Separator};
    Append(menu, {Item(Refresh, "刷新\tF5"), Separator});
    return menu;
}

struct Key
{
    Qt::KeyboardModifiers Modifiers;
    int Code;
    FileCommand Command;
};

const Key Keys[] = {
    {Qt::ControlModifier, Qt::Key_C, Copy},
    {Qt::ControlModifier, Qt::Key_X, Cut},
    {Qt::ControlModifier, Qt::Key_V, Paste},
    {Qt::ControlModifier | Qt::ShiftModifier, Qt::Key_N, NewFolder},
    {Qt::AltModifier, Qt::Key_Return, Properties},
    {Qt::AltModifier, Qt::Key_Enter, Properties},
    {{}, Qt::Key_Return, Open},
    {{}, Qt::Key_Enter, Open},
    {{}, Qt::Key_F2, Rename},
    {{}, Qt::Key_Delete, Recycle},
};

}

QStringList FileChoice::Paths() const
{
    QStringList paths;
    for (const LocalEntry& entry : Entries)
        paths += entry.File.Path;
    return paths;
}

QStringList FileChoice::FilePaths() const
{
    QStringList paths;
    for (const LocalEntry& entry : Entries)
        if (!entry.File.IsDirectory)
            paths += entry.File.Path;
    return paths;
}

std::vector<MenuItem> MenuFor(const FileChoice& choice, const FileMenuState& state)
{
    std::vector<MenuItem> menu = choice.Entries.empty() ? ItemsForPlace(choice, state) : ItemsForEntries(choice, state);
    Append(menu, {Item(AddFolder, "添加本地文件夹…"), Item(ManageFolders, "管理本地文件夹…", state.HasFolders)});
    return menu;
}

FileCommand CommandFor(const KeyPress& key)
{
    const auto* const found = std::ranges::find_if(Keys, [&](const Key& each) {
        return each.Code == key.Key && (key.Modifiers & each.Modifiers) == each.Modifiers;
    });
    return found == std::end(Keys) ? None : found->Command;
}

}
