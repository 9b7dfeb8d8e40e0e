/*
 * Joins text regions that stand side by side and share their rows. The joins for markers, ring
 * marks and digits run first; then `HorizontalJoiner` walks the page's text regions. For each it
 * picks the nearest region level with it, and puts this one pair through stricter tests of
 * columns, containers, rules, sizes and obstacles. `Pair` carries the findings from test to test,
 * and some tests update it, so their order matters.
 */
#include "engine/regions/joins/horizontal_joins.h"
#include "engine/regions/obstacles.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/blocking/region_shapes.h"
#include "engine/model/page_options.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/column_place.h"
#include "engine/regions/joins/line_pairs.h"
#include "engine/regions/joins/narrow_column_joins.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "engine/regions/splits/fillin_rules.h"
#include "engine/regions/splits/marker_lines.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// Gaps between regions, in typical heights of a line.
DOUBLE_THRESHOLD regntidy_hjoin_max_gap_heights{5.0};
DOUBLE_THRESHOLD regntidy_graphic_pair_gap_heights{5.0};  // of a single line inside a graphic
DOUBLE_THRESHOLD regntidy_single_line_gap_heights{0.5};
// How far the x-heights may differ: as a factor, which is larger for near regions.
DOUBLE_THRESHOLD regntidy_hjoin_xheight_ratio_base{1.15};
DOUBLE_THRESHOLD regntidy_hjoin_xheight_gap_scale{4.5};
DOUBLE_THRESHOLD regntidy_hjoin_partner_height_limit{1.9};  // x-heights

/// Print needs some fifty on a page. Noise would go on for thousands, and each measures all lines of a region anew.
constexpr int kMostJoins = 500;

// Negative when the boxes overlap sideways.
int gap_beside(const POLY_REGN& a, const POLY_REGN& b) { return -a.box.h_overlap(b.box); }

bool has_single_line_near(const POLY_REGN& a, const POLY_REGN& b, double heights) {
  const bool has_single_line = a.text_lines.size() == 1 || b.text_lines.size() == 1;
  // With a factor of 0.5 and heights of 40 and 90, the gap must stay below 20.
  return has_single_line && gap_beside(a, b) < dblmuldbl(heights, std::min(a.box.height(), b.box.height()));
}

bool lies_in_graphic(const POLY_REGN& region) {
  const POLY_REGN* parent = as_region(region.parent);
  return parent && parent->region_type == GRAPHIC_REGN;
}

bool may_join_in_graphic(const POLY_REGN& a, const POLY_REGN& b) {
  return (!lies_in_graphic(a) && !lies_in_graphic(b)) || has_single_line_near(a, b, regntidy_graphic_pair_gap_heights);
}

/// Whether a region's text stands level with the rows of another one at its side that faces the region.
bool text_is_level(const POLY_REGN& region, const POLY_REGN& other, double skew) {
  const BK_REGN& figures = spaced_figures(other);
  // Without lines to measure by, rows shared by the boxes have to do.
  if (!figures.first_line) return region.box.v_overlap(other.box) > 0;
  const bool is_on_left = other.box.left < region.box.left;
  const int side = is_on_left ? region.box.left : region.box.right;
  const int end = is_on_left ? std::min<int>(side, other.box.right) : std::max<int>(side, other.box.left);
  // The baselines are read at the other region's near end and carried to this one along the skew.
  // With the first and last at 100 and 200 and a `size_hint` of 30, the rows go from 70 to 200,
  // and a region from 190 to 230 is level.
  const double shift = (side - end) * skew;
  const double top = baseline_curve_value(figures.first_line->owner->baseline, end) + shift - figures.size_hint;
  const double bottom = baseline_curve_value(figures.last_line->owner->baseline, end) + shift;
  return std::min<double>(region.box.bottom, bottom) > std::max<double>(region.box.top, top);
}

// The mean distance from the mean place, in whole pixels: places 100, 104 and 108 give (4 + 0 + 4)
// / 3 = 2. The list mustn't be empty, as its size divides.
template <class Place>
int mean_deviation(const DLIST<TEXT_LINE>& lines, Place place) {
  const auto count = static_cast<int>(lines.size());
  int sum = 0, deviation = 0;
  for (const TEXT_LINE* line : lines) sum += place(line->box);
  for (const TEXT_LINE* line : lines) deviation += std::abs(place(line->box) - sum / count);
  return deviation / count;
}

