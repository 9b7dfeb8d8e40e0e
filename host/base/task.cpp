#include "host/base/task.h"

#include <sched.h>

#include <algorithm>
#include <atomic>
#include <exception>
#include <fstream>
#include <system_error>
#include <thread>
#include <vector>

namespace tevk {
namespace {

void run_on_threads(int threads, int count, const std::function<void(int)>& function) {
  std::atomic<int> next = 0;
  std::atomic<bool> failed = false;
  std::exception_ptr failure;
  const auto work = [&] {
    for (int i = next++; i < count; i = next++) {
      try {
        function(i);
      } catch (...) {
        if (!failed.exchange(true)) failure = std::current_exception();
      }
    }
  };
  {
    std::vector<std::jthread> helpers;
    try {
      for (int i = 1; i < std::min(count, threads); ++i) helpers.emplace_back(work);
    } catch (const std::system_error&) {
      // No more threads are to be had: those that run do it all.
    }
    work();
  }
  if (failure) std::rethrow_exception(failure);
}

}  // namespace

void run_parallel(int count, const std::function<void(int)>& function) {
  run_on_threads(static_cast<int>(std::thread::hardware_concurrency()), count, function);
}

void run_on_free_processors(int count, const std::function<void(int)>& function) {
  run_on_threads(count > 1 ? 1 + free_processors() : 1, count, function);
}

int free_processors() {
  cpu_set_t processors;
  std::ifstream file("/proc/loadavg");  // "0.20 0.18 0.12 3/80 11206": three threads run, this one among them
  double load = 0;
  int running = 0;
  if (sched_getaffinity(0, sizeof processors, &processors) != 0 || !(file >> load >> load >> load >> running)) return 0;
  return std::max(0, CPU_COUNT(&processors) - running);
}

}  // namespace tevk
