/*
 * Adds an 'i' in front of lookalikes such as 'l' or '1' when the ink shows a separate dot. The
 * candidates are asked first, which is cheap, and only then are the ink rows measured. The dot
 * test compares the rows around the top of x with the cell's own stroke width, so it works at any
 * size of print.
 */
#include "engine/fwx/dot_above_rule.h"

#include <algorithm>
#include <string_view>

#include "engine/fwx/candidate_list.h"

namespace tevk {
namespace {

constexpr double kLeastSlenderness = 2.5;  // height to width
constexpr double kHighestDot = 1.8;        // height to width

/// The length that half of the runs don't exceed.
int median_length(const std::vector<int>& runs_by_length, int runs) {
  // With one run, half drops to 0 so that the sum can still exceed it; without runs no length is
  // counted and the answer is 0.
  int half = (runs + 1) / 2;
  if (half == runs) --half;
  int length_before = 0, sum_before = 0;
  for (int length = 0; length < static_cast<int>(runs_by_length.size()); ++length) {
    if (runs_by_length[length] == 0) continue;
    const int sum = sum_before + runs_by_length[length];
    if (sum > half) {
      // Takes the shorter length when the split falls nearer to it. With four runs of 2 and four
      // of 3, half is 4, the sums are 4 and 8, and the answer is 2.
      const bool is_nearer = sum - half > half - sum_before && sum_before > half - half / 4;
      return is_nearer ? length_before : length;
    }
    length_before = length;
    sum_before = sum;
  }
  return length_before;
}

/// Of the strokes between top and bottom; long runs are bars, and left out where others suffice.
int stroke_width(const FWX_CELL& cell) {
  const int margin = cell.box.height() / 8;
  const int side = std::min(cell.box.width(), cell.box.height());
  // In a cell 20 wide and 40 high this is 1 + 10 = 11, so longer runs count as bars.
  const int longest_stroke = side / 16 + side / 2;
  std::vector<int> all(cell.box.width() + 1), strokes(all);
  int all_count = 0, stroke_count = 0;
  for (const FWX_RUN& run : cell.ink.runs()) {
    if (run.row < margin || run.row >= cell.box.height() - margin) continue;
    const int length = run.length();
    ++all[length];
    ++all_count;
    if (length > longest_stroke) continue;
    ++strokes[length];
    ++stroke_count;
  }
  const bool suffice = stroke_count > (all_count < 16 ? 1 : all_count / 16);
  return std::min(suffice ? median_length(strokes, stroke_count) : median_length(all, all_count), side);
}

bool looks_like_stroke(const FWX_CELL& cell) {
  for (const FWX_CANDIDATE& candidate : cell.candidates) {
    // An 'i' or a candidate of several codes decides nothing; the first other one does.
    if (candidate.codes.size() != 1 || candidate.codes == "i") continue;
    return std::string_view("Il1|").find(candidate.codes) != std::string_view::npos;
  }
  return false;
}

/// A low blob, then hardly any ink around the top of x.
bool has_dot(const FWX_CELL& cell, const LineRows& rows) {
  const I2BOX& box = cell.box;
  if (box.height() < kLeastSlenderness * box.width()) return false;
  if (box.bottom - 1 > (rows.second + rows.base) / 2) return false;
  const int half_ascender = (rows.mean - rows.top) / 2;
  const int highest_gap = rows.mean - half_ascender;
  if (box.top >= highest_gap) return false;
  // Both are rows of the cell. With top at 10, mean at 30 and the box starting at 10, the gap is
  // sought in rows 10 to 25. Since the box starts above highest_gap, at least one row lies before
  // the gap for the maximum below.
  const int first = highest_gap - box.top;
  const int last = std::min(half_ascender / 2 + rows.mean - box.top, box.height() - 1);
  if (first >= last) return false;

  std::vector<int> ink(box.height());
  for (int y = 0; y < box.height(); ++y) ink[y] = cell.ink.ink_in_rows(y, y + 1);
  const int thin = stroke_width(cell) / 2;
  const auto gap = std::find_if(ink.begin() + first, ink.begin() + last + 1, [thin](int row) { return row <= thin; });
  if (gap > ink.begin() + last) return false;
  const int dot_width = *std::max_element(ink.begin(), gap);
  // The blob may not be much higher than wide, or it is a piece of a broken stroke. With a width
  // of 6 the limit is 10.8, so a gap at row 11 passes and one at row 12 doesn't.
  return dot_width > 0 && gap - ink.begin() - 1 <= kHighestDot * dot_width;
}

}  // namespace

void fwx_dot_above_rule(FWX_CELL& cell, const LineRows& rows) {
  constexpr int kAdvantage = 8;
  if (rows.base == rows.mean || !looks_like_stroke(cell) || !has_dot(cell, rows)) return;
  // There is a first candidate here, as looks_like_stroke fails on an empty list.
  const FWX_CANDIDATE& best = cell.candidates.front();
  if (best.codes == "i") return;
  const auto known = std::ranges::find(cell.candidates, "i", &FWX_CANDIDATE::codes);
  const FWX_CANDIDATE& like = known == cell.candidates.end() ? best : *known;
  fwx_add_candidate(cell, {.codes = "i", .score = best.score + kAdvantage, .votes = like.votes});
}

}  // namespace tevk
