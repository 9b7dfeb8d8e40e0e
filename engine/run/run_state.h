#pragma once
// The page that is being worked on: whether it was cancelled, how far it is, which image it comes from.
// The engine works on one page at a time. Only `take_turn`, `cancel_run` and `run_is_cancelled` may be called from other
// threads.
#include <cstdint>
#include <mutex>
#include <string>

#include "engine/run/progress_record.h"

namespace tevk {

/// What a host calls waits here until no other thread is at work. Callbacks may call the engine again.
[[nodiscard]] std::unique_lock<std::recursive_mutex> take_turn();

/// Asks the running page to end as soon as possible. Long loops look at it between their steps.
void cancel_run();
bool run_is_cancelled();
void clear_cancel();

/// Leaves a stage in the middle of its work, to the border of the stage that catches it.
struct RunCancelled {};
inline void end_if_cancelled() {
  if (run_is_cancelled()) throw RunCancelled();
}

/// For loops of many short steps, which look at it now and then only.
class CancelPoll {
 public:
  bool is_cancelled() { return ++steps_ % kInterval == 0 && run_is_cancelled(); }

 private:
  static constexpr unsigned kInterval = 256;
  unsigned steps_ = 0;
};

/// Whom recognition tells its progress; null for nobody. Starts again at 0 percent.
void set_progress_callback(ProgressCallback callback, void* context);
/// Remembers how far recognition is and tells the host, which never sees more than 99. A host that answers anything
/// but 0 cancels the run; the answer is returned.
int32_t report_progress(int percent);
/// The percent that was reported last.
int progress();

/// The page's image file, for logs, dumps and captions; null or "" for an image that has none, which is called "none".
void set_image_name(const char* path);
const std::string& image_file_path();
/// Without folder and extension.
const std::string& image_file_stem();

}  // namespace tevk
