#pragma once

#include "base/Clock.h"
#include "core/drives/ShareImport.h"
#include "core/service/CurrentSession.h"
#include "core/service/Patience.h"
#include "desktop/mainwindow/imports/ImportDrive.h"
#include "desktop/mainwindow/imports/ImportTask.h"

namespace Quillmere {

class ShareImports;

/// Carries an import on from where it is: the service looks into the share and copies its files into the user's drive,
/// and from there they come to this computer. For a worker. Until it ends, the import and its record belong to it.
class ImportRun
{
public:
    struct Setup
    {
        const ImportDrive& Drive;
        ImportDrive::Client Client;
        CurrentSession Session;
        QString Folder; // of the imports' records
        QString Passcode;
        std::stop_token Pause;
        std::shared_ptr<Patience> Tries; // over all runs of the import
        std::function<void(const ImportTask& task)> Changed;
        const Clock& Time;
    };

    ImportRun(const Setup& setup, const ImportTask& task);

    /// Returns at the import's end, and when it needs its user. After a pause it goes on with the next run, and so it
    /// does after `stop`, a lost connection and a refused session, which leave it as it is.
    void Run(std::stop_token stop);

    // After that:

    const ImportTask& Task() const { return m_task; }
    /// Why it isn't at its end; else null.
    const std::exception_ptr& Failure() const { return m_failure; }
    /// How long to wait until the next run; only after a lost connection.
    const std::optional<std::chrono::milliseconds>& NextTry() const { return m_nextTry; }
    /// Whether this run has handed the passcode to the service, so that nobody else needs it any more.
    bool HasInspected() const { return m_hasInspected; }

private:
    void Carry();
    void RequireBinding() const;
    void Inspect();
    void AwaitCopies();
    void React();
    void Start();
    [[noreturn]] void Fail(const QString& code, const QString& message) const;
    void Download();
    void Halt(const Exception* failure);
    std::optional<std::chrono::milliseconds> PlanNextTry(const Exception* failure) const;
    QString Reason() const;

    void Enter(const QString& status, const QString& message);
    void Take(const ShareJob& job);
    void Keep();

    const ShareImports& Service() const;
    const QString& Stage() const { return m_import.Cloud->Status; }

    const Setup m_setup;
    ImportTask m_task;
    ShareImport m_import;
    std::stop_token m_stop;
    std::exception_ptr m_failure;
    std::optional<std::chrono::milliseconds> m_nextTry;
    bool m_isLoaded = false;
    bool m_isKept = true; // as it is now
    bool m_isPlanning = false;
    bool m_hasFailedThere = false; // the drive says so itself
    bool m_hasInspected = false;
};

}
