#include "host/base/task.h"

#include <sched.h>
#include <unistd.h>

#include <algorithm>
#include <atomic>
#include <fstream>
#include <memory>
#include <thread>

#include "host/base/crew.h"

namespace tevk {
namespace {

int processors() { return static_cast<int>(std::thread::hardware_concurrency()); }

/// Threads of the process that wait for work. A forked process has none of those before it, and gets its own.
class ProcessCrew {
 public:
  ~ProcessCrew() { forget_if_forked(); }

  Crew& get() {
    forget_if_forked();
    if (!crew_) {
      crew_ = std::make_unique<Crew>(processors() - 1);
      owner_ = getpid();
    }
    return *crew_;
  }

 private:
  /// Threads that don't exist never end, so nobody may wait for that.
  void forget_if_forked() {
    if (owner_ != getpid()) static_cast<void>(crew_.release());
  }

  std::unique_ptr<Crew> crew_;
  pid_t owner_ = 0;
};

}  // namespace

void run_on_members(int members, int count, const std::function<void(int, int)>& function) {
  static ProcessCrew crew;
  static std::atomic_flag is_busy;
  // The members' own work isn't shared out again.
  if (members <= 1 || count <= 1 || is_busy.test_and_set()) return Crew(0).run(1, count, function);
  const std::unique_ptr<std::atomic_flag, void (*)(std::atomic_flag*)> release(
      &is_busy, [](std::atomic_flag* flag) { flag->clear(); });
  crew.get().run(members, count, function);
}

void run_parallel(int count, const std::function<void(int)>& function) {
  run_on_members(processors(), count, [&function](int i, int) { function(i); });
}

void run_on_free_processors(int count, const std::function<void(int)>& function) {
  run_on_members(count > 1 ? 1 + free_processors() : 1, count, [&function](int i, int) { function(i); });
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
