// Joins the parts of text lines, and gives each line its share of the space between them.
#include <algorithm>
#include <cmath>
#include <ranges>
#include <utility>
#include <vector>

#include "engine/blocking/baselines/baseline_fit.h"
#include "engine/blocking/line_ops.h"
#include "engine/blocking/text_lines/assignment_steps.h"
#include "engine/blocking/text_lines/line_assign.h"
#include "engine/model/codes/page_languages.h"
#include "engine/model/regions/region.h"

namespace tevk {
namespace {

/// The share of the space between two lines that belongs to the upper one. English hardly has accents.
double share_below() {
  const std::span<const uint32_t> languages = enabled_languages();
  return languages.size() == 1 && languages.front() == 0 ? 0.6 : 0.4;
}

double overlap(const BK_LINE& upper, const BK_LINE& lower) { return upper.baseline - lower.top_line; }

bool are_near(const BK_LINE& a, const BK_LINE& b, int reach) {
  return a.left < b.right + reach && b.left < a.right + reach;
}

/// Joins or expands every line once, in their order from top to bottom. What is known of all lines above, and of all
/// below, ends each search for neighbours early.
class JoiningPass {
 public:
  JoiningPass(POLY_REGN& region, const LineReach& reach) : region_(region), reach_(reach) {
    for (TEXT_LINE* line : region.text_lines) lines_.push_back({line});
    double least_top = INFINITY;
    for (Entry& entry : std::views::reverse(lines_)) {
      entry.least_top_from_here = least_top = std::min(least_top, bk_line_of(*entry.line)->top_line);
    }
  }

  /// Whether any lines were joined.
  bool run() {
    bool joined = false;
    double largest_baseline = -INFINITY;
    for (std::size_t i = 0; i < lines_.size(); ++i) {
      if (lines_[i].line) {
        const std::size_t below = find_below(i);
        const BK_LINE* above = find_above(i);
        if (below < lines_.size() && belong_together(i, below, above)) {
          joined = true;
          TEXT_LINE* gone = std::exchange(lines_[below].line, nullptr);
          merge_text_lines(*lines_[i].line, *gone, region_, reach_.height);
        } else {
          expand(line(i), above, below < lines_.size() ? &line(below) : nullptr);
        }
        largest_baseline = std::max(largest_baseline, line(i).baseline);
      }
      lines_[i].largest_baseline_to_here = largest_baseline;
    }
    return joined;
  }

 private:
  struct Entry {
    TEXT_LINE* line;  // null once it was joined to another one
    double least_top_from_here = 0;
    double largest_baseline_to_here = 0;
  };

  BK_LINE& line(std::size_t i) { return *bk_line_of(*lines_[i].line); }

  /// The line behind this one that comes nearest to it, or reaches farthest into it; the end for none.
  std::size_t find_below(std::size_t i) {
    std::size_t below = lines_.size();
    double top = INFINITY;
    for (std::size_t k = i + 1; k < lines_.size() && lines_[k].least_top_from_here < top; ++k) {
      if (!lines_[k].line || line(k).top_line >= top || !are_near(line(i), line(k), reach_.along)) continue;
      below = k;
      top = line(k).top_line;
    }
    return below;
  }
  /// The same before it; null for none.
  const BK_LINE* find_above(std::size_t i) {
    const BK_LINE* above = nullptr;
    double baseline = -INFINITY;
    for (std::size_t k = i; k-- > 0 && lines_[k].largest_baseline_to_here > baseline;) {
      if (!lines_[k].line || line(k).baseline <= baseline || !are_near(line(i), line(k), reach_.along)) continue;
      above = &line(k);
      baseline = above->baseline;
    }
    return above;
  }

  /// Whether a line and the one below overlap, and neither of them overlaps others more.
  bool belong_together(std::size_t i, std::size_t below, const BK_LINE* above) {
    const double common = overlap(line(i), line(below));
    if (common < 0 || (above && overlap(*above, line(i)) > common)) return false;
    const double top = line(below).baseline - common;
    for (std::size_t k = below + 1; k < lines_.size() && lines_[k].least_top_from_here < top; ++k) {
      if (lines_[k].line && line(k).top_line < top && are_near(line(below), line(k), reach_.along)) return false;
    }
    return lines_should_merge(line(i), line(below), {line(i).left, line(i).right}, reach_);
  }

  /// Grows a line's band towards the usual height, as far as its neighbours leave space.
  void expand(BK_LINE& line, const BK_LINE* above, const BK_LINE* below) {
    double space = reach_.height - (line.baseline - line.top_line);
    if (below) space = std::min(space, -overlap(line, *below));
    if (above) space = std::min(space, -overlap(*above, line) / (1 - share_below_));
    space = std::max(0.0, space);
    line.baseline += space * share_below_;
    line.top_line -= space * (1 - share_below_);

    const double rise = line.slope * blocking_of(region_).ref_x;
    line.top = line.top_line + rise;
    line.bottom = line.baseline + rise;
  }

  POLY_REGN& region_;
  const LineReach& reach_;
  const double share_below_ = share_below();
  std::vector<Entry> lines_;
};

}  // namespace

void merge_text_lines(TEXT_LINE& text_line, TEXT_LINE& gone, POLY_REGN& region, double max_height) {
  BK_LINE& line = *bk_line_of(text_line);
  line_merge(line, *bk_line_of(gone), max_height);
  region.text_lines.remove(&gone);
  delete &gone;
  if (line.infos.empty()) return;
  set_straight_baseline(text_line);
  fit_line_baseline(region.text_lines, text_line, blocking_of(region));
}

bool join_and_refit_lines(POLY_REGN& region, int reach, double height) {
  // A fit may split again what was joined.
  const std::size_t most_rounds = region.text_lines.size() + 1;
  std::size_t rounds = 0;
  while (rounds < most_rounds && JoiningPass(region, {reach, height}).run()) ++rounds;
  return rounds > 0;
}

}  // namespace tevk
