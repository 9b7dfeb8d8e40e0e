/*
 * Walks an outline tree from the top down and flags the outlines that are to become character
 * groups. A ClumpMarker takes one list of siblings at a time, judges its outlines by edge tag,
 * size, compactness and content, and puts the nodes whose children come next on the stack open_.
 * Nodes that aren't chains are always opened, outlines only when they count as containers, are no
 * scribble and haven't been flagged as clumps meanwhile. Whether a list lies in a table is handed
 * down with each level, since straight outlines are judged differently there. Cancelling ends the
 * walk but keeps the flags set so far.
 */
#include "engine/decomp/groups/group_marking.h"

#include <algorithm>
#include <memory>
#include <vector>

#include "engine/decomp/groups/aligned_groups.h"
#include "engine/decomp/groups/bar_tests.h"
#include "engine/decomp/limits.h"
#include "engine/decomp/outlines/picture_or_frame.h"
#include "engine/model/outlines/outline_distance_peak.h"
#include "engine/model/outlines/outline_drawing.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/params/decomp.h"
#include "engine/run/run_state.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

INT_THRESHOLD scribble_limit{50};  // compactness; twice as much for high outlines
INT_THRESHOLD tall_grandchildren_of_container{3};
// Inches.
DOUBLE_THRESHOLD small_size{0.105};
DOUBLE_THRESHOLD large_width{0.333};
// How many children a container has for each time that it is longer than wide.
INT_THRESHOLD children_by_elongation{4};
DOUBLE_THRESHOLD weight_of_short_children{0.1};

constexpr double kThinStroke = 8.0;  // pixels
constexpr std::size_t kCrowdedList = 100000;

/// What lies in an outline, by height.
struct Content {
  int tall_grandchildren = 0;  // counted up to the limit that makes a container
  int tall_children = 0;
  int short_children = 0;
};

Content count_content(const POLY_STEP& outline) {
  const int fifth = outline.box.width() / 5;
  // Tall means at least a fifth of the outline's width, but the bound never falls below
  // kMinChildHeight nor rises above twice that.
  const int tall = fifth < kMinChildHeight ? kMinChildHeight : std::min(2 * kMinChildHeight, fifth);
  Content content;
  for (const POLY_BASE* child : outline.children) {
    for (const POLY_BASE* grandchild : child->children) {
      content.tall_grandchildren += grandchild->box.height() >= tall;
      // At the limit is_text_container no longer asks for the outline's size, so counting stops.
      // The numbers of children then cover only those before this one.
      if (content.tall_grandchildren == tall_grandchildren_of_container) return content;
    }
    ++(child->box.height() >= tall ? content.tall_children : content.short_children);
  }
  return content;
}

/// Gives up the straightness of specks when there are too many to look at each closely.
void bend_specks(DLIST<POLY_BASE>& nodes) {
  constexpr int kSpeckSize = 3;
  auto is_mixed = [](const POLY_BASE& node) { return node.kind == POLYT_STEP && node.get_tag() == kMixedEdges; };
  std::size_t mixed = 0;
  for (const POLY_BASE* node : nodes) mixed += is_mixed(*node);
  // A long list may still hold few mixed outlines; then their tags stay as they are.
  if (mixed <= kCrowdedList) return;
  for (POLY_BASE* node : nodes) {
    // With the new tag is_plain_clump takes a speck only if its list lies in no outline, or in one
    // wider than half an inch.
    if (is_mixed(*node) && std::max(node->box.width(), node->box.height()) <= kSpeckSize) node->set_tag(kUnevenEdges);
  }
}

class ClumpMarker {
 public:
  ClumpMarker(const PIXELS& image, uint32_t options);
  ~ClumpMarker() {
    if (window_) window_->update();
  }

  void run(POLY_BASE* parent, DLIST<POLY_BASE>& nodes);

 private:
  /// The list that is looked at.
  struct Level {
    // Null only in the level that run starts with. Entries of open_ always name a node, so run may
    // follow their pointer.
    POLY_BASE* parent = nullptr;
    bool in_table = false;
  };
  // judge answers `neither` only for outlines without children, so nothing is missed when such an
  // outline isn't opened.
  enum class Verdict { clump, container, neither };

  void search(const Level& level, DLIST<POLY_BASE>& nodes);
  bool is_scribble(const JudgedOutline& judged) const;
  Verdict judge(const JudgedOutline& judged, const Level& level);
  bool is_text_container(const JudgedOutline& judged, int tall_grandchildren) const;
  bool is_plain_clump(const JudgedOutline& judged, const Level& level);
  bool is_full_container(const JudgedOutline& judged, const Content& content) const;
  bool is_clump_with_holes(const JudgedOutline& judged, const Level& level) const;
  bool is_line_with_text(const JudgedOutline& judged) const;
  bool is_beside_thin_ink(const POLY_STEP& outline) const;

  bool is_small(int size) const { return size < small_; }
  bool is_within(const JudgedOutline& judged, double inches) const {
    return std::max(judged.width, judged.height) < inches * resolution_;
  }

