/*
 * Turns large rectangular outlines into box regions and drops the outlines that are just the inner
 * edge of a frame. BoxSearch walks the tree from the outside in, so a box already is a region when
 * its children are judged; their limits and the frame test depend on that. An outline that fits
 * the margins of its parent box gives the box its colour and is dissolved, others become boxes of
 * their own. A second walk, dissolve_box_frames, takes out frames that the first one left as
 * outlines.
 */
#include "engine/pdf/parse/box_regions.h"

#include <algorithm>
#include <array>
#include <cstdlib>
#include <vector>

#include "engine/model/outlines/chain_outline.h"
#include "engine/pdf/parse/box_colours.h"
#include "engine/pdf/parse/outline_regions.h"
#include "host/base/numbers.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constexpr int kDeepestBoxes = 50;   // outlines inside each other; what lies deeper is no box
constexpr double kSameArea = 1.05;  // of an outline and its box, as a factor

struct BoxLimits {
  int width;
  int height;
  int area;
};

/// Boxes may be smaller in boxes, and in tables.
BoxLimits limits_in(const POLY_BASE* parent, const PIXELS& image) {
  // At 300 dpi an outline in a box must be more than 16 pixels wide and high and cover more than
  // 1125; in a table the limits are 25 and 2250, elsewhere 25 and 3000.
  const int x = image.x_resolution(), y = image.y_resolution();
  if (is_region_of(parent, BOX_REGN)) return {x / 18, y / 18, x * y / 80};
  const bool in_table = is_region_of(parent, CONT_TABLE_REGN) || is_region_of(parent, CELL_REGN);
  return {x / 12, y / 12, x * y / (in_table ? 40 : 30)};
}

bool fills_box(const POLY_STEP& outline) {
  // A box of 200 x 100 has 20000 pixels: an outline of 19200 fills it (factor 1.04), one of 18000
  // doesn't (1.11). The sign of the outline's area plays no part.
  return approximately_equal_double(static_cast<double>(outline.box.area()), std::abs(outline.area), kSameArea);
}

bool is_larger(const POLY_STEP& outline, const BoxLimits& limits) {
  return outline.box.width() > limits.width && outline.box.height() > limits.height &&
         std::abs(outline.area) > limits.area;
}

/// Distances between the sides of an outline and those of the node around it.
std::array<int, 4> margins(const I2BOX& inner, const I2BOX& outer) {
  std::array<int, 4> sides = {inner.left - outer.left, inner.top - outer.top, outer.right - inner.right,
                              outer.bottom - inner.bottom};
  for (int& side : sides) side = std::max(side, 0);
  return sides;
}

/// A box learns the width of its frame from the first outline that fits.
bool learn_frame(POLY_REGN& box, const std::array<int, 4>& sides) {
  constexpr int kTolerance = 5, kWidest = 25;  // pixels
  int width = static_cast<int>(box.frame_width);
  if (width == 0) {
    std::array<int, 4> sorted = sides;
    std::ranges::sort(sorted);
    // The mean of the middle two keeps one odd side from spoiling the width: 4, 5, 6 and 40 give
    // 5, with which three sides agree. The box learns it, yet this outline is refused below
    // because of the 40.
    width = (sorted[1] + sorted[2]) / 2;
    const auto agree = std::ranges::count_if(sides, [=](int side) { return std::abs(side - width) <= kTolerance; });
    if (width > kWidest || agree < 2) return false;
    box.frame_width = static_cast<uint32_t>(width);
    // The box still has the colour of its outer outline here, which is that of the frame.
    // BoxSearch::run gives it the colour of the inside only afterwards.
    box.frame_colour = static_cast<uint16_t>(box.get_color());
  }
  return std::ranges::all_of(sides, [=](int side) { return std::abs(side - width) <= kTolerance; });
}

