#pragma once
// The engine's side of the talk with `ctrlman`, the program that steers the viewer. It is started with the viewer and
// reads what the developer types.
#include <sys/types.h>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <string_view>
#include <utility>

#include "engine/debug/control_block.h"

namespace tevk {

/// What the program is told of a stage at which the engine stopped.
struct STEP_STATUS {
  std::string_view text;
  int level = 0;
  std::string_view next_stages = {};  // one a line
  uint32_t extra[2] = {};
};

class CTRL_MANAGER {
 public:
  CTRL_MANAGER() = default;
  ~CTRL_MANAGER() { ctrl_close(); }
  CTRL_MANAGER(const CTRL_MANAGER&) = delete;

  /// False, and a line in the log, when the program can't be started.
  bool ctrl_start();
  void ctrl_close();

  /// Waits until the program asks for something: true when the page is to be drawn anew, false when the engine is to go
  /// on. It goes on as well when the program has ended or the run is cancelled.
  bool ctrl_wait_command();
  void ctrl_post_status(const STEP_STATUS& status);
  /// A kind of errors, the one with this number among all.
  void ctrl_post_category(std::string_view name, int errors, int number, int all);

  /// What was picked with the last command; none when it was asked for before.
  std::optional<int> ctrl_take_selection() { return std::exchange(selection_, {}); }
  /// A line that the developer typed for the viewer.
  std::optional<std::string> ctrl_take_request() { return std::exchange(request_, {}); }
  /// Whether the developer wants to stop reading the page.
  bool ctrl_take_quit() { return std::exchange(quit_requested_, false); }
  /// The deepest level of stages at which the engine is to stop.
  int ctrl_stop_depth() const { return control_ ? control_->block().stop_depth : 0; }
  void ctrl_set_flag_bits(uint32_t set, uint32_t clear);
  uint32_t controls() const { return control_ ? control_->block().controls : 0; }
  uint32_t step_mode() const { return control_ ? control_->block().step_mode : 0; }
  void set_step_mode(uint32_t mode);

  DISPLAY_OPTIONS options;

 private:
  using Clock = std::chrono::steady_clock;

  bool child_runs();
  /// Writes a message once the program has read the one before.
  void post(ControlCommand command, const std::function<void(CONTROL_BLOCK&)>& write);
  void end_when_silent(Clock::time_point since);
  /// Deals with what the program wrote; none when it wrote nothing.
  std::optional<bool> take_command();

  std::unique_ptr<SharedControl> control_;
  pid_t child_ = 0;
  std::optional<Clock::time_point> stopped_at_;  // by a signal
  bool quit_requested_ = false;
  std::optional<int> selection_;
  std::optional<std::string> request_;
};

}  // namespace tevk
