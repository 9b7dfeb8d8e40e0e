/*
 * Descends from the page to the deepest box that can take a new rectangle, cutting it or the boxes
 * it meets where they cross a little. There the rectangle is parted from its future siblings, its
 * four sides are moved off letters, and siblings that it holds become its children. Boxes are
 * changed in place during the search, so cuts made to boxes in the tree remain even when the
 * rectangle finds no place; the rectangle itself is then destroyed.
 */
#include "engine/colour/areas/rect_nesting.h"

#include <algorithm>
#include <climits>
#include <cstdlib>

#include "engine/colour/areas/area_overlap.h"
#include "engine/model/outlines/axis.h"

namespace tevk {
namespace {

// Where the boxes don't meet, a side comes out beyond its opposite; `find_place` therefore tests
// `share_an_area` before it lets them be cut.
I2BOX common_box(const I2BOX& a, const I2BOX& b) {
  return {std::max(a.left, b.left), std::max(a.top, b.top), std::min(a.right, b.right), std::min(a.bottom, b.bottom)};
}

bool share_an_area(const I2BOX& a, const I2BOX& b) { return a.h_overlap(b) > 0 && a.v_overlap(b) > 0; }

/// How two rectangles lie on each other.
struct RectOverlap : AreaOverlap {
  RectOverlap(const I2BOX& a, const I2BOX& b) : RectOverlap(common_box(a, b), a.area(), b.area()) {}

  /// The smaller one means to lie in the larger one, and not to be it.
  bool is_nested() const { return is_inside() && likeness() < kCover; }
  bool is_slight() const {
    constexpr float kOfSmaller = 0.11f, kOfBoth = 0.05f;
    return covered() <= kOfSmaller && likeness() <= kOfBoth;
  }
  // An overlap 4 wide and 50 high gives the horizontal axis: parting there costs 4 columns, not 50
  // rows.
  Axis narrow_axis() const { return box.width() <= box.height() ? Axis::horizontal : Axis::vertical; }

  I2BOX box;  // what they have in common

 private:
  RectOverlap(const I2BOX& both, int64_t a, int64_t b) : AreaOverlap(both.area(), a, b), box(both) {}
};

/// The rectangles end and begin at these places along an axis, the first one the lower.
void part_at(I2BOX& a, I2BOX& b, Axis axis, int end, int begin) {
  const bool a_is_first = low_side(a, axis) <= low_side(b, axis);
  I2BOX &first = a_is_first ? a : b, &second = a_is_first ? b : a;
  if (axis == Axis::horizontal) {
    // The min and max let sides move inwards but not out; a rectangle that already ends earlier
    // keeps its side.
    first.right = to_coordinate(std::min<int>(first.right, end));
    second.left = to_coordinate(std::max<int>(second.left, begin));
  } else {
    first.bottom = to_coordinate(std::min<int>(first.bottom, end));
    second.top = to_coordinate(std::max<int>(second.top, begin));
  }
}

void part_in_the_middle(I2BOX& a, I2BOX& b, const RectOverlap& overlap) {
  const Axis axis = overlap.narrow_axis();
  // An overlap from 10 to 16 gives 13: the first rectangle ends at 13 and the second begins at 14.
  const int middle = (low_side(overlap.box, axis) + high_side(overlap.box, axis)) / 2;
  part_at(a, b, axis, middle, middle + 1);
}

/// Whether a new rectangle that reaches out of another one belongs into it; then it is cut. Neighbours that cross a
/// little are parted.
bool fits_when_cut(I2BOX& known, I2BOX& rect) {
  const RectOverlap overlap(known, rect);
  if (overlap.is_nested()) {
    if (known.area() <= rect.area()) return false;
    rect = overlap.box;
    return true;
  }
  if (!overlap.is_slight()) return false;
  if (overlap.narrow_axis() == Axis::horizontal) {
    // Both are cut at the greater left side, so the rectangle further right stays whole: 0 to 100
    // and 96 to 180 become 0 to 96 and 96 to 180. The result is still false, as they now lie
    // beside each other.
    const int edge = std::max(known.left, rect.left);
    part_at(known, rect, Axis::horizontal, edge, edge);
  } else {
    part_in_the_middle(known, rect, overlap);
  }
  return false;
}

/// Whether the new rectangle can stand beside or in a known one, both cut where that helps.
bool can_stand_by(I2BOX& known, I2BOX& rect, bool may_part) {
  if (known.contains(rect)) return true;
  const RectOverlap overlap(known, rect);
  if (overlap.is_nested()) {
    (known.area() > rect.area() ? rect : known) = overlap.box;
  } else if (may_part) {
    part_in_the_middle(known, rect, overlap);
  }
  // Cutting may not have been enough, so the outcome is tested anew.
  return known.contains(rect) || !share_an_area(known, rect);
}

/// One side of a rectangle among the letters.
struct LetterSide {
  Axis axis;  // across the side
  bool is_low;
  int farthest;  // that it may move

