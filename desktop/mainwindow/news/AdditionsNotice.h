#pragma once

#include "desktop/mainwindow/catalogue/AdditionsRange.h"
#include "desktop/mainwindow/news/CatalogAdditionsCheckpoint.h"
#include "ui/Tasks.h"

#include <QDeadlineTimer>
#include <QTimer>

namespace Quillmere {

struct CatalogAdditionPage;
struct MainWindowState;

/// Tells the user once a day what has come into the library since the last time, through the desktop, so that it is
/// seen outside the window too.
class AdditionsNotice : public QObject
{
public:
    struct Setup
    {
        /// Whether the user is where such a notice makes sense.
        std::function<bool()> CanShow;
        /// Shows a notice on the desktop. False when it takes none.
        std::function<bool(const QString& title, const QString& text, std::function<void()> click)> Show;
        /// The user has been told of these.
        std::function<void(const AdditionsRange& additions)> Shown;
        /// The user wants to see them.
        std::function<void(const AdditionsRange& additions)> Open;
    };

    AdditionsNotice(MainWindowState& state, Setup setup);

    /// Asks the service, if it is time to. This also happens by itself every few minutes.
    void Check();

    /// What the user was last told, in this run.
    const QString& LastText() const { return m_lastText; }
    /// When the user was last told of new documents, and up to which one.
    const std::optional<CatalogAdditionsCheckpoint>& Last() const { return m_last; }

private:
    Task<> Ask();
    Task<> Tell(CatalogAdditionPage additions);

    MainWindowState& m_state;
    const Setup m_setup;
    const QString m_file;
    std::optional<CatalogAdditionsCheckpoint> m_last;
    QString m_lastText;
    bool m_isAsking = false;
    QDeadlineTimer m_next;
    QTimer m_timer;
};

/// The days on which the documents were added, for example "3 月 3–9 日".
QString CatalogAdditionsDateLabel(const CatalogAdditionPage& additions);

}
