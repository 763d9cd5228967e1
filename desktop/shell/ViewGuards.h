#pragma once

#include "core/service/News.h"

#include <QScopeGuard>

#include <functional>
#include <map>

namespace Quillmere {

/// A choice that takes effect at once and is taken back when it can't.
class SelectionCommit
{
public:
    /// `revert` puts the control back. The change that this raises does nothing. Passes the failure of `apply` on.
    void Run(const std::function<void()>& apply, const std::function<void()>& revert)
    {
        if (m_isReverting)
            return;
        try {
            apply();
        } catch (...) {
            m_isReverting = true;
            const auto done = qScopeGuard([this] { m_isReverting = false; });
            revert();
            throw;
        }
    }

private:
    bool m_isReverting = false;
};

/// What the list of standard updates shows: only its newest request may answer, and once.
class StandardUpdatesRequestState
{
public:
    int Begin()
    {
        Settle({}, true, false);
        return ++m_generation;
    }
    bool Complete(int generation, StandardUpdatePage page)
    {
        return IsExpected(generation) && Settle(std::move(page), false, false);
    }
    bool Fail(int generation) { return IsExpected(generation) && Settle({}, false, true); }

    bool IsLoading() const { return m_isLoading; }
    bool Failed() const { return m_failed; }
    const std::optional<StandardUpdatePage>& Result() const { return m_result; }

private:
    bool IsExpected(int generation) const { return m_isLoading && generation == m_generation; }
    bool Settle(std::optional<StandardUpdatePage> result, bool isLoading, bool failed)
    {
        m_result = std::move(result);
        m_isLoading = isLoading;
        m_failed = failed;
        return true;
    }

    int m_generation = 0;
    bool m_isLoading = false;
    bool m_failed = false;
    std::optional<StandardUpdatePage> m_result;
};

/// Each workspace of the main window keeps its own search text.
class WorkspaceSearchState
{
public:
    /// Keeps the text of the workspace that is left and answers that of the one that is entered.
    QString SwitchTo(int workspace, const QString& currentText)
    {
        m_texts[m_workspace] = currentText;
        m_workspace = workspace;
        return m_texts[workspace];
    }
    /// The workspace's text, as it was left.
    QString TextOf(int workspace) const
    {
        const auto found = m_texts.find(workspace);
        return found == m_texts.end() ? QString() : found->second;
    }

private:
    std::map<int, QString> m_texts;
    int m_workspace = 0;
};

}