  const int resolution_;
  // Set for pages with rotated text: containers are then checked for alignment with clumps, and
  // several tests ask for more before they decide.
  const bool thorough_;
  const bool takes_ragged_;
  // Pixels, from the limits in inches. At 300 dpi they are 31.5 and 99.9, so a height of 31 is
  // small and 32 isn't, and a width of 99 is narrow and 100 isn't.
  const float small_;
  const float large_width_;
  std::vector<Level> open_;  // nodes whose children are still to be looked at
  std::vector<uint8_t> distances_;
  std::unique_ptr<MANWIN> window_;
};

ClumpMarker::ClumpMarker(const PIXELS& image, uint32_t options)
    : resolution_(image.x_resolution()),
      thorough_((options & page_option::rotated_text) != 0),
      takes_ragged_((options & kRaggedClumps) != 0),
      small_(dblmuldbl(small_size, resolution_)),
      large_width_(dblmuldbl(large_width, resolution_)) {
  if (pparse_display_olmetric) window_ = MANWIN::create_over(image, "find_clumps_in_outline_tree");
}

void ClumpMarker::run(POLY_BASE* parent, DLIST<POLY_BASE>& nodes) {
  // The same test that search makes before it opens a container, needed here because the caller
  // chose this parent.
  if (POLY_STEP* outline = as_chain(parent); outline && is_scribble(JudgedOutline(*outline))) return;
  search({parent, parent && find_region_ancestor(parent, TABLE_REGN)}, nodes);
  while (!open_.empty() && !run_is_cancelled()) {
    // A copy, because search pushes onto open_ and could move its elements while the level is
    // still in use.
    const Level level = open_.back();
    open_.pop_back();
    search(level, level.parent->children);
  }
}

void ClumpMarker::search(const Level& level, DLIST<POLY_BASE>& nodes) {
  if (nodes.size() > kCrowdedList) bend_specks(nodes);
  const POLY_REGN* region = as_region(level.parent);
  const Level here{level.parent, level.in_table || (region && region->region_type == TABLE_REGN)};
  // Outlines inside a part of a line are neither judged nor opened, and the same goes for outlines
  // that are such parts themselves.
  const bool in_line = as_chain(level.parent) && level.parent->test_flag(NodeFlag::line_part);
  std::vector<JudgedOutline> containers;
  CancelPoll poll;
  for (POLY_BASE* node : nodes) {
    if (poll.is_cancelled()) return;
    POLY_STEP* outline = as_chain(node);
    if (!outline) {
      open_.push_back({node, here.in_table});
    } else if (!in_line && !outline->test_flag(NodeFlag::line_part)) {
      const JudgedOutline judged(*outline);
      const Verdict verdict = outline->test_flag(NodeFlag::drawn) ? Verdict::container : judge(judged, here);
      if (verdict == Verdict::clump) outline->set_flag(NodeFlag::clump, true);
      if (verdict == Verdict::container) containers.push_back(judged);
    }
  }
  // Must come after all siblings have their verdicts and before the containers are opened: a
  // container that is flagged as a clump here keeps its children out of the search.
  if (thorough_) flag_aligned_clumps(nodes, containers, resolution_);
  for (const JudgedOutline& container : containers) {
    if (container.outline.test_flag(NodeFlag::clump) || is_scribble(container)) continue;
    open_.push_back({&container.outline, here.in_table});
  }
}

/// Thin ragged ink: what it encloses isn't text.
bool ClumpMarker::is_scribble(const JudgedOutline& judged) const {
  const POLY_STEP& outline = judged.outline;
  if (outline.test_flag(NodeFlag::hole) || outline.depth >= 3 || judged.height >= 2 * resolution_) return false;
  // At 300 dpi an outline 200 pixels high is a scribble above compactness 50, one 400 high above
  // 100, and one of 600 or more never is.
  const int limit = judged.height < resolution_ ? scribble_limit : 2 * scribble_limit;
  return judged.shape.stroke_width() < kThinStroke && judged.shape.compactness() > limit;
}

ClumpMarker::Verdict ClumpMarker::judge(const JudgedOutline& judged, const Level& level) {
  const Content content = count_content(judged.outline);
  // The order matters: tall grandchildren may settle it before the outline's own shape is asked,
  // and the test for a line with text gets only what all others have left.
  if (content.tall_grandchildren > 0 && is_text_container(judged, content.tall_grandchildren)) {
    return Verdict::container;
  }
  if (judged.outline.children.empty()) return is_plain_clump(judged, level) ? Verdict::clump : Verdict::neither;
  if (is_full_container(judged, content)) return Verdict::container;
  if (is_clump_with_holes(judged, level)) return Verdict::clump;
  if (!is_line_with_text(judged)) return Verdict::container;
  judged.outline.set_flag(NodeFlag::line_with_text, true);
  return Verdict::clump;
}

bool ClumpMarker::is_text_container(const JudgedOutline& judged, int tall_grandchildren) const {
  // With few tall grandchildren the outline must also be high enough, and either wide or a big
  // frame. Otherwise a letter with something in its holes could pass for a container.
  if (tall_grandchildren < tall_grandchildren_of_container) {
    if (is_small(judged.height)) return false;
    if (judged.width < large_width_ && !is_big_frame(judged, resolution_, thorough_)) return false;
  }
  return !(thorough_ && is_checkbox_mark(judged));
}

