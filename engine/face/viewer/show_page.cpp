#include "engine/face/viewer/show_page.h"

#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <utility>

#include "engine/debug/channel.h"
#include "engine/decomp/alignment/clump_passes.h"
#include "engine/face/engine_context.h"
#include "engine/face/viewer/control_manager.h"
#include "engine/face/viewer/page_drawing.h"
#include "engine/face/viewer/word_view.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/debug.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/errors.h"
#include "host/base/host_parameters.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"

namespace tevk {
namespace {

using Clock = std::chrono::steady_clock;

/// What the viewer is told of a stage that has ended.
struct Step {
  std::string_view caption;
  int level = 0;
  std::string_view next_stages;
  StageStop stop = StageStop::by_name;
  uint32_t extra[2] = {};
};

/// The bits of `tevk_show_page` that a name stands for.
int32_t bits_of(std::string_view name) { return parse_typed_value(tevk_show_pagebits, name).value_or(0); }

bool stops_at(const Step& step, StageStop stop) {
  constexpr int32_t kAll = 1;
  const char* const group = stop == StageStop::tt ? "tt" : "ct";
  const int32_t bits = stop == StageStop::by_name ? bits_of(step.caption) : bits_of(group);
  return tevk_show_page & (kAll | bits);
}

/// The word around a box that holds no whole character; otherwise the box itself.
I2BOX word_around(const I2BOX& box, const PPARSE_CONTEXT& context) {
  for (const POLY_REGN* region : context.text_regions) {
    if (!region->box.overlaps(box)) continue;
    for (const CHAR_GROUP* group : region->groups) {
      if (box.contains(group->box)) return box;
    }
    for (const WORD_GRAPH_NODE* node : region->graph_nodes) {
      if (node->box.contains(box)) return node->box;
    }
  }
  return box;
}

/// The page, or what the developer looks at with a little of what is around it.
MANWIN::World seen_part(const CImage& image) {
  const I2BOX& focus = debug_focus_box;
  const int margin = focus.width() > 0 ? 20 : 200;  // more for a point, where no word is known yet
  const int width = image.x_size() + 1, height = image.y_size() + 1;
  if (focus.is_empty()) return {0, 0, static_cast<float>(width), static_cast<float>(height)};
  return {static_cast<float>(focus.left - margin), static_cast<float>(focus.top - margin),
          static_cast<float>(focus.right + margin), static_cast<float>(focus.bottom + margin)};
}

class Viewer {
 public:
  /// Answers what the developer picked there; 0 for nothing.
  uint32_t show(const Step& step, CPage* page);

  void set_page(CPage* page) { page_ = page; }
  CPage* page() const { return page_; }
  const DISPLAY_OPTIONS& options() const { return control_.options; }
  void close() {
    control_.ctrl_close();
    is_started_ = false;
    page_ = nullptr;
  }
  void set_controls(uint32_t set, uint32_t clear) { control_.ctrl_set_flag_bits(set, clear); }

 private:
  void wait_at(const Step& step);
  void look_at(const std::string& focus);
  void find_word();
  const POLY_BASE* selected_outline() const;
  void draw(MANWIN& window);
  void run_clump_pass(MANWIN& window, int pass) const;

