// Joins regions that stand one above the other.
#include "engine/regions/joins/vertical_joins.h"
#include "engine/regions/obstacles.h"

#include <algorithm>
#include <climits>
#include <cstdlib>
#include <vector>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/blocking/region_lines.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/column_pieces.h"
#include "engine/regions/joins/line_below.h"
#include "engine/regions/joins/region_merge.h"
#include "engine/regions/joins/region_pair_tests.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr double kLargestGap = 1.1;      // between near regions, in heights of these lines
constexpr int kFewMembers = 3;           // a line of so few doesn't go on in another region
constexpr std::size_t kColumnLines = 5;  // fewer are no column

/// The lines that a region's line spacing was measured on.
struct LineStack {
  const TEXT_LINE* first;
  const TEXT_LINE* last;
  double spacing;
  int member_count;

  bool is_single() const { return first == last; }
};

LineStack stack_of(const POLY_REGN& region) {
  const BK_REGN& figures = spaced_figures(region);
  return {figures.first_line->owner, figures.last_line->owner, figures.line_spacing, figures.member_count};
}

bool is_undecided_text(const POLY_REGN& region) {
  return region.text_hint() == Hint::undecided && !region.text_lines.empty();
}

int distance_between(const I2BOX& a, const I2BOX& b) { return std::abs(a.v_overlap(b)); }

/// The text whose first line stands nearest below the region's last one; null for none.
POLY_REGN* nearest_region_below(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions) {
  const I2BOX& line = region.text_lines.back()->box;
  POLY_REGN* nearest = nullptr;
  int least_distance = INT_MAX;
  for (POLY_REGN* other : regions) {
    if (other == &region || !is_undecided_text(*other)) continue;
    const I2BOX& below = other->text_lines.front()->box;
    if (below.h_overlap(line) <= 0 || below.bottom <= line.bottom || below.top <= line.top) continue;
    const int distance = distance_between(line, below);
    if (distance >= least_distance || rule_between_regions(region, *other, Axis::vertical)) continue;
    nearest = other;
    least_distance = distance;
  }
  return nearest;
}

/// The region that goes on with the text below; null where other text stands in between.
POLY_REGN* find_region_below(const POLY_REGN& region, const ISLIST<POLY_REGN>& regions) {
  POLY_REGN* below = region.text_lines.empty() ? nullptr : nearest_region_below(region, regions);
  if (!below) return nullptr;
  const I2BOX &upper = region.text_lines.back()->box, &lower = below->text_lines.front()->box;
  I2BOX both = upper;
  both |= lower;
  const int middle = (lower.top + upper.bottom) / 2;
  int other_distance = INT_MAX;
  for (const POLY_REGN* other : regions) {
    if (other == &region || other == below || other->text_hint() != Hint::undecided) continue;
    if (!other->box.overlaps(both) || rule_between_regions(region, *other, Axis::vertical)) continue;
    other_distance =
        std::min({other_distance, std::abs(middle - other->box.top), std::abs(middle - other->box.bottom)});
  }
  if (other_distance == INT_MAX) return below;

  const int distance = std::abs(middle - region.box.bottom);
  const int difference = std::abs(distance - other_distance);
  const int height = std::min(upper.height(), lower.height());
  const bool is_nearest =
      (distance <= height / 12 || difference >= height / 2) && distance <= height / 2 && distance <= difference;
  return is_nearest ? below : nullptr;
}

/// How two regions meet, one above the other.
struct Seam {
  Seam(const POLY_REGN& upper, const TEXT_LINE& last, const POLY_REGN& lower, const TEXT_LINE& first, double skew)
      : pitch(baselines_at_facing_ends(last, first, skew).distance()),
        gap(-upper.box.v_overlap(lower.box)),
        near_gap(dblmuldbl(kLargestGap, std::min(last.box.height(), first.box.height()))) {}

  bool is_near() const { return near_gap > gap; }
  bool has_pitch(double spacing) const { return approximately_equal_double(pitch, spacing, regntidy_spacing_ratio); }

