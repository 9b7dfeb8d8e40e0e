// How far the lines of a region stand apart, and which edges they have in common.
#include <algorithm>
#include <cmath>

#include "engine/blocking/block_records.h"
#include "engine/blocking/line_ops.h"
#include "engine/model/regions/region.h"
#include "host/base/histogram.h"
#include "host/base/numbers.h"

namespace tevk {
namespace {

constexpr int kFewestForSpread = 4;  // distances

int common_width(const BK_LINE& a, const BK_LINE& b) {
  return std::min(a.right, b.right) - std::max(a.left, b.left) + 1;
}

/// The distances of the lines below each other, weighted by the width that both have in common.
class Distances {
 public:
  explicit Distances(int size_hint)
      : usual_(dblmuldbl(kUsualLineSpacing, size_hint)), found_(size_hint, static_cast<int>(2 * usual_)) {}

  void add(double distance, int weight) {
    found_.add(trunc_plus_half(distance), weight);
    ++count_;
  }

  void store(BLOCKING_FIGURES& figures) const {
    const bool has_spread = count_ >= kFewestForSpread;
    figures.line_spacing = found_.total_count() > 0 ? typical() : usual_;
    figures.spacing_spread = has_spread ? found_.fractile(0.75) - found_.fractile(0.25) : 0;
  }

 private:
  /// The median, or the next distance below it that was found.
  double typical() const {
    const double median = found_.median();
    int distance = static_cast<int>(median);
    if (found_.count(distance) > 0) return median;
    while (distance > found_.lowest() && found_.count(distance) == 0) --distance;
    return distance;
  }

  double usual_;
  HISTOGRAM found_;
  int count_ = 0;
};

/// Compares lines by their straight fits.
class StraightLines {
 public:
  StraightLines(const BLOCKING_FIGURES& figures, const POLY_REGN& region) : figures_(figures) {
    constexpr int kShortLine = 10, kFewMembers = 3;
    HISTOGRAM sizes(0, kShortLine);
    for (const TEXT_LINE* line : region.text_lines) {
      sizes.add(static_cast<int>(bk_line_of(*line)->members.size()));
    }
    takes_single_members_ = sizes.median() < kFewMembers;
  }

  bool counts(const BK_LINE& line) const {
    if (line.baseline - line.top_line < figures_.min_height) return false;
    return !line_is_sparse(line) || (takes_single_members_ && line.members.size() <= 1);
  }
  bool stands_below(const BK_LINE& lower, const BK_LINE& upper) const {
    return common_width(lower, upper) > 0 && at_ref(lower, lower.top_line) > middle(upper) &&
           middle(lower) > at_ref(upper, upper.baseline);
  }
  double distance(const BK_LINE& upper, const BK_LINE& lower) const {
    return at_ref(lower, lower.baseline) - at_ref(upper, upper.baseline);
  }

 private:
  double at_ref(const BK_LINE& line, double intercept) const { return figures_.ref_x * line.slope + intercept; }
  double middle(const BK_LINE& line) const { return at_ref(line, (line.top_line + line.baseline) / 2); }

  const BLOCKING_FIGURES& figures_;
  bool takes_single_members_;  // as lines, unless most short lines have more
};

/// How a line goes on in the next one of its column, as far as their baselines and sizes tell.
struct LineBelow {
  const TEXT_LINE* line = nullptr;
  double distance = 0;
  int passed = 0;  // lines looked at before
};

bool is_high_enough(const BK_LINE& line, const BLOCKING_FIGURES& figures) {
  return line.mean_height >= figures.min_height;
}

/// `is_near(upper, lower)` tells whether two lines may belong to one column.
template <class IsNear>
LineBelow find_line_below(const TEXT_LINE& line, const POLY_REGN& region, const BLOCKING_FIGURES& figures,
                          IsNear is_near) {
  const BK_LINE& upper = *bk_line_of(line);
  const TEXT_SIZE& size = line_size(upper);
  LineBelow below;
  for (const TEXT_LINE* next = region.text_lines.next_of(&line); next; next = region.text_lines.next_of(next)) {
    const BK_LINE& lower = *bk_line_of(*next);
    if (is_high_enough(lower, figures) && is_near(upper, lower)) {
      const double x = line_overlap_mid_x(upper, lower);
      const double base = baseline_curve_value(line.baseline, x);
      const double lower_base = baseline_curve_value(next->baseline, x);
      const TEXT_SIZE& lower_size = line_size(lower);
      const bool is_clear =
          lower_base - lower_size.x_height > base + size.descender && lower_base - lower_size.cap_height > base;
      if (!is_clear) {
        if (upper.members.size() < lower.members.size()) return below;
      } else if (approximately_equal_double(size.x_height, lower_size.x_height, blocking_xheight_tolerance)) {
        below.line = next;
        below.distance = lower_base - base;
        return below;
      } else if (size.x_height < lower_size.x_height) {
        return below;
      }
    }
    ++below.passed;
  }
  return below;
}

bool overlap(const BK_LINE& a, const BK_LINE& b) { return common_width(a, b) > 0; }
/// Whether the gap between them is no wider than one of them.
bool are_neighbours(const BK_LINE& a, const BK_LINE& b) {
  return common_width(a, b) > -std::max(a.right - a.left, b.right - b.left);
}

/// The lines of a region that stand below each other, two for each pair.
struct LinePairs {
  LinePairs(const POLY_REGN& region, const BLOCKING_FIGURES& figures) {
    const BK_LINE* previous = nullptr;
    for (const TEXT_LINE* line : region.text_lines) {
      const BK_LINE* upper = bk_line_of(*line);
      if (!is_high_enough(*upper, figures)) continue;
      if (!previous || upper->left < previous->right) ++rows;
      previous = upper;
      const LineBelow below = find_line_below(*line, region, figures, overlap);
      passed += below.passed;
      if (below.line) lines.insert(lines.end(), {upper, bk_line_of(*below.line)});
    }
  }

