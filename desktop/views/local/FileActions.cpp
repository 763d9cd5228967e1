#include "desktop/views/local/FileActions.h"

#include "base/Errors.h"
#include "desktop/shell/NotificationHost.h"
#include "desktop/shell/UserMessages.h"
#include "desktop/views/ViewContext.h"
#include "desktop/views/local/FileQuestions.h"
#include "desktop/views/local/LocalBrowser.h"

using namespace std::chrono_literals;

namespace Quillmere {

namespace {

constexpr auto LongestWait = 10s; // with a disk that doesn't answer
constexpr char Opening[] = "Open";

}

FileActions::FileActions(const ViewContext& context, LocalLibrary& library, LocalBrowser& browser)
    : m_context(context), m_library(library), m_browser(browser)
{
}

void FileActions::Do(Task<> action, const char* operation)
{
    Spawn(this, [](FileActions* self, Task<> action, const char* operation) -> Task<> {
        try {
            co_await action;
        } catch (const std::exception&) {
            self->m_browser.Tell(UserMessages::For(std::current_exception(), operation), NotificationKind::Error,
                                 operation);
        }
    }(this, std::move(action), operation));
}

void FileActions::Run(FileCommand command, const FileChoice& choice)
{
    using enum FileCommand;
    static const std::map<FileCommand, Task<> (FileActions::*)(LocalFile)> forOne = {
        {OpenWith, &FileActions::OpenWith},
        {Reveal, &FileActions::Reveal},
        {Properties, &FileActions::ShowProperties},
        {EditNotes, &FileActions::EditNotes},
        {Rename, &FileActions::Rename},
    };
    static const std::map<FileCommand, Task<> (FileActions::*)(QStringList)> forAll = {
        {Cut, &FileActions::Cut},         {Copy, &FileActions::Copy},     {CopyPath, &FileActions::CopyPaths},
        {Recycle, &FileActions::Recycle}, {Upload, &FileActions::Upload},
    };
    static const std::map<FileCommand, Task<> (FileActions::*)(QString)> forFolder = {
        {Paste, &FileActions::Paste},
        {NewFolder, &FileActions::NewFolder},
    };
    if (const auto one = forOne.find(command); one != forOne.end() && choice.IsOne())
        Do((this->*one->second)(choice.Entries[0].File));
    else if (const auto all = forAll.find(command); all != forAll.end() && !choice.Entries.empty())
        Do((this->*all->second)(choice.Paths()));
    else if (const auto folder = forFolder.find(command); folder != forFolder.end() && !choice.Folder.isEmpty())
        Do((this->*folder->second)(choice.Folder));
    else if (command == Open && !choice.Entries.empty())
        OpenEntry(choice.Entries[0]);
    else
        RunAnywhere(command, choice);
}

void FileActions::RunAnywhere(FileCommand command, const FileChoice& choice)
{
    if (command == FileCommand::Submit)
        Do(Submit(choice.FilePaths()));
    else if (command == FileCommand::Refresh)
        m_browser.Refresh();
    else if (command == FileCommand::AddFolder)
        Do(AddFolder());
    else if (command == FileCommand::ManageFolders)
        Do(ManageFolders(&m_context.Frame, m_library.Folders, ForFolders()));
}

FolderActions FileActions::ForFolders()
{
    return {.Add = [this] { Do(AddFolder()); },
            .Remove = [this](const QString& folder) { Do(m_library.RemoveFolder(folder)); },
            .Show = [this](const QString& folder) { Do(LocalShell::Open(&m_context.Frame, folder)); }};
}

Task<> FileActions::Validate(QStringList paths)
{
    const LocalLibrary::Store store = co_await m_library.Open();
    const auto validate = [=] {
        for (const QString& path : paths)
            store->ValidateEntry(path);
        return true;
    };
    if (!co_await UntilStop(this, StopAfter(this, LongestWait), OnWorker(this, validate)))
        throw Exception(ErrorKind::TimeOut, paths.value(0));
}

void FileActions::OpenEntry(const LocalEntry& entry)
{
    m_browser.TakeBack(Opening); // what still can't be opened is told anew
    if (entry.IsMissing)
        m_browser.Tell("原文件当前无法访问，可能已移动、删除，或所在磁盘暂时不可用。", NotificationKind::Warning,
                       Opening);
    else if (entry.File.IsDirectory)
        m_browser.Navigate({LocalScope::Folder, entry.File.Path}); // at once: the next keys are meant for what it holds
    else
        Do(Open(entry.File.Path), Opening);
}

Task<> FileActions::Open(QString path)
{
    try {
        co_await Validate({path});
    } catch (const std::exception&) {
        m_browser.Renew(); // as it may have gone
        throw;
    }
    co_await LocalShell::Open(&m_context.Frame, path);
    co_await m_library.TrackOpened(path);
}

Task<> FileActions::OpenWith(LocalFile file)
{
    co_await Validate({file.Path});
    co_await LocalShell::OpenWith(&m_context.Frame, file.Path);
}

Task<> FileActions::Reveal(LocalFile file)
{
    co_await Validate({file.Path});
    co_await LocalShell::Reveal(&m_context.Frame, file.Path);
}

Task<> FileActions::ShowProperties(LocalFile file)
{
    co_await Validate({file.Path});
    co_await LocalShell::Properties(&m_context.Frame, file.Path);
}

Task<> FileActions::EditNotes(LocalFile file)
{
    const LocalLibrary::Store store = co_await m_library.Open();
    const LocalFileMetadata about = co_await OnWorker(this, &LocalLibraryStore::Metadata, store, file.Path);
    const auto save = [=](const FileQuestions::FileNotes& notes) {
        const auto change = [=](LocalFileMetadata& changed) {
            changed.Tags = notes.Tags;
            changed.Notes = notes.Notes;
        };
        return ToItsEnd([=] { store->Update(file.Path, change); });
    };
    co_await FileQuestions::EditNotes(&m_context.Frame, file.Name(), {about.Tags, about.Notes}, save);
}

Task<> FileActions::CopyFiles(QStringList paths, bool move)
{
    m_context.Shell.CopyFiles(paths, move); // at once: whoever pastes while the disk wakes up means these
    co_await Validate(paths);
    const QString count = QString::number(paths.size());
    m_browser.Tell(move ? "已剪切 " + count + " 项，请选择目标文件夹后粘贴。" : "已复制 " + count + " 项。",
                   NotificationKind::Success);
}

Task<> FileActions::CopyPaths(QStringList paths)
{
    m_context.Shell.CopyText(paths.join('\n'));
    co_return;
}

Task<> FileActions::Upload(QStringList paths)
{
    co_await Validate(paths);
    UploadRequested(paths);
}

Task<> FileActions::Submit(QStringList paths)
{
    SubmitSelectedRequested(paths);
    co_return;
}

Task<> FileActions::Rename(LocalFile file)
{
    if (m_work.Refuses())
        co_return;
    co_await FileQuestions::EnterName(
        &m_context.Frame, {.Title = "重命名",
                           .Hint = "请输入新的名称，文件内容不会改变。",
                           .Text = file.Name(),
                           .IsFolder = file.IsDirectory,
                           .ConfirmText = "保存名称",
                           .Save = [this, path = file.Path](const QString& name) {
                               return Change([=](LocalLibraryStore& store) { return store.Rename(path, name); },
                                             "已重命名。");
                           }});
}

Task<> FileActions::NewFolder(QString parent)
{
    if (m_work.Refuses())
        co_return;
    co_await FileQuestions::EnterName(
        &m_context.Frame, {.Title = "新建文件夹",
                           .Hint = "在当前目录创建文件夹。",
                           .Text = "新建文件夹",
                           .IsFolder = true,
                           .ConfirmText = "创建文件夹",
                           .Save = [=, this](const QString& name) {
                               return Change([=](LocalLibraryStore& store) { return store.NewFolder(parent, name); },
                                             "已创建文件夹。");
                           }});
}

Task<> FileActions::Change(std::function<QString(LocalLibraryStore&)> change, const char* message)
{
    const LocalLibrary::Store store = co_await m_library.Open();
    const QString path = co_await OnWorker(this, [=] { return change(*store); });
    m_browser.Renew({.Paths = {path}, .AreChosen = true});
    m_browser.Tell(message, NotificationKind::Success);
}

Task<> FileActions::AddFolder()
{
    const QString folder = co_await For(this, PickFolder(&m_context.Frame, "添加本地文件夹"));
    if (folder.isEmpty())
        co_return;
    const QString place = co_await m_library.AddFolder(folder);
    m_browser.Navigate({LocalScope::Folder, place});
}

}
