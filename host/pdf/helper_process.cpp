/*
 * Runs work in a forked child and brings its bytes back through a pipe. The child sends with
 * send_all() and leaves by _exit(); the parent takes blocks with receive(), whose sizes both sides
 * must agree on, as the pipe marks no borders. The destructor ends the child, finished or not.
 */
#include "host/pdf/helper_process.h"

#include <fcntl.h>
#include <poll.h>
#include <signal.h>
#include <sys/prctl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <cerrno>
#include <fstream>

namespace tevk {
namespace {

constexpr rlim_t kMostMemory = rlim_t{1} << 30;

void limit_memory() {
  rlim_t pages = 0;
  std::ifstream("/proc/self/statm") >> pages;
  // Counted from the address space already in use, which the child inherits: 300 MB now gives a
  // limit of 300 MB + 1 GB. A lower limit already set stays.
  const rlim_t most = pages * static_cast<rlim_t>(sysconf(_SC_PAGESIZE)) + kMostMemory;
  rlimit limit{};
  if (pages == 0 || getrlimit(RLIMIT_AS, &limit) != 0 || limit.rlim_cur < most) return;
  limit.rlim_cur = most;
  setrlimit(RLIMIT_AS, &limit);
}

void send_all(int pipe, const void* data, std::size_t size) {
  const char* from = static_cast<const char*>(data);
  while (size > 0) {
    // May take just a part, and waits while the pipe is full.
    const ssize_t sent = write(pipe, from, size);
    if (sent < 0 && errno == EINTR) continue;
    if (sent <= 0) _exit(EXIT_FAILURE);
    from += sent;
    size -= static_cast<std::size_t>(sent);
  }
}

}  // namespace

HelperProcess::HelperProcess(const std::function<void(const Send& send)>& work) {
  int pipe[2];
  if (pipe2(pipe, O_CLOEXEC) != 0) return;
  process_ = fork();
  if (process_ == 0) {
    // Whatever happens, nothing of the other process's is finished here: no destructor, no buffered output.
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    close(pipe[0]);
    limit_memory();
    try {
      work([&](const void* data, std::size_t size) { send_all(pipe[1], data, size); });
    } catch (...) {
      _exit(EXIT_FAILURE);
    }
    _exit(EXIT_SUCCESS);
  }
  // Otherwise read() wouldn't report the end once the child is gone.
  close(pipe[1]);
  results_ = pipe[0];
}

HelperProcess::~HelperProcess() {
  if (results_ >= 0) close(results_);
  // kill() with -1 would signal every process it may.
  if (process_ <= 0) return;
  kill(process_, SIGKILL);
  while (waitpid(process_, nullptr, 0) < 0 && errno == EINTR) {
  }
}

bool HelperProcess::receive(void* data, std::size_t size, std::chrono::milliseconds patience) {
  if (results_ < 0) return false;  // for nothing a poll would wait until its time is up
  using Clock = std::chrono::steady_clock;
  // One deadline for the whole block, however many reads it takes.
  const Clock::time_point end = Clock::now() + patience;
  char* to = static_cast<char*>(data);
  while (size > 0) {
    const auto left = std::chrono::duration_cast<std::chrono::milliseconds>(end - Clock::now()).count();
    pollfd results{results_, POLLIN, 0};
    const int ready = poll(&results, 1, static_cast<int>(left > 0 ? left : 0));
    if (ready == 0) {
      is_late_ = true;
      return false;
    }
    const ssize_t got = ready > 0 ? read(results_, to, size) : -1;
    if (got < 0 && errno == EINTR) continue;
    if (got <= 0) return false;
    to += got;
    size -= static_cast<std::size_t>(got);
  }
  return true;
}

}  // namespace tevk
