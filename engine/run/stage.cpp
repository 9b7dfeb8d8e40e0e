/*
 * Passes stage messages and flag changes on to the installed hooks, and does nothing with them
 * where a hook is null. The hooks and the debug image are kept for the whole process; the image is
 * only pointed to.
 */
#include "engine/run/stage.h"

#include "engine/run/run_state.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

StageHooks stage_hooks;
const PIXELS* debug_image = nullptr;

}  // namespace

uint32_t notify_stage_change(int level, const char* finished, const char* next, StageStop stop) {
  return stage_hooks.stage ? stage_hooks.stage(level, finished, next, stop) : 0;
}

void announce_step(int level, const char* finished, const char* next) {
  // Comes first, so a cancelled run throws before the viewer hears of the step.
  end_if_cancelled();
  notify_stage_change(level, finished, next, StageStop::as_before);
}

void set_debug_flag_bits(uint32_t set, uint32_t clear) {
  if (stage_hooks.flags) stage_hooks.flags(set, clear);
}

void install_stage_hooks(const StageHooks& hooks) { stage_hooks = hooks; }

void set_debug_image(const PIXELS* image) { debug_image = image; }

std::unique_ptr<MANWIN> open_debug_image_window(std::string_view caption) {
  return debug_image ? MANWIN::create_over(*debug_image, caption) : nullptr;
}

}  // namespace tevk