/// Whether the lines of one of two regions are aligned, as those of columns are.
bool are_aligned_columns(const POLY_REGN& left, const POLY_REGN& right, int tolerance) {
  // Fewer lines than two on the left or three on the right prove no column, and the check also
  // keeps empty lists from `mean_deviation`. One aligned edge or centre is enough.
  if (left.text_lines.size() <= 1 || right.text_lines.size() <= 2) return false;
  const auto centre = [](const I2BOX& box) { return int{box.centre().x}; };
  return mean_deviation(left.text_lines, [](const I2BOX& box) { return int{box.right}; }) < tolerance ||
         mean_deviation(right.text_lines, [](const I2BOX& box) { return int{box.left}; }) < tolerance ||
         mean_deviation(left.text_lines, centre) < tolerance || mean_deviation(right.text_lines, centre) < tolerance;
}

/// Whether both hold sentences, or the items of a list, and stand apart as columns do: the halves of torn lines are
/// nearer.
bool are_columns_of_text(const POLY_REGN& left, const POLY_REGN& right) {
  constexpr std::size_t kFewestLines = 4;
  constexpr int kLeastWidth = 16, kLeastGap = 5;  // x-heights
  const auto is_text = [](const POLY_REGN& region) {
    double width = 0;
    for (const TEXT_LINE* line : region.text_lines) width += line->box.width();
    return region.text_lines.size() >= kFewestLines &&
           width > kLeastWidth * region.x_height * static_cast<double>(region.text_lines.size());
  };
  // With x-heights of 20 the gap must exceed 100 pixels, and the lines of each region must be over
  // 320 wide on average.
  return gap_beside(left, right) > kLeastGap * std::max(left.x_height, right.x_height) && is_text(left) &&
         is_text(right);
}

/// Marks the lines on the way.
bool all_markers(POLY_REGN& region, int resolution) {
  bool found = true;
  // `marker_line` stands before `found`, so that the remaining lines are still visited once one
  // has failed.
  for (TEXT_LINE* line : region.text_lines) found = marker_line(region, *line, resolution) && found;
  return found;
}

/// Whether a region stands nearer to the side of the page than to another one and its column.
bool belongs_to_page_edge(const POLY_REGN& region, const POLY_REGN& other, const POLY_BASE& column, int page_width) {
  const I2BOX &box = region.box, &text = other.box;
  // `box.right` is also the distance to the page's left side. A region from 50 to 100, with the
  // other one and its column starting at 300, is 200 away from them but 100 from the side, so it
  // belongs to the side.
  if (box.left < text.left && std::min(text.left, column.box.left) - box.right > box.right) return true;
  return box.right > text.right && box.left - std::max(text.right, column.box.right) > page_width - box.left;
}

class HorizontalJoiner {
 public:
  HorizontalJoiner(BlockingPage& page, JoinMode mode)
      : page_(page), is_lenient_(mode == JoinMode::one_column), resolution_(page.image.x_resolution()) {
    // The root need not be a region, so `top_` may be null and is tested before use.
    const POLY_BASE* top = page.text_regions.front();
    while (top && top->parent) top = top->parent;
    top_ = as_region(top);
    for (const POLY_REGN* region : page.text_regions) {
      if (region->box.width() >= resolution_) wide_text_ |= region->box;
    }
  }

  int run() {
    int joins = 0;
    ISLIST_ITERATOR<POLY_REGN> at(page_.text_regions);
    at.begin();
    while (*at && joins < kMostJoins) {
      POLY_REGN* region = *at;
      POLY_REGN* partner = region->text_hint() == Hint::yes ? nullptr : find_partner(*region);
      if (partner) {
        // The iterator isn't moved, so the grown region looks for another partner next.
        merge_regions(page_, *region, partner);
        ++joins;
      } else {
        at.next();
      }
    }
    return joins;
  }

 private:
  /// What is known of a region and the one that it may be joined with.
  struct Pair {
    POLY_REGN& region;
    POLY_REGN& partner;
    // Doubled for a partner on the left, and negative for boxes that overlap sideways.
    int distance;             // that the partner was chosen by
    const POLY_BASE* column;  // of the region; null for none
    bool is_single_line;      // the region is a heading, a page number or the like
    const POLY_BASE* partner_column = nullptr;

    bool region_is_left() const { return region.box.left < partner.box.left; }
    const POLY_REGN& left() const { return region_is_left() ? region : partner; }
    const POLY_REGN& right() const { return region_is_left() ? partner : region; }
    bool are_side_by_side() const { return left().box.right < right().box.left; }
  };

  // Only the nearest candidate is tried; when it fails, the next nearest isn't considered in its
  // place.
  POLY_REGN* find_partner(POLY_REGN& region) {
    std::optional<Pair> pair = nearest_candidate(region);
    return pair && belong_together(*pair) ? &pair->partner : nullptr;
  }

