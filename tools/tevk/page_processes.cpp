/*
 * Forks a child for each page, with standard output and error led into files in memory, and prints
 * those files in the order in which the pages were added. add() polls until a child can start or,
 * when no child runs, reads the page in this process. Each poll goes through print_ended(), which
 * collects exit statuses and prints from the front of the queue, so a slow page holds back
 * finished ones behind it. finish() polls until no child runs, and by then the queue is empty.
 */
#include "tools/tevk/page_processes.h"

#include <signal.h>
#include <sys/mman.h>
#include <sys/prctl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <array>
#include <chrono>
#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <limits>
#include <thread>
#include <utility>

#include "host/base/task.h"
#include "tools/tevk/large_pages.h"
#include "tools/tevk/progress_line.h"

namespace tevk {
namespace {

constexpr std::chrono::milliseconds kPause{2};   // a hundredth of what a page takes
constexpr std::size_t kMostPages = 100;          // each keeps two files open until it is printed
constexpr std::size_t kPageMemory = 200 * 1024;  // kilobytes; few pages take more

/// Others may not have taken yet what they need.
bool has_memory_for(std::size_t pages) {
  std::ifstream file("/proc/meminfo");
  std::string name;
  for (std::size_t kilobytes = 0; file >> name >> kilobytes; file.ignore(std::numeric_limits<int>::max(), '\n')) {
    // With 1000000 kB available this gives 4, enough for three running pages and a new one. When
    // the entry can't be found the answer is false, and pages are read one by one in this process.
    if (name == "MemAvailable:") return kilobytes / kPageMemory >= pages;
  }
  return false;
}

void hand_on(int file, FILE* to) {
  std::array<char, 1 << 14> part;
  off_t place = 0;
  // The child shares the file's offset and has left it behind what it wrote, so reading goes by an
  // explicit place.
  for (ssize_t size; (size = pread(file, part.data(), part.size(), place)) > 0; place += size) {
    std::fwrite(part.data(), 1, static_cast<std::size_t>(size), to);
  }
}

/// Most likely for want of memory.
bool was_killed(int status) { return WIFSIGNALED(status) && WTERMSIG(status) == SIGKILL; }

}  // namespace

void write_output() {
  if (std::fflush(stdout) == 0 && !std::ferror(stdout)) return;
  std::perror("tevk: the output can't be written");
  std::_Exit(1);
}

PageProcesses::PageProcesses(std::function<void()> begin_page) : begin_page_(std::move(begin_page)) {
  signal(SIGCHLD, SIG_DFL);  // where it is ignored, as it may have been before, nobody learns how a process ended
}

void PageProcesses::add(PageTask task) {
  Page page{std::move(task)};
  for (;; std::this_thread::sleep_for(kPause)) {
    const std::size_t others = print_ended();
    if (pages_.size() < kMostPages && free_processors() > 0 && has_memory_for(others + 1) && start(page)) {
      pages_.push_back(std::move(page));
      return;
    }
    if (others == 0) return read_here(page.task.read);
  }
}

void PageProcesses::read_here(const PageTask::Read& read) {
  // The page prints straight to the real output, so those before it must be out first.
  finish();
  begin_page_();
  if (!read()) all_are_read_ = false;
  write_output();
}

bool PageProcesses::finish() {
  while (print_ended() > 0) std::this_thread::sleep_for(kPause);
  return all_are_read_;
}

bool PageProcesses::start(Page& page) {
  page.text = memfd_create("text", MFD_CLOEXEC);
  page.messages = memfd_create("messages", MFD_CLOEXEC);
  // Output still buffered here would be copied into the child and written twice, which is why
  // print() and read_here() end with write_output().
  page.process = page.text >= 0 && page.messages >= 0 ? fork() : -1;
  if (page.process > 0) return true;
  if (page.process == 0) {
    prctl(PR_SET_PDEATHSIG, SIGKILL);
    use_large_pages();
    dup2(page.text, STDOUT_FILENO);
    dup2(page.messages, STDERR_FILENO);
    const bool is_read = page.task.read();
    write_output();
    // Leaves out the exit handlers and buffers inherited from the parent, so the page's output
    // must be flushed before.
    _exit(is_read ? EXIT_SUCCESS : EXIT_FAILURE);
  }
  close(page.text);
  close(page.messages);
  return false;
}

void PageProcesses::wait_for(Page& page, int options) {
  int status = 0;
  while (!page.status && waitpid(page.process, &status, options) != 0) page.status = status;
}

std::size_t PageProcesses::print_ended() {
  std::size_t running = 0;
  for (Page& page : pages_) {
    wait_for(page, WNOHANG);
    if (!page.status) ++running;
    // A killed page keeps its function, since read_again() needs it.
    if (page.status && !was_killed(*page.status)) page.task.read = {};  // the page's image goes with it
  }
  for (; !pages_.empty() && pages_.front().status; pages_.pop_front()) print(pages_.front());
  if (!pages_.empty()) show_progress("reading " + pages_.front().task.place);
  return running;
}

void PageProcesses::read_again(Page& page) {
  for (Page& other : pages_) wait_for(other);
  close(page.text);
  close(page.messages);
  if (start(page)) {
    page.status.reset();
    wait_for(page);
  }
}

void PageProcesses::print(Page& page) {
  // Tried once more only: if the second process is killed too, that is reported below.
  if (was_killed(*page.status)) read_again(page);
  clear_progress();
  begin_page_();
  hand_on(page.messages, stderr);
  if (WIFSIGNALED(*page.status)) {
    std::fprintf(stderr, "tevk: %s can't be read: its process was ended (%s)\n", page.task.name.c_str(),
                 strsignal(WTERMSIG(*page.status)));
  } else {
    hand_on(page.text, stdout);
  }
  write_output();
  if (*page.status != 0) all_are_read_ = false;
  close(page.text);
  close(page.messages);
}

}  // namespace tevk
