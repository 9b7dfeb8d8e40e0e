/*
 * Splits the pages into runs of twelve, forks a process for each and adds up what they send back
 * through pipes. count_pages keeps the workers in a queue and finishes the oldest first; a failure
 * is remembered and thrown only after all workers have been collected.
 */
#include "tools/models/costs/counting_run.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <deque>
#include <exception>
#include <memory>
#include <stdexcept>
#include <thread>

namespace tevk {
namespace {

struct CloseFile {
  void operator()(std::FILE* file) const { std::fclose(file); }
};
using File = std::unique_ptr<std::FILE, CloseFile>;

struct Worker {
  pid_t process = 0;
  File results;
};

using CountPage = std::function<CostCounts(int page)>;

/// Counts pages `first` to `end` - 1 and ends the process.
[[noreturn]] void work(int first, int end, const CountPage& count_page, int output) {
  int status = 1;
  try {
    CostCounts counts;
    for (int page = first; page < end; ++page) counts.add(count_page(page));
    const File file(fdopen(output, "wb"));
    // Flushed before success is reported, so that a failed write to the pipe still shows in the
    // status.
    if (file && counts.write(file.get()) && std::fflush(file.get()) == 0) status = 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
  }
  // Ends the child without the parent's exit handlers and without writing out stdio buffers copied
  // by the fork.
  std::_Exit(status);
}

Worker start_worker(int first, int end, const CountPage& count_page) {
  int ends[2];
  if (pipe(ends) != 0) throw std::runtime_error("can't make a pipe");
  const pid_t process = fork();
  if (process < 0) throw std::runtime_error("can't start a process");
  if (process == 0) {
    close(ends[0]);
    work(first, end, count_page, ends[1]);
  }
  // Were the parent to keep this end open, reading from a worker that died early would never meet
  // the end of the file.
  close(ends[1]);
  return {process, File(fdopen(ends[0], "rb"))};
}

/// Adds what the process has counted; false when it has failed.
bool finish(const Worker& worker, CostCounts& total) {
  CostCounts counts;
  // Read before waiting: a worker with more results than the pipe holds can't exit until someone
  // reads them.
  const bool is_read = counts.read(worker.results.get());
  total.add(counts);
  int status = 0;
  return waitpid(worker.process, &status, 0) == worker.process && status == 0 && is_read;
}

}  // namespace

CostCounts count_pages(int pages, const CountPage& count_page) {
  constexpr int kPagesOfProcess = 12;
  // Who is done waits for those that began before.
  const std::size_t most = std::thread::hardware_concurrency() + 2;
  std::deque<Worker> workers;
  CostCounts total;
  bool failed = false;
  const auto finish_first = [&] {
    failed |= !finish(workers.front(), total);
    workers.pop_front();
  };
  for (int first = 0; first < pages; first += kPagesOfProcess) {
    if (workers.size() == most) finish_first();
    workers.push_back(start_worker(first, std::min(first + kPagesOfProcess, pages), count_page));
  }
  while (!workers.empty()) finish_first();
  if (failed) throw std::runtime_error("a process that counts pages has failed");
  return total;
}

}  // namespace tevk
