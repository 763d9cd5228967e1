#pragma once

#include "ui/Tasks.h"

#include <QStringList>

namespace Quillmere {

class CloudBrowser;
struct CloudContext;

/// Sends files into the user's Quark drive, one choice of files at a time.
class QuarkUploader : public QObject
{
public:
    QuarkUploader(const CloudContext& context, CloudBrowser& browser);

    bool IsRunning() const { return m_isRunning; }
    /// Does nothing while one runs.
    void Start(const QStringList& paths, const QString& folder);
    void Cancel() { m_cancellation.request_stop(); }

    /// An upload has begun or ended.
    Event<> Changed;

private:
    Task<> Run(QStringList paths, QString folder);
    void SetRunning(bool isRunning);
    bool ShowsQuark() const;

    const CloudContext& m_context;
    CloudBrowser& m_browser;
    bool m_isRunning = false;
    std::stop_source m_cancellation;
};

}
