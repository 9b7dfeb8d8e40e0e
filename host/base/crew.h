#pragma once
#include <atomic>
#include <exception>
#include <functional>
#include <thread>
#include <vector>

namespace tevk {

/// Threads that stay for many short jobs: new ones each time would take longer than the work.
class Crew {
 public:
  /// This thread and up to so many helpers; fewer where no more threads are to be had.
  explicit Crew(int helpers);
  ~Crew();
  Crew(const Crew&) = delete;
  Crew& operator=(const Crew&) = delete;

  using Work = std::function<void(int index, int member)>;
  /// Does the work for each index below `count`, and returns when all is done. The members are numbered, this thread
  /// is 0. What the work throws ends the job, and is thrown again.
  void run(int count, const Work& work);

 private:
  void help(int member);
  void take_part(int member);

  // Of the job
  const Work* work_ = nullptr;
  int count_ = 0;
  std::atomic<int> untaken_ = 0;  // what a helper that comes late finds at 0 or below
  std::atomic<int> undone_ = 0;
  std::atomic<bool> failed_ = false;
  std::exception_ptr failure_;

  std::atomic<int> jobs_ = 0;  // that were begun; helpers wait for the next one
  std::atomic<bool> is_over_ = false;
  std::vector<std::jthread> helpers_;
};

}  // namespace tevk
