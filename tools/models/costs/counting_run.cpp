#include "tools/models/costs/counting_run.h"

#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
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

/// Counts every page that is its turn, and ends the process.
[[noreturn]] void work(int first, int step, int pages, const std::function<CostCounts(int)>& count_page, int output) {
  int status = 1;
  try {
    CostCounts counts;
    for (int page = first; page < pages; page += step) counts.add(count_page(page));
    const File file(fdopen(output, "wb"));
    if (file && counts.write(file.get()) && std::fflush(file.get()) == 0) status = 0;
  } catch (const std::exception& failure) {
    std::fprintf(stderr, "%s\n", failure.what());
  }
  std::_Exit(status);
}

Worker start_worker(int first, int step, int pages, const std::function<CostCounts(int)>& count_page) {
  int ends[2];
  if (pipe(ends) != 0) throw std::runtime_error("can't make a pipe");
  const pid_t process = fork();
  if (process < 0) throw std::runtime_error("can't start a process");
  if (process == 0) {
    close(ends[0]);
    work(first, step, pages, count_page, ends[1]);
  }
  close(ends[1]);
  return {process, File(fdopen(ends[0], "rb"))};
}

}  // namespace

CostCounts count_pages(int pages, const std::function<CostCounts(int page)>& count_page) {
  const int count = std::clamp(static_cast<int>(std::thread::hardware_concurrency()), 1, pages);
  std::vector<Worker> workers;
  for (int i = 0; i < count; ++i) workers.push_back(start_worker(i, count, pages, count_page));
  CostCounts total;
  bool failed = false;
  for (Worker& worker : workers) {
    CostCounts counts;
    if (!counts.read(worker.results.get())) failed = true;
    total.add(counts);
    int status = 0;
    if (waitpid(worker.process, &status, 0) != worker.process || status != 0) failed = true;
  }
  if (failed) throw std::runtime_error("a process that counts pages has failed");
  return total;
}

}  // namespace tevk