  double pitch;  // from baseline to baseline
  int gap;
  double near_gap;
};

/// A heading in other letters than the text below it stands for itself, however near it is.
bool have_like_sizes(const TEXT_LINE& a, const TEXT_LINE& b) {
  constexpr double kLikeXHeight = 1.4;
  return approximately_equal_double(line_size(*bk_line_of(a)).x_height, line_size(*bk_line_of(b)).x_height,
                                    kLikeXHeight);
}

/// The first word of a line, as wide as it and the space before it are.
int first_word_width(const TEXT_LINE& line) {
  const std::vector<I2BOX> words = line_stretches(*bk_line_of(line));
  return words.size() < 2 ? line.box.width() : words[1].left - words[0].left;
}

/// Whether two lines may be a paragraph, or what is set as one. Stamps, captions and footers stand anywhere.
bool are_set_together(const TEXT_LINE& upper, const TEXT_LINE& lower) {
  constexpr double kAligned = 0.5, kDeepestIndent = 8;  // x-heights
  const double x_height = std::max(line_size(*bk_line_of(upper)).x_height, line_size(*bk_line_of(lower)).x_height);
  const int left = upper.box.left - lower.box.left, right = lower.box.right - upper.box.right;
  const int least = std::min({std::abs(left), std::abs(right), std::abs(left - right) / 2});
  if (least <= kAligned * x_height) return true;
  return std::abs(left) <= kDeepestIndent * x_height && right < first_word_width(lower);
}

class VerticalJoiner {
 public:
  explicit VerticalJoiner(BlockingPage& page) : page_(page) {
    for (POLY_BASE* root : page.tree) {
      for_subtree(*root, [this](POLY_BASE& node) {
        const POLY_REGN* region = as_region(&node);
        if (!region || !region->parent) return;
        if (region->region_type == IGNORE_REGN || region->region_type == TABLE_REGN) barriers_.push_back(region);
        if (region->is_graphic()) graphics_.push_back(region);
      });
    }
  }

  /// Whether the region took over text from below.
  bool extend(POLY_REGN& region) {
    POLY_REGN* below = follower(region);
    if (!below || !region.parent || below->parent != region.parent || is_parted(region, *below)) return false;
    const LineStack upper = stack_of(region), lower = stack_of(*below);
    if (!sizes_agree(*upper.last, *lower.first, below->box.top - region.box.bottom)) return false;

    const Seam seam(region, *upper.last, *below, *lower.first, page_.skew);
    if (upper.is_single() && lower.is_single()) return extend_line(region, below, seam);
    bool goes_on;
    if (upper.is_single()) {
      goes_on = seam.has_pitch(lower.spacing) || (seam.is_near() && have_like_sizes(*upper.last, *lower.first) &&
                                                  are_set_together(*upper.last, *lower.first));
    } else if (lower.is_single()) {
      goes_on = (seam.has_pitch(upper.spacing) || 0.8 * seam.near_gap > seam.gap) && lower.member_count > kFewMembers;
    } else {
      const bool is_even = seam.has_pitch(upper.spacing) && seam.has_pitch(lower.spacing) &&
                           approximately_equal_double(upper.spacing, lower.spacing, regntidy_spacing_ratio);
      goes_on = is_even || (seam.is_near() && !has_close_side_column(region, *below, upper) &&
                            !has_close_side_column(*below, region, lower));
    }
    if (goes_on) merge_regions(page_, region, below);
    return goes_on;
  }

 private:
  POLY_REGN* follower(const POLY_REGN& region) const {
    POLY_REGN* below = find_region_below(region, page_.text_regions);
    if (!below || !regions_may_join(region, *below)) return nullptr;
    return page_.pdf_parse && below->order_index != region.order_index + 1 ? nullptr : below;
  }

