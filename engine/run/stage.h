#pragma once
// Where the pipeline tells how far it is. While no viewer has set its hooks, nobody listens.
#include <cstdint>
#include <memory>
#include <string_view>

namespace tevk {

class MANWIN;
class PIXELS;

/// What lets a viewer stop at a stage.
enum class StageStop {
  by_name = 0,    // the finished stage's own name
  tt = 1,         // the show-page bit "tt"
  ct = 2,         // the show-page bit "ct"
  as_before = 3,  // what the viewer was told last
};

/// Tells that a stage has ended. `level` is its depth: 0 for milestones of the whole run, 4 for the smallest steps.
/// `next` names the stages that follow, one a line, "-" for none. Answers what the developer picked of
/// them, 0 for nothing and without a viewer.
uint32_t notify_stage_change(int level, const char* finished, const char* next, StageStop stop);

/// The same between two steps of a stage, where a cancelled run ends: throws what `end_if_cancelled` does.
void announce_step(int level, const char* finished, const char* next);

/// Sets and clears bits that tell the viewer which of its controls apply now.
void set_debug_flag_bits(uint32_t set, uint32_t clear);

/// What a viewer fills in before its first step; the hooks stay for the life of the process.
struct StageHooks {
  uint32_t (*stage)(int level, const char* finished, const char* next, StageStop stop) = nullptr;
  void (*flags)(uint32_t set, uint32_t clear) = nullptr;
};
void install_stage_hooks(const StageHooks& hooks);

/// The page image that debug windows show behind their drawings; null forgets it. It must outlive its use here.
void set_debug_image(const PIXELS* image);
/// A window over that image, to draw on in page pixels; null without an image or a debug folder.
std::unique_ptr<MANWIN> open_debug_image_window(std::string_view caption);

}  // namespace tevk
