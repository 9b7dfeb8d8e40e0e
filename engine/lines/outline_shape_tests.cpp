/*
 * Judges outlines by box, area, steps, corners and children, so that rules, frames, grids,
 * underlines and characters can be told apart. The tests keep no state between calls, and
 * is_not_box_frame builds on is_thin_box_frame. Limits taken from the resolution are integer
 * divisions, so they round down to whole pixels.
 */
#include "engine/lines/outline_shape_tests.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>

#include "engine/decomp/outlines/outline_measures.h"
#include "engine/params/lines.h"
#include "host/base/numbers.h"
#include "host/page/page.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD frame_margin{0.035};  // of the box's side
constinit INT_THRESHOLD axis_aspect{50};         // of the extents of a line that counts as upright or level

constexpr double kLineBonus = 9;
constexpr int kCellsOfStrip = 4;
constexpr int kTinyArea = 4;

/// Whether one of the long sides of a box has few steps across it.
bool has_straight_side(const POLY_STEP& outline, Direction d) {
  const I2BOX& box = outline.box;
  const auto [near, far] = is_horizontal(d) ? std::pair(box.top, box.bottom) : std::pair(box.left, box.right);
  // A box shorter than 10 pixels gives 0 here, so the first step across it already answers false.
  const int many = (is_horizontal(d) ? box.width() : box.height()) / 10;
  int on_near = 0, on_far = 0;
  for (const ChainStep step : outline.steps()) {
    if (step.is_vertical() != is_horizontal(d)) continue;
    const int place = across(d, I2COORD(step.x, step.y));
    on_near += place == near;
    on_far += place == far;
    if (on_near >= many && on_far >= many) return false;
  }
  return true;
}

// With a threshold of 10, an outline 4 thick gets the bonus when longer than 40 and none up to 30;
// from 31 to 40 one straight long side decides.
double line_aspect_bonus(const POLY_STEP& outline) {
  const int width = outline.box.width();
  const int height = outline.box.height();
  const auto [thickness, length] = std::minmax({width, height});
  const int aspect = touchline_aspectratiothreshold;
  if (length > aspect * thickness) return kLineBonus;
  if (thickness < 2 || length <= (thickness - 1) * aspect) return 0;
  return has_straight_side(outline, width >= height ? EAST : SOUTH) ? kLineBonus : 0;
}

bool has_run_end_near(const SEGMENT_LINE& line, I2COORD point, int distance) {
  I2BOX reach = line.box;
  reach.outset(distance, distance);
  if (!reach.contains(point)) return false;
  for (const LINE_SEGMENT* run : line.segments) {
    if (std::min(distance_manhattan(run->start, point), distance_manhattan(run->end, point)) < distance) return true;
  }
  return false;
}

/// `upright`: the line that would touch the point is level.
bool point_near_crossing_segment(I2COORD point, bool upright, const DLIST<SEGMENT_LINE>& lines, int distance) {
  for (const SEGMENT_LINE* line : lines) {
    if (!line->candidate) continue;
    const int width = std::abs(line->end.x - line->start.x);
    const int height = std::abs(line->end.y - line->start.y);
    const auto [narrow, wide] = std::minmax({width, height});
    // Integer division: 101 by 2 gives 50 and is skipped, 102 by 2 gives 51 and stays. An extent
    // of 0 passes without dividing.
    if (narrow != 0 && wide / narrow <= axis_aspect) continue;
    if ((width < height) == upright) continue;
    if (has_run_end_near(*line, point, distance)) return true;
    if (line->partner && has_run_end_near(*line->partner, point, distance)) return true;
  }
  return false;
}

}  // namespace

double line_measure(const POLY_STEP& outline) { return line_aspect_bonus(outline) + InkShape(outline).compactness(); }

bool is_cell_strip(const POLY_STEP& outline, int resolution) {
  const int width = outline.box.width();
  const int height = outline.box.height();
  const int least = resolution / 8;
  if (width < least || height < least) return false;
  // Twice the area over the perimeter nears the short side as a strip gets longer. A solid 100 by
  // 1000 has 2200 steps and gets about 91, above the 80 asked for below; 100 by 300 gets 75 and
  // fails.
  const float mean_width = static_cast<float>(2.0 * outline.area / outline.step_count);
  if (!(mean_width > least && mean_width > dblmuldbl(std::min(width, height), 0.8))) return false;
  int cells = 0;
  for (const POLY_BASE* child : outline.children) {
    // A child counts by its extent across the strip, at least 25 pixels at 300 dpi.
    cells += (width > height ? child->box.height() : child->box.width()) >= resolution / 12;
  }
  return cells >= kCellsOfStrip;
}

