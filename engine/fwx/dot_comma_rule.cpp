/*
 * Settles '.' against ',' by the height of the ink in units of its median run length. A low mark
 * becomes a full stop and a high one a comma, while ratios in between leave the candidates as they
 * are.
 */
#include "engine/fwx/dot_comma_rule.h"

#include <algorithm>
#include <utility>

#include "engine/fwx/candidate_list.h"
#include "host/base/statistics.h"

namespace tevk {
namespace {

// Height to stroke, in 64ths
constexpr int kLeastUnsure = 90;
// The unsure range, 90 to 120, is about 1.4 to 1.9 stroke widths.
constexpr int kMostUnsure = 120;
constexpr int kTwiceAsHigh = 128;

int median_run(const std::vector<FWX_RUN>& runs) {
  std::vector<int> lengths(runs.size());
  std::ranges::transform(runs, lengths.begin(), [](const FWX_RUN& run) { return run.length(); });
  return ranked_value(std::move(lengths));
}

// Needs ink, as the median run is the divisor. Five rows with a median of 3 give 106, which is
// unsure, but with so few rows the answer becomes 89 and thus a full stop.
int slenderness(const FWX_CELL& cell) {
  const int rows = cell.ink.height();
  const std::vector<FWX_RUN> runs = cell.ink.runs();
  const int ratio = 64 * rows / median_run(runs);
  // Few rows say little: such a mark is a full stop
  const bool tiny = ratio >= kLeastUnsure && ratio <= kMostUnsure && rows < 8;
  const bool two_equal_rows = ratio == kTwiceAsHigh && rows <= 4 && runs.size() > 1 && runs[0].first == runs[1].first &&
                              runs[0].last == runs[1].last;
  return tiny || two_equal_rows ? kLeastUnsure - 1 : ratio;
}

}  // namespace

int fwx_dot_comma_rule(FWX_CELL& cell) {
  if (cell.candidates.empty()) return 0;
  const FWX_CANDIDATE& best = cell.candidates.front();
  const bool is_mark = best.codes == "." || best.codes == ",";
  if (!is_mark || best.score == 0 || cell.component_count != 1 || cell.ink.is_white()) return best.score;
  const int ratio = slenderness(cell);
  if (ratio >= kLeastUnsure && ratio <= kMostUnsure) return best.score;
  const char preferred = ratio < kLeastUnsure ? '.' : ',';
  const auto find = [&](char code) {
    const auto found = std::ranges::find(cell.candidates, std::string(1, code), &FWX_CANDIDATE::codes);
    return found == cell.candidates.end() ? nullptr : &*found;
  };
  // The best candidate is one of the two marks, so at most one of these pointers is null.
  return fwx_promote_candidate(cell, find(preferred), find(preferred == '.' ? ',' : '.'), preferred);
}

}  // namespace tevk