  std::vector<const BK_LINE*> lines;
  int rows = 0;
  int passed = 0;  // lines between those of the pairs
};

/// The sides and the doubled middle of a line, from the left side of its region.
struct Indents {
  Indents(const BK_LINE& line, const I2BOX& region)
      : left(line.left - region.left), right(region.right - line.right), middle(left + line.right - region.left) {}
  int left;
  int right;
  int middle;
};

/// The common edges of most lines, and whether half of them, or three quarters for the middle, keep to them.
Alignment common_alignment(const std::vector<const BK_LINE*>& lines, const I2BOX& region) {
  HISTOGRAM left(0, region.width()), right(0, region.width()), middle(0, 2 * region.width());
  for (const BK_LINE* line : lines) {
    const Indents indents(*line, region);
    left.add(indents.left);
    right.add(indents.right);
    middle.add(indents.middle);
  }

  const double left_edge = left.fractile(0.25);
  const double right_edge = right.fractile(0.75);
  const double centre = middle.median();

  int at_left = 0, at_right = 0, centred = 0;
  for (const BK_LINE* line : lines) {
    const Indents indents(*line, region);
    const double tolerance = 0.5 * line_size(*line).x_height;
    at_left += std::abs(indents.left - left_edge) < tolerance;
    at_right += std::abs(indents.right - right_edge) < tolerance;
    centred += std::abs(indents.middle - centre) < tolerance;
  }

  const float half = dblmuldbl(0.5, lines.size());
  if (at_left > half) return at_right > half ? Alignment::both : Alignment::left;
  if (at_right > half) return Alignment::right;
  return centred > dblmuldbl(0.75, lines.size()) ? Alignment::centred : Alignment::none;
}

/// Forgets which lines stand below each other, and counts the members of all.
void count_members(BK_REGN& bk_regn, const POLY_REGN& region) {
  bk_regn.first_line = bk_regn.last_line = nullptr;
  bk_regn.member_count = 0;
  for (const TEXT_LINE* line : region.text_lines) {
    bk_regn.member_count += static_cast<int>(bk_line_of(*line)->members.size());
  }
}

}  // namespace

bool measure_line_spacing_linear(BK_REGN& bk_regn, const POLY_REGN& region) {
  const StraightLines lines(bk_regn, region);
  Distances distances(bk_regn.size_hint);
  count_members(bk_regn, region);

  for (const TEXT_LINE* line : region.text_lines) {
    BK_LINE* upper = bk_line_of(*line);
    const TEXT_LINE* next = lines.counts(*upper) ? region.text_lines.next_of(line) : nullptr;
    for (; next; next = region.text_lines.next_of(next)) {
      BK_LINE* lower = bk_line_of(*next);
      if (!lines.counts(*lower) || !lines.stands_below(*lower, *upper)) continue;
      if (!bk_regn.first_line) bk_regn.first_line = upper;
      bk_regn.last_line = lower;
      distances.add(lines.distance(*upper, *lower), common_width(*upper, *lower));
      break;
    }
    if (bk_regn.last_line) continue;
    const BK_LINE* widest = bk_regn.first_line;
    if (!widest || widest->right - widest->left < upper->right - upper->left) bk_regn.first_line = upper;
  }
  if (!bk_regn.last_line) bk_regn.last_line = bk_regn.first_line;
  distances.store(bk_regn);
  return bk_regn.last_line != nullptr;
}

void measure_line_spacing(BK_REGN& bk_regn, const POLY_REGN& region) {
  Distances distances(bk_regn.size_hint);
  count_members(bk_regn, region);

  for (const TEXT_LINE* line : region.text_lines) {
    BK_LINE* upper = bk_line_of(*line);
    const BK_LINE* last = bk_regn.last_line;
    if (!last || (!bk_regn.first_line && upper->top > last->bottom)) bk_regn.last_line = upper;
    if (!is_high_enough(*upper, bk_regn)) continue;

    const LineBelow below = find_line_below(*line, region, bk_regn, are_neighbours);
    if (!below.line) continue;
    if (!bk_regn.first_line) bk_regn.first_line = upper;
    bk_regn.last_line = bk_line_of(*below.line);
    distances.add(below.distance, std::max(common_width(*upper, *bk_regn.last_line), 1));
  }
  if (!bk_regn.first_line && !region.text_lines.empty()) bk_regn.first_line = bk_line_of(*region.text_lines.front());
  distances.store(bk_regn);
}

void measure_line_alignment(BK_REGN& bk_regn, POLY_REGN& region) {
  constexpr double kMostPassed = 1.8;  // lines for each row

  const LinePairs pairs(region, bk_regn);
  if (pairs.lines.size() <= 2) {
    region.alignment = Alignment::too_few_lines;
  } else if (pairs.passed > dblmuldbl(kMostPassed, pairs.rows)) {
    region.alignment = Alignment::irregular;
  } else {
    region.alignment = common_alignment(pairs.lines, region.box);
  }
}

}  // namespace tevk
