#pragma once
#include <atomic>
#include <cstdint>
#include <exception>
#include <functional>
#include <thread>
#include <vector>

namespace tevk {

/// Threads that stay for many short jobs: to start new ones each time would take longer than the work.
class Crew {
 public:
  /// Fewer helpers where no more threads are to be had.
  explicit Crew(int helpers);
  ~Crew();
  Crew(const Crew&) = delete;
  Crew& operator=(const Crew&) = delete;

  using Work = std::function<void(int index, int member)>;
  /// Does the work for each index below `count` on up to so many members, and returns when all is done. This thread is
  /// member 0. Something that the work threw is thrown again then.
  void run(int members, int count, const Work& work);

 private:
  void help(int member);
  void take_part(uint32_t job, int member);

  // Of the job
  const Work* work_ = nullptr;
  int count_ = 0;
  std::atomic<int> members_ = 0;
  std::atomic<uint64_t> untaken_ = 0;  // below the job's number: who comes late mustn't take from the next one
  std::atomic<int> undone_ = 0;
  std::atomic<bool> failed_ = false;
  std::exception_ptr failure_;

  std::atomic<uint32_t> jobs_ = 0;  // that were begun; helpers wait for the next one
  std::atomic<bool> is_over_ = false;
  std::vector<std::jthread> helpers_;
};

}  // namespace tevk
