/*
 * Decides whether an outline is a rectangle by summing how far it runs along the four sides of its
 * box, where a margin inside the box still counts as the side. Vertices further in form dents: a
 * large one that the outline leaves again rules the rectangle out, small ones are replaced by
 * single steps once the sums pass. The second check works on a copy, takes out narrow columns,
 * turns it to do the same with rows, turns it back and runs the first check.
 */
#include "engine/colour/areas/rectangle_check.h"

#include <algorithm>
#include <cstdlib>
#include <utility>
#include <vector>

#include "engine/model/outlines/polygon_rects.h"
#include "engine/model/regions/region.h"
#include "engine/params/colour.h"
#include "engine/run/stage.h"
#include "host/image/debug_window.h"

namespace tevk {
namespace {

/// How far a side may run inside the box.
I2COORD side_margins(const I2BOX& box) {
  constexpr double kShare = 0.035;
  constexpr int kLeast = 2, kWide = 10;
  const int width = box.width(), height = std::max(box.height(), 1);
  const auto at_least = [](int margin, int side) { return side >= 5 && margin < kLeast ? kLeast : margin; };
  int x = at_least(static_cast<int>(width * kShare + 1), width);
  int y = at_least(static_cast<int>(height * kShare + 1), height);
  const int aspect = width * 100 / height;
  if ((aspect > 200 || aspect < 50) && std::max(x, y) > kWide) {
    // In a long box the margins are evened out: 1010 by 210 starts with 36 and 8 and ends with 18
    // and 16.
    int& wider = x <= y ? y : x;
    int& narrower = x <= y ? x : y;
    wider /= 2;
    narrower *= 2;
  }
  return {at_least(x, width), at_least(y, height)};
}

I2BOX inner_box(const I2BOX& box) {
  const I2COORD margin = side_margins(box);
  const auto shrunk = [](int low, int high, int by) {
    const std::pair ends(low + by, high - by);
    const int middle = (ends.first + ends.second) / 2;
    // Ends of 0 and 3 with a margin of 2 cross as 2 and 1, so both become 1, and no vertex can
    // then lie strictly between them.
    return ends.second < ends.first ? std::pair(middle, middle) : ends;
  };
  const auto [left, right] = shrunk(box.left, box.right, margin.x);
  const auto [top, bottom] = shrunk(box.top, box.bottom, margin.y);
  return {left, top, right, bottom};
}

/// Steps that lead into the rectangle and out again.
struct Dent {
  int first;
  int last;
  I2BOX box;
};

bool is_large(const I2BOX& dent, const I2BOX& box) {
  constexpr double kSide = 0.2, kArea = 0.1;
  // A dent of 60% by 10% of the sides passes as small, since one side is short and its area is 6%.
  return (dent.width() > box.width() * kSide && dent.height() > box.height() * kSide) ||
         static_cast<double>(dent.area()) > static_cast<double>(box.area()) * kArea;
}

void straighten(POLY_VECT& outline, const std::vector<Dent>& dents) {
  std::vector<I2COORD> steps;
  int next = 0;
  for (const Dent& dent : dents) {
    for (; next < dent.first; ++next) steps.push_back(outline.steps()[next]);
    // The sum of the steps leads to the same point, so what follows keeps its place and the
    // outline still closes. This needs the dents in the order of their steps.
    I2COORD way;
    for (; next <= dent.last && next < outline.step_count; ++next) way += outline.steps()[next];
    steps.push_back(way);
  }
  for (; next < outline.step_count; ++next) steps.push_back(outline.steps()[next]);
  outline.set_steps(outline.start, steps);
}

void show_check(const POLY_VECT& outline, const I2BOX& inner) {
  if (!cpparse_displaysteps) return;
  const I2BOX& box = outline.box;
  const auto window = MANWIN::create_window("rect-e", {static_cast<float>(box.left), static_cast<float>(box.top),
                                                       static_cast<float>(box.right), static_cast<float>(box.bottom)});
  if (!window) return;
  std::vector<F4COORD> corners;
  for (const VectorEdge edge : outline.edges()) corners.emplace_back(I2COORD(edge.x, edge.y));
  window->polygon(corners);
  window->pen_color(pen::red);
  window->brush_color(pen::none);
  window->rectangle(inner.left, inner.top, inner.right, inner.bottom);
  window->update();
}

/// Keeps the largest piece of what is left without narrow columns.
bool trim_thin_parts(POLY_VECT& area, int resolution) {
  // A resolution of 300 and a width of 2000 give 37; a width of 200 makes it 20.
  const int thin = std::max(std::min(resolution / 8, area.box.width() / 10), 5);
  std::vector<I2BOX> wide;
  int64_t covered = 0;
  for (const tagRECT& rect : polygon_to_rects(area)) {
    if (rect.width() <= thin) continue;
    wide.push_back(to_box(rect));
    covered += rect.area();
  }
  const OwnedNodes pieces = boxes_to_union_outline(wide);
  const POLY_BASE* largest = nullptr;
  for (const POLY_BASE* piece : pieces) {
    if (!largest || piece->area > largest->area) largest = piece;
  }
  // When the cut breaks the area apart, the largest piece must hold nine tenths of what stayed:
  // 880 of 1000 fails. The area is still unchanged here.
  if (!largest || int64_t{largest->area} * 10 < covered * 9) return false;
  area.copy_steps(static_cast<const POLY_VECT&>(*largest));
  return true;
}

}  // namespace

bool check_rectangle(POLY_VECT& outline) {
  constexpr double kAllSides = 0.9, kEachSide = 0.68;
  const I2BOX box = outline.box, inner = inner_box(box);
  show_check(outline, inner);
  std::vector<Dent> dents;
  bool is_inside = false;
  int left = 0, top = 0, right = 0, bottom = 0;  // how far the outline runs along each side
  int i = 0;
  for (const VectorEdge edge : outline.edges()) {
    const I2COORD at(edge.x, edge.y);
    if (inner.left < at.x && at.x < inner.right && inner.top < at.y && at.y < inner.bottom) {
      if (!is_inside) dents.push_back({std::max(i - 1, 0), 0, {}});
      is_inside = true;
      dents.back().box |= at;
    } else {
      if (is_inside) {
        is_inside = false;
        dents.back().box |= at;
        dents.back().last = i;
        if (is_large(dents.back().box, box)) return false;
      }
      // The signs follow the walk down the left and right along the bottom, so a plain box of 100
      // by 50 adds up to 300, and steps back are taken off again.
      if (at.y <= inner.top) top -= edge.dx;
      if (at.x <= inner.left) left += edge.dy;
      if (at.y >= inner.bottom) bottom += edge.dx;
      if (at.x >= inner.right) right -= edge.dy;
    }
    ++i;
  }
  // The outline ended inside a dent; `i` is now past the last step, which the loop in `straighten`
  // allows for.
  if (is_inside) dents.back().last = i;
  const double width = box.width(), height = box.height();
  const auto is_along = [](int way, double side) { return std::abs(way) > side * kEachSide; };
  // A box of 100 by 50 needs more than 270 in the sum. The absolute values let an outline that
  // runs the other way pass too.
  const bool is_rectangle = std::abs(left + top + right + bottom) > 2 * (width + height) * kAllSides &&
                            is_along(left, height) && is_along(right, height) && is_along(top, width) &&
                            is_along(bottom, width);
  if (is_rectangle && !dents.empty()) straighten(outline, dents);
  return is_rectangle;
}

bool check_trimmed_rectangle(POLY_VECT& outline, int resolution) {
  if (outline.area <= 0) return false;
  const I2COORD page = outline.box.bottom_right();
  POLY_VECT trimmed;
  trimmed.copy_steps(outline);
  if (!trim_thin_parts(trimmed, resolution)) return false;
  trimmed.rotate(Turn::Right, page, false);
  if (!trim_thin_parts(trimmed, resolution)) return false;
  // Width and height of the page are swapped after the first turn.
  trimmed.rotate(Turn::Left, {page.y, page.x}, false);
  if (!check_rectangle(trimmed)) return false;
  outline.copy_steps(trimmed);
  return true;
}

}  // namespace tevk