bool ClumpMarker::is_plain_clump(const JudgedOutline& judged, const Level& level) {
  if (!(judged.shape.compactness() < 45.0)) return false;
  switch (judged.outline.get_tag()) {
    case kUnevenEdges: {
      const POLY_STEP* parent = as_chain(level.parent);
      // Ragged ink counts in the open or in a wide outline, but not within one of at most half an
      // inch.
      return !parent || parent->box.width() > resolution_ / 2;
    }
    case kMixedEdges:
      return !thorough_ || is_within(judged, 0.5) ||
             std::max(judged.width, judged.height) > 5.5 * outline_distance_peak(judged.outline, distances_);
    case kStraightEdges: {
      if (is_small(judged.height) || is_small(judged.width)) return true;
      const bool is_narrow = judged.width < large_width_;
      if (level.in_table) return is_narrow && !is_frame(judged);
      return (is_narrow && judged.height < 4 * resolution_) || is_black_block(judged.outline, resolution_) ||
             !is_frame(judged);
    }
    default:
      return false;
  }
}

/// Whether so much lies in an outline that it holds text.
bool ClumpMarker::is_full_container(const JudgedOutline& judged, const Content& content) const {
  const double ratio = static_cast<double>(judged.width) / judged.height;
  const double elongation = std::max(ratio, 1 / ratio);
  const double children = content.tall_children + weight_of_short_children * content.short_children;
  // An outline of 200 by 100 has elongation 2 and needs more than 8. Eight tall and five short
  // children make 8.5, and as it is twice as wide as high, that is enough.
  if (children > children_by_elongation * elongation &&
      (judged.height >= resolution_ || judged.width >= 2 * judged.height ||
       content.tall_children > (thorough_ ? 9 : 3))) {
    return true;
  }
  // Outlines at least twenty times as high as wide are containers whatever their children are.
  return !(ratio > 0.05) || content.short_children >= 100 ||
         (thorough_ && content.tall_children >= 5 && !is_sparse_frame(judged, resolution_));
}

bool ClumpMarker::is_clump_with_holes(const JudgedOutline& judged, const Level& level) const {
  if (judged.width >= 25 * judged.height || !(takes_ragged_ || judged.shape.compactness() < 75.0)) return false;
  switch (judged.outline.get_tag()) {
    case kUnevenEdges:
      return true;
    case kMixedEdges:
      if (!thorough_ || is_within(judged, 0.5)) return true;
      // Larger ragged outlines pass up to two inches, unless they frame something and stand beside
      // thin ink.
      return is_within(judged, 2) && judged.shape.raggedness() > 2.0 &&
             !(is_frame_round_content(judged, thorough_) && is_beside_thin_ink(judged.outline));
    case kStraightEdges: {
      if (judged.height >= 4 * resolution_) return false;
      if (is_small(judged.height) || is_small(judged.width)) return true;
      const bool is_narrow = judged.width < large_width_;
      if (level.in_table) return is_narrow && !is_frame(judged);
      return (is_narrow && !is_beside_thin_ink(judged.outline)) || !is_frame_round_content(judged, thorough_);
    }
    default:
      return false;
  }
}

bool ClumpMarker::is_line_with_text(const JudgedOutline& judged) const {
  const int tag = judged.outline.get_tag();
  // At 300 dpi this takes heights from 31 to 99 pixels. The two closer looks at the shape come
  // last, when the cheap measures agree.
  return (tag == kMixedEdges || tag == kStraightEdges) && judged.width > 5 * judged.height &&
         judged.height > resolution_ / 10 && judged.height < resolution_ / 3 && judged.shape.compactness() > 20.0 &&
         (is_underline_with_text(judged) || is_strikethrough_bar(judged));
}

/// Whether a large outline lies in another one whose strokes are thin around it. In a hole they always are.
bool ClumpMarker::is_beside_thin_ink(const POLY_STEP& outline) const {
  constexpr int kSurroundings = 50;  // pixels
  const POLY_STEP* parent = as_chain(outline.parent);
  // The area can be negative, hence its absolute value. At 300 dpi outlines under 9000 square
  // pixels are never reported.
  if (!parent || std::abs(outline.area) < resolution_ * resolution_ / 10) return false;
  I2BOX around = outline.box;
  around.outset(kSurroundings, kSurroundings);
  // Only the strokes within 50 pixels of the outline are measured, so a parent that is thick
  // elsewhere can still be thin here.
  const bool is_thin = parent->test_flag(NodeFlag::hole) || stroke_width_in_box(*parent, around) < kThinStroke;
  draw_poly(outline, window_.get(), is_thin ? 3 : 7);
  return is_thin;
}

}  // namespace

void find_clumps_in_outline_tree(POLY_BASE* parent, DLIST<POLY_BASE>& nodes, const PIXELS& image, uint32_t options) {
  ClumpMarker(image, options).run(parent, nodes);
}

}  // namespace tevk
