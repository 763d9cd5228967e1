/*
 * Uploads one file in blocks. The file is hashed first, and the hashes announce it to the service,
 * which either completes the task at once or names the blocks it wants. For each of these, a
 * ticket gives the address, the block goes there, and the receipt must repeat its MD5; a last
 * request then completes the task. `m_blocks` ties the steps together: it is filled once and then
 * checks the block numbers, the tickets and the receipts.
 */
#include "core/baidu/BaiduUpload.h"

#include "core/drives/BlockForm.h"
#include "core/service/FileServerAddress.h"

#include <QJsonDocument>
#include <QJsonObject>

namespace Quillmere {

namespace {

bool IsBlockAddress(const QByteArray& address, const Deployment& deployment)
{
    // The path is compared in its encoded form, so one that spells the same characters with
    // escapes doesn't match.
    const std::optional<QUrl> url = ReadHttpsAddress(address);
    return url && IsFileServer(*url, deployment) && url->path(QUrl::FullyEncoded) == "/rest/2.0/pcs/superfile2";
}

bool IsZeroOrMissing(const QJsonValue& code)
{
    // Only an absent field or the number 0 passes. A JSON null or the string "0" counts as an
    // error.
    return code.isUndefined() || (code.isDouble() && code.toDouble() == 0);
}

/// The server's answer to a block; empty when it is too long for one.
QByteArray ReadReceipt(HttpReply& reply, std::stop_token stop)
{
    try {
        return ReadAll(reply, stop, 64 * 1024);
    } catch (const Exception& error) {
        // The empty result isn't JSON, so `CheckReceipt` reports it as an invalid response.
        if (error.Kind() == ErrorKind::InvalidData)
            return {};
        throw;
    }
}

void CheckReceipt(const QByteArray& reply, const QString& md5)
{
    const QJsonDocument json = QJsonDocument::fromJson(reply);
    if (json.isNull())
        throw LibraryException("UPLOAD_PART_INVALID_RESPONSE", "百度分片响应不是有效 JSON，尚未提交完成");
    // JSON that is an array gives an empty object here. Its codes are missing, which passes, but
    // so is its MD5, and that fails the comparison.
    const QJsonObject receipt = json.object();
    if (!IsZeroOrMissing(receipt["errno"]) || !IsZeroOrMissing(receipt["error_code"]) ||
        receipt["md5"].toString().compare(md5, Qt::CaseInsensitive) != 0)
        throw LibraryException("UPLOAD_PART_CHECK_FAILED", "百度分片响应未通过校验，尚未提交完成");
}

}

BaiduUpload::BaiduUpload(const FileUpload& upload, const RequestFrame& frame, const CurrentSession& session)
    : m_upload(WithDefaults(upload)), m_file(upload.Path), m_frame(frame), m_session(session)
{
}

void BaiduUpload::Run(HttpClient& uploads, const Deployment& deployment, std::stop_token stop)
{
    // Must come before `Start`, which sends these hashes, and before anything that indexes
    // `m_blocks`.
    m_file.ForEachBlock({ListMd5(m_blocks)}, stop);
    const PersonalUploadTask task = Start(stop);
    if (task.Status == "completed")
        return;
    CheckStart(task);
    // Sending blocks doesn't complete the file, so this holds until `Finish` sets the expectation
    // anew.
    m_upload.Expect(Arrival::Impossible);
    for (const int number : task.Missing) {
        m_upload.Stage("获取百度分片授权");
        const QByteArray address = AddressFor(task.Id, number, deployment, stop);
        Send(uploads, address, number, stop);
        // The last block is usually shorter. For 10 MiB in blocks of 4 MiB, block 2 would give 12
        // MiB, so the file's size caps it. Blocks that the drive has already count as passed.
        m_upload.Progress(std::min((number + 1) * SentFile::BlockSize, m_file.Size()));
    }
    Finish(task.Id, stop);
    m_upload.Progress(m_file.Size());
}

PersonalUploadTask BaiduUpload::Start(std::stop_token stop)
{
    m_upload.Stage("准备百度上传");
    // The hashes describe the file as it was read, so a change since then must stop the upload
    // before it is announced.
    m_file.RequireUnchanged();
    const PersonalUploadCommand command{.RequestId = m_upload.RequestId,
                                        .ParentId = m_upload.ParentId,
                                        .Name = m_upload.Name,
                                        .Size = m_file.Size(),
                                        .Blocks = m_blocks,
                                        .CouponOperationId = m_upload.CouponOperationId,
                                        .CouponItemId = m_upload.CouponItemId};
    // Set before the request, because this one may already complete the file: an answer that gets
    // lost leaves that open.
    m_upload.Expect(Arrival::UnlessRefused);
    return m_frame.PersonalPost<PersonalUploadTask>(m_session(), "upload/start", command, stop);
}

void BaiduUpload::CheckStart(const PersonalUploadTask& task) const
{
    if (task.Status == "rejected")
        throw LibraryException("UPLOAD_REJECTED", "百度明确拒绝写入");
    // `AddressFor` and `Send` index `m_blocks` with these numbers without a check of their own, so
    // the list is tested against the number of blocks here.
    if (task.Status != "uploading" || task.PartSize != SentFile::BlockSize || task.Missing.IsAbsent() ||
        !AreBlocks(task.Missing, m_blocks.size()))
        throw LibraryException("UPLOAD_UNCERTAIN", "上传准备结果待核验").Answered();
}

QByteArray BaiduUpload::AddressFor(const QString& taskId, int number, const Deployment& deployment,
                                   std::stop_token stop) const
{
    const auto ticket = m_frame.PersonalPost<PersonalPartTicket>(
        m_session(), "upload/part-ticket", PersonalPartCommand{taskId, number}, stop, Repeat::Harmless);
    const QByteArray address = RequestedAddress(ticket.UploadUrl);
    // The ticket must be for this very block: its MD5 has to equal the one that was announced
    // under this number.
    if (!IsBlockAddress(address, deployment) || ticket.Md5 != m_blocks[size_t(number)])
        throw LibraryException("UNTRUSTED_UPLOAD", "上传地址无效");
    return address;
}

void BaiduUpload::Send(HttpClient& uploads, const QByteArray& address, int number, std::stop_token stop) const
{
    const QByteArray block = m_file.ReadBlock(number, stop);
    // Checked after reading, so that a change during the read is noticed before the bytes are
    // sent.
    m_file.RequireUnchanged();
    m_upload.Stage("上传百度分片");
    const auto reply = SendBlock(uploads, address, block, "part", stop);
    // Integer division keeps the class of the status: 204 gives 2, 302 gives 3.
    if (reply->Status / 100 != 2)
        throw LibraryException("UPLOAD_UNCERTAIN", "分片结果未确认，请勿重复提交").Answered(reply->Status);
    CheckReceipt(ReadReceipt(*reply, stop), m_blocks[size_t(number)]);
}

void BaiduUpload::Finish(const QString& taskId, std::stop_token stop) const
{
    m_file.RequireUnchanged();
    m_upload.Stage("提交百度上传完成");
    m_upload.Expect(Arrival::UnlessRefused);
    const auto task =
        m_frame.PersonalPost<PersonalUploadTask>(m_session(), "upload/finish", PersonalFinishCommand{taskId}, stop);
    if (task.Status != "completed")
        throw LibraryException("UPLOAD_UNCERTAIN", "上传结果待核验").Answered();
}

}