  std::optional<Pair> nearest_candidate(POLY_REGN& region) const {
    const ColumnPlace place = column_of_box(region.box, page_.margins);
    if (place.is_in_several) return std::nullopt;
    const bool is_single_line = is_single_line_region(region, wide_text_, resolution_);
    // Any of these lifts the limit on the gap. Otherwise it is 5 line heights, 200 pixels for a
    // height of 40.
    const bool reaches_far = is_lenient_ || place.column || is_single_line;
    const int line_height = blocking_of(region).size_hint;
    // Half of this must be shared: for a line height of 40 and a region 30 high, 15 pixels.
    const int least_overlap = std::min(line_height, region.box.height());
    const float reach = dblmuldbl(regntidy_hjoin_max_gap_heights, line_height);

    POLY_REGN* nearest = nullptr;
    int least_distance = INT_MAX;
    for (POLY_REGN* other : page_.text_regions) {
      if (other == &region || 2 * region.box.v_overlap(other->box) < least_overlap) continue;
      // On PDF pages only a region of at most one line finds a partner, and this must be the next
      // one in order.
      if (page_.pdf_parse && (other->order_index != region.order_index + 1 || region.text_lines.size() > 1)) continue;
      const bool is_on_left = other->box.left < region.box.left;
      const int gap = is_on_left ? region.box.left - other->box.right : other->box.left - region.box.right;
      // The left side counts as twice as far: 30 pixels to the left lose against 50 to the right.
      const int distance = is_on_left ? 2 * gap : gap;
      if (distance >= least_distance || (!reaches_far && gap >= reach)) continue;
      if (!regions_may_join(region, *other) || !text_is_level(region, *other, page_.skew)) continue;
      // A single line is exempt here; `agree_on_columns` looks at its column once the partner is
      // known.
      if (!is_single_line && !may_share_column(region, *other, place.column)) continue;
      nearest = other;
      least_distance = distance;
    }
    if (!nearest) return std::nullopt;
    return Pair{region, *nearest, least_distance, place.column, is_single_line};
  }

  bool may_share_column(const POLY_REGN& region, const POLY_REGN& other, const POLY_BASE* column) const {
    const bool fits =
        column ? column_of_box(other.box, page_.margins).column == column : may_join_in_graphic(region, other);
    return fits || has_single_line_near(region, other, regntidy_single_line_gap_heights);
  }

  bool belong_together(Pair& pair) {
    POLY_REGN &region = pair.region, &partner = pair.partner;
    // `agree_on_columns` has to run first: it may revoke `is_single_line` and finds
    // `partner_column`, which tests below read.
    if (!agree_on_columns(pair) || partner.text_hint() == Hint::yes || !share_container(region, partner)) return false;
    if (region.test_flags(RegionFlag::caption) != partner.test_flags(RegionFlag::caption)) return false;

    const bool has_rules = !region.rule_lines.empty() || !partner.rule_lines.empty() ||
                           (pair.are_side_by_side() && form_rows_with_rules(pair.left(), pair.right(), resolution_));
    // At a resolution of 300, a mean deviation under 5 pixels counts as aligned. Rules of the
    // regions or rows formed with rules switch this test off.
    if (!is_lenient_ && !has_rules && pair.are_side_by_side() &&
        are_aligned_columns(pair.left(), pair.right(), resolution_ / 60)) {
      return false;
    }
    if (!has_rules && are_columns_of_text(pair.left(), pair.right())) return false;
    // Where the boxes overlap, the lines are measured instead. A result that is still negative
    // makes `lines_fit` accept the pair early, before its tests of sizes, rules and obstacles.
    if (pair.distance < 0) pair.distance = region_line_gap(region, partner);
    if (!lines_fit(pair, has_rules)) return false;
    return !is_nearer_to_page_edge(pair) && !is_parted_by_graphic(region, partner, page_) &&
           !content_.parts(region, partner, page_);
  }

  /// Also finds the partner's column.
  bool agree_on_columns(Pair& pair) const {
    const ColumnPlace place = column_of_box(pair.partner.box, page_.margins);
    if (pair.is_single_line && !is_single_line_region(pair.partner, wide_text_, resolution_)) {
      // Beside a partner of another kind the line counts as ordinary text, so the columns must
      // agree where both are known.
      pair.is_single_line = false;
      if (pair.column && place.column && place.column != pair.column) return false;
    }
    I2BOX both = pair.region.box;
    both |= pair.partner.box;
    if (column_of_box(both, page_.margins).is_in_several) return false;
    // Two single lines need no more when the region has no column, even if the partner lies in
    // several; `partner_column` then stays null.
    if (!pair.column && pair.is_single_line) return true;
    pair.partner_column = place.column;
    return !place.is_in_several;
  }

