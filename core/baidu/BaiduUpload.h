#pragma once

#include "core/baidu/PersonalUploadRecords.h"
#include "core/drives/FileUpload.h"
#include "core/drives/SentFile.h"
#include "core/service/CurrentSession.h"
#include "core/service/RequestFrame.h"

namespace Quillmere {

/// One file on its way into the user's Baidu drive, which takes only those blocks that it doesn't know.
class BaiduUpload
{
public:
    /// Opens the file.
    BaiduUpload(const FileUpload& upload, const RequestFrame& frame, const CurrentSession& session);

    void Run(HttpClient& uploads, const Deployment& deployment, std::stop_token stop);

private:
    PersonalUploadTask Start(std::stop_token stop);
    void CheckStart(const PersonalUploadTask& task) const;
    QByteArray AddressFor(const QString& taskId, int number, const Deployment& deployment, std::stop_token stop) const;
    void Send(HttpClient& uploads, const QByteArray& address, int number, std::stop_token stop) const;
    void Finish(const QString& taskId, std::stop_token stop) const;

    const FileUpload m_upload;
    const SentFile m_file;
    const RequestFrame& m_frame;
    const CurrentSession& m_session;
    std::vector<QString> m_blocks; // MD5 of each
};

}
