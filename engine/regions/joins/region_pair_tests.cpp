/*
 * Judges pairs of regions by their places in the outline tree and by the geometry of their boxes
 * and lines, and changes neither. The tree test climbs from both regions to the node they share
 * and looks for a barrier on the way. The sideways gap comes from pairs of text lines, with weaker
 * evidence used only when the stronger is lacking. The remaining tests compare boxes against fixed
 * margins or proportions.
 */
#include "engine/regions/joins/region_pair_tests.h"

#include <algorithm>
#include <climits>

#include "engine/model/regions/region.h"
#include "engine/regions/splits/row_spans.h"
#include "engine/regions/splits/rule_tests.h"

namespace tevk {
namespace {

// A node counts as its own ancestor: when b lies in a, the answer is a. Null when the two share no
// root.
const POLY_BASE* common_ancestor(const POLY_BASE& a, const POLY_BASE& b) {
  for (const POLY_BASE* above_a = &a; above_a; above_a = above_a->parent) {
    for (const POLY_BASE* above_b = &b; above_b; above_b = above_b->parent) {
      if (above_a == above_b) return above_a;
    }
  }
  return nullptr;
}

/// Boxes, and containers that nothing is known of, keep their text for themselves.
bool keeps_text_apart(const POLY_REGN& region) {
  if (region.region_type == BOX_REGN) return true;
  return region.region_type == CONT_REGN && region.text_hint() == Hint::undecided &&
         region.table_hint() == Hint::undecided && region.graphic_hint() == Hint::undecided;
}

// The ancestor itself isn't tested, so a box that holds both regions doesn't part them. With a
// null ancestor the climb goes on to the root.
bool is_kept_apart(const POLY_BASE& node, const POLY_BASE* ancestor) {
  for (const POLY_BASE* above = &node; above != ancestor; above = above->parent) {
    const POLY_REGN* region = as_region(above);
    if (region && keeps_text_apart(*region)) return true;
  }
  return false;
}

/// The region's shape by the edges of its lines.
std::vector<RowSpan> line_bands(const POLY_REGN& region) {
  RowSpans bands;
  for (const TEXT_LINE* line : region.text_lines) {
    bands.widen(line->box.top, line->box.bottom, line->box.left);
    bands.widen(line->box.top, line->box.bottom, line->box.right);
  }
  std::vector<RowSpan>& spans = bands.all();
  for (std::size_t i = 1; i + 1 < spans.size(); ++i) {
    // A band without width takes what its neighbours have in common: 10 to 90 and 20 to 100 give
    // 20 to 90. The first and last bands lack a neighbour and stay as they are.
    if (spans[i].left != spans[i].right) continue;
    spans[i].left = std::max(spans[i - 1].left, spans[i + 1].left);
    spans[i].right = std::min(spans[i - 1].right, spans[i + 1].right);
  }
  return std::move(spans);
}

}  // namespace

bool regions_may_join(const POLY_REGN& a, const POLY_REGN& b) {
  const POLY_BASE* ancestor = common_ancestor(a, b);
  if (is_kept_apart(a, ancestor) || is_kept_apart(b, ancestor)) return false;
  // Under different parents both regions need the same cell above them; two null answers agree as
  // well.
  return a.parent == b.parent || find_region_ancestor(&a, CELL_REGN) == find_region_ancestor(&b, CELL_REGN);
}

bool rule_outruns_text(const CLUMP& rule, const I2BOX& text) {
  constexpr int kLeastOverlap = 30, kOutreach = 20;  // pixels
  if (!is_row_rule(rule)) return false;
  // A rule from 0 to 200 outruns a text from 30 to 180, but not one from 15 to 185, where it
  // sticks out by only 15.
  const bool sticks_out = rule.box.left < text.left - kOutreach || rule.box.right > text.right + kOutreach;
  return rule.box.h_overlap(text) > kLeastOverlap && sticks_out;
}

int region_line_gap(const POLY_REGN& a, const POLY_REGN& b) {
  constexpr int kNone = 32767;
  int strong_gap = kNone, weak_gap = kNone, most_overlap = -kNone;
  for (const TEXT_LINE* line : a.text_lines) {
    if (line->box.top >= b.box.bottom || b.box.top >= line->box.bottom) continue;
    for (const TEXT_LINE* other : b.text_lines) {
      const int overlap = line->box.v_overlap(other->box), gap = -line->box.h_overlap(other->box);
      // Lines stand in one row when they share more than half of the lower one's height: of
      // heights 20 and 30, an overlap of 12 is enough and 10 isn't. The least gap of such pairs
      // wins, and it is negative where lines overlap sideways.
      if (overlap >= 1 && 2 * overlap > std::min(line->box.height(), other->box.height())) {
        strong_gap = std::min(strong_gap, gap);
      } else if (overlap > most_overlap) {
        most_overlap = overlap;
        weak_gap = gap;
      }
    }
  }
  if (strong_gap != kNone) return strong_gap;
  // No line pair was weighed at all, so the bands of the first region stand in for its lines.
  if (most_overlap == -kNone) {
    for (const RowSpan& band : line_bands(a)) {
      const I2BOX box(band.left, band.top, band.right, band.bottom);
      for (const TEXT_LINE* other : b.text_lines) {
        if (box.v_overlap(other->box) <= most_overlap) continue;
        most_overlap = box.v_overlap(other->box);
        weak_gap = -box.h_overlap(other->box);
      }
    }
  }
  return std::max(weak_gap, 0);
}

POLY_REGN* right_neighbour_region(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions) {
  const I2BOX& box = region.box;
  POLY_REGN* found = nullptr;
  int least_gap = INT_MAX;
  for (POLY_REGN* other : regions) {
    const I2BOX& wide = other->box;
    if (other == &region || other->test_flags(RegionFlag::narrow_column) || wide.width() <= 5 * box.width()) continue;
    const int gap = wide.left - box.right;
    const bool stands_right = wide.left > box.left - box.width() && wide.right > box.right;
    const bool is_beside = stands_right && wide.v_overlap(box) > 0.85 * box.height() && gap < least_gap;
    // A region around the narrow one is taken whatever was found before, if the narrow one starts
    // left of its middle. Its gap is negative, so a region merely beside must then have a still
    // smaller one to replace it.
    const bool is_inside = wide.contains(box) && 2 * box.left < wide.left + wide.right;
    if (!is_beside && !is_inside) continue;
    found = other;
    least_gap = gap;
  }
  return found;
}

}  // namespace tevk