bool ends_touch_crossing_lines(const POLY_STEP& outline, const DLIST<SEGMENT_LINE>& lines, int distance) {
  const I2BOX& box = outline.box;
  const I2COORD middle = box.centre();
  // A square box counts as level, so its left and right sides are tested.
  const bool upright = box.width() < box.height();
  const I2COORD start = upright ? I2COORD(middle.x, box.top) : I2COORD(box.left, middle.y);
  const I2COORD end = upright ? I2COORD(middle.x, box.bottom) : I2COORD(box.right, middle.y);
  return point_near_crossing_segment(start, upright, lines, distance) &&
         point_near_crossing_segment(end, upright, lines, distance);
}

bool is_thin_box_frame(const POLY_STEP& outline, int* sides) {
  // A side of 100 gives 3.5 + 1, cut to 4.
  auto margin = [](int side) { return static_cast<int>(dblmuldbl(side, frame_margin) + 1); };
  return outline.is_box_frame({margin(outline.box.height()), margin(outline.box.width())}, sides);
}

// False for outlines with another tag too, so false doesn't prove a frame.
bool is_not_box_frame(const POLY_STEP& outline) {
  return outline.get_tag() == kStraightEdges && !is_thin_box_frame(outline);
}

bool has_only_tiny_holes(const POLY_STEP& outline) {
  for (const POLY_BASE* child : outline.children) {
    if (std::abs(child->area) > kTinyArea || !child->children.empty()) return false;
  }
  return true;
}

bool is_character_sized(const POLY_STEP& outline, int resolution) {
  const int width = outline.box.width();
  const int height = outline.box.height();
  if (outline.get_tag() == kMixedEdges && std::max(width, height) < 2 * resolution && width < 4 * height &&
      height < 4 * width) {
    return true;
  }
  // Pieces of a cut can pass only by the mixed-edge test above, not by small size alone.
  if (outline.test_flag(NodeFlag::made_by_cut)) return false;
  return height < resolution / 5 && width < resolution / 3;
}

bool holds_cells(const POLY_STEP& outline, const PIXELS& image, int sides) {
  if (outline.get_tag() != kStraightEdges) return false;
  const int small_width = image.x_resolution() / 6;
  const int small_height = image.y_resolution() / 6;
  int steps = outline.step_count;
  int straight = outline.corner_count();
  int tiny = 0, small = 0, large = 0;
  for (const POLY_BASE* child : outline.children) {
    const POLY_STEP* hole = as_chain(child);
    if (!hole) continue;
    steps += hole->step_count;
    straight += hole->corner_count();
    const int width = hole->box.width();
    const int height = hole->box.height();
    // Both sides must be under a limit: at 300 dpi a hole of 4 by 30 is small, not tiny.
    ++(width < 5 && height < 5 ? tiny : width < small_width && height < small_height ? small : large);
  }
  const int ink = std::abs(outline.area_with_holes());
  // Under 1000 pixels of ink the last quotient is 0, so the outline fails even without tiny holes.
  if (straight == 0 || ink / straight >= 20 || tiny >= ink / 1000) return false;
  // When large holes don't outnumber small ones, the outline must run along more than two sides
  // and have over 940 corners in 1000 steps.
  return small < large || (sides > 2 && steps * 0.94 < straight);
}

// A letter must lie strictly within the box's width and end above it by less than its own height:
// with top 100 and height 20 it fits box tops from 121 to 139. Without a page or letters the
// answer is false.
bool is_pdf_text_underline(const I2BOX& box, const CPage* page) {
  const CLetterCont* letters = page ? page->GetPdfLetters() : nullptr;
  return letters && std::ranges::any_of(letters->GetText(), [&](const LETTER& letter) {
           const int bottom = letter.top + letter.height;
           return letter.left > box.left && letter.left + letter.width < box.right && bottom < box.top &&
                  bottom > box.top - letter.height;
         });
}

}  // namespace tevk
