#pragma once

#include <chrono>
#include <system_error>
#include <thread>

namespace Quillmere {

/// A thread for the function. When the system has none left, it waits for one: for workers, never for the UI thread.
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