  /// Whether something that isn't text keeps the regions apart.
  bool is_parted(const POLY_REGN& upper, const POLY_REGN& lower) const {
    if (rule_between_regions(upper, lower, Axis::vertical)) return true;
    I2BOX both = upper.box;
    both |= lower.box;
    for (const POLY_REGN* barrier : barriers_) {
      if (barrier->box.overlaps(both)) return true;
    }
    if (const POLY_REGN* parent = as_region(upper.parent)) {
      const double top = bk_line_of(*upper.text_lines.back())->top;
      const double bottom = bk_line_of(*lower.text_lines.front())->top;
      for (const CLUMP* rule : parent->rule_lines) {
        if (top < rule->box.top && rule->box.top < bottom && rule_outruns_text(*rule, both)) return true;
      }
    }
    return lower.box.top - upper.box.bottom >= 2 && graphic_parts(upper, lower);
  }

  /// Whether a graphic beside them has one of two regions in it, and not the other.
  bool graphic_parts(const POLY_REGN& a, const POLY_REGN& b) const {
    constexpr int kMargin = 10;
    for (const POLY_REGN* region : graphics_) {
      if (region->parent != a.parent) continue;
      I2BOX graphic = region->box;
      graphic.outset(kMargin, kMargin);
      if (graphic.contains(a.box) && !graphic.overlaps(b.box)) return true;
      if (graphic.contains(b.box) && !graphic.overlaps(a.box)) return true;
    }
    return false;
  }

  /// Joins lines that stand on their own: as long as they are evenly apart, or else when they are near.
  bool extend_line(POLY_REGN& region, POLY_REGN* below, const Seam& seam) {
    if (std::max(region.box.width(), below->box.width()) <= seam.pitch) return false;
    const TEXT_LINE &upper = *region.text_lines.back(), &lower = *below->text_lines.front();
    const bool is_paragraph = seam.is_near() && have_like_sizes(upper, lower) && are_set_together(upper, lower);
    const POLY_REGN* last = below;
    while (POLY_REGN* next = follower(*last)) {
      const LineStack stack = stack_of(*last), next_stack = stack_of(*next);
      if (!stack.is_single() && next_stack.member_count <= kFewMembers) break;
      if (!sizes_agree(*stack.last, *next_stack.first, next->box.top - last->box.bottom)) break;
      const double pitch = baselines_at_facing_ends(*stack.last, *next_stack.first, page_.skew).distance();
      if (!next_stack.is_single() || !seam.has_pitch(pitch)) break;
      if (last == below) merge_regions(page_, region, below);
      merge_regions(page_, region, next);
      last = &region;
    }
    if (last == &region) return true;
    if (is_paragraph) merge_regions(page_, region, below);
    return is_paragraph;
  }

  /// Whether a column of other text stands close beside one region, and above or below the other.
  bool has_close_side_column(const POLY_REGN& region, const POLY_REGN& other, const LineStack& stack) const {
    if (region.text_lines.size() < kColumnLines) return false;
    for (const POLY_REGN* side : page_.text_regions) {
      if (side == &region || side == &other || side->text_lines.size() < kColumnLines) continue;
      if (side->box.h_overlap(other.box) <= 0 || side->box.v_overlap(region.box) <= 0) continue;
      if (-side->box.h_overlap(region.box) < 2 * stack.last->box.height()) return true;
    }
    return false;
  }

  BlockingPage& page_;
  // Gathered once: a dirty page has tens of thousands of specks beside its regions.
  std::vector<const POLY_REGN*> barriers_;  // text doesn't run across them
  std::vector<const POLY_REGN*> graphics_;
};

}  // namespace

void join_regions_vertically(BlockingPage& page) {
  if (page.sure_text) return;
  VerticalJoiner joiner(page);
  ISLIST_ITERATOR<POLY_REGN> at(page.text_regions);
  at.begin();
  while (POLY_REGN* region = *at) {
    if (region->text_hint() != Hint::undecided || !joiner.extend(*region)) at.next();
  }
}

}  // namespace tevk
