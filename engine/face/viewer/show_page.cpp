/*
 * Halts the run at the ends of stages and lets a developer look at the page and steer the engine
 * from a control program. Calls reach one lasting Viewer, whose show decides by level and by the
 * bits of tevk_show_page whether to wait. It also installs the hooks through which stages and
 * debug channels come back to it. While it waits, wait_at takes choices and requests, obeys them,
 * draws again and posts an answer until the control program lets the run go on. The page, the
 * picked outline and the step mode are kept from one stop to the next.
 */
#include "engine/face/viewer/show_page.h"

#include <algorithm>
#include <chrono>
#include <memory>
#include <optional>
#include <string>
#include <utility>
#include <vector>

#include "engine/debug/channel.h"
#include "engine/debug/dump_text.h"
#include "engine/debug/ground_truth.h"
#include "engine/decomp/alignment/clump_passes.h"
#include "engine/face/engine_context.h"
#include "engine/face/viewer/control_manager.h"
#include "engine/face/viewer/page_drawing.h"
#include "engine/face/viewer/word_view.h"
#include "engine/model/groups/char_group.h"
#include "engine/model/regions/region.h"
#include "engine/model/words/word.h"
#include "engine/params/debug.h"
#include "engine/run/debug_log.h"
#include "engine/run/run_state.h"
#include "engine/run/stage.h"
#include "host/base/errors.h"
#include "host/base/host_parameters.h"
#include "host/base/parameter.h"
#include "host/base/settings.h"
#include "host/image/debug_window.h"
#include "host/page/page.h"
#include "host/text/utf8.h"

namespace tevk {
namespace {

using Clock = std::chrono::steady_clock;

// Of the bits that tell the control program what applies
constexpr uint32_t kTruthCanBeLoaded = 2, kTruthIsLoaded = 12;

/// What the viewer is told of a stage that has ended.
struct Step {
  // More than a title: stops_at looks its bits up by this name, and a caption with "done" in it
  // ends the viewing of the page.
  std::string_view caption;
  // Steps deeper than the control program's stop depth are passed over.
  int level = 0;
  std::string_view next_stages;
  StageStop stop = StageStop::by_name;
  // Just handed on to the control program with the status.
  uint32_t extra[2] = {};
};

/// The bits of `tevk_show_page` that a name stands for.
int32_t bits_of(std::string_view name) { return parse_typed_value(tevk_show_pagebits, name).value_or(0); }

// Bit 1 stops at every step that gets here. Otherwise the caption's own bits count, or those of
// the group "tt" or "ct". A name without bits yields 0 and so doesn't stop by itself. The value
// as_before must have been replaced by the caller.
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
    // Characters are looked at before words, so within a region a box that holds a whole character
    // is left as it is, even if a word surrounds it.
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
  // Not clipped to the image: a point at 5 gives a left edge of -195. A focus from 100 to 160 is
  // seen from 80 to 180.
  return {static_cast<float>(focus.left - margin), static_cast<float>(focus.top - margin),
          static_cast<float>(focus.right + margin), static_cast<float>(focus.bottom + margin)};
}

class Viewer {
 public:
  /// Answers what the developer picked there; 0 for nothing.
  uint32_t show(const Step& step, CPage* page);

  // Until a page is set here or by show, the hooks for stages and channels return at once.
  void set_page(CPage* page) { page_ = page; }
  CPage* page() const { return page_; }
  const DISPLAY_OPTIONS& options() const { return control_.options; }
  // The next show starts the control program anew, as is_started_ is cleared.
  void close() {
    control_.ctrl_close();
    is_started_ = false;
    page_ = nullptr;
  }
  void set_controls(uint32_t set, uint32_t clear) { control_.ctrl_set_flag_bits(set, clear); }
  std::optional<ChannelWish> pause(const DEBUG_CHANNEL& channel, const I2BOX& place, std::string_view found);

 private:
  void wait_at(const Step& step);
  std::string obey(const std::string& request);
  std::string pick_outline(const std::string& place);
  std::string compare(int choice, MANWIN& window);
  void tell_error_kinds();
  void quit_if_asked();
  void find_word();
  const POLY_BASE* selected_outline() const;
  void draw(MANWIN& window);
  void run_clump_pass(MANWIN& window, int pass) const;

