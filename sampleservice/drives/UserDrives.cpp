#include "sampleservice/drives/UserDrives.h"

#include "sampleservice/Accounts.h"
#include "sampleservice/Catalogue.h"

namespace Quillmere::Sample {

namespace {

/// Some of the library's documents, as if the user had saved them.
class SavedDocuments
{
public:
    explicit SavedDocuments(const Catalogue& catalogue) : m_documents(catalogue.Documents()) {}

    /// Adds the next documents that have a file, as long as there are some.
    void AddTo(std::vector<SampleFile>& files, const QString& folder, int count)
    {
        for (; count > 0 && m_next < m_documents.size(); m_next++) {
            const DocumentDetail& document = m_documents[m_next];
            if (document.Versions.IsEmpty())
                continue;
            const FileVersion& version = document.Versions[0];
            files.push_back({folder + version.Filename, version.SizeBytes, Contents::OfDocument(document)});
            count--;
        }
    }

private:
    const std::vector<DocumentDetail>& m_documents;
    size_t m_next = 0;
};

/// What people need to try a drive: the first file at the top takes some seconds to come.
std::vector<SampleFile> FirstFiles(const Call& call)
{
    std::vector<SampleFile> files = call.Options.Files;
    SavedDocuments documents(call.Catalogue);
    documents.AddTo(files, "", 3);
    documents.AddTo(files, "工程资料/", 4);
    documents.AddTo(files, "工程资料/设计阶段/技术资料/", 2);
    documents.AddTo(files,
                    "工程资料/设计阶段/技术资料/用于面包屑折叠的较长目录名称/项目归档与历史版本资料/专项技术交底/", 1);
    documents.AddTo(files, "标准汇编/", 240);
    files.push_back({"空文件夹/"});
    const QString longName = QString("超长网盘文件名_工程设计资料与归档说明_").repeated(3);
    files.push_back({longName + "/" + longName + ".PDF", 262'144});
    return files;
}

void Fill(Drive& drive, const Call& call)
{
    for (const DriveFile& file : MakeTree(FirstFiles(call), call.Now))
        drive.Put(file);
}

Refusal Gone()
{
    return {404, "CLOUD_ENTRY_EXPIRED", "文件已移动或删除，请刷新后重试"};
}

}

QuarkPage PageOf(const Drive& drive, const QUuid& folder, const QString& text, int page)
{
    constexpr int pageSize = 100;
    const Drive::Page found = drive.List(folder, text, (page - 1) * pageSize, pageSize);
    std::vector<QuarkEntry> items;
    for (const DriveFile& file : found.Files) {
        items.push_back({.Id = file.Id,
                         .Name = file.Name,
                         .SizeBytes = file.SizeBytes,
                         .IsDirectory = file.IsDirectory,
                         .UpdatedAt = file.ModifiedAt.ToUnixTime().count()});
    }
    return {.Items = std::move(items), .HasMore = found.HasMore};
}

Drive UserDrive(Call& call, Provider provider)
{
    Account& user = call.User();
    const bool isBaidu = provider == Provider::Baidu;
    if (isBaidu)
        RequireBaidu(user);
    else if (user.QuarkName.isEmpty())
        throw Refusal{401, "QUARK_REAUTH_REQUIRED", "请先授权网盘后重试"};
    Drive drive(call.Memory(), (isBaidu ? "baidu/" : "quark/") + user.Id);
    if (user.Drives.insert(drive.Key()).second)
        Fill(drive, call);
    return drive;
}

QString BindingId(const Drive& drive)
{
    return "binding-" + QString(drive.Key()).replace('/', '-');
}

const DriveFile& NamedFile(const Drive& drive, const QString& id)
{
    const DriveFile* file = drive.Find(QUuid(id));
    return file ? *file : throw Gone();
}

QUuid NamedFolder(const Drive& drive, const QString& id)
{
    if (id == "root")
        return {};
    const DriveFile& folder = NamedFile(drive, id);
    return folder.IsDirectory ? folder.Id : throw Gone();
}

}
