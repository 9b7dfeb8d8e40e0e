/*
 * Answers whether rules, pictures, text or other nodes keep two regions or boxes apart. The tests
 * build a box or span for the space between the two and look for things that reach into it; they
 * differ in where they look, from the page's lists to the rules of enclosing regions. The obstacle
 * test weighs distances instead, and lets a line that seems to continue on the other side outvote
 * an obstacle. None of them changes the page, and only ContainerContent keeps state from one call
 * to the next.
 */
#include "engine/regions/obstacles.h"

#include <algorithm>
#include <climits>
#include <cmath>
#include <cstdlib>
#include <optional>
#include <vector>

#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_tree.h"
#include "engine/model/outlines/chain_outline.h"
#include "engine/model/regions/region.h"
#include "engine/regions/joins/facing_lines.h"
#include "engine/regions/splits/rule_tests.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

DOUBLE_THRESHOLD regntidy_hjoin_obstacle_margin{1.3};

// Stands in for the gap when there is no line. It has to stay below INT_MAX, which means that no
// obstacle was found.
constexpr int kNoLine = 32767;
constexpr int kLeastOverlap = 2;  // pixels

// The columns between the two, in the rows they share. Columns 10 to 100 and 140 to 300 with rows
// 20 to 80 and 40 to 120 give columns 100 to 140 and rows 40 to 80.
I2BOX gap_between(const I2BOX& a, const I2BOX& b) {
  return {std::min(a.right, b.right), std::max(a.top, b.top), std::max(a.left, b.left), std::min(a.bottom, b.bottom)};
}

// Negative where the columns overlap, by as much as they do.
int horizontal_gap(const I2BOX& a, const I2BOX& b) { return -a.h_overlap(b); }

/// The line beside a region that stands nearest to it; null for none.
const TEXT_LINE* nearest_line_beside(const POLY_REGN& region, const DLIST<TEXT_LINE>& lines) {
  const TEXT_LINE* nearest = nullptr;
  int least_gap = INT_MAX;
  for (const TEXT_LINE* line : lines) {
    if (line->box.bottom < region.box.top) continue;
    // Ending the loop here relies on lines ordered by their tops.
    if (line->box.top >= region.box.bottom) break;
    const int gap = horizontal_gap(line->box, region.box);
    // Lines that touch or overlap the region's columns aren't beside it. Of equally near lines the
    // upper one stays.
    if (gap <= 0 || gap >= least_gap) continue;
    nearest = line;
    least_gap = gap;
  }
  return nearest;
}

/// Whether a region has a line that may be part of the given one: on its baseline and not far away.
bool goes_on_in(const TEXT_LINE& line, const POLY_REGN& region, double skew) {
  constexpr double kBaselineStep = 3.0;  // pixels
  constexpr double kGap = 4.5;           // heights of the line
  // Only the region's line with the nearest bottom is tried, even if another one would pass the
  // tests below.
  const TEXT_LINE* level = nullptr;
  int least_distance = INT_MAX;
  for (const TEXT_LINE* own : region.text_lines) {
    const int distance = std::abs(own->box.bottom - line.box.bottom);
    if (distance >= least_distance) continue;
    level = own;
    least_distance = distance;
  }
  if (!level) return false;
  const int gap = horizontal_gap(line.box, level->box);
  return gap >= 0 && gap < kGap * line.box.height() && std::abs(baseline_step(line, *level, skew)) < kBaselineStep;
}

/// How far something that isn't text stands from a region whose way to the other one it may bar; none when it doesn't.
std::optional<int> obstacle_distance(const POLY_REGN& obstacle, const I2BOX& region, const I2BOX& other,
                                     const I2BOX& gap) {
  const I2BOX& box = obstacle.box;
  const bool shares_rows = box.v_overlap(region) >= kLeastOverlap;
  const bool shares_columns = box.h_overlap(region) >= kLeastOverlap;
  if (shares_rows && shares_columns) {
    // An obstacle over the region counts only as a frame that holds all of it and leaves the other
    // one out. Its distance is that of the closer side edge.
    if (!box.contains(region) || box.overlaps(other)) return std::nullopt;
    return std::min(std::abs(box.left - region.left), std::abs(box.right - region.right));
  }
  if (shares_rows) {
    // In the region's rows only an IGNORE_REGN counts, and only when it fits between the two;
    // others are left to the graphic test.
    const bool stands_in_gap = gap.left <= box.left && box.right <= gap.right;
    return obstacle.region_type == IGNORE_REGN && stands_in_gap ? std::optional(horizontal_gap(box, region))
                                                                : std::nullopt;
  }
  if (!shares_columns) return std::nullopt;
  // Above or below the region the nearer pair of edges counts, whatever the type of the obstacle.
  return std::min(std::abs(box.bottom - region.top), std::abs(box.top - region.bottom));
}

