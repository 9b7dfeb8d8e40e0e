// The slope of the text, from its lines.
#include <algorithm>
#include <cmath>

#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/model/regions/region.h"
#include "host/base/parameter.h"

namespace tevk {
namespace {

INT_THRESHOLD heeds_off_fit{0};   // leaves out lines that many members stand off
INT_THRESHOLD pairs_lines{3};     // 1: by their bands at the left side of the page, 2: where they are nearest,
                                  // 3: so, and weighted by their letters
constexpr int kLeastWidth = 300;  // pixels
constexpr int kLeastWeight = 1000;
constexpr double kSteepest = 0.5;
constexpr double kLargestOffFit = 0.25;
constexpr double kSameRow = 0.4;  // common height, of either line

class WeightedMean {
 public:
  void add(double value, double weight) {
    sum_ += weight * value;
    weight_ += weight;
  }
  std::optional<double> value() const { return weight_ > 0 ? std::optional(sum_ / weight_) : std::nullopt; }

 private:
  double sum_ = 0;
  double weight_ = 0;
};

/// A line tells the slope the better the longer it is; 0 for one that tells nothing.
int slope_weight(const BK_LINE& line) {
  const int width = line.right - line.left;
  return std::abs(line.slope) < kSteepest && width > kLeastWidth ? (width - kLeastWidth) * line.member_count : 0;
}

bool is_in_row_with(const BK_LINE& a, const BK_LINE& b) {
  const double common =
      pairs_lines == 1 ? std::min(a.baseline, b.baseline) - std::max(a.top_line, b.top_line) : line_band_overlap(a, b);
  return common > kSameRow * std::max(a.baseline - a.top_line, b.baseline - b.top_line);
}

/// The slope from one line to the next of its row, for text in short pieces.
void add_row_slope(const TEXT_LINE& text_line, const POLY_REGN& region, WeightedMean& slope) {
  const BK_LINE& line = *bk_line_of(text_line);
  if (pairs_lines == 3 && line.alnum_count == 0) return;
  const TEXT_LINE* next = region.text_lines.next_of(&text_line);
  while (next && !is_in_row_with(line, *bk_line_of(*next))) next = region.text_lines.next_of(next);
  if (!next) return;
  const BK_LINE& other = *bk_line_of(*next);
  const int span = std::max(line.right, other.right) - std::min(line.left, other.left);
  const int run = other.right - line.left;
  const int members =
      pairs_lines == 3 ? std::min(line.alnum_count, other.alnum_count) : line.member_count + other.member_count;
  if (span <= kLeastWidth || run <= 0) return;
  const double rise = baseline_at(other, other.right) - baseline_at(line, line.left);
  slope.add(rise / run, (span - kLeastWidth) * members);
}

std::optional<double> region_slope(const POLY_REGN& region) {
  WeightedMean slope;
  for (const TEXT_LINE* text_line : region.text_lines) {
    const BK_LINE& line = *bk_line_of(*text_line);
    const int weight = slope_weight(line);
    if (weight >= kLeastWeight && (!heeds_off_fit || line.off_fit_share <= kLargestOffFit)) {
      slope.add(line.slope, weight);
    }
  }
  if (slope.value() || !pairs_lines) return slope.value();
  for (const TEXT_LINE* text_line : region.text_lines) add_row_slope(*text_line, region, slope);
  return slope.value();
}

double page_slope(const ISLIST<POLY_REGN>& regions, double fallback) {
  WeightedMean slope;
  for (const POLY_REGN* region : regions) {
    for (const TEXT_LINE* line : region->text_lines)
      slope.add(bk_line_of(*line)->slope, slope_weight(*bk_line_of(*line)));
  }
  return slope.value().value_or(fallback);
}

}  // namespace

double estimate_skews(const ISLIST<POLY_REGN>& regions, std::optional<double> known_slope, double fallback) {
  const double page = known_slope ? *known_slope : page_slope(regions, fallback);
  for (POLY_REGN* region : regions) {
    BK_REGN& bk_regn = blocking_of(*region);
    bk_regn.skew = region_slope(*region).value_or(page);
    for (TEXT_LINE* text_line : region->text_lines) {
      BK_LINE& line = *bk_line_of(*text_line);
      line.slope = bk_regn.skew;
      refit_line(line, bk_regn.min_height);
    }
  }
  return page;
}

}  // namespace tevk
