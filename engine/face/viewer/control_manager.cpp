/*
 * Starts and ends the helper program ctrlman and talks with it through a shared block that holds
 * one command at a time. Messages go out through post, and answers come in through take_command,
 * which empties the block and keeps what it found for the ctrl_take_ methods to hand over once.
 * Waiting and posting look at the block every 20 ms and give up when the helper has ended or the
 * run is cancelled. While no helper runs child_ is 0, so both return without touching the block.
 */
#include "engine/face/viewer/control_manager.h"

#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <algorithm>
#include <chrono>
#include <cstring>
#include <mutex>
#include <string>
#include <thread>
#include <utility>

#include "engine/run/run_state.h"
#include "host/base/log.h"
#include "host/base/settings.h"

namespace tevk {
namespace {

constexpr std::chrono::milliseconds kLookInterval{20};
/// A program that doesn't take what it is told for so long has hung. What the developer takes to answer doesn't matter.
constexpr std::chrono::seconds kLongestSilence{5};

void log_failure(const char* text) { log_text(LogModule::engine, 1, "manctrl", __LINE__, "%s", text); }

// Cuts the text to kTextSize - 1 bytes, so that the closing zero still fits.
void copy_text(char (&field)[CONTROL_BLOCK::kTextSize], std::string_view text) {
  *std::ranges::copy(text.substr(0, sizeof field - 1), field).out = '\0';
}

}  // namespace

bool CTRL_MANAGER::ctrl_start() {
  // The shared memory stays when the helper is closed, and a later start uses it again.
  if (!control_) control_ = SharedControl::create();
  if (!control_) {
    log_failure("Failed to map shared memory");
    return false;
  }
  {
    const std::scoped_lock lock(*control_);
    // Emptied before the helper starts, so that it doesn't meet a command left from an earlier
    // run.
    control_->block() = {};
    control_->block().options = options;
  }
  std::string words[] = {helper_program("ctrlman"), std::to_string(control_->block_file()),
                         std::to_string(control_->lock_file()), std::to_string(getpid())};
  // These only point into words, which must live until posix_spawn has returned.
  char* const arguments[] = {words[0].data(), words[1].data(), words[2].data(), words[3].data(), nullptr};
  if (posix_spawn(&child_, arguments[0], nullptr, nullptr, arguments, environ) != 0) {
    // After a failed start the value is unspecified, and ctrl_close would send its signal to
    // whatever process it named.
    child_ = 0;
    log_failure("Failed to start ctrlman");
    return false;
  }
  return true;
}

void CTRL_MANAGER::ctrl_close() {
  stopped_at_.reset();
  if (child_ <= 0) return;
  // This ends even a stopped process, so the waitpid that follows doesn't block for long, and it
  // clears away the dead child.
  kill(child_, SIGKILL);
  waitpid(child_, nullptr, 0);
  child_ = 0;
}

bool CTRL_MANAGER::child_runs() {
  int state = 0;
  // waitpid reports one change at a time, so it is asked until it has nothing new. A stop starts
  // the clock and a continuation clears it; an end or an error sets child_ to 0, which leaves the
  // loop.
  while (child_ > 0) {
    const pid_t changed = waitpid(child_, &state, WNOHANG | WUNTRACED | WCONTINUED);
    if (changed == 0) break;
    if (changed > 0 && WIFSTOPPED(state)) {
      stopped_at_ = Clock::now();
    } else if (changed > 0 && WIFCONTINUED(state)) {
      stopped_at_.reset();
    } else {
      child_ = 0;
      stopped_at_.reset();
    }
  }
  if (child_ > 0 && stopped_at_ && Clock::now() - *stopped_at_ >= kLongestSilence) {
    log_failure("ctrlman was stopped");
    ctrl_close();
  }
  return child_ > 0;
}

std::optional<bool> CTRL_MANAGER::take_command() {
  const std::scoped_lock lock(*control_);
  CONTROL_BLOCK& block = control_->block();
  const ControlCommand command = block.command;
  const bool is_request = command == ControlCommand::request;
  // Other commands, such as a message of ours that hasn't been read yet, stay in the block.
  if (!is_request && (command < ControlCommand::change || command > ControlCommand::quit)) return {};
  block.command = ControlCommand::none;
  // A pick belongs to the latest command only. A typed request and the wish to quit stay until
  // they are taken.
  selection_.reset();
  if (command == ControlCommand::go_on) return false;
  if (command == ControlCommand::quit) {
    quit_requested_ = true;
    return false;
  }
  options = block.options;
  // For a pick, stop_depth carries the picked number instead of a depth.
  if (command == ControlCommand::pick) selection_ = block.stop_depth;
  // The length is bounded by the field, in case the text fills it without a closing zero.
  if (is_request) request_.emplace(block.status, strnlen(block.status, sizeof block.status));
  return true;
}

bool CTRL_MANAGER::ctrl_wait_command() {
  for (const auto start = Clock::now(); child_runs() && !run_is_cancelled();) {
    if (const std::optional<bool> draws = take_command()) return *draws;
    end_when_silent(start);
    std::this_thread::sleep_for(kLookInterval);
  }
  return false;
}

void CTRL_MANAGER::end_when_silent(Clock::time_point since) {
  const ControlCommand told = control_->block().command;
  if ((told != ControlCommand::step && told != ControlCommand::category) || Clock::now() - since < kLongestSilence)
    return;
  log_failure("ctrlman doesn't answer");
  // This sets child_ to 0, which ends the caller's loop.
  ctrl_close();
}

void CTRL_MANAGER::post(ControlCommand command, const std::function<void(CONTROL_BLOCK&)>& write) {
  for (const auto start = Clock::now(); child_runs() && !run_is_cancelled();) {
    take_command();  // or both sides would wait for each other
    {
      const std::scoped_lock lock(*control_);
      CONTROL_BLOCK& block = control_->block();
      // Looked at again because the lock was free after take_command. Text and command are then
      // set under one lock, so a helper that takes it too sees the message whole.
      if (block.command == ControlCommand::none) {
        write(block);
        block.command = command;
        return;
      }
    }
    end_when_silent(start);
    std::this_thread::sleep_for(kLookInterval);
  }
}

void CTRL_MANAGER::ctrl_post_status(const STEP_STATUS& status) {
  post(ControlCommand::step, [&status](CONTROL_BLOCK& block) {
    block.has_status = 1;
    copy_text(block.status, status.text);
    copy_text(block.next_stages, status.next_stages);
    block.level = static_cast<uint32_t>(status.level);
    std::ranges::copy(status.extra, block.extra);
  });
}

void CTRL_MANAGER::ctrl_post_category(std::string_view name, int errors, int number, int all) {
  post(ControlCommand::category, [&](CONTROL_BLOCK& block) {
    copy_text(block.status, name);
    // The field that holds a step's level carries the number of errors here.
    block.level = static_cast<uint32_t>(errors);
    block.category = static_cast<uint32_t>(number);
    block.category_count = static_cast<uint32_t>(all);
  });
}

void CTRL_MANAGER::ctrl_set_flag_bits(uint32_t set, uint32_t clear) {
  if (!control_) return;
  const std::scoped_lock lock(*control_);
  // A bit in both words ends up set. Controls 0110 with clear 0010 and set 0001 become 0101.
  control_->block().controls = (control_->block().controls & ~clear) | set;
}

void CTRL_MANAGER::set_step_mode(uint32_t mode) {
  if (!control_) return;
  const std::scoped_lock lock(*control_);
  control_->block().step_mode = mode;
}

}  // namespace tevk