  CTRL_MANAGER control_;
  bool is_started_ = false;
  CPage* page_ = nullptr;
  std::optional<I2COORD> outline_at_;  // of the one that was picked: nodes may be gone at the next stage
  std::optional<Clock::time_point> last_step_;
  int picked_ = 0;
};

Viewer& viewer() {
  static Viewer instance;
  return instance;
}

uint32_t show_stage(int level, const char* finished, const char* next, StageStop stop) {
  if (!viewer().page()) return 0;
  return viewer().show({finished, level, next, stop}, viewer().page());
}

void tell_controls(uint32_t set, uint32_t clear) { viewer().set_controls(set, clear); }

uint32_t Viewer::show(const Step& step, CPage* page) {
  if (tevk_show_page == 0 || !debug_file("")) return 0;
  install_stage_hooks({.stage = show_stage, .flags = tell_controls});
  if (step.level > control_.ctrl_stop_depth()) return 0;
  if (page) page_ = page;
  if (!page_) return 0;
  if (!is_started_) {
    is_started_ = true;
    last_step_.reset();
    control_.ctrl_start();
  }
  StageStop stop = step.stop;
  if (stop == StageStop::as_before) {
    stop = static_cast<StageStop>(control_.step_mode());
  } else {
    control_.set_step_mode(static_cast<uint32_t>(stop));
  }
  if (stops_at(step, stop)) wait_at(step);
  last_step_ = Clock::now();
  if (step.caption.find("done") != step.caption.npos) page_ = nullptr;
  return static_cast<uint32_t>(std::exchange(picked_, 0));
}

void Viewer::wait_at(const Step& step) {
  std::string caption(step.caption);
  if (last_step_) {
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *last_step_);
    caption += " (" + std::to_string(time.count()) + "ms)";
  }
  control_.ctrl_post_status({caption, step.level, step.next_stages, {step.extra[0], step.extra[1]}});
  const CImage* image = page_->GetImage(kOcrImage);
  if (!image) return;
  const auto window = MANWIN::create_window(step.caption, seen_part(*image));
  find_word();
  do {
    const std::optional<int> choice = control_.ctrl_take_selection();
    if (choice && !outline_at_) picked_ = *choice;
    if (const std::optional<std::string> focus = control_.ctrl_take_focus()) look_at(*focus);
    window->zoom_rectangle(seen_part(*image));
    draw(*window);
    if (choice && outline_at_) run_clump_pass(*window, *choice);
  } while (control_.ctrl_wait_command());
  if (control_.ctrl_take_quit()) {
    _kRecSetError(kErrCoreStopped, "viewer", __LINE__, "it was stopped in the viewer");
    cancel_run();
  }
}

void Viewer::look_at(const std::string& focus) {
  if (control_.options.pick_outline) {
    outline_at_.reset();
    if (const std::optional<I2BOX> box = box_on_page(focus, *page_)) outline_at_ = I2COORD(box->left, box->top);
    return;
  }
  debug_focus = focus;
  debug_focus_box = {};
  focus_debug_channels(*page_);
  find_word();
}

void Viewer::find_word() {
  const PPARSE_CONTEXT* context = page_->GetEngineContext();
  if (context && !debug_focus_box.is_empty()) debug_focus_box = word_around(debug_focus_box, *context);
}

const POLY_BASE* Viewer::selected_outline() const {
  const PPARSE_CONTEXT* context = page_->GetEngineContext();
  return context && outline_at_ ? find_node_at_point(*outline_at_, context->tree) : nullptr;
}

void Viewer::draw(MANWIN& window) {
  std::unique_ptr<MANWIN> description;
  if (control_.options.description != 0) description = MANWIN::create_text_window("Class Dump");
  draw_page_view(control_.options, window, *page_, selected_outline(), description.get());
  if (description) description->update();
  if (!control_.options.word_view) return;
  debug_channel(ChannelId::word).control = CDM_DISPLAY;
  if (const PPARSE_CONTEXT* context = page_->GetEngineContext()) debug_show_words_in_focus(context->text_regions);
}

/// Shows what the characters around the one with the selected outline say of it, or its region's text lines.
void Viewer::run_clump_pass(MANWIN& window, int pass) const {
  using ClumpPass = void (*)(MANWIN&, const POLY_REGN&, const CHAR_GROUP&, int);
  constexpr ClumpPass kPasses[] = {clump_pass_noise, clump_pass_repeats, clump_pass_neighbours_a,
                                   clump_pass_neighbours_b};
  constexpr int kPassCount = std::size(kPasses);
  const POLY_BASE* outline = selected_outline();
  const POLY_REGN* region = outline ? enclosing_region(*outline) : nullptr;
  if (!region) return;
  const int dpi = page_->GetImage(kOcrImage)->y_resolution();
  if (pass == kPassCount + 1) clump_pass_neighbours_c(window, *region, dpi);
  for (const CHAR_GROUP* group : region->groups) {
    if (pass < 1 || pass > kPassCount || !group_has_outline(*group, outline)) continue;
    kPasses[pass - 1](window, *region, *group, dpi);
    break;
  }
  window.update();
}

}  // namespace

void show_page(CPage* page, const char* caption) { viewer().show({caption, 0, {}}, page); }

void show_pattern_step(CPage* page, uint32_t first, uint32_t second) {
  viewer().show({"mt", 0, {}, StageStop::by_name, {first, second}}, page);
}

void set_show_page(CPage* page) { viewer().set_page(page); }
void close_show_page() { viewer().close(); }
const DISPLAY_OPTIONS& display_options() { return viewer().options(); }

}  // namespace tevk
