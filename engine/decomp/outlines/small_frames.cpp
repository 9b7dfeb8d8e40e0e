/*
 * Frees letters from small frames drawn round them. An outline qualifies when it and its largest
 * hole are both nearly rectangular, the sides of the hole are short for their thickness, and the
 * ink in the hole looks like letters. The tree is searched list by list with a stack; the letters
 * take the frame's place among its siblings, and the frame is deleted.
 */
#include "engine/decomp/outlines/small_frames.h"

#include <algorithm>
#include <cmath>
#include <cstdlib>
#include <vector>

#include "engine/decomp/outlines/contour_options.h"
#include "engine/model/outlines/outline_node.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

int lack_of_box(const POLY_BASE& outline) {
  return outline.box.width() * outline.box.height() - std::abs(outline.area);
}

/// Corners may be round; a ring fills 0.79 of its box.
bool is_rectangle(const POLY_BASE& outline) {
  constexpr double kMostLack = 0.12;
  return lack_of_box(outline) < kMostLack * outline.box.width() * outline.box.height();
}

double corner_radius(const POLY_BASE& outline) {
  constexpr double kLackOfCorners = 0.86;  // 4 - pi, of the radius squared
  // Four corners of radius 10 leave out about 86 pixels, and 86 / 0.86 gives 100, whose root is 10
  // again. An area larger than the box would put a negative number under the root, hence the 0.
  return std::sqrt(std::max(0, lack_of_box(outline)) / kLackOfCorners);
}

int thickness_of_frame(const I2BOX& outer, const I2BOX& inner) {
  return std::max(
      {inner.left - outer.left, outer.right - inner.right, inner.top - outer.top, outer.bottom - inner.bottom});
}

/// The search for lines finds the sides of larger frames.
bool has_short_sides(const POLY_BASE& frame, const POLY_BASE& room) {
  const int thickness = thickness_of_frame(frame.box, room.box);
  const int side = std::min(room.box.width(), room.box.height());
  // The rounded ends don't count as straight, so a radius is taken off at both ends of the shorter
  // side.
  const double straight = side - 2 * corner_radius(room);
  return side > 2 * thickness && straight < CONTOUR_OPTIONS().tolerance * thickness;
}

/// A square with a single mark is a check box.
bool holds_letters(const POLY_BASE& frame, const POLY_BASE& room) {
  constexpr int kFewestOfWord = 3;
  int tall = 0, all = 0;
  for (const POLY_BASE* ink : room.children) {
    const int height = ink->box.height();
    // Flat ink such as a dash is no letter: 30 wide and 10 high is skipped.
    if (3 * height <= ink->box.width()) continue;
    tall += 3 * height > room.box.height();
    all += 4 * height > room.box.height();
  }
  const bool may_be_check_box =
      tall == 1 && all < kFewestOfWord && approximately_equal_int(frame.box.width(), frame.box.height(), 1.25);
  return tall > 0 && !may_be_check_box;
}

/// The hole in which the letters stand; null when the outline is no such frame.
POLY_BASE* room_of_frame(const POLY_BASE& outline) {
  if (outline.kind != POLYT_STEP || outline.children.empty() || outline.test_flag(NodeFlag::hole)) return nullptr;
  POLY_BASE* room = outline.children.front();
  for (POLY_BASE* hole : outline.children) {
    // Compared without sign, so that the size alone decides.
    if (std::abs(hole->area) > std::abs(room->area)) room = hole;
  }
  const bool is_frame = !room->children.empty() && is_rectangle(outline) && is_rectangle(*room) &&
                        has_short_sides(outline, *room) && holds_letters(outline, *room);
  return is_frame ? room : nullptr;
}

}  // namespace

void remove_small_frames(DLIST<POLY_BASE>& tree) {
  std::vector<DLIST<POLY_BASE>*> open{&tree};
  while (!open.empty()) {
    DLIST_ITERATOR<POLY_BASE> at(*open.back());
    open.pop_back();
    for (POLY_BASE* node = at.begin(); node;) {
      if (POLY_BASE* room = room_of_frame(*node)) {
        // The letters get their new parent while they can still be walked in the room's list. They
        // are then put before the frame, behind the walk's position, so they aren't searched for
        // frames themselves.
        for (POLY_BASE* letter : room->children) letter->parent = node->parent;
        at.splice_before(room->children);
        delete_poly(at.remove());
        node = *at;
        continue;
      }
      if (!node->children.empty()) open.push_back(&node->children);
      node = at.next();
    }
  }
}

}  // namespace tevk
