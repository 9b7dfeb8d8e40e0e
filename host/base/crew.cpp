/*
 * Shares out the indices of a job among waiting threads and the caller. run() sets the job's
 * fields and then raises the job number that helpers wait on; whoever finishes the last index
 * wakes the caller. The fields hold one job, so runs mustn't overlap.
 */
#include "host/base/crew.h"

#include <exception>
#include <utility>

namespace tevk {

Crew::Crew(int helpers) {
  try {
    for (int member = 1; member <= helpers; ++member) helpers_.emplace_back([this, member] { help(member); });
  } catch (const std::exception&) {
    // Those that run do it all.
  }
}

Crew::~Crew() {
  is_over_ = true;
  ++jobs_;
  jobs_.notify_all();
}

void Crew::help(int member) {
  for (uint32_t job = 0;;) {
    jobs_.wait(job);
    job = jobs_;
    if (is_over_) return;
    if (member < members_) take_part(job, member);
  }
}

void Crew::take_part(uint32_t job, int member) {
  for (uint64_t left = untaken_; left >> 32 == job && static_cast<uint32_t>(left) > 0;) {
    // A failed exchange reloads `left`, and the loop checks the job number again.
    if (!untaken_.compare_exchange_weak(left, left - 1)) continue;
    try {
      (*work_)(count_ - static_cast<int>(left), member);
    } catch (...) {
      if (!failed_.exchange(true)) failure_ = std::current_exception();
    }
    // Counted after the failure is stored, so run() finds it there.
    if (--undone_ == 0) undone_.notify_one();
    left = untaken_;
  }
}

void Crew::run(int members, int count, const Work& work) {
  if (count <= 0) return;
  work_ = &work;
  count_ = count;
  members_ = members;
  undone_ = count;
  const uint32_t job = jobs_ + 1;
  untaken_ = uint64_t{job} << 32 | static_cast<uint32_t>(count);
  // Set last: helpers that see the new number use the fields above.
  jobs_ = job;
  if (members > 1 && count > 1) jobs_.notify_all();
  take_part(job, 0);
  for (int left; (left = undone_) > 0;) undone_.wait(left);
  if (failed_.exchange(false)) std::rethrow_exception(std::exchange(failure_, nullptr));
}

}  // namespace tevk
