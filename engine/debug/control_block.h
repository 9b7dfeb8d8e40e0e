#pragma once
// How the engine and the program `ctrlman`, with which a developer steers the viewer, talk to each other: through
// memory that both have, one message at a time.
#include <cstddef>
#include <cstdint>
#include <memory>

#include "engine/debug/display_options.h"

namespace tevk {

enum class ControlCommand : uint32_t {
  none = 0,
  // From the control program
  change = 1,  // other options
  go_on = 2,
  pick = 3,  // other options, and a choice
  quit = 4,
  // From the engine
  step = 5,
  category = 6,  // of errors
  // From the control program
  request = 7,  // a line that the developer typed, in the status. Requests and picks are answered by a step.
};

struct CONTROL_BLOCK {
  static constexpr std::size_t kTextSize = 256;

  ControlCommand command = ControlCommand::none;
  DISPLAY_OPTIONS options;
  int32_t stop_depth = 0;  // of stages at which the engine stops; with `pick` the choice
  uint8_t has_status = 0;
  char status[kTextSize] = {};
  char next_stages[kTextSize] = {};  // one a line
  uint8_t unused[3] = {};
  uint32_t level = 0;     // of the stage; of a category: its errors
  uint32_t controls = 0;  // bits that tell which of the program's controls apply
  uint32_t category_count = 0;
  uint32_t category = 0;
  uint32_t step_mode = 0;  // a StageStop
  uint32_t extra[2] = {};
};
static_assert(sizeof(CONTROL_BLOCK) == 700 && offsetof(CONTROL_BLOCK, options) == 4);
static_assert(offsetof(CONTROL_BLOCK, stop_depth) == 152 && offsetof(CONTROL_BLOCK, status) == 157);
static_assert(offsetof(CONTROL_BLOCK, next_stages) == 413 && offsetof(CONTROL_BLOCK, level) == 672);
static_assert(offsetof(CONTROL_BLOCK, step_mode) == 688);

/// The block and its lock in memory that a started program inherits by the numbers of two files.
class SharedControl {
 public:
  /// Null when there is no memory for it.
  static std::unique_ptr<SharedControl> create();
  static std::unique_ptr<SharedControl> open(int block_file, int lock_file);
  ~SharedControl();
  SharedControl(const SharedControl&) = delete;

  /// Only to be used between lock() and unlock(), but for single words that one side writes.
  CONTROL_BLOCK& block() { return *block_; }
  /// Whoever died with the lock has lost it.
  void lock();
  void unlock();

  int block_file() const { return block_file_; }
  int lock_file() const { return lock_file_; }

 private:
  struct Lock;
  SharedControl(int block_file, int lock_file) : block_file_(block_file), lock_file_(lock_file) {}
  bool map();

  int block_file_;
  int lock_file_;
  CONTROL_BLOCK* block_ = nullptr;
  Lock* lock_ = nullptr;
};

}  // namespace tevk
