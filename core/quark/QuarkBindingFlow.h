/*
 * Supplies the drive's side of a login whose course `LoginFlow` directs. The steps are private
 * overrides, so they are reached through the base class, which also gets the clock.
 */
#pragma once

#include "core/drives/LoginFlow.h"
#include "core/quark/QuarkRequests.h"
#include "core/service/CurrentSession.h"

namespace Quillmere {

/// Binds a Quark drive to the signed-in account.
class QuarkBindingFlow : public LoginFlow
{
public:
    QuarkBindingFlow(std::shared_ptr<const QuarkRequests> drive, CurrentSession session,
                     const Clock& clock = SystemClock)
        : LoginFlow(clock), m_drive(std::move(drive)), m_session(std::move(session))
    {
    }

private:
    Code Start() const override;
    Answer Ask(const QString& flowId, std::stop_token stop) override;
    void Cancel(const QString& flowId) const override;

    // Shared, so the requests live at least as long as the flow.
    const std::shared_ptr<const QuarkRequests> m_drive;
    const CurrentSession m_session;
};

}