/// Whether an outline in a box is the inner edge of its frame.
bool is_frame_of_parent(const POLY_STEP& outline, int colour) {
  POLY_REGN* const box = as_region(outline.parent);
  if (!box || (box->region_type != BOX_REGN && box->region_type != CELL_REGN)) return false;
  const std::array<int, 4> sides = margins(outline.box, box->box);
  const bool is_learnt = box->frame_colour != kNoFrameColour;
  if (is_learnt && box->frame_colour == colour) {
    // Once the frame's colour is known, one near side is enough for an outline of that colour:
    // with a width of 5, a margin of up to 7.
    return *std::ranges::min_element(sides) <= static_cast<int>(box->frame_width) + 2;
  }
  for (const POLY_BASE* other : box->children) {
    // Another outline with content speaks against a frame, as the inner edge should hold all that
    // stands in the box. Once a frame is learnt, outlines of its colour are let off.
    const bool counts = other != &outline && !other->test_flag(NodeFlag::line_part) && !other->children.empty();
    if (counts && !(is_learnt && other->get_color() == box->frame_colour)) return false;
  }
  return learn_frame(*box, sides);
}

class BoxSearch {
 public:
  explicit BoxSearch(const PIXELS& image) : image_(image) {}

  void run(DLIST<POLY_BASE>& nodes, int level) const {
    if (nodes.empty() || level == kDeepestBoxes) return;
    // The nodes of a list have the same parent, so the first one gives the limits for all.
    const BoxLimits limits = limits_in(nodes.front()->parent, image_);
    DLIST_ITERATOR<POLY_BASE> at(nodes);
    for (POLY_BASE* node = at.begin(); node; node = *at) {
      POLY_STEP* const outline = as_chain(node);
      if (!outline || !is_box(*outline, limits)) {
        run(node->children, level + 1);
        at.next();
        continue;
      }
      const int colour = colour_of(*outline, image_.bits_per_pixel());
      if (is_frame_of_parent(*outline, colour)) {
        outline->parent->set_color(colour);
        // No at.next() here or after the insertion below: the loop goes on with what the list
        // operations leave at the iterator.
        dissolve(at);
      } else {
        // The new region must take over the children before the outline is deleted.
        POLY_REGN* const box = make_box(*outline, colour);
        delete_poly(at.remove());
        at.insert(box);
        run(box->children, level + 1);
      }
    }
  }

 private:
  bool is_box(const POLY_STEP& outline, const BoxLimits& limits) const {
    constexpr int kLeastMargin = 5;  // pixels
    if (!is_larger(outline, limits) || outline.test_flag(NodeFlag::line_part) || !fills_box(outline)) return false;
    if (colour_of(outline, image_.bits_per_pixel()) == kMixedColour) return false;
    // The allowance across comes from the height and the one down from the width: a box of 1000 x
    // 400 gets 8 and 20 pixels.
    const I2COORD margin(std::max(outline.box.height() / 50, kLeastMargin),
                         std::max(outline.box.width() / 50, kLeastMargin));
    // The colour test may read every pixel of the box several times, so it comes last.
    return outline.is_box_frame(margin) && has_plain_colour(image_, outline);
  }
  POLY_REGN* make_box(POLY_STEP& outline, int colour) const {
    POLY_REGN* const box = new POLY_REGN;
    box->set_box(outline.box);
    // A box that matches a user's zone exactly becomes a plain container. Outlines in it are then
    // neither tested as its frame nor given the smaller limits of boxes.
    box->region_type = is_user_zone(outline.box) ? CONT_REGN : BOX_REGN;
    box->set_color(colour);
    box->set_flags(RegionFlag::inverse, image_.bits_per_pixel() == 1 && !outline.test_flag(NodeFlag::hole));
    box->parent = outline.parent;
    box->adopt_children(outline.children);
    return box;
  }
  bool is_user_zone(const I2BOX& box) const {
    const CPage* const page = image_.get_cpage();
    for (int i = 0; page && i < page->UserZoneCount(); ++i) {
      if (page->UserZone(i).bounding_rect() == to_rect(box)) return true;
    }
    return false;
  }

