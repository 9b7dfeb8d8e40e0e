#pragma once
#include <sys/types.h>

#include <cstddef>
#include <deque>
#include <functional>
#include <optional>
#include <string>

namespace tevk {

/// Hands on what was printed. When nobody can take it, the program ends.
void write_output();

struct PageTask {
  /// Prints the page; false, with a message, when some of it can't be read.
  using Read = std::function<bool()>;

  std::string name;   // in messages: "page 2 of scan.pdf"
  std::string place;  // on a terminal, while others wait for it: "page 2/30 of scan.pdf"
  Read read;
};

/// Reads pages side by side, each in a process of its own, for as long as cores and memory are free. What they print,
/// and what is wrong with them, comes in the order of the pages.
class PageProcesses {
 public:
  /// `begin_page` is called before the output of each page.
  explicit PageProcesses(std::function<void()> begin_page);

  /// Waits until the page can be read. Where no core is free for another process, it is read in this one.
  void add(PageTask task);
  /// Reads a page in this process, after all that were added.
  void read_here(const PageTask::Read& read);
  /// Waits for all pages. Answers whether all could be read.
  bool finish();

 private:
  struct Page {
    PageTask task;
    int text = -1, messages = -1;  // files in memory
    pid_t process = -1;
    std::optional<int> status{};  // once the process has ended
  };

  bool start(Page& page);
  static void wait_for(Page& page, int options = 0);
  /// Once the others have ended: they may have taken the memory that it wanted.
  void read_again(Page& page);
  /// Prints the pages whose turn it is. Answers how many are still being read.
  std::size_t print_ended();
  void print(Page& page);

  std::function<void()> begin_page_;
  std::deque<Page> pages_;  // not printed yet
  bool all_are_read_ = true;
};

}  // namespace tevk
