#pragma once

#include <chrono>
#include <system_error>
#include <thread>

namespace Quillmere {

/// Starts a thread for the function, and waits for one when the system has none left. So the UI thread calls this only
/// as long as there is no window.
template <class Function>
std::jthread StartThread(const Function& function)
{
    while (true) {
        try {
            return std::jthread(function);
        } catch (const std::system_error&) {
            std::this_thread::sleep_for(std::chrono::milliseconds(100));
        }
    }
}

}
