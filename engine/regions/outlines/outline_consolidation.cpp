/*
 * Simplifies a region's outline by filling it up, never past neighbours that it must keep clear
 * of. The whole box is tried first; failing that, small notches and steps are filled on a copy of
 * the corners until a full pass finds no more. The region itself changes only at the end, so all
 * checks during the filling see its old outline and area.
 */
#include "engine/regions/outlines/outline_consolidation.h"

#include <algorithm>
#include <cstdlib>
#include <string>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/regions/region.h"
#include "engine/run/stage.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD polygon_consolidate_area{90000};    // of the smallest region's notches
DOUBLE_THRESHOLD polygon_consolidate_frac{0.08};  // of the region's area

/// Whether the region's box would take in a neighbour that its outline leaves out.
bool box_reaches_into(const POLY_REGN& region, const POLY_REGN& other) {
  // A neighbour that the outline already overlaps does not stand in the way.
  return region.box.overlaps(other.box) && region.overlaps(other) == 0;
}

bool make_rectangle(POLY_REGN& region, const BlockingPage& page) {
  const int missing = std::abs(region.box.width() * region.box.height() - region.area);
  // Up to 720000 may be missing: a box of 2000 by 1500 round an area of 2400000 lacks 600000 and
  // can become a rectangle.
  if (missing > 8 * polygon_consolidate_area) return false;
  for (const POLY_REGN* other : page.text_regions) {
    if (other != &region && box_reaches_into(region, *other)) return false;
  }
  for (const POLY_REGN* other : page.other_regions) {
    if (must_keep_clear(region, *other) && box_reaches_into(region, *other)) return false;
  }
  region.set_box(region.box);
  return true;
}

/// The corners of an outline along rows and columns, as a ring.
class CornerRing {
 public:
  // The share of the area takes over above 1125000: a region of 2000000 may have 160000 filled at
  // once, smaller ones 90000.
  CornerRing(const POLY_REGN& region, const BlockingPage& page)
      : region_(region),
        page_(page),
        largest_(std::max<int>(polygon_consolidate_area,
                               static_cast<int>(dblmuldbl(region.area, polygon_consolidate_frac)))) {
    for (VectorEdge edge : region.edges()) corners_.push_back({edge.x, edge.y});
  }

  /// Whether something was filled.
  bool fill() {
    bool changed = false;
    // Each fill removes at least two corners, so the passes come to an end.
    for (bool again = true; again;) {
      again = false;
      for (first_ = 0; first_ < corners_.size() && corners_.size() >= kFewest; ++first_) {
        // At most one fill per turn, so that the loop checks the number of corners again before
        // the next.
        again |= fill_notch() || fill_step();
      }
      changed |= again;
    }
    return changed;
  }

  const std::vector<I2COORD>& corners() const { return corners_; }

 private:
  static constexpr std::size_t kFewest = 6;  // that may be filled without losing the outline

  I2COORD& at(int i) { return corners_[(first_ + i) % corners_.size()]; }
  I2COORD way(int i) { return at(i + 1) - at(i); }

  void remove(int i, int count) {
    std::size_t place = (first_ + i) % corners_.size();
    // The next corner slides into the gap, so the place stays put and only wraps at the end of the
    // vector.
    for (; count > 0; --count) {
      if (place == corners_.size()) place = 0;
      corners_.erase(corners_.begin() + static_cast<std::ptrdiff_t>(place));
    }
  }

  bool may_fill(const I2BOX& box) const {
    if (box.width() * box.height() >= largest_) return false;
    for (const POLY_REGN* other : page_.text_regions) {
      if (!lies_in(*other, region_) && has_line_in(*other, box)) return false;
    }
    for (const POLY_REGN* other : page_.other_regions) {
      if (must_keep_clear(region_, *other) && has_line_in(*other, box)) return false;
    }
    return true;
  }

  /// Fills a notch in the left or right side as deep as its shorter lip.
  bool fill_notch() {
    const I2COORD in = way(0), along = way(1), out = way(2);
    // Right then down, or left then up, leads into a notch; the other signs belong to a bulge.
    if (in.x * along.y <= 0 || in.x * out.x >= 0) return false;
    const int depth = std::abs(in.x), other_depth = std::abs(out.x);
    const bool is_even = depth == other_depth;
    // An even notch loses four corners, and four must remain.
    if (is_even && corners_.size() < 8) return false;
    const I2COORD shorter_lip = depth < other_depth ? at(0) : at(3);
    if (!may_fill(I2BOX(at(1), {shorter_lip.x, at(2).y}))) return false;
    if (is_even) {
      remove(0, 4);
      return true;
    }
    if (depth < other_depth) {
      at(0).y = at(3).y;
    } else {
      // With corners (0,100), (50,100), (50,200) and (20,200), the fill reaches column 20: the
      // last corner moves to (20,100) and the middle two go.
      at(3).y = at(0).y;
    }
    remove(1, 2);
    return true;
  }

  /// Fills the inner corner between two steps of a staircase.
  bool fill_step() {
    const I2COORD first = way(0), second = way(1), third = way(2), fourth = way(3);
    const auto go_on = [](I2COORD a, I2COORD b) { return a.x * b.x + a.y * b.y > 0; };
    const bool turns_inwards = first.x * second.y < first.y * second.x;
    if (!turns_inwards || !go_on(first, third) || !go_on(second, fourth) || !may_fill(I2BOX(at(1), at(3))))
      return false;
    // Corners (100,0), (100,50), (140,50), (140,90) and (200,90) become (100,0), (100,90) and
    // (200,90). The fifth is read before the removal shifts the ring.
    at(1) = first.x != 0 ? I2COORD(at(4).x, at(1).y) : I2COORD(at(1).x, at(4).y);
    remove(2, 2);
    return true;
  }

  const POLY_REGN& region_;
  const BlockingPage& page_;
  const int largest_;  // area that may be filled
  std::vector<I2COORD> corners_;
  std::size_t first_ = 0;  // of the corners that are looked at
};

}  // namespace

// Text keeps clear of everything outside it, a graphic only of boxes and tables, and other types
// of nothing.
bool must_keep_clear(const POLY_REGN& region, const POLY_REGN& other) {
  if (lies_in(other, region)) return false;
  if (region.region_type == TEXT_REGN) return true;
  return region.is_graphic() && (other.region_type == BOX_REGN || other.region_type == TABLE_REGN);
}

void consolidate_outline(POLY_REGN& region, const BlockingPage& page) {
  if (make_rectangle(region, page) || region.step_count <= 4) return;
  CornerRing corners(region, page);
  if (!corners.fill()) return;
  // Taken before the corners change, so both notices name the same place.
  const std::string place = std::to_string(region.box.left) + ',' + std::to_string(region.box.top);
  notify_stage_change(4, "consolidate-1", place.c_str(), StageStop::tt);
  region.set_corners(corners.corners());
  notify_stage_change(4, "consolidate-2", place.c_str(), StageStop::tt);
}

}  // namespace tevk
