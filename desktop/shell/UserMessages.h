#pragma once

#include <QString>

#include <exception>

namespace Quillmere {

class LibraryException;

/// What the desktop program tells its user about a failure. For any thread.
namespace UserMessages {

/// Words a failure, and hands it to the error sink. `operation` names what failed there, for example "PasteInto":
/// `catch (const std::exception&) { Show(UserMessages::For(std::current_exception(), "PasteInto")); }`
/// `otherwise` is for what no text foresees.
QString For(const std::exception_ptr& error, const char* operation, const QString& otherwise = "操作未完成，请重试。");

/// The service's own words when it refused, else `otherwise`. Hands the failure to the error sink, too.
QString OwnWords(const std::exception_ptr& error, const char* operation, const QString& otherwise);

/// The message for the codes of share imports, "BAIDU_SHARE_…" and "QUARK_SHARE_…".
QString Share(const LibraryException& error);

/// The line before the reason when a share import stops. `stage` is what the service last called the import's state.
QString ShareFailureStage(const QString& stage, bool inLocalPrecheck, bool downloadsLocally);

}
}
