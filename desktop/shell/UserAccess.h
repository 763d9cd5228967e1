#pragma once

#include <memory>

namespace Quillmere {

class Account;
class LibraryClient;

/// Whose session an area of the main window works with, and who answers its calls.
struct UserAccess
{
    std::shared_ptr<LibraryClient> Client;
    Account& User;
};

}
