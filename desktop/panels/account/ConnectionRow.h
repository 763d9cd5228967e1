#pragma once

#include "ui/Button.h"
#include "ui/Panels.h"

namespace Quillmere {

struct DriveConnection;
class TextBlock;

/// One cloud drive in the account panel: how it is connected, what can be done about that, and more on demand.
class ConnectionRow : public VStack
{
public:
    explicit ConnectionRow(const QString& drive);

    /// The buttons can be pressed only when `isEnabled`.
    void Apply(const DriveConnection& connection, bool isEnabled);

    bool IsExpanded() const { return m_details->IsShown(); }
    void Expand(bool isExpanded);

    Button* const Connect;
    Button* const Details;
    Button* const Unbind;

private:
    TextBlock* const m_status;
    TextBlock* const m_account;
    TextBlock* const m_capacity;
    Element* const m_details;
};

}
