/*
 * Decides whether two regions side by side hold parts of the same lines. Each line of the first
 * region is held against those of the second until one lies on its baseline, and the pairs are
 * tallied with their gaps. A line at the partner's height that finds none counts against the join.
 * The verdict is read from the tallies after the last line. Swapping the regions may change it,
 * because lines of the second one that stay without a pair aren't counted.
 */
#include "engine/regions/joins/line_pairs.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "engine/blocking/block_records.h"
#include "engine/blocking/blocking_page.h"
#include "engine/model/regions/region.h"
#include "engine/regions/columns/column_pieces.h"
#include "engine/regions/joins/facing_lines.h"
#include "engine/regions/splits/marker_lines.h"
#include "host/base/numbers.h"
#include "host/image/image.h"

namespace tevk {
namespace {

// Of the baselines, in x-heights
DOUBLE_THRESHOLD regntidy_hjoin_baseline_tolerance{0.15};
DOUBLE_THRESHOLD regntidy_hjoin_marker_baseline_tolerance{1.75};

DOUBLE_THRESHOLD regntidy_hjoin_single_line_gap_limit{6.8};  // mean heights of the members
// Of the gaps, in x-heights
DOUBLE_THRESHOLD regntidy_hjoin_max_gap_ratio{20.0};
DOUBLE_THRESHOLD regntidy_hjoin_mean_gap_ratio{6.0};

/// The usual gap between the words of a line; 0 for a line without any.
int mean_word_gap(const TEXT_LINE& line, int resolution) {
  const std::vector<I2BOX> words = line_stretches(*bk_line_of(line));
  int sum = 0, count = 0;
  for (std::size_t i = 1; i < words.size(); ++i) {
    if (!is_text_sized(words[i - 1], resolution)) continue;
    sum += words[i].left - words[i - 1].right;
    ++count;
  }
  // One more than the count keeps a line without gaps from dividing by zero, and makes the result
  // smaller than the mean: three gaps of 10 give 7.
  return sum / (count + 1);
}

/// A line that may be a marker, as bullets are.
struct LineEnd {
  const TEXT_LINE& line;
  bool is_marker;
};

/// The gap between two lines on one baseline, in x-heights; none when they aren't on one.
std::optional<double> gap_ratio(const LineEnd& a, const LineEnd& b, double skew) {
  const BK_LINE &line = *bk_line_of(a.line), &other = *bk_line_of(b.line);
  const TEXT_SIZE &size = line_size(line), &other_size = line_size(other);
  const auto [smaller, larger] = std::minmax(size.x_height, other_size.x_height);
  const int gap = std::max(std::max(line.left, other.left) - std::min(line.right, other.right), 1);
  const int width = std::max({line.right - line.left, other.right - other.left, 1});

  const bool leads_in = (a.is_marker && !b.is_marker && line.left < other.left) ||
                        (b.is_marker && !a.is_marker && other.left < line.left);
  const double tolerance = leads_in ? regntidy_hjoin_marker_baseline_tolerance : regntidy_hjoin_baseline_tolerance;
  // The tolerance grows with the gap as measured by the wider line, up to twofold: with x-height
  // 20, a gap of 100, a width of 400 and the default tolerance it is 1.25 * 0.15 * 20 = 3.75
  // pixels.
  const double reach = std::min(2.0, static_cast<double>(gap) / width + 1) * tolerance * smaller;
  const double limit = std::min(reach, larger * regntidy_hjoin_baseline_xheight_limit);
  const double step = baseline_step(a.line, b.line, skew);
  // Tops of capitals may be level where baselines aren't. With reach and limit at 3.75, a step of
  // 6 passes for capitals 30 and 25 high: 6 is under 7.5, and the remaining 1 is under 3.75.
  const double cap_step = step - (size.cap_height - other_size.cap_height);
  const bool are_level = std::abs(step) < limit || (std::abs(step) < 2 * reach && std::abs(cap_step) < limit);
  return are_level ? std::optional(gap / larger) : std::nullopt;
}

// Good for one call of are_joined, as the tallies are never reset.
class PairCount {
 public:
  PairCount(POLY_REGN& region, POLY_REGN& partner, const LinePairing& how, const BlockingPage& page)
      : region_(region), partner_(partner), how_(how), page_(page) {
    constexpr int kMargin = 10;
    I2BOX inner = region.box;
    inner |= partner.box;
    inner.outset(-kMargin, -kMargin);
    is_contained_ = region.box.contains(inner) || partner.box.contains(inner);
    fewer_lines_ = std::min(region.text_lines.size(), partner.text_lines.size());
    more_lines_ = std::max(region.text_lines.size(), partner.text_lines.size());
  }

