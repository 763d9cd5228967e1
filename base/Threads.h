#pragma once

#include <chrono>
#include <system_error>
#include <thread>

namespace Quillmere {

/// A thread for the function. When the system has none left, it waits for one. So the UI thread calls it only as long
/// as there is no window.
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
