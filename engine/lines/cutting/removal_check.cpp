#include "engine/lines/cutting/removal_check.h"

#include <algorithm>
#include <cstdlib>
#include <vector>

#include "engine/run/run_state.h"
#include "host/base/numbers.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

constinit DOUBLE_THRESHOLD most_lost{1.27};   // steps before the cut to those after it
constinit DOUBLE_THRESHOLD most_added{1.33};  // and the other way round

constexpr int kCharacterMargin = 2;   // pixels that the pieces of characters may reach beyond the outline
constexpr int64_t kLargeBox = 40000;  // square pixels
constexpr double kMostCovered = 1.5;  // by two pieces, of the box around them

/// The pieces don't hang below each other yet: frames and their insides lie side by side in the list.
bool is_hole(const POLY_BASE& piece) { return piece.area < 0; }

bool large_pieces_overlap(const DLIST<POLY_BASE>& pieces) {
  std::vector<const POLY_BASE*> large;
  for (const POLY_BASE* piece : pieces) {
    if (piece->box.area() <= kLargeBox) continue;
    for (const POLY_BASE* other : large) {
      if (is_hole(*piece) != is_hole(*other)) continue;
      const int64_t covered = static_cast<int64_t>(std::abs(piece->area)) + std::abs(other->area);
      if (covered > kMostCovered * (I2BOX(piece->box) |= other->box).area()) return true;
    }
    large.push_back(piece);
  }
  return false;
}

bool lies_in(const POLY_BASE& piece, const I2BOX& frame) {
  return piece.box.left >= 0 && piece.box.top >= 0 && frame.contains(piece.box);
}

}  // namespace

bool check_line_removal_failure(const POLY_STEP& outline, const CutOutlines& cut, const DLIST<POLY_BASE>& rules,
                                bool counts_steps) {
  int before = outline.step_count;
  for (const POLY_BASE* piece : cut.dead) {
    if (!outline.box.contains(piece->box)) return true;
    before += piece->step_count;
  }
  if (large_pieces_overlap(cut.characters)) return true;

  int after = 0;
  I2BOX frame = outline.box;
  frame.outset(kCharacterMargin, kCharacterMargin);
  bool inside = true;
  for (const POLY_BASE* piece : cut.characters) {
    for_subtree(*piece, [&](const POLY_BASE& node) {
      inside &= lies_in(node, frame);
      after += node.step_count;
    });
  }
  for (const POLY_BASE* rule : rules) {
    inside &= lies_in(*rule, outline.box);
    after += rule->step_count;
  }
  if (!inside) return true;
  if (!counts_steps) return false;
  return before > dblmuldbl(after, most_lost) || after > dblmuldbl(before, most_added);
}

bool is_drawing(const POLY_STEP& outline, const CutOutlines& cut, const DLIST<POLY_BASE>& rules, int resolution) {
  constexpr double kSolid = 0.9;  // ink to box
  const auto is_large = [=](const I2BOX& box) { return std::min(box.width(), box.height()) > resolution / 8; };
  std::vector<const POLY_BASE*> holes;
  for (const POLY_BASE* piece : cut.characters) {
    if (is_hole(*piece)) holes.push_back(piece);
  }
  // Cells that no rule touched are still in the outline. So are light letters on a block, which is solid nevertheless.
  for (const POLY_BASE* hole : outline.children) {
    if (is_large(hole->box)) holes.push_back(hole);
  }
  int64_t ink = 0, in_blocks = 0;
  for (const POLY_BASE* rule : rules) ink += std::abs(rule->area);
  for (const POLY_BASE* piece : cut.characters) {
    if (is_hole(*piece)) continue;
    if (run_is_cancelled()) return true;
    int area = piece->area_with_holes();
    for (const POLY_BASE* hole : holes) {
      if (piece->box.contains(hole->box)) area += hole->area;
    }
    ink += std::abs(area);
    if (is_large(piece->box) && area > kSolid * piece->box.area()) in_blocks += area;
  }
  return 2 * in_blocks > ink;
}

}  // namespace tevk