  bool are_joined() {
    for (TEXT_LINE* line : region_.text_lines) add(*line);
    // A tie fails, and so does a region without any pair. From here on matched_ is at least 1,
    // which the division below needs.
    if (matched_ <= unmatched_) return false;
    if (more_lines_ == 1 && !how_.has_rules && largest_ratio_ > regntidy_hjoin_max_gap_ratio && !has_number()) {
      return false;  // headings of two columns, or what stands at either end of a footer
    }
    if (is_contained_ || how_.is_single_line) return true;
    if (fewer_lines_ == 1 && more_lines_ > 1 && !is_part_of_line()) return false;
    if (how_.is_lenient || how_.has_rules || matched_ == 1 || fewer_lines_ == 1) return true;
    // Gaps of 2, 4 and 15 x-heights fail by default with their mean of 7; 2, 4 and 9 pass with 5.
    return largest_ratio_ <= regntidy_hjoin_max_gap_ratio && ratios_ / matched_ <= regntidy_hjoin_mean_gap_ratio;
  }

 private:
  void add(TEXT_LINE& line) {
    const int resolution = page_.image.x_resolution();
    const LineEnd end{line, marker_line(region_, line, resolution)};
    const BK_LINE& fit = *bk_line_of(line);
    // The line is followed along its slope to the partner's left edge. If it runs above or below
    // the partner there, it counts neither way.
    const double middle = (fit.top_line + fit.baseline) / 2 + partner_.box.left * fit.slope;
    if (middle <= partner_.box.top || middle >= partner_.box.bottom) return;
    for (TEXT_LINE* other : partner_.text_lines) {
      const std::optional<double> ratio =
          gap_ratio(end, {*other, marker_line(partner_, *other, resolution)}, page_.skew);
      // The first line on the baseline settles it: even when add_match drops the pair, this line
      // doesn't count as unmatched.
      if (ratio) return add_match(line, *other, *ratio);
    }
    ++unmatched_;
  }

  void add_match(const TEXT_LINE& line, const TEXT_LINE& other, double ratio) {
    // Boxes that stand apart have a negative overlap. The gap must be set before is_column_gap
    // reads it, and it stays set when the pair is dropped.
    last_gap_ = -line.box.h_overlap(other.box);
    if (!how_.has_rules && fewer_lines_ > 1 && !is_contained_ && is_column_gap(line) && is_column_gap(other)) return;
    if (matched_ == 0) {
      const auto [smaller, larger] = std::minmax(bk_line_of(line)->mean_height, bk_line_of(other)->mean_height);
      smaller_height_ = smaller;
      larger_height_ = larger;
    }
    ++matched_;
    ratios_ += ratio;
    largest_ratio_ = std::max(largest_ratio_, ratio);
  }

  /// Whether the gap is much wider than those between the line's words.
  bool is_column_gap(const TEXT_LINE& line) const {
    const int word_gap = mean_word_gap(line, page_.image.x_resolution());
    // A line without word gaps can't tell, so its pair is kept. A usual gap of 7 makes anything
    // over 28 a column gap.
    return word_gap > 0 && 4 * word_gap < last_gap_;
  }

  /// Whether one of two single lines is as short as the page number behind an entry of a list of contents.
  bool has_number() const {
    constexpr std::size_t kMostDigits = 4;
    // Needs a line in each region, which the matched pair that are_joined asks for first makes
    // sure of.
    return std::min(bk_line_of(*region_.text_lines.front())->members.size(),
                    bk_line_of(*partner_.text_lines.front())->members.size()) <= kMostDigits;
  }

  bool is_part_of_line() const {
    // The heights come from the first counted pair, the gap from the last one looked at. By
    // default a smaller height of 20 allows 136 pixels.
    return smaller_height_ * regntidy_hjoin_single_line_gap_limit >= last_gap_ &&
           approximately_equal_double(smaller_height_, larger_height_, 3.0);
  }

  POLY_REGN& region_;
  POLY_REGN& partner_;
  const LinePairing& how_;
  const BlockingPage& page_;
  bool is_contained_;  // one of them covers nearly all of both
  std::size_t fewer_lines_;
  std::size_t more_lines_;

  int matched_ = 0;
  int unmatched_ = 0;
  int last_gap_ = 0;
  double ratios_ = 0;
  double largest_ratio_ = 0;
  double smaller_height_ = 0;  // of the first pair's members
  double larger_height_ = 0;
};

}  // namespace

bool lines_go_on(POLY_REGN& region, POLY_REGN& partner, const LinePairing& how, const BlockingPage& page) {
  return PairCount(region, partner, how, page).are_joined();
}

}  // namespace tevk