/// Whether the content of a picture round the text reaches beyond the text's outer side on most lines: the leftmost
/// points of the picture's parts for text on the right, otherwise the rightmost ones.
bool picture_surrounds(const POLY_REGN& picture, const POLY_REGN& text, bool is_on_right) {
  const I2BOX& box = picture.box;
  // One entry for each row, the bottom one included. They start at the side away from the one
  // looked for, so a row that no outline reaches doesn't pass for surrounded.
  std::vector<int> profile(static_cast<std::size_t>(box.height()) + 1, is_on_right ? box.right : box.left);
  for (const POLY_BASE* child : picture.children) {
    const auto add = [&](const auto& outline) {
      is_on_right ? outline.left_profile(box.top, profile) : outline.right_profile(box.top, profile);
    };
    if (const POLY_STEP* chain = as_chain(child)) {
      add(*chain);
    } else {
      add(static_cast<const POLY_VECT&>(*child));
    }
  }

  int vote = 0;
  for (const TEXT_LINE* line : text.text_lines) {
    const int middle = line->box.centre().y;
    const bool lies_inside = box.top < middle && middle < box.bottom;
    const int edge = lies_inside ? profile[static_cast<std::size_t>(middle - box.top)] : 0;
    const bool is_surrounded = lies_inside && (is_on_right ? edge <= line->box.left : edge >= line->box.right);
    // Lines outside the picture's rows vote against it. A tie, or text without lines, isn't
    // surrounded: three lines against two are enough.
    vote += is_surrounded ? 1 : -1;
  }
  return vote > 0;
}

/// The space between two regions that follow each other along an axis, over their common extent.
class RegionGap {
 public:
  // The start is the nearer region's far edge and the end is the farther region's near edge.
  // Regions that overlap along the axis get a start behind the end, so no rule can lie in their
  // gap.
  RegionGap(const I2BOX& a, const I2BOX& b, Axis axis)
      : axis_(axis),
        start_(std::min(high_side(a, axis), high_side(b, axis))),
        end_(std::max(low_side(a, axis), low_side(b, axis))),
        side_a_(std::max(low_side(a, cross_axis(axis)), low_side(b, cross_axis(axis)))),
        side_b_(std::min(high_side(a, cross_axis(axis)), high_side(b, cross_axis(axis)))) {}

  /// Whether a rule that runs across the axis lies in the gap at one of the sides.
  bool is_crossed_by(const CLUMP& rule) const {
    const float from = along(rule.end_a, cross_axis(axis_)), to = along(rule.end_b, cross_axis(axis_));
    const float a = along(rule.end_a, axis_), b = along(rule.end_b, axis_);
    // The rule may slope either way, so both orders of its ends are tried.
    const bool meets_gap = (a <= end_ && b >= start_) || (a >= start_ && b <= end_);
    if (from >= side_b_ || to <= side_a_ || !meets_gap) return false;
    // Keeps a rule without length from dividing by zero.
    const float length = to > from ? to - from : 1;
    const auto lies_inside_at = [&](float t) {
      const float place = a + (b - a) * t;
      return start_ <= place && place <= end_;
    };
    // The slanting rule is measured where it enters and leaves the common extent, or at its own
    // end if that comes first. Running from 0 to 200 while it rises from 90 to 110, it stands at
    // 95 and 105 for an extent of 50 to 150; a gap of 100 to 140 holds the second, which is
    // enough.
    return lies_inside_at(std::max((side_a_ - from) / length, 0.0f)) ||
           lies_inside_at(std::min((side_b_ - from) / length, 1.0f));
  }