  /// Regions of different containers are joined only where the host ruled tables out, and not out of one.
  bool share_container(const POLY_REGN& region, const POLY_REGN& partner) const {
    if (region.parent == partner.parent) return true;
    if (!top_ || top_->table_hint() != Hint::no) return false;
    const POLY_REGN* table = find_region_ancestor(&region, CONT_TABLE_REGN);
    // A region in no table passes; one in a table needs a partner in the same table.
    return !table || find_region_ancestor(&partner, CONT_TABLE_REGN) == table;
  }

  bool lines_fit(const Pair& pair, bool has_rules) const {
    POLY_REGN &region = pair.region, &partner = pair.partner;
    int gap = std::max(gap_beside(region, partner), 1);
    const int width = std::min(region.box.width(), partner.box.width());
    bool is_marker = false;
    // Looks for markers where a region is narrow: narrower than the gap or, with a gap of 1, which
    // also stands for overlap, than 1.5 times the region's height.
    if (gap > 1 ? gap > width : width < 1.5 * region.box.height()) {
      is_marker = all_markers(region, resolution_);
      // Called for the marks that it leaves on the lines; the answer isn't needed.
      all_markers(partner, resolution_);
      // For a marker the gap matters just to the lenient case below: 5 falls to 1, and the line
      // tests are skipped.
      if (is_marker && region.box.left < partner.box.left) gap = static_cast<int>(gap / 2.7);
    }
    if (pair.distance < 0) return true;

    if (!is_lenient_ || gap > 1) {
      if (!is_marker && is_of_other_size(region, partner, gap)) return false;
      const LinePairing how{.is_lenient = is_lenient_, .is_single_line = pair.is_single_line, .has_rules = has_rules};
      if (!lines_go_on(region, partner, how, page_)) return false;
    }
    if (is_parted_by_rule(pair)) return false;
    const bool region_is_lower = region.box.height() < partner.box.height();
    const POLY_REGN &lower = region_is_lower ? region : partner, &higher = region_is_lower ? partner : region;
    return !is_parted_by_obstacle(lower, higher, pair.distance, page_);
  }

  static bool is_of_other_size(const POLY_REGN& region, const POLY_REGN& partner, int gap) {
    const double x_height = partner.x_height;
    // Near regions may differ more. With a partner's x-height of 20, a gap of 20 allows a factor
    // of 4.5 / 2 + 1.15 = 3.4, and a gap of 180 one of 4.5 / 10 + 1.15 = 1.6. The lower bound of 1
    // keeps an x-height of 0 from dividing.
    const double nearness = regntidy_hjoin_xheight_gap_scale / (gap / std::max(x_height, 1.0) + 1);
    return !approximately_equal_double(region.x_height, x_height, nearness + regntidy_hjoin_xheight_ratio_base) &&
           partner.box.height() > regntidy_hjoin_partner_height_limit * region.x_height;
  }

  bool is_parted_by_rule(const Pair& pair) const {
    const bool is_table = is_lenient_ && find_region_ancestor(&pair.region, CONT_TABLE_REGN);
    // Rules are ignored inside tables in lenient mode, for regions whose parent is no region, and
    // where the root is marked as text.
    const bool heeds_rules = !is_table && as_region(pair.region.parent) && (!top_ || top_->text_hint() != Hint::yes);
    return heeds_rules && rule_between_regions(pair.left(), pair.right(), Axis::horizontal);
  }

  bool is_nearer_to_page_edge(const Pair& pair) const {
    const int width = page_.image.x_size();
    if (pair.is_single_line) return false;
    // Each region is measured against the other one and that one's column; an unknown column rules
    // nothing out.
    return (pair.column && belongs_to_page_edge(pair.partner, pair.region, *pair.column, width)) ||
           (pair.partner_column && belongs_to_page_edge(pair.region, pair.partner, *pair.partner_column, width));
  }

  BlockingPage& page_;
  const bool is_lenient_;
  const int resolution_;
  const POLY_REGN* top_ = nullptr;  // of the tree
  I2BOX wide_text_;
  ContainerContent content_;
};

}  // namespace

int join_regions_horizontally(BlockingPage& page, JoinMode mode) {
  attach_fillin_rules(page);
  int joins = join_marker_columns(page, false);
  if (page.options & page_option::rotated_text) joins += join_ring_marks(page);
  joins += join_digit_columns(page, true);
  // The joiner is built after the other joins, since its constructor gathers the boxes as those
  // left them.
  return joins + HorizontalJoiner(page, mode).run();
}

}  // namespace tevk
