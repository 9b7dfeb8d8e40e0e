/*
 * Keeps the state of the one running page in file-wide variables. Only the lock and the cancel
 * flag are made for several threads; progress and image name are plain variables. A host's answer
 * to a progress report feeds the cancel flag, which stays set until clear_cancel.
 */
#include "engine/run/run_state.h"

#include <algorithm>
#include <atomic>
#include <filesystem>

namespace tevk {
namespace {

constinit std::recursive_mutex in_use;

std::atomic<bool> cancelled = false;

ProgressCallback progress_callback = nullptr;
void* progress_context = nullptr;
int progress_percent = 0;

std::string image_path = "none";
std::string image_stem = "none";

}  // namespace

std::unique_lock<std::recursive_mutex> take_turn() { return std::unique_lock(in_use); }

void cancel_run() { cancelled = true; }
// Relaxed is enough, as no other data is handed over through the flag.
bool run_is_cancelled() { return cancelled.load(std::memory_order_relaxed); }
void clear_cancel() { cancelled = false; }

void set_progress_callback(ProgressCallback callback, void* context) {
  progress_callback = callback;
  progress_context = context;
  progress_percent = 0;
}

int32_t report_progress(int percent) {
  // Stored before the call, so the callback already reads the new value from progress(), unlike
  // its record not capped at 99.
  progress_percent = percent;
  if (!progress_callback) return 0;
  PROGRESS_RECORD record{kReadingText, static_cast<uint32_t>(std::min(percent, 99))};
  int32_t answer = progress_callback(&record, progress_context);
  if (answer != 0) cancel_run();
  return answer;
}

int progress() { return progress_percent; }

void set_image_name(const char* path) {
  image_path = path && *path ? path : "none";
  // Taken from the path just set: "scans/p1.tif" gives "p1", and a missing name gives "none" for
  // both.
  image_stem = std::filesystem::path(image_path).stem().string();
}

const std::string& image_file_path() { return image_path; }
const std::string& image_file_stem() { return image_stem; }

}  // namespace tevk
