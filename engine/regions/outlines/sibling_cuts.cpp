// What stands beside a region in the tree, but in it on the page, gets room in its outline.
#include "engine/regions/outlines/sibling_cuts.h"

#include <algorithm>
#include <climits>
#include <vector>

#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/outlines/polygon_rects.h"
#include "engine/model/regions/rect_area.h"
#include "engine/model/regions/region.h"
#include "engine/regions/outlines/box_runs.h"
#include "engine/regions/outlines/outline_tightening.h"
#include "engine/regions/outlines/sibling_trimming.h"
#include "engine/regions/outlines/text_polygon.h"
#include "engine/regions/region_content.h"

namespace tevk {
namespace {

using RegionIterator = ISLIST_ITERATOR<POLY_REGN>;

struct Columns {
  int left;
  int right;
};

bool lies_between(const I2BOX& inner, const I2BOX& box) { return box.left < inner.left && inner.right < box.right; }

bool has_line_round(const I2BOX& box, const POLY_REGN& region) {
  for (const TEXT_LINE* line : region.text_lines) {
    if (line->box.v_overlap(box) > 0 && lies_between(box, line->box)) return true;
  }
  return false;
}

/// The room round a line of a neighbour: up to the region's content on both sides.
struct Gap {
  // Points into the neighbour's lines, so a gap mustn't outlive them.
  const TEXT_LINE* line;
  I2BOX box;
  Columns cut{};  // what the outline loses in these rows
};

/// Where steps of the outline in a neighbour's rows, across its sides, begin and end.
Columns steps_across(const POLY_REGN& region, const I2BOX& neighbour) {
  // The swapped extremes stand for no step found; the region's own side then takes their place. A
  // step from 100 to 180 across a neighbour's left side at 150 gives 100.
  Columns steps{INT_MAX, INT_MIN};
  for (VectorEdge edge : region.edges()) {
    if (edge.dy != 0 || edge.y <= neighbour.top || edge.y >= neighbour.bottom) continue;
    const auto crosses = [&edge](int x) { return edge.left() < x && x < edge.right(); };
    if (crosses(neighbour.left)) steps.left = std::min(steps.left, edge.left());
    if (crosses(neighbour.right)) steps.right = std::max(steps.right, edge.right());
  }
  if (steps.left == INT_MAX) steps.left = region.box.left;
  if (steps.right == INT_MIN) steps.right = region.box.right;
  return steps;
}

/// The gaps run on to the next line.
std::vector<Gap> gaps_round(const POLY_REGN& neighbour, const POLY_REGN& region) {
  std::vector<Gap> lines;
  std::vector<RowBand> bands;  // left and right of each line
  for (const TEXT_LINE* line : neighbour.text_lines) {
    I2BOX box = line->box;
    const TEXT_LINE* next = neighbour.text_lines.next_of(line);
    // A line at rows 100 to 120 with the next one starting at 130 gets rows 100 to 130, so no
    // sliver of the region is left between them.
    if (next && next->box.top > box.top) box.bottom = next->box.top;
    if (!has_line_round(box, region)) continue;
    lines.push_back({line, box});
    // Two bands for each line kept, so those of lines[i] are found at 2 * i and 2 * i + 1 below.
    bands.push_back({box.top, box.bottom, region.box.left, box.left});
    bands.push_back({box.top, box.bottom, box.right, region.box.right});
  }
  if (lines.empty()) return {};

  const Columns steps = steps_across(region, neighbour.box);
  const std::vector<I2BOX> content = content_in_bands(region, bands);
  std::vector<Gap> gaps;
  for (std::size_t i = 0; i < lines.size(); ++i) {
    const I2BOX &left = content[2 * i], &right = content[2 * i + 1];
    // Without content on both sides the line isn't enclosed, and there is no gap to cut.
    if (left.is_empty() || right.is_empty()) continue;
    Gap gap = lines[i];
    // The room ends at the nearer of content and step: content up to 180 and a step from 160 start
    // the gap at 180.
    gap.box.left = static_cast<int16_t>(std::max<int>(left.right, steps.left));
    gap.box.right = static_cast<int16_t>(std::min<int>(right.left, steps.right));
    if (gap.box.left < gap.box.right) gaps.push_back(gap);
  }
  return gaps;
}

/// Cuts straight sides, as wide as the narrowest gap; only where a line is wider they follow the line.
void straighten(std::vector<Gap>& gaps, const POLY_REGN& neighbour, const POLY_REGN& region) {
  // Gaps of 100 to 300 and 120 to 280 have 120 to 280 in common. A line that starts at 110 in the
  // first sticks out, so its cut starts at its aligned limit if that lies inside the neighbour's
  // box, else at the gap's own 100.
  Columns common{region.box.left, region.box.right};
  for (const Gap& gap : gaps) {
    common = {std::max<int>(common.left, gap.box.left), std::min<int>(common.right, gap.box.right)};
  }
  for (Gap& gap : gaps) {
    const TEXT_LINE& line = *gap.line;
    gap.cut = common;
    if (line.box.left < common.left) {
      gap.cut.left = line.aligned_left > neighbour.box.left ? line.aligned_left : gap.box.left;
    }
    if (line.box.right > common.right) {
      gap.cut.right = line.aligned_right < neighbour.box.right ? line.aligned_right : gap.box.right;
    }
  }
}

/// Whether the gaps open to above or below the region, not only inside it.
bool open_outwards(const std::vector<Gap>& gaps, const DLIST<TEXT_LINE>& lines) {
  // Relies on the region's lines running from top to bottom. A null start gives null, so a first
  // gap that meets no line also ends in false below.
  const auto first_overlapping = [&lines](const TEXT_LINE* from, const I2BOX& box) {
    while (from && !from->box.overlaps(box)) from = lines.next_of(from);
    return from;
  };
  const I2BOX &first = gaps.front().box, &last = gaps.back().box;
  const TEXT_LINE* upper = first_overlapping(lines.front(), first);
  const TEXT_LINE* lower = first_overlapping(upper, last);
  if (!lower) return false;

  // Looks upwards for a line that reaches past the first gap on both sides; with none the gaps
  // open to the top.
  const TEXT_LINE* above = lines.previous_of(upper);
  while (above && !lies_between(first, above->box)) above = lines.previous_of(above);
  if (!above) return true;

  // Else the first line below that clears the last gap must share no columns with it for the gaps
  // to open downwards.
  const TEXT_LINE* below = lines.next_of(lower);
  while (below && below->box.overlaps(last)) below = lines.next_of(below);
  return !below || below->box.h_overlap(last) <= 0;
}

/// The region's boxes without the gaps.
std::vector<I2BOX> boxes_beside(const std::vector<Gap>& gaps, const DLIST<TEXT_LINE>& lines) {
  std::vector<I2BOX> boxes;
  for (const TEXT_LINE* line : lines) {
    const I2BOX& box = line->box;
    // Only the first gap that meets the line counts. A line from 50 to 400 with a gap of 150 to
    // 250 leaves 50 to 150 and 250 to 400.
    const auto gap = std::ranges::find_if(gaps, [&box](const Gap& other) { return other.box.overlaps(box); });
    if (gap == gaps.end()) {
      boxes.push_back(box);
      continue;
    }
    if (box.left < gap->box.left) boxes.push_back({box.left, box.top, gap->box.left, box.bottom});
    if (gap->box.right < box.right) boxes.push_back({gap->box.right, box.top, box.right, box.bottom});
  }
  return boxes;
}

/// The region becomes its largest piece, and keeps what lies in none of them. The others become regions before it in
/// the page's list.
void split_into(DLIST<POLY_BASE>& pieces, const std::vector<I2BOX>& boxes, RegionIterator& at) {
  POLY_REGN& region = **at;
  drop_all_lines(region);
  // Largest first, as the front piece is the one that the region itself becomes.
  pieces.sort(compare_area_desc);
  for (const POLY_BASE* node : pieces) {
    const POLY_REGN& piece = *as_region(node);
    const auto lies_in_piece = [&piece](const I2BOX& box) { return piece.contains_point(box.centre()) != 0; };
    DLIST<TEXT_LINE> lines;
    std::vector<POLY_BASE*> content;
    for (const I2BOX& box : boxes) {
      if (lies_in_piece(box)) lines.append_at_end(make_plain_line(box));
    }
    // Collected before the move, since move_nodes would change the children under the loop. For
    // the front piece nothing moves, as its content is in the region already.
    for (POLY_BASE* child : region.children) {
      if (lies_in_piece(child->box)) content.push_back(child);
    }
    if (node == pieces.front()) {
      take_lines(region, lines);
      region.copy_steps(piece);
    } else {
      POLY_REGN& part = add_part_beside(region, lines);
      part.copy_steps(piece);
      move_nodes(content, part);
      at.insert(&part);
    }
  }
}

void cut_out_of_outline(const std::vector<Gap>& gaps, POLY_REGN& region) {
  std::vector<tagRECT> rects = polygon_to_rects(region), rest;
  for (const Gap& gap : gaps) {
    rest.clear();
    for (const tagRECT& rect : rects) {
      for (const tagRECT& part : rect_subtract(rect, {gap.cut.left, gap.box.top, gap.cut.right, gap.box.bottom})) {
        rest.push_back(part);
      }
    }
    rects.swap(rest);
  }
  std::vector<I2BOX> boxes;
  for (const tagRECT& rect : rects) boxes.push_back(to_box(rect));
  OwnedNodes pieces = boxes_to_union_outline(boxes);
  // The new outline is taken only if it is a single one with nothing nested in it; otherwise the
  // region keeps the one it had.
  const bool is_whole = pieces.size() == 1 && pieces.front()->children.empty();
  if (is_whole) region.copy_steps(*as_region(pieces.front()));
}

/// False when the region fell apart.
bool make_room_for(const POLY_REGN& neighbour, RegionIterator& at) {
  POLY_REGN& region = **at;
  std::vector<Gap> gaps = gaps_round(neighbour, region);
  if (gaps.empty() || !open_outwards(gaps, region.text_lines)) return true;
  // Whether the region falls apart is judged by its lines' boxes less the gaps; only if they hold
  // together is the outline itself cut.
  const std::vector<I2BOX> boxes = boxes_beside(gaps, region.text_lines);
  OwnedNodes pieces = boxes_to_union_outline(boxes);
  const bool is_whole = pieces.size() < 2;
  if (is_whole) {
    straighten(gaps, neighbour, region);
    cut_out_of_outline(gaps, region);
  } else {
    split_into(pieces, boxes, at);
  }
  return is_whole;
}

}  // namespace

void resolve_box_region_overlaps(RegionIterator& place) {
  POLY_REGN& region = **place;
  // The staircase has to stand first, since gaps_round reads steps from the outline's edges.
  staircase_from_lines(region);
  if (region.region_type == BOX_REGN) return;
  // A copy, since a cut for one neighbour changes the outline, while the later ones are still
  // tested against the box it started with.
  const I2BOX box = region.box;
  for (const POLY_REGN* neighbour : neighbours_of(region)) {
    // After a split the region has the lines and outline of its largest piece, and neither further
    // neighbours nor the tightening follow.
    if (neighbour->box.overlaps(box) && !make_room_for(*neighbour, place)) return;
  }
  if (region.parent) tighten_outline_to_children(region);
}

}  // namespace tevk
