#include "engine/fwx/stem_rule.h"

#include <algorithm>
#include <cmath>
#include <optional>
#include <string_view>

#include "engine/fwx/candidate_list.h"
#include "engine/fwx/shape_models.h"

namespace tevk {
namespace {

constexpr int kHighestCell = 1024;

/// One side of a cell: how far out its ink reaches in each row.
using Profile = std::vector<int>;

/// Falls together with the edge of the stem in the middle third of the rows.
struct EdgeLine {
  double at(int row) const { return middle + slope * (row - middle_row); }

  double middle = 0;
  double middle_row = 0;
  double slope = 0;
};

/// None unless the edge is straight there but for a single step's width.
std::optional<EdgeLine> fit_edge(const Profile& profile) {
  const int rows = static_cast<int>(profile.size());
  const auto first = profile.begin() + rows / 3;
  const auto last = profile.begin() + 2 * rows / 3;
  const auto [least, most] = std::minmax_element(first, last + 1);
  if (*most - *least > 1) return {};
  EdgeLine line{.middle_row = (rows / 3 + 2 * rows / 3) / 2.0};
  double products = 0, squares = 0;
  for (auto edge = first; edge <= last; ++edge) {
    const double distance = static_cast<double>(edge - profile.begin()) - line.middle_row;
    line.middle += *edge;
    products += distance * *edge;
    squares += distance * distance;
  }
  line.middle /= static_cast<double>(last + 1 - first);
  if (squares > 0) line.slope = products / squares;
  return line;
}

int farthest_out(const Profile& profile, const EdgeLine& line, int from, int to) {
  int farthest = 0;
  for (int row = from; row < to; ++row) {
    farthest = std::max(farthest, static_cast<int>(std::lround(profile[row] - line.at(row))));
  }
  return farthest;
}

/// How far serifs, flags and tails reach out of a stem.
struct Reaches {
  int top_left, top_right, bottom_left, bottom_right;
};

std::optional<Reaches> measure_reaches(const FWX_CELL& cell) {
  const int rows = cell.box.height();
  if (rows > kHighestCell || rows < 4) return {};
  const int none = -cell.box.width() - 1;
  Profile left(rows, none), right(rows, none);  // columns from the cell's left side, leftwards and rightwards
  for (int row = 0; row < rows; ++row) {
    const int last = cell.ink.ink_before(cell.ink.width(), row);
    if (last < 0) continue;
    left[row] = -cell.ink.ink_after(-1, row);
    right[row] = last;
  }
  const auto middle = left.begin() + rows / 3;
  if (std::find(middle, left.begin() + 2 * rows / 3 + 1, none) != left.begin() + 2 * rows / 3 + 1) return {};
  const auto left_line = fit_edge(left);
  const auto right_line = fit_edge(right);
  if (!left_line || !right_line) return {};
  const int quarter = rows / 4;
  return Reaches{farthest_out(left, *left_line, 0, quarter), farthest_out(right, *right_line, 0, quarter),
                 farthest_out(left, *left_line, rows - quarter, rows),
                 farthest_out(right, *right_line, rows - quarter, rows)};
}

/// What the stroke is not; '?' is an I that isn't quite excluded.
std::string_view excluded_readings(const Reaches& reaches) {
  const auto& [top_left, top_right, bottom_left, bottom_right] = reaches;
  const int longest = std::max({top_left, top_right, bottom_left, bottom_right});
  const int middle = std::max(longest / 2, 1);
  int index = 0;
  for (const int reach : {top_left, top_right, bottom_left, bottom_right}) {
    const int digit = longest <= 1 || reach < middle ? 0 : reach > middle ? 1 : 2;
    index = 3 * index + digit;
  }
  switch (index) {
    case 0:  // nothing reaches out
      return "1";
    case 27:  // a flag
    case 31:  // and a foot
      return "I";
    case 28:  // and a tail
      return "I1";
    case 40:  // serifs on all sides
      return "l1i";
    case 58:  // a short flag
    case 59:
    case 61:
    case 62:
      return "?";
    default:
      return "";
  }
}

bool has(std::string_view codes, const FWX_CANDIDATE& candidate) {
  return candidate.codes.size() == 1 && codes.find(candidate.codes[0]) != std::string_view::npos;
}

/// Takes the candidates out that the rule puts in order.
std::vector<FWX_CANDIDATE> take_strokes(FWX_CELL& cell, std::string_view excluded) {
  const std::string_view strokes = excluded == "l1i" ? "1?Ili" : "1?Il";
  std::vector<FWX_CANDIDATE> taken;
  std::erase_if(cell.candidates, [&](FWX_CANDIDATE& candidate) {
    if (!has(strokes, candidate)) return false;
    if (!excluded.starts_with('I') || candidate.codes != "I") taken.push_back(std::move(candidate));
    return true;
  });
  return taken;
}

/// Those that the shape excludes go behind the others; the scores stay where they are.
void put_excluded_last(std::vector<FWX_CANDIDATE>& strokes, std::string_view excluded) {
  std::vector<int> scores;
  for (const FWX_CANDIDATE& stroke : strokes) scores.push_back(stroke.score);
  std::ranges::stable_partition(strokes, [&](const FWX_CANDIDATE& stroke) { return !has(excluded, stroke); });
  for (std::size_t i = 0; i < strokes.size(); ++i) strokes[i].score = scores[i];
}

}  // namespace

void fwx_stem_rule(FWX_CELL& cell, bool strictly) {
  const auto& active = fwx_current_model().active;
  if (!active['l'] || !active['1'] || !active['I']) return;
  const auto is_stroke = [](const FWX_CANDIDATE& candidate) { return has("1?Iil", candidate); };
  if (std::ranges::none_of(cell.candidates, is_stroke)) return;
  const auto reaches = measure_reaches(cell);
  if (!reaches) return;
  const std::string_view excluded = excluded_readings(*reaches);
  std::vector<FWX_CANDIDATE> strokes = take_strokes(cell, excluded);
  for (FWX_CANDIDATE& stroke : strokes) {
    if (strictly && excluded.starts_with('1') && stroke.codes == "I") stroke.score -= stroke.score / 10;
  }
  put_excluded_last(strokes, excluded == "?" ? "I" : excluded);
  for (FWX_CANDIDATE& stroke : strokes) fwx_insert_candidate(cell, std::move(stroke));
}

}  // namespace tevk
