#pragma once

#include <QString>

namespace Quillmere {

/// Documents that came into the library between two cursors of the service. An empty one leaves that end to it.
struct AdditionsRange
{
    QString After;
    QString Through;
};

}