  int place(const I2BOX& box) const { return is_low ? low_side(box, axis) : high_side(box, axis); }
  I2BOX moved(I2BOX box, int to) const {
    int16_t& side = axis == Axis::horizontal ? (is_low ? box.left : box.right) : (is_low ? box.top : box.bottom);
    side = clamp_coordinate(to);
    return box;
  }
  bool cuts(const I2BOX& letter, const I2BOX& box) const {
    // Strict at both ends: a letter from 10 to 20 is cut at 15, but not at 10 or 20.
    return low_side(letter, axis) < place(box) && place(box) < high_side(letter, axis);
  }
  bool is_clear(const I2BOX& box, std::span<const LETTER> letters) const {
    const Axis along = cross_axis(axis);
    if (box.width() <= 0 || box.height() <= 0) return false;
    return std::ranges::none_of(letters, [&](const LETTER& each) {
      const I2BOX letter = each.box();
      const bool is_beside =
          low_side(letter, along) >= low_side(box, along) && high_side(letter, along) <= high_side(box, along);
      return is_beside && cuts(letter, box);
    });
  }
};

/// Moves a side off the letters that it cuts: out of most, or round them.
bool free_side(I2BOX& box, const LetterSide& side, std::span<const LETTER> letters) {
  int64_t below = 0, above = 0;  // areas of letters on either side of the line
  int first = INT_MAX, last = INT_MIN;
  for (const LETTER& each : letters) {
    const I2BOX letter = each.box();
    if (!side.cuts(letter, box) || overlap(letter, box, cross_axis(side.axis)) <= 0) continue;
    const int64_t thickness = extent(letter, cross_axis(side.axis));
    // A left side at 12 through a letter from 10 to 18 that is 20 high gives 40 below and 120
    // above, so the side first tries 9, which takes the letter in. A right side there also tries 9
    // first, which leaves it out. On a tie both try outwards first.
    below += thickness * (side.place(box) - low_side(letter, side.axis));
    above += thickness * (high_side(letter, side.axis) - side.place(box));
    first = std::min(first, low_side(letter, side.axis));
    last = std::max(last, high_side(letter, side.axis));
  }
  // Holds just when no letter was cut and the starting values remain.
  if (first > last) return true;
  const bool goes_up_first = side.is_low ? below > above : below >= above;
  for (const bool goes_up : {goes_up_first, !goes_up_first}) {
    const int to = goes_up ? last + 1 : first - 1;
    const I2BOX moved = side.moved(box, to);
    if (std::abs(to - side.place(box)) > side.farthest || !side.is_clear(moved, letters)) continue;
    box = moved;
    return true;
  }
  return false;
}

bool fit_rect_to_letters(I2BOX& box, std::span<const LETTER> letters) {
  constexpr int kAcross = 10, kDown = 15;
  constexpr LetterSide kSides[] = {{Axis::horizontal, true, kAcross},
                                   {Axis::horizontal, false, kAcross},
                                   {Axis::vertical, true, kDown},
                                   {Axis::vertical, false, kDown}};
  // Sides moved before one fails stay moved; the caller gives such a rectangle up.
  return std::ranges::all_of(kSides, [&](const LetterSide& side) { return free_side(box, side, letters); });
}

enum class Place { elsewhere, none, found };

Place find_place(FittedRect& around, std::unique_ptr<FittedRect>& rect, std::span<const LETTER> letters) {
  I2BOX& box = rect->box;
  if (!around.box.contains(box)) {
    if (box.contains(around.box) || !share_an_area(box, around.box) || !fits_when_cut(around.box, box)) {
      return Place::elsewhere;
    }
  }
  for (const auto& child : around.children) {
    // Must return at once: after `found` the pointer is empty, and the next child would read
    // through it.
    if (const Place place = find_place(*child, rect, letters); place != Place::elsewhere) return place;
  }
  for (const auto& child : around.children) {
    if (box.contains(child->box)) break;
    if (share_an_area(child->box, box) && !can_stand_by(child->box, box, true)) return Place::none;
  }
  if (box.width() <= 0 || box.height() <= 0 || !fit_rect_to_letters(box, letters)) return Place::none;
  // Boxes inside the new one go to the back in their old order and move into its children; their
  // emptied pointers are erased before the new one is added.
  const auto inside =
      std::ranges::stable_partition(around.children, [&box](const auto& child) { return !box.contains(child->box); });
  std::ranges::move(inside, std::back_inserter(rect->children));
  around.children.erase(inside.begin(), inside.end());
  around.children.push_back(std::move(rect));
  return Place::found;
}

}  // namespace

bool insert_fitted_rect(FittedRect& page, std::unique_ptr<FittedRect> rect, std::span<const LETTER> letters) {
  return find_place(page, rect, letters) == Place::found;
}

}  // namespace tevk