 private:
  Axis axis_;
  int start_;
  int end_;
  int side_a_;
  int side_b_;
};

/// Whether a rule runs across the axis.
bool crosses_axis(const CLUMP& rule, Axis axis) {
  // Rows part what stands above and below, columns what stands side by side; rules of other kinds
  // part nothing.
  switch (rule.kind) {
    case ClumpKind::row:
    case ClumpKind::cell_row:
    case ClumpKind::grid_row:
      return axis == Axis::vertical;
    case ClumpKind::column:
    case ClumpKind::cell_column:
    case ClumpKind::grid_column:
      return axis == Axis::horizontal;
    default:
      return false;
  }
}

}  // namespace

bool is_parted_by_obstacle(const POLY_REGN& region, const POLY_REGN& other, int distance, const BlockingPage& page) {
  const TEXT_LINE* line = nearest_line_beside(region, other.text_lines);
  const int line_gap = line ? horizontal_gap(line->box, region.box) : kNoLine;
  // A line closer than half its height is joined whatever stands around it.
  if (line && line_gap < dblmuldbl(line->box.height(), 0.5)) return false;

  const I2BOX gap = gap_between(region.box, other.box);
  int nearest = INT_MAX;
  for (const POLY_REGN* obstacle : page.other_regions) {
    const auto found = obstacle_distance(*obstacle, region.box, line ? line->box : other.box, gap);
    if (found) nearest = std::min(nearest, *found);
  }
  // Without an obstacle the nearest is still INT_MAX, so this returns before the product below
  // could overflow. An obstacle farther off than the line doesn't count either.
  if (nearest > line_gap || distance <= dblmuldbl(regntidy_hjoin_obstacle_margin, nearest)) return false;
  // With an obstacle at 20, a distance of 26 or less has passed above. At 50 the regions are
  // parted unless the line goes on in this one, and from 80 on they are parted in any case.
  return distance >= 4 * nearest || !line || !goes_on_in(*line, region, page.skew);
}

bool is_parted_by_graphic(const POLY_REGN& region, const POLY_REGN& other, const BlockingPage& page) {
  const I2BOX gap = gap_between(region.box, other.box);
  const bool is_first = region.box.right < other.box.left;
  // The comparisons are strict, so regions whose columns touch or overlap aren't side by side, and
  // left and right are then not used.
  const bool are_side_by_side = is_first || other.box.right < region.box.left;
  const POLY_REGN &left = is_first ? region : other, &right = is_first ? other : region;
  // A ninth of the square of the page's width: 1,000,000 pixels for a page 3000 wide. The product
  // is taken in 64 bits.
  const int64_t largest_area = int64_t{page.image.x_size()} * page.image.x_size() / 9;
  for (const POLY_REGN* graphic : page.other_regions) {
    const I2BOX& box = graphic->box;
    if (!box.overlaps(gap)) continue;
    if (graphic->graphic_hint() == Hint::yes) return true;
    if (rect_box_overlap_area(box, gap) > largest_area) return true;
    if (!are_side_by_side) continue;
    // The picture's box round one region isn't enough, as a box also covers empty corners; its
    // outlines must reach past the text too.
    if (box.contains(right.box) && !box.touches(left.box) && picture_surrounds(*graphic, right, true)) return true;
    if (box.contains(left.box) && !box.touches(right.box) && picture_surrounds(*graphic, left, false)) return true;
  }
  return false;
}

void ContainerContent::gather(const POLY_REGN& container) {
  container_ = &container;
  // The content of the former container goes first, since only one container is held at a time.
  marks_.clear();
  regions_.clear();
  // The boxes are copied, while the regions are kept as pointers and must outlive their use here.
  for (const CHAR_GROUP* group : container.groups) marks_.push_back(group->box);
  for (const POLY_BASE* child : container.children) {
    if (child->get_tag() != kUnevenEdges) continue;
    const POLY_REGN* region = as_region(child);
    if (!region) {
      marks_.push_back(child->box);
    } else if (region->region_type != TEXT_REGN) {
      regions_.push_back(region);
    }
  }
}

