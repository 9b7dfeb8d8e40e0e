#pragma once
#include "engine/face/engine_context.h"
#include "engine/run/run_state.h"

namespace tevk {

/// Tells the listener of the progress until the end of the scope.
class ProgressScope {
 public:
  explicit ProgressScope(ProgressListener listener) { set_progress_callback(listener.callback, listener.context); }
  ~ProgressScope() { set_progress_callback(nullptr, nullptr); }
  ProgressScope(const ProgressScope&) = delete;
  ProgressScope& operator=(const ProgressScope&) = delete;
};

}  // namespace tevk
