#include "desktop/views/transfers/TargetFolder.h"

#include "base/Text.h"
#include "core/LibraryClient.h"
#include "core/local/FileNames.h"
#include "desktop/panels/DialogFrame.h"
#include "desktop/shell/Account.h"
#include "desktop/views/cloud/CloudContext.h"
#include "ui/TextInput.h"

namespace Quillmere {

namespace {

/// The service's words are those for uploads.
Exception Unconfirmed()
{
    return Exception::ForUser(ErrorKind::Io, "新建文件夹的结果尚未确认，请刷新后核对。");
}

}

TargetFolder::TargetFolder(const CloudContext& context, const UserSession& session)
    : DriveFolders({}, context.User.Stop()),
      NewName(new TextBox({.Height = 30, .Placeholder = "新建目标文件夹名称"})),
      NewFolder(DialogFrame::Action("新建文件夹", "secondary", [this] { Spawn(this, Make()); })),
      m_client(context.Client),
      m_session(session),
      m_left(context.User.Stop())
{
    Place->SetText("尚未选择网盘");
    NewFolder->Enable(false);
    NewName->Entered += [this] {
        if (!NewName->Text().isEmpty()) // or the key is still down
            NewFolder->Press();
    };
    Arrived += [this](const CloudPage& page, bool) { m_isWritable = page.CanUpload; };
    Changed += [this] { NewFolder->Enable(CanReceive()); };
}

void TargetFolder::EnterDrive(const CloudDrive& drive, std::vector<CloudLocation> path)
{
    m_drive = &drive;
    Open([read = drive.ReadFiles, client = m_client, session = m_session](
             const CloudPart& part, std::stop_token stop) { return read(client, session(), part, stop); },
         std::move(path));
}

Task<> TargetFolder::Make()
{
    const StillMine mine(this, {m_left});
    NewCloudFolder folder{.ParentId = Folder(), .Name = NewName->Text()};
    const std::pair key(folder.ParentId, folder.Name);
    std::exception_ptr failure;
    Enable(false);
    try {
        ValidateName(folder.Name);
        folder.RequestId = m_open.try_emplace(key, GuidText(QUuid::createUuid())).first->second;
        co_await For(this, ToItsEnd(&Drive::MakeFolder, DriveOf(m_client, m_drive->Provider), m_session(), folder));
        m_open.erase(key);
        NewName->SetText({});
    } catch (const Exception& error) {
        failure = std::current_exception();
        if (IsRejected(error))
            m_open.erase(key);
        if (RefusalCode(failure).endsWith("_UNCERTAIN"))
            failure = std::make_exception_ptr(Unconfirmed());
    }
    if (!mine)
        co_return;
    Enable(true);
    if (failure)
        Failed(failure);
    else
        Refresh();
}

}
