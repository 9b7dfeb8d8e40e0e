#pragma once
#include <chrono>

namespace tevk {

/// Runs from the moment when it is made.
class Stopwatch {
 public:
  int milliseconds() const { return passed<std::chrono::milliseconds>(); }
  int microseconds() const { return passed<std::chrono::microseconds>(); }

 private:
  template <class Unit>
  int passed() const {
    return static_cast<int>(std::chrono::duration_cast<Unit>(std::chrono::steady_clock::now() - start_).count());
  }

  std::chrono::steady_clock::time_point start_ = std::chrono::steady_clock::now();
};

}  // namespace tevk