  CTRL_MANAGER control_;
  bool is_started_ = false;
  // Not owned. It is dropped when the page is done, so that later hooks don't reach a page that
  // may be gone.
  CPage* page_ = nullptr;
  std::optional<I2COORD> outline_at_;  // of the one that was picked: nodes may be gone at the next stage
  std::string way_from_outline_;       // to the one that is looked at, a letter for each step; or from the tree's top
  std::unique_ptr<TruthView> truth_;   // at the stage where it was asked for
  std::optional<Clock::time_point> last_step_;
  // The comparison whose kinds of error were told last, so that they are posted again just when it
  // changes.
  uint32_t shown_comparison_ = 0;
  // The choice that show hands to its caller once; taking it sets it back to 0.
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

std::optional<ChannelWish> pause_channel(const DEBUG_CHANNEL& channel, const I2BOX& place, std::string_view found) {
  return viewer().pause(channel, place, found);
}

/// The first word, and what follows it.
std::pair<std::string, std::string> split_request(const std::string& request) {
  // Without a space both positions are held at the end of the text: "set a=1" gives "set" and
  // "a=1", while "outline" gives "outline" and an empty rest.
  const std::size_t space = std::min(request.find(' '), request.size());
  return {request.substr(0, space), request.substr(std::min(space + 1, request.size()))};
}

std::string set_by_request(const std::string& assignment) {
  const std::size_t equals = std::min(assignment.find('='), assignment.size());
  // Text without an equals sign counts as a name with an empty value.
  const std::string value = assignment.substr(std::min(equals + 1, assignment.size()));
  if (!set_parameter(assignment.substr(0, equals), value)) return "No parameter takes " + assignment + ".";
  if (assignment.starts_with(debugLogFname.name())) debug_log_reopen();
  return {};
}

uint32_t Viewer::show(const Step& step, CPage* page) {
  if (tevk_show_page == 0 || !debug_file("")) return 0;
  // Done before the level is tested, so a step that is passed over still lets later stages and
  // channels reach the viewer.
  install_stage_hooks({.stage = show_stage, .flags = tell_controls});
  set_channel_pause(pause_channel);
  // A step that is too deep changes nothing below: page, step mode and time stay as they were.
  if (step.level > control_.ctrl_stop_depth()) return 0;
  // A null page keeps the one from before.
  if (page) page_ = page;
  if (!page_) return 0;
  if (!is_started_) {
    is_started_ = true;
    // Forgets an older time, so the first stop after a start shows none.
    last_step_.reset();
    control_.ctrl_start();
  }
  StageStop stop = step.stop;
  // Such a step reuses the mode of the last step that named one; other steps store theirs for it.
  if (stop == StageStop::as_before) {
    stop = static_cast<StageStop>(control_.step_mode());
  } else {
    control_.set_step_mode(static_cast<uint32_t>(stop));
  }
  if (stops_at(step, stop)) wait_at(step);
  // Taken after the wait, so the time in the next caption is that of the engine and not of the
  // developer's looking. Steps that don't stop set it as well.
  last_step_ = Clock::now();
  if (step.caption.find("done") != step.caption.npos) page_ = nullptr;
  return static_cast<uint32_t>(std::exchange(picked_, 0));
}

// Each round takes what the developer sent, changes the state, draws and answers, then waits. The
// round runs once before the first wait, so the page is seen at once.
void Viewer::wait_at(const Step& step) {
  std::string caption(step.caption);
  if (last_step_) {
    const auto time = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - *last_step_);
    caption += " (" + std::to_string(time.count()) + "ms)";
  }
  // Posted before the image is asked for, so the control program hears of the stage even if there
  // is nothing to draw.
  control_.ctrl_post_status({caption, step.level, step.next_stages, {step.extra[0], step.extra[1]}});
  const CImage* image = page_->GetImage(kOcrImage);
  if (!image) return;
  const auto window = MANWIN::create_window(step.caption, seen_part(*image));
  find_word();
  // Settled once for the whole stop: loading the truth clears this bit, and later choices must
  // still go to compare.
  const bool compares = step.stop == StageStop::ct && control_.controls() & kTruthCanBeLoaded;
  do {
    const std::optional<int> choice = control_.ctrl_take_selection();
    const std::optional<std::string> request = control_.ctrl_take_request();
    std::string answer = request ? obey(*request) : "";
    // Set again in each round, as find_word or a request may have changed the focus since the
    // window was made.
    window->zoom_rectangle(seen_part(*image));
    if (choice && compares) {
      // At a step with comparison, the answer to a choice replaces that to a request of the same
      // round. Otherwise a choice without a selected outline goes to the caller of show.
      answer = compare(*choice, *window);
    } else if (choice && !selected_outline()) {
      picked_ = *choice;
    }
    draw(*window);
    // Comes after the page is drawn, so that the pass shows on top. It returns early when no
    // outline is selected.
    if (choice && !compares) run_clump_pass(*window, *choice);
    if (choice || request) control_.ctrl_post_status({answer});
  } while (control_.ctrl_wait_command());
  // The truth view was opened on the text regions of this stage and isn't carried on to the next.
  truth_.reset();
  if (compares) control_.ctrl_set_flag_bits(0, kTruthCanBeLoaded | kTruthIsLoaded);
  quit_if_asked();
}

void Viewer::quit_if_asked() {
  if (!control_.ctrl_take_quit()) return;
  _kRecSetError(kErrCoreStopped, "viewer", __LINE__, "it was stopped in the viewer");
  cancel_run();
}

/// Answers what the developer is to know of it.
std::string Viewer::obey(const std::string& request) {
  const auto [command, rest] = split_request(request);
  if (command == "set") return set_by_request(rest);
  if (command == "outline") return pick_outline(rest);
  if (command != "focus") return "Nothing waits for that here.";
  debug_focus = rest;
  // The old box is cleared before the new focus is worked out, and find_word comes last because it
  // widens the box found by then.
  debug_focus_box = {};
  focus_debug_channels(*page_);
  find_word();
  return {};
}

std::string Viewer::pick_outline(const std::string& place) {
  if (place == "up" || place == "in" || place == "next" || place == "previous") {
    const POLY_BASE* const before = selected_outline();
    // Just the first letter is kept: u, i, n or p, as selected_outline reads them.
    way_from_outline_ += place[0];
    // A step that doesn't move the selection is taken back, so the way holds no letters without
    // effect and the next step starts from what is seen.
    if (selected_outline() != before) return {};
    way_from_outline_.pop_back();
    return "There is none.";
  }
  // Other text is a place on the page. It replaces the old pick with its way, and a text that
  // yields no box clears the selection.
  way_from_outline_.clear();
  outline_at_.reset();
  if (const std::optional<I2BOX> box = box_on_page(place, *page_)) outline_at_ = I2COORD(box->left, box->top);
  const POLY_BASE* const selected = selected_outline();
  if (outline_at_ && !selected) return "There is no outline.";
  return selected && selected->kind == POLYT_REGN ? "There is no ink: this is the region around it." : "";
}

/// Where the words are known: what the control program asks of the true text.
std::string Viewer::compare(int choice, MANWIN& window) {
  enum { load = 1, go_to_error, switch_kind };
  DISPLAY_OPTIONS& options = control_.options;
  if (choice == load) {
    truth_ = open_truth_view(page_->GetEngineContext()->text_regions);
    shown_comparison_ = Comparison::nothing;
    // Loading is no longer offered afterwards, even if reading failed.
    control_.ctrl_set_flag_bits(truth_ ? kTruthIsLoaded : 0, kTruthCanBeLoaded);
    return truth_ ? "GT data read successfully" : "GT data read failed";
  }
  if (!truth_) return "There is nothing to compare with.";
  if (choice == switch_kind && options.error_category >= 0)
    truth_->show_kind(options.comparison, static_cast<std::size_t>(options.error_category), options.category_shown);
  if (choice != go_to_error) return {};
  if (options.comparison != shown_comparison_) tell_error_kinds();
  const int last = truth_->count_errors(options.comparison) - 1;
  // Held within the errors there are and written back to the options: with 5 errors, a wish for
  // number 9 becomes 4. Without errors last is -1 and the number becomes 0.
  options.error = static_cast<uint32_t>(std::max(0, std::min(static_cast<int>(options.error), last)));
  return truth_->show_error(options.comparison, static_cast<int>(options.error), window);
}

void Viewer::tell_error_kinds() {
  shown_comparison_ = control_.options.comparison;
  const std::vector<TruthView::ErrorKind> kinds = truth_->error_kinds(shown_comparison_);
  for (int i = 0; i < std::ssize(kinds); ++i)
    control_.ctrl_post_category(kinds[i].name, kinds[i].errors, i, static_cast<int>(kinds.size()));
}

/// Waits at a character that a channel shows.
std::optional<ChannelWish> Viewer::pause(const DEBUG_CHANNEL& channel, const I2BOX& place, std::string_view found) {
  if (!page_) return {};
  const tagRECT box = page_->box_on_scan(to_rect(place));
  std::string answer = formatted("%s at %d,%d,%d,%d: ", channel.name, box.left, box.top, box.right, box.bottom);
  answer += found;
  // Posts the last answer and waits for the next request. "expect" and a permitted "invert" end
  // the pause with a wish; other requests are obeyed and the pause goes on.
  while (true) {
    control_.ctrl_post_status({answer});
    do {
      // The run is to go on, or to stop if that was asked; the channel gets no wish in either
      // case.
      if (!control_.ctrl_wait_command()) return quit_if_asked(), std::nullopt;
      answer = control_.ctrl_take_request().value_or("");
    } while (answer.empty());
    const auto [command, rest] = split_request(answer);
    if (command == "expect") {
      const std::u16string character = utf16_from_utf8(rest);
      // Just the first UTF-16 unit counts; without text the expected character is 0.
      return ChannelWish{.expected = character.empty() ? char16_t{0} : character[0]};
    }
    const bool inverts = command == "invert";
    if (inverts && channel.control >= CDM_DOCTOR) return ChannelWish{.turned_over = box_on_page(rest, *page_)};
    answer = inverts ? "CDM_DOCTOR lets pixels be changed." : obey(answer);
  }
}

void Viewer::find_word() {
  const PPARSE_CONTEXT* context = page_->GetEngineContext();
  if (context && !debug_focus_box.is_empty()) debug_focus_box = word_around(debug_focus_box, *context);
}

// Found anew at each call from the picked point and the letters of the way, since nodes may change
// between stages. Without a point, "iin" leads to the tree's first node, its first child and the
// child after that.
const POLY_BASE* Viewer::selected_outline() const {
  const PPARSE_CONTEXT* context = page_->GetEngineContext();
  if (!context) return nullptr;
  const POLY_BASE* outline = outline_at_ ? find_node_at_point(*outline_at_, context->tree) : nullptr;
  for (const char step : way_from_outline_) {
    if (!outline) {
      // With no outline to start from, just "i" leads into the tree; a point that hits nothing
      // ends the search.
      if (outline_at_ || step != 'i') break;
      outline = context->tree.front();
      continue;
    }
    // Nodes at the top have no parent, so their neighbours are those in the tree's own list.
    const DLIST<POLY_BASE>& beside = outline->parent ? outline->parent->children : context->tree;
    const POLY_BASE* const there = step == 'u'   ? outline->parent
                                   : step == 'i' ? outline->children.front()
                                   : step == 'n' ? beside.next_of(outline)
                                                 : beside.previous_of(outline);
    // A step that leads nowhere leaves the outline where it is.
    if (there) outline = there;
  }
  return outline;
}

void Viewer::draw(MANWIN& window) {
  std::unique_ptr<MANWIN> description;
  if (control_.options.description != 0) description = MANWIN::create_text_window("Class Dump");
  // For the reference alone the page is drawn with default options, while the truth view still
  // gets the real ones.
  const bool shows_truth_alone = truth_ && control_.options.comparison == Comparison::reference;
  draw_page_view(shows_truth_alone ? DISPLAY_OPTIONS{} : control_.options, window, *page_, selected_outline(),
                 description.get());
  if (truth_) truth_->draw(control_.options, window);
  if (description) description->update();
  if (!control_.options.word_view) return;
  debug_channel(ChannelId::word).control = CDM_DISPLAY;
  if (const PPARSE_CONTEXT* context = page_->GetEngineContext()) debug_show_words_in_focus(context->text_regions);
}

/// Shows what the characters around the one with the selected outline say of it, or its region's text lines.
void Viewer::run_clump_pass(MANWIN& window, int pass) const {
  using ClumpPass = void (*)(MANWIN&, const POLY_REGN&, const CHAR_GROUP&, int);
  using RegionPass = void (*)(MANWIN&, const POLY_REGN&, int);
  constexpr ClumpPass kPasses[] = {clump_pass_noise, clump_pass_repeats, clump_pass_neighbours_a,
                                   clump_pass_neighbours_b};
  constexpr RegionPass kRegionPasses[] = {clump_pass_neighbours_c, show_clump_scores, show_noise_clumps};
  // Choices 1 to 4 are the passes for one character and 5 to 7 those for a region: 6 gives 6 - 4 -
  // 1 = 1, show_clump_scores. A pass added to the first array shifts the numbers of the second.
  constexpr int kPassCount = std::size(kPasses), kRegionPassCount = std::size(kRegionPasses);
  const POLY_BASE* outline = selected_outline();
  const POLY_REGN* region = outline ? enclosing_region(*outline) : nullptr;
  if (!region) return;
  const int dpi = page_->GetImage(kOcrImage)->y_resolution();
  if (pass > kPassCount && pass <= kPassCount + kRegionPassCount) {
    kRegionPasses[pass - kPassCount - 1](window, *region, dpi);
  }
  for (const CHAR_GROUP* group : region->groups) {
    // The first group that holds the outline is the only one shown; passes for a region find none
    // here.
    if (pass < 1 || pass > kPassCount || !group_has_outline(*group, outline)) continue;
    kPasses[pass - 1](window, *region, *group, dpi);
    break;
  }
  window.update();
}

}  // namespace

// Stops by the caption's name at level 0; the developer's choice isn't handed on.
void show_page(CPage* page, const char* caption) { viewer().show({caption, 0, {}}, page); }

void show_pattern_step(CPage* page, uint32_t first, uint32_t second) {
  viewer().show({"mt", 0, {}, StageStop::by_name, {first, second}}, page);
}

void set_show_page(CPage* page) { viewer().set_page(page); }
void close_show_page() { viewer().close(); }
// Refers to the viewer's own options, so what the control program changes later is seen through
// it.
const DISPLAY_OPTIONS& display_options() { return viewer().options(); }

}  // namespace tevk
