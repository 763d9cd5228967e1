#include "cli/Failures.h"

#include "cli/CliException.h"
#include "core/service/LibraryException.h"

namespace Quillmere {

namespace {

CliError ErrorOf(const LibraryException& error)
{
    const int status = error.ResponseStatus.value_or(0);
    const bool isSignIn = status == 401 || LibraryException::IsUnauthorized(error.Code);
    const bool isService =
        status >= 500 || error.Code == "DOWNLOAD_TIMEOUT" || error.Code == "DOWNLOAD_CONNECTION_FAILED";
    const bool isUnreadable = status == 0 && error.Code == "INVALID_RESPONSE";
    const int refusal = isService || isUnreadable ? 5 : 4;
    return {.Code = error.Code,
            .Message = error.Message(),
            .ExitCode = isSignIn ? 3 : refusal,
            .RequestId = error.RequestId,
            .Retryable = isService || error.Retryable || error.RetryAfterSeconds,
            .RetryAfterSeconds = error.RetryAfterSeconds,
            .HttpStatus = error.ResponseStatus};
}

CliError ErrorOf(const CliException& error)
{
    return {.Code = error.Code, .Message = error.Message(), .ExitCode = error.ExitCode, .OrderId = error.OrderId};
}

CliError Internal(const std::exception& error)
{
    return {.Code = "INTERNAL_ERROR", .Message = QString("程序内部错误：") + error.what(), .ExitCode = 1};
}

CliError ErrorOf(const Exception& error)
{
    switch (error.Kind()) {
    case ErrorKind::Cancelled: return ErrorOf(CliException::Canceled());
    case ErrorKind::TimeOut:
        return {.Code = "NETWORK_TIMEOUT", .Message = "连接超时。请稍后重试。", .ExitCode = 5, .Retryable = true};
    case ErrorKind::Network:
        return {.Code = "NETWORK_ERROR", .Message = "暂时无法连接Tarvane服务。", .ExitCode = 5, .Retryable = true};
    case ErrorKind::Json:
    case ErrorKind::InvalidData:
        return {.Code = "INVALID_RESPONSE", .Message = "Tarvane服务返回了无法识别的数据。", .ExitCode = 5};
    case ErrorKind::DiskFull:
        return {.Code = "LOCAL_IO_ERROR", .Message = "磁盘空间不足，请释放空间后重试。", .ExitCode = 6};
    default:
        if (IsFileError(error.Kind()))
            return {.Code = "LOCAL_IO_ERROR", .Message = "无法读写本地文件或终端。", .ExitCode = 6};
        return Internal(error);
    }
}

}

CliError Describe(std::exception_ptr failure)
{
    try {
        std::rethrow_exception(failure);
    } catch (const CliException& error) {
        return ErrorOf(error);
    } catch (const LibraryException& error) {
        return ErrorOf(error);
    } catch (const Exception& error) {
        return ErrorOf(error);
    } catch (const std::exception& error) {
        return Internal(error);
    }
}

}