  const PIXELS& image_;
};

/// Whether an outline runs close along each side of its box.
bool hugs_box(const POLY_STEP& outline) {
  constexpr int kNear = 2, kMissing = 10;  // pixels
  const I2BOX& box = outline.box;
  int left = 0, right = 0, top = 0, bottom = 0;
  for (const ChainStep step : outline.steps()) {
    left += step.x < box.left + kNear;
    right += step.x > box.right - kNear;
    top += step.y < box.top + kNear;
    bottom += step.y > box.bottom - kNear;
  }
  // For a box of 400 x 200, more than 190 steps must run along the left and right sides each, and
  // more than 390 along the top and bottom. A step in a corner counts for both its sides.
  return std::min(left, right) > box.height() - kMissing && std::min(top, bottom) > box.width() - kMissing;
}

/// Whether an outline is made of long straight stretches, as the frame around an L-shaped box is.
bool has_long_sides(const POLY_STEP& outline) {
  constexpr int kLong = 10, kLeastLong = 31, kMeanLength = 100;  // steps
  constexpr int kMostShort = 4;
  std::vector<int> runs;
  int last = -1;
  for (const ChainStep step : outline.steps()) {
    if (step.code != last) runs.push_back(0);
    ++runs.back();
    last = step.code;
  }
  if (runs.size() > 1 && outline.code_at(0) == last) {  // the run goes on over the outline's start
    runs.front() += runs.back();
    runs.pop_back();
  }
  int shorts = 0, shortest = INT32_MAX;
  for (const int run : runs) {
    if (run < kLong) {
      ++shorts;
    } else {
      shortest = std::min(shortest, run);
    }
  }
  // Runs of 10 to 30 steps rule an outline out, while up to four shorter ones pass as ragged
  // corners. An L with six clean sides needs more than 700 steps. Without a long run, shortest
  // keeps its start value and the answer is no.
  return shorts <= kMostShort && shortest >= kLeastLong && shortest < INT32_MAX &&
         outline.step_count > kMeanLength * (static_cast<int>(runs.size()) + 1);
}

/// Whether an outline is the frame drawn inside a box, and no box itself.
bool is_inner_frame(const POLY_BASE& node, const PIXELS& image) {
  const POLY_STEP* const outline = as_chain(&node);
  const bool in_box = is_region_of(node.parent, BOX_REGN) || is_region_of(node.parent, CELL_REGN);
  // The limits are those outside boxes, stricter than what BoxSearch asks for in a box.
  if (!outline || !in_box || !is_larger(*outline, limits_in(nullptr, image))) return false;
  if (outline->test_flag(NodeFlag::line_part)) return false;
  if (colour_of(*outline, image.bits_per_pixel()) == kMixedColour) return false;
  if (!fills_box(*outline)) return has_long_sides(*outline);
  const int64_t missing = outline->box.area() - std::abs(outline->area);
  // Stricter than fills_box for large frames: at 2000 x 1000 that lets about 95000 pixels be
  // missing, this fewer than 20000.
  return missing < 10 * std::max(outline->box.width(), outline->box.height()) && hugs_box(*outline);
}

void dissolve_frames(DLIST<POLY_BASE>& nodes, const PIXELS& image, int level) {
  if (level == kDeepestBoxes) return;
  DLIST_ITERATOR<POLY_BASE> at(nodes);
  for (POLY_BASE* node = at.begin(); node; node = *at) {
    if (is_inner_frame(*node, image)) {
      dissolve(at);
    } else {
      dissolve_frames(node->children, image, level + 1);
      at.next();
    }
  }
}

}  // namespace

void find_box_regions(DLIST<POLY_BASE>& nodes, const PIXELS& image) { BoxSearch(image).run(nodes, 0); }
// Has an effect only below box and cell regions, so find_box_regions has to run first.
void dissolve_box_frames(DLIST<POLY_BASE>& nodes, const PIXELS& image) { dissolve_frames(nodes, image, 0); }

}  // namespace tevk