bool ContainerContent::parts(const POLY_REGN& region, const POLY_REGN& other, const BlockingPage& page) {
  const POLY_REGN* container = as_region(region.parent);
  if (!container || container->region_type == TEXT_REGN) return false;
  // Content is gathered anew only when the container changes, so pairs should come grouped by
  // container to spare work.
  if (container != container_) gather(*container);
  const I2BOX gap = gap_between(region.box, other.box);
  // Taken from the first region alone, so the order of the two can matter. An x-height of 20 lets
  // only things at least 60 high fill the gap.
  const float tall = 3 * region.x_height;
  const auto lies_in = [&](const I2BOX& area, const I2BOX& box) {
    // What touches either region is taken for part of it; this also keeps the two themselves out
    // of the search through the text below.
    return box.overlaps(area) && !box.touches(region.box) && !box.touches(other.box);
  };
  const auto fills_gap = [&](const I2BOX& box) { return box.height() >= tall && lies_in(gap, box); };
  if (std::ranges::any_of(marks_, fills_gap)) return true;
  if (std::ranges::any_of(regions_, fills_gap, &POLY_REGN::box)) return true;
  // Text is read from the page each time, because joining changes it while the gathered content
  // stays.
  for (const POLY_REGN* text : page.text_regions) {
    if (text->parent == container && text->get_tag() == kUnevenEdges && fills_gap(text->box)) return true;
  }
  I2BOX both = region.box;
  both |= other.box;
  for (const CLUMP* rule : container->rule_lines) {
    // A column rule may have any height and is looked for in the box round both, not just in the
    // gap.
    if (is_column_rule(*rule) && lies_in(both, rule->box)) return true;
  }
  return false;
}

bool rule_between_regions(const POLY_REGN& a, const POLY_REGN& b, Axis axis) {
  const RegionGap gap(a.box, b.box, axis);
  // Climbs from the first region only, through all that enclose it, since a rule belongs to the
  // region that holds it.
  for (const POLY_REGN* outer = enclosing_region(a); outer; outer = enclosing_region(*outer)) {
    for (const CLUMP* rule : outer->rule_lines) {
      if (crosses_axis(*rule, axis) && gap.is_crossed_by(*rule)) return true;
    }
  }
  return false;
}

bool rule_runs_between(const POLY_REGN& a, const POLY_REGN& b, int left, int right) {
  const POLY_REGN* parent = as_region(a.parent);
  // Regions that share rows have no gap between them; those that just touch go on with an empty
  // one.
  if (!parent || a.box.v_overlap(b.box) > 0) return false;
  const I2BOX gap(left, std::min(a.box.bottom, b.box.bottom), right, std::max(a.box.top, b.box.top));
  for (const CLUMP* rule : parent->rule_lines) {
    if (is_row_rule(*rule) && runs_across(*rule, gap)) return true;
  }
  return false;
}

bool text_between_boxes(const I2BOX& a, const I2BOX& b, Axis axis, const ISLIST<POLY_REGN>& text_regions) {
  // Across the axis the space keeps the extent of both boxes, not just the common one. Side by
  // side with rows 0 to 50 and 100 to 200, they are searched over rows 0 to 200.
  I2BOX gap = a;
  gap |= b;
  if (axis == Axis::horizontal) {
    gap.left = std::min(a.right, b.right);
    gap.right = std::max(a.left, b.left);
  } else {
    gap.top = std::min(a.bottom, b.bottom);
    gap.bottom = std::max(a.top, b.top);
  }
  for (const POLY_REGN* region : text_regions) {
    if (region->box.overlaps(gap)) return true;
  }
  return false;
}

bool node_between_regions(BlockingPage& page, const POLY_REGN& a, const POLY_REGN& b) {
  I2BOX both = a.box;
  both |= b.box;
  for (const POLY_BASE* node : siblings_of(page, a)) {
    if (node == &a || node == &b || !node->box.overlaps(both)) continue;
    // A node wholly inside one of the two is no hindrance, as the box round both adds nothing to
    // its surroundings.
    if (!a.box.contains(node->box) && !b.box.contains(node->box)) return true;
  }
  return false;
}

}  // namespace tevk
