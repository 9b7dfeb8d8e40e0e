#pragma once
#include <chrono>
#include <thread>

namespace tevk {

/// Cancels the run after a time; with 0 it never does. It stops watching when the thread object goes.
std::jthread cancel_after(std::chrono::milliseconds limit);

}  // namespace tevk
