#include "host/base/crew.h"

#include <system_error>
#include <utility>

namespace tevk {

Crew::Crew(int helpers) {
  try {
    for (int member = 1; member <= helpers; ++member) helpers_.emplace_back([this, member] { help(member); });
  } catch (const std::system_error&) {
    // Those that run do it all.
  }
}

Crew::~Crew() {
  is_over_ = true;
  ++jobs_;
  jobs_.notify_all();
}

void Crew::help(int member) {
  for (int seen = 0;;) {
    jobs_.wait(seen);
    seen = jobs_;
    if (is_over_) return;
    take_part(member);
  }
}

void Crew::take_part(int member) {
  for (int left; (left = untaken_--) > 0;) {
    try {
      if (!failed_) (*work_)(count_ - left, member);
    } catch (...) {
      if (!failed_.exchange(true)) failure_ = std::current_exception();
    }
    if (--undone_ == 0) undone_.notify_one();
  }
}

void Crew::run(int count, const Work& work) {
  if (count <= 0) return;
  work_ = &work;
  count_ = count;
  undone_ = count;
  untaken_ = count;
  if (count > 1) {
    ++jobs_;
    jobs_.notify_all();
  }
  take_part(0);
  for (int left; (left = undone_) > 0;) undone_.wait(left);
  if (failed_.exchange(false)) std::rethrow_exception(std::exchange(failure_, nullptr));
}

}  // namespace tevk
